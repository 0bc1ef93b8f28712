/*
 * Checks that the build number comes out as text, even from a JSON number, and is empty when the
 * file is absent or can't be parsed.
 */
#include <gtest/gtest.h>

#include "engine/stage.h"
#include "engine/storage.h"
#include "net/game_data_config.h"

TEST(BuildInfo, IsEmptyWithoutItsFileAndWithABrokenOne) {
    const auto numberWith = [](const char* text) {
        engine::Stage stage;
        engine::makeFolder(engine::assetFolder() + "Build");
        if (text) engine::writeFile(engine::assetFolder() + "Build/BuildInfo.json", text);
        return BuildInfo::instance().buildNumber;
    };
    EXPECT_EQ(numberWith(nullptr), "");
    EXPECT_EQ(numberWith(R"({"buildNumber":17,"other":[]})"), "17");
    EXPECT_EQ(numberWith("{"), "");
}
