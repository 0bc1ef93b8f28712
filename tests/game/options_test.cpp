#include "game/options.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <vector>

namespace {

GameOptions read(std::vector<const char*> words) {
    words.insert(words.begin(), "slots");
    return readOptions(static_cast<int>(words.size()), words.data());
}

}  // namespace

TEST(GameOptions, ReadsWhatIsSaid) {
    const GameOptions options =
        read({"--server", "example.org:443", "--data-folder", "there", "--window", "1024x768", "--player",
              "ann", "--launch", R"({"action":"daily"})", "--log"});
    EXPECT_TRUE(options.showLog);
    EXPECT_EQ(options.server, "example.org:443");
    EXPECT_EQ(options.dataFolder, "there/");
    EXPECT_EQ(options.width * 10000 + options.height, 10240768);
    EXPECT_EQ(options.player, "ann");
    EXPECT_EQ(options.launch, R"({"action":"daily"})");
    EXPECT_EQ(read({"--server", "https://127.0.0.1:8443"}).server, "127.0.0.1:8443");
    EXPECT_FALSE(standardDataFolder().empty());
}

TEST(GameOptions, RefusesWhatItDoesNotKnow) {
    for (const std::vector<const char*>& words :
         std::vector<std::vector<const char*>>{{"--sever", "x"},
                                               {"--server"},
                                               {"--server", "http://example.org"},
                                               {"--server", "example.org:99999"},
                                               {"--server", "example.org:8443/path"},
                                               {"--data-folder", ""},  // would be the root of the disk
                                               {"--ca-file", "no such file"},
                                               {"--player", "Ann Lee"},
                                               {"--window", "wide"},
                                               {"--window", "10x10"},
                                               {"--window", "1024x"}}) {
        EXPECT_THROW(read(words), std::runtime_error) << words[0];
    }
}
