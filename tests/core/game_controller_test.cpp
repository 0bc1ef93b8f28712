#include "core/game_controller.h"

#include <gtest/gtest.h>

#include "core/core_templates.h"
#include "core/play_timer.h"
#include "core/prefab_canvas.h"
#include "data/game_data.h"
#include "data/player_data.h"
#include "engine/clock.h"
#include "engine/stage.h"
#include "engine/storage.h"
#include "engine/templates.h"

namespace {

Routine countFrames(std::shared_ptr<int> frames) {
    while (true) {
        ++*frames;
        co_await nextFrame();
    }
}

class ControllerTest : public testing::Test {
protected:
    ControllerTest() {
        settings().setText("serverHost", "localhost:1");
        add<GameController>(Node::create("Controller"));
    }
    ~ControllerTest() override {
        GameController::ResetGame();
        PlayerData::Reset();
        GameData::Reset();
    }
    void frames(int count) { stage.player.frames(count); }
    Stage stage;
    const std::shared_ptr<int> counted = std::make_shared<int>(0);
};

}  // namespace

TEST_F(ControllerTest, RoutinesOutliveWhoStartedThem) {
    Node& dialog = Node::create("Dialog");
    const RoutineHandle handle = GameController::startOtherCoroutines(countFrames(counted));
    EXPECT_EQ(*counted, 1);
    destroy(dialog);
    registerScene("Empty", [] {});
    loadScene("Empty");
    frames(5);
    EXPECT_EQ(*counted, 6);
    GameController::stopOtherCoroutine(handle);
    GameController::stopOtherCoroutine(handle);
    GameController::stopOtherCoroutine({});
    frames(5);
    EXPECT_EQ(*counted, 6);
}

TEST_F(ControllerTest, AResetEndsEverythingAndMakesNothingAnew) {
    frames(2);
    GameController::startOtherCoroutines(countFrames(counted));
    GameController::ResetGame();
    EXPECT_FALSE(GameController::instance());
    frames(3);
    EXPECT_EQ(*counted, 1);
    EXPECT_FALSE(PlayerData::exists());
    // Late replies and data objects still call the hooks.
    EXPECT_FALSE(GameController::startOtherCoroutines(countFrames(counted)).isRunning());
    EXPECT_EQ(*counted, 1);
    EXPECT_FALSE(GameController::IsMachineLockedByRemoteConfig(5, true));
}

TEST_F(ControllerTest, ASecondOneLeavesTheFirstInPeace) {
    frames(2);
    GameController* first = GameController::instance();
    Node& second = Node::create("Second");
    add<GameController>(second);
    frames(3);
    EXPECT_EQ(GameController::instance(), first);
    const double before = PlayTimer::instance().playTime();
    stage.player.play(10);
    EXPECT_NEAR(PlayTimer::instance().playTime() - before, 10, .1);
}

TEST_F(ControllerTest, PlayTimeIgnoresTheClockOfTheDevice) {
    frames(2);
    const double before = PlayerData::instance().playTime();
    stage.player.frameSeconds = .5;
    stage.player.play(45);
    stage.setUtc(utcNow() - 3600);
    stage.player.play(45);
    EXPECT_EQ(PlayerData::instance().playTime(), before) << "credited when the app is left";
    stage.player.pauseApp();
    EXPECT_NEAR(PlayerData::instance().playTime() - before, 90, 1);
}

TEST_F(ControllerTest, LocksByTheListOfItsRoom) {
    EXPECT_FALSE(GameController::IsMachineLockedByRemoteConfig(5, false));
    GameController::instance()->SetMachinesToLock(
        RemoteConfig::parse(R"({"machinesToLock":{"highRollerMachines":[{"id":5}]}})")->machinesToLock);
    EXPECT_TRUE(GameController::IsMachineLockedByRemoteConfig(5, false));
    EXPECT_FALSE(GameController::IsMachineLockedByRemoteConfig(5, true));
}

TEST_F(ControllerTest, WhoeverWaitsForACollectionItemGetsAnAnswer) {
    std::optional<bool> answer;
    GameController::instance()->buyCollection("Resource.A", 1, "c", [&](bool bought) { answer = bought; });
    EXPECT_FALSE(answer);
    frames(1);
    EXPECT_EQ(answer, false);
    std::string answers;
    const auto note = [&](bool bought) { answers += bought ? "yes " : "no "; };
    GameController::instance()->buyCollection("Resource.A", 1, "c", note);
    GameController::instance()->buyCollection("Resource.B", 1, "c", note);
    GameController::instance()->BuyCollectionItemCallback("true");
    frames(2);
    EXPECT_EQ(answers, "no yes ") << "each buyer hears once";
}

TEST_F(ControllerTest, EachSceneGetsAPopupCanvasOfItsOwn) {
    registerCoreTemplates();
    const Weak<UIPrefabCanvas> first = GameController::instance()->prefab();
    EXPECT_EQ(first, &GameController::instance()->prefab());
    registerScene("Empty", [] {});
    loadScene("Empty");
    frames(3);
    EXPECT_FALSE(first);
    EXPECT_TRUE(GameController::instance()->prefab().popups);
}

TEST(Controller, WithoutItsHostsTheGameSaysSo) {
    Stage stage;
    writeFile(assetFolder() + "CommonURL_SwitchDC.json", "{}");
    registerCoreTemplates();
    bool begins = false;
    auto& controller = add<GameController>(Node::create("Controller"));
    controller.startLoading = [&] { begins = true; };
    stage.player.frames(2);
    EXPECT_FALSE(begins);
    EXPECT_TRUE(findFirst<ErrorScript>());
    stage.player.play(1);
    stage.player.tap("CloseButton");
    stage.player.frames(2);
    EXPECT_TRUE(stage.engine().isQuitting());
    GameController::ResetGame();
}

TEST(RemoteConfig, ABadLockLocksNothing) {
    const auto locks =
        RemoteConfig::parse(R"({"machinesToLock":{"classicMachines":[{"id":"four"},{"id":5}]}})")
            ->machinesToLock;
    EXPECT_TRUE(locks.locks(5, true));
    EXPECT_FALSE(locks.locks(0, true));
}

TEST(RemoteConfig, MissingKeysGiveEmptyValues) {
    const RemoteConfig config = *RemoteConfig::parse(
        R"({"assetCatalogInfo":[{"_MaxSlotMachines":42,"MaxClassicMachines":9,"URLInfo_Prod":{"URL":"u"}}]})");
    ASSERT_EQ(config.assetCatalogInfo.size(), 1u);
    EXPECT_EQ(config.assetCatalogInfo[0].maxSlotMachines, 42);
    EXPECT_EQ(config.assetCatalogInfo[0].maxClassicMachines, 0);
    EXPECT_EQ(config.assetCatalogInfo[0].URLInfo_Prod.URL, "u");
    EXPECT_FALSE(config.machinesToLock.locks(0, true));
    EXPECT_FALSE(RemoteConfig::parse("null"));
    EXPECT_ANY_THROW(RemoteConfig::parse("<html>"));
}
