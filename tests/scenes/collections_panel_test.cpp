#include "scenes/collections_panel.h"
#include "data/player_collections.h"

#include "core/game_controller.h"
#include "scenes/lobby_fixture.h"

class Collections : public LobbyTest {
protected:
    Collections() {
        for (int i = 0; i < 4; ++i) {
            Json levels = Json::array();
            for (int level = 1; level <= 5; ++level) {
                levels.push_back({{"requiredResources", {{"Resource.A", level}, {"Resource.B", 1}}},
                                  {"resources", {{"Resource.CasinoChips", 1000 * level}}},
                                  {"upgrades", Json::object()}});
            }
            document["slotMachines"]["m.SlotMachine" + std::to_string(i)] = {
                {"name", "Machine" + std::to_string(i)},
                {"mechanic", "spinning"},
                {"bonusGameAssetPrefix", "b"},
                {"sortOrder", 10 - i},
                {"noCollection", i == 1},
                {"levels", levels},
                {"requiredResourceChoices", {{1, "Resource.A"}, {1, "Resource.B"}}}};
        }
        document["parsData"]["spinning"]["parsChoices"]["normal"]["payTable"]["Symbol.Wild0"]["5"] = 100;
        document["requiredResourceImageFileNames"] = {{"Resource.A", "a.png"}, {"Resource.B", "b.png"}};
        useDocument();
    }
    void openAt(int machine) {
        open<CollectionsScript>("Collections").slotMachineIndex = machine;
        play(.5);
    }
};

TEST_F(Collections, PagesThroughMachinesThatHaveOneAndAreOpen) {
    GameController::instance()->SetMachinesToLock({.highRollerMachines = {{2, ""}}});
    openAt(3);
    EXPECT_EQ(textOf("MachineName"), "Machine3");
    EXPECT_FALSE(isShown("PreviousMachine"));
    stage.player.tap("NextMachine");
    EXPECT_EQ(textOf("MachineName"), "Machine0");  // 2 is locked by the operators, 1 has no collection
    EXPECT_FALSE(isShown("NextMachine"));
    stage.player.tap("PreviousMachine");
    EXPECT_EQ(textOf("MachineName"), "Machine3");
}

TEST_F(Collections, ALockStaysWithItsMachine) {
    document["slotMachines"]["m.SlotMachine3"]["requiredPlayerLevel"] = 9;
    useDocument();
    PlayerCollections::instance().setLevel(5, 2);
    openAt(3);
    EXPECT_TRUE(isShown("UnlockLevel"));
    stage.player.tap("NextMachine");
    EXPECT_TRUE(isShown("MaxedOut"));
    EXPECT_FALSE(isShown("UnlockLevel"));
}

TEST_F(Collections, RedeemsLevelByLevelUpToTheHighest) {
    signIn("ann");
    openAt(0);
    EXPECT_EQ(textOf("Item 0/Count"), "0/1");
    EXPECT_FALSE(isShown("RedeemButton"));
    stage.player.backKey();
    PlayerCollections::instance().awardResources({{"Resource.A", 15}, {"Resource.B", 5}});
    const double before = wallet().chips();
    openAt(0);
    for (int level = 1; level <= 5; ++level) {
        stage.player.tap("RedeemButton");
        play(.6);
        EXPECT_EQ(PlayerCollections::instance().levelForSlotMachine(0), level);
    }
    EXPECT_EQ(wallet().chips(), before + 15000);
    EXPECT_TRUE(isShown("MaxedOut"));
    EXPECT_FALSE(isShown("RedeemButton"));
    EXPECT_EQ(readInt(PlayerCollections::instance().resources(), "Resource.A", 0), 0);
}
