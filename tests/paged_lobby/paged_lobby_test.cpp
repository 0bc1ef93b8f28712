#include "paged_lobby/paged_lobby.h"
#include "data/player_machines.h"

#include "core/game_controller.h"
#include "data/game_art.h"
#include "engine/clock.h"
#include "engine/widgets.h"
#include "scenes/lobby_fixture.h"

class Pages : public LobbyTest {
protected:
    void useMachines(int count) {
        for (int i = 0; i < count; ++i) {
            document["slotMachines"]["m.SlotMachine" + std::to_string(i)] = {
                {"name", "M"},
                {"mechanic", "spinning"},
                {"bonusGameAssetPrefix", "b"},
                {"group", 1},
                {"sortOrder", 100 - i},
                {"noCollection", true},
                {"requiredPlayerLevel", i == 2 ? 9 : 0}};
        }
        useDocument();
    }
};

TEST_F(Pages, FavouritesComeFirstInEachRowAndTheLastPageIsFilledUp) {
    useMachines(7);
    EXPECT_EQ(PagedLobby::machineOrder(1), (std::vector<int>{6, 5, 4, 3, 2, 1, 0, -1, -1, -1, -1, -1}));
    PlayerMachines::instance().updateFavoriteMachinesSessionWithBet(10, 4);
    PlayerMachines::instance().updateFavoriteMachinesSessionWithBet(20, 1);
    EXPECT_EQ(PagedLobby::machineOrder(1), (std::vector<int>{4, 6, 5, 1, 3, 2, 0, -1, -1, -1, -1, -1}));
}

TEST_F(Pages, TilesShowLocksDownloadsAndEvents) {
    useMachines(7);
    auto& lobby = open<PagedLobby>("PagedLobby");
    play(.3);
    EXPECT_EQ(lobby.pages(), 2);
    EXPECT_EQ(textOf("UnlockLevel"), "Locked Until\nLevel 9");
    EXPECT_FALSE(isShown("PreviousPage"));
    EXPECT_FALSE(isShown("DownloadBar"));
    SlotMachineSelector& tile = *getBelow<SlotMachineSelector>(lobby.node());
    tile.showProgressBar();
    EXPECT_TRUE(isShown("DownloadBar"));
    GameArt::assetDownloadFailedForSlotMachine.raise(tile.slotMachineIndex());
    EXPECT_FALSE(isShown("DownloadBar"));

    beginEvent("xp", {{"icon", "star"}, {"end", utcNow() + 60}});
    EXPECT_TRUE(isShown("Event"));
    play(61);
    EXPECT_FALSE(isShown("Event"));
    stage.player.tap("NextPage");
    EXPECT_TRUE(isShown("Coming Soon"));
    EXPECT_FALSE(isShown("NextPage"));
}

// One that the game data lack has no place, and one that the operators have locked cannot be played.
TEST_F(Pages, FavouritesThatAreGoneOrLocked) {
    useMachines(7);
    for (const auto& [machine, bet] : {std::pair{70, 10}, {4, 20}, {1, 30}})
        PlayerMachines::instance().updateFavoriteMachinesSessionWithBet(bet, machine);
    GameController::instance()->SetMachinesToLock({.classicMachines = {}, .highRollerMachines = {{4, ""}}});
    open<PagedLobby>("PagedLobby");
    play(.3);
    for (const auto& [machine, isOpen] : {std::pair{"4", false}, {"1", true}}) {
        const Node* tile = stage.player.find(std::string("SlotMachineButton_") + machine);
        ASSERT_TRUE(tile) << machine;
        EXPECT_EQ(get<Button>(*tile)->isInteractable(), isOpen) << machine;
    }
}

TEST_F(Pages, AMachineLocksAgainWhenTheEventThatOpenedItEnds) {
    useMachines(3);
    beginEvent("unlock", {{"icon", "star"}, {"end", utcNow() + 20}});
    open<PagedLobby>("PagedLobby");
    play(.3);
    EXPECT_FALSE(isShown("UnlockLevel"));
    EXPECT_TRUE(isShown("Event"));
    play(20);
    EXPECT_TRUE(isShown("UnlockLevel"));
    EXPECT_FALSE(isShown("Event"));
}
