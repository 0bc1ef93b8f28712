#include "engine/storage.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/stat.h>
#include <sys/syscall.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "engine/parts.h"
#include "outside_fixture.h"

using namespace engine;

namespace {

class StorageTest : public OutsideTest {
protected:
    StorageTest() { start(); }
    std::string fileText(const std::string& name) const { return readFile(folder + "data/" + name); }
};

}  // namespace

TEST_F(StorageTest, SettingsComeBackExactlyAfterARestart) {
    const std::int64_t large = 9007199254740993;  // no double holds it
    settings().setInt("chips", large);
    settings().setDouble("time", 1700000000.123456);
    settings().setDouble("whole", 2);
    settings().setText("name", "Ánn \"q\"\n");
    settings().setText("digits", "12");
    settings().setInt("gone", 1);
    settings().remove("gone");
    start();
    EXPECT_EQ(settings().getInt("chips"), large);
    EXPECT_EQ(settings().getDouble("time"), 1700000000.123456);
    EXPECT_EQ(settings().getInt("whole", -1), -1) << "a double is no integer, whatever its value";
    EXPECT_EQ(settings().getText("name"), "Ánn \"q\"\n");
    EXPECT_EQ(settings().getInt("digits", 7), 7);
    EXPECT_EQ(settings().getDouble("chips"), static_cast<double>(large));
    EXPECT_FALSE(settings().has("gone"));
}

// A process that saves pairs of equal numbers is killed again and again in the middle of it. It tells of each
// save, so that it is never killed before the first.
TEST_F(StorageTest, SettingsSurviveAKillAtAnyMoment) {
    engine.reset();
    std::int64_t last = 0;
    for (int round = 0; round < 25; ++round) {
        int saves[2];
        ASSERT_EQ(pipe(saves), 0);
        const pid_t child = fork();
        if (child == 0) {
            start();
            for (std::int64_t i = settings().getInt("first") + 1;; ++i) {
                settings().setInt("first", i);
                settings().setText("padding", std::string(static_cast<std::size_t>(i % 5000), 'x'));
                settings().setInt("second", i);
                settings().flush();
                if (write(saves[1], "x", 1) != 1) _exit(1);
            }
        }
        close(saves[1]);
        char told = 0;
        for (int i = 0; i < 3; ++i) EXPECT_EQ(read(saves[0], &told, 1), 1) << "it ended by itself";
        std::this_thread::sleep_for(std::chrono::microseconds(20 * round));
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        close(saves[0]);
        start();
        ASSERT_EQ(settings().getInt("first"), settings().getInt("second"));
        ASSERT_GE(settings().getInt("first"), last + 3);
        last = settings().getInt("first");
        engine.reset();
    }
}

// As a power cut leaves the file that was written last.
TEST_F(StorageTest, BrokenSettingsAreSetAsideAndThoseOfAMomentBeforeTakeTheirPlace) {
    const std::string file = folder + "data/settings.json", copy = file + ".copy";
    for (const bool hasCopy : {true, false}) {
        for (const int bytesLeft : {0, 4}) {
            for (int minute = 1; minute <= 3; ++minute) {
                settings().setInt("minute", minute);
                settings().flush();
                engine->step(60);
            }
            engine.reset();
            std::filesystem::resize_file(file, static_cast<std::uintmax_t>(bytesLeft));
            if (!hasCopy) removeFile(copy);
            start();
            engine->parts().isKilled = true;  // before anything was written anew
            start();
            EXPECT_EQ(settings().getInt("minute"), hasCopy ? 3 : 0) << bytesLeft;
            EXPECT_EQ(readFile(file + ".broken").size(), static_cast<std::size_t>(bytesLeft));
            settings().setInt("a", bytesLeft + 1);
            start();
            EXPECT_EQ(settings().getInt("a"), bytesLeft + 1);
        }
    }
}

TEST_F(StorageTest, TheSettingsAreCopiedAgainAfterACopyThatFailed) {
    const std::string copy = folder + "data/settings.json.copy";
    for (const bool isFull : {true, false}) {
        isFull ? void(std::filesystem::create_directory(copy + ".new"))  // nothing can be written aside
               : void(std::filesystem::remove(copy + ".new"));
        settings().setInt("isFull", isFull);
        settings().flush();
        engine->step(60);
        EXPECT_EQ(fileExists(copy), !isFull);
    }
}

TEST_F(StorageTest, OneBadNumberDoesNotKeepTheOthersFromBeingSaved) {
    settings().setInt("good", 1);
    EXPECT_THROW(settings().setDouble("bad", std::nan("")), std::exception);
    start();
    EXPECT_EQ(settings().getInt("good"), 1);
}

TEST_F(StorageTest, SecretsAreForTheUserAloneAndInNoOtherFile) {
    setSecret("token", "hush");
    setSecret("other", "quiet");
    removeSecret("other");
    start();
    EXPECT_EQ(secret("token"), "hush");
    EXPECT_EQ(secret("other"), "");
    for (const auto& file : std::filesystem::recursive_directory_iterator(folder)) {
        if (!file.is_regular_file() || readFile(file.path()).find("hush") == std::string::npos) continue;
        struct stat about{};
        ASSERT_EQ(stat(file.path().c_str(), &about), 0);
        EXPECT_EQ(about.st_mode & 0777, 0600u) << file.path();
        EXPECT_EQ(file.path().filename(), "secrets.json");
    }
}

