#include "game/folder_lock.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <optional>
#include <stdexcept>

#include "base/random.h"

TEST(FolderLock, KeepsASecondGameOut) {
    const auto parent = std::filesystem::temp_directory_path() / ("lock-" + newGuid());
    const std::string folder = (parent / "player").string() + "/";
    std::optional<FolderLock> first(folder);
    // The files in it are all that anybody needs to play as this player.
    EXPECT_EQ(std::filesystem::status(folder).permissions(), std::filesystem::perms::owner_all);
    EXPECT_THROW(FolderLock second(folder), std::runtime_error);
    first.reset();
    EXPECT_NO_THROW(FolderLock second(folder));
    std::filesystem::remove_all(parent);
}

TEST(FolderLock, ClosesAnOlderFolderButNotOneThatOthersWriteTo) {
    using std::filesystem::perms;
    const auto folder = std::filesystem::temp_directory_path() / ("lock-" + newGuid());
    const perms readable =
        perms::owner_all | perms::group_read | perms::group_exec | perms::others_read | perms::others_exec;
    std::filesystem::create_directory(folder);
    const perms ofATeam = perms::owner_all | perms::group_all;
    for (const auto& [before, after] :
         {std::pair(readable, perms::owner_all), {perms::all, perms::all}, {ofATeam, ofATeam}}) {
        std::filesystem::permissions(folder, before);
        const FolderLock lock(folder.string() + "/");
        EXPECT_EQ(std::filesystem::status(folder).permissions(), after);
    }
    std::filesystem::remove_all(folder);
}