TEST(JoinBelow, LetsNoNameLeaveTheFolder) {
    for (const char* good : {"a.png", "m/41/a.png", "a..b", "..a", "m/.../x"})
        EXPECT_EQ(joinBelow("/data/", good), std::string("/data/") + good);
    EXPECT_EQ(joinBelow("/data", "a"), "/data/a");
    for (const std::string bad : {"/etc/passwd", "..", "../a", "a/../../b", "a/..", "a\\..\\b", "\\a"})
        EXPECT_THROW(joinBelow("/data/", bad), std::exception) << bad;
    EXPECT_THROW(joinBelow("/data/", std::string_view("a\0b", 3)), std::exception);
}

TEST_F(StorageTest, AFailedWriteKeepsTheOldFile) {
    const std::string path = folder + "data/player.json";
    writeFile(path, "old");
    std::filesystem::create_directory(path + ".new");  // nothing can be written aside
    EXPECT_THROW(writeFile(path, "new"), std::exception);
    EXPECT_EQ(readFile(path), "old");
    EXPECT_THROW(readFile(folder + "data/none"), std::exception);
    EXPECT_NO_THROW(removeFile(folder + "data/none"));
}

// Its name would else reach the disk first, and a power cut would leave the player's files empty.
TEST_F(StorageTest, WhatIsWrittenSetsOutForTheDiskAtOnce) {
    const auto waitingPages = [](const std::string& path) {
        constexpr long cachestat = 451;
        const std::uint64_t wholeFile[2] = {};
        std::uint64_t pages[5] = {};  // the second: those that only memory holds
        const int file = open(path.c_str(), O_RDONLY | O_CLOEXEC);
        const bool isKnown = syscall(cachestat, file, wholeFile, pages, 0) == 0;
        close(file);
        return isKnown ? std::optional(pages[1]) : std::nullopt;
    };
    bool hasSetOut = false;  // a busy disk may take one up later
    for (int i = 0; i < 20 && !hasSetOut; ++i) {
        const std::string path = folder + "data/new" + std::to_string(i);  // an old name may go another way
        writeFile(path, std::string(40000, 'x'));
        hasSetOut = waitingPages(path) == 0;
        forceFolder(folder + "data");
        if (waitingPages(path) != 0) GTEST_SKIP() << "this system does not say, or keeps files in memory";
    }
    EXPECT_TRUE(hasSetOut);
}

TEST_F(StorageTest, PackagedTextsAreFoundByNameAloneAndNowhereElse) {
    writeFile(folder + "packaged/hosts.json", "{}");
    writeFile(folder + "secret.txt", "outside");
    EXPECT_EQ(packagedText("hosts"), "{}");
    EXPECT_EQ(packagedText("none"), std::nullopt);
    EXPECT_EQ(packagedText("../secret"), std::nullopt);
}

TEST_F(StorageTest, PackagedPicturesHaveTheirNativeSize) {
    std::filesystem::create_directory(folder + "packaged/Sprites");
    writeFile(folder + "packaged/pictures.json",
              R"({"Sprites/panel":{"density":2,"border":[1,2,3,4]},"Sprites/pane":{"sameAs":"Sprites/panel"},
                 "Sprites/odd":{"border":[1]}})");
    writeFile(folder + "packaged/Sprites/panel.png", pictureFile(40, 20));
    writeFile(folder + "packaged/Sprites/lobby.jpg", pictureFile(40, 20, true));
    writeFile(folder + "packaged/Sprites/broken.png", "no picture");
    const Sprite panel = packagedSprite("Sprites/panel"), lobby = packagedSprite("Sprites/lobby");
    EXPECT_EQ(panel.size(), (Vec2{20, 10}));
    EXPECT_EQ(panel.name(), "panel");
    EXPECT_EQ(panel.look().borders.right, 3);
    EXPECT_EQ(lobby.size(), (Vec2{40, 20}));
    EXPECT_EQ(packagedSprite("Sprites/panel").picture(), panel.picture()) << "read once";
    const Sprite pane = packagedSprite("Sprites/pane");
    EXPECT_EQ(pane.picture(), panel.picture());
    EXPECT_EQ(pane.name(), "pane");
    EXPECT_EQ(pane.look().borders, panel.look().borders);
    EXPECT_FALSE(packagedSprite("Sprites/broken"));
    EXPECT_FALSE(packagedSprite("Sprites/none"));
}

TEST_F(StorageTest, TheDeviceKeepsItsName) {
    const std::string id = deviceId();
    EXPECT_EQ(id.size(), 36u);
    settings().clear();
    start();
    EXPECT_EQ(deviceId(), id);
}

TEST_F(StorageTest, OnlyWebAndMailAddressesAreOpened) {
    for (const char* address : {"http://localhost", "file:///etc/passwd", "https://localhost/ --x", "-h", ""})
        EXPECT_FALSE(openUrl(address)) << address;
}
