#include "core/game_controller.h"
#include "core/game_handler.h"
#include "data/game_configuration.h"
#include "data/player_clock.h"
#include "data/player_counters.h"
#include "data/player_machines.h"
#include "data/player_progress.h"
#include "dialogs/load_machine.h"
#include "engine/clock.h"
#include "engine/content.h"
#include "engine/display.h"
#include "engine/event.h"
#include "engine/storage.h"
#include "engine/web.h"
#include "engine/widgets.h"
#include "machines/parts/machine_visit.h"
#include "machines/parts/mega_jackpot.h"
#include "scenes/base_lobby_scene.h"
#include "scenes/game_manager.h"
#include "scenes/loading_scene.h"
#include "scenes/lobby_fixture.h"
#include "scenes/ui_slot_machine_selector.h"
#include "scenes/ui_slot_machines.h"

class Lobby : public LobbyTest {
protected:
    Json machine(int level) {
        return {{"name", "M"},
                {"mechanic", "gen2machine"},
                {"bonusGameAssetPrefix", "b"},
                {"noCollection", true},
                {"requiredPlayerLevel", level}};
    }
    void useMachines(const std::vector<int>& levels) {
        for (std::size_t i = 0; i < levels.size(); ++i) {
            document["slotMachines"]["m.SlotMachine" + std::to_string(i)] = machine(levels[i]);
        }
        useDocument();
    }
    std::vector<int> tiles(const char* room) {
        std::vector<int> found;
        for (Node* tile : stage.player.find(std::string(room) + "/Tiles")->children()) {
            found.push_back(get<UISlotMachineSelector>(*tile)->slotMachineIndex);
        }
        return found;
    }
};

TEST_F(Lobby, ListsEachRoomInItsOrderWithoutLockedMachines) {
    useMachines({5, 1, 3, 0, 0, 0, 0, 0});
    GameController::instance()->SetMachinesToLock(
        {.classicMachines = {{1, ""}}, .highRollerMachines = {{6, ""}}});
    openLobby();
    EXPECT_EQ(tiles("HighRollerRoom"), (std::vector<int>{7, 5, 4, 3}));
    stage.player.tap("ClassicTab");
    play(.5);
    EXPECT_EQ(tiles("ClassicRoom"), (std::vector<int>{2, 0}));
    EXPECT_FALSE(isShown("HighRollerRoom"));
    EXPECT_EQ(textOf("Machine 0/UnlockLevel"), "Locked Until\nLevel 5");
    EXPECT_EQ(textOf("Machine 0/Name"), "M") << "the host has no picture of it";
}

TEST_F(Lobby, onlyTestBuildsOpenAMachineByItsNumber) {
    useMachines({0, 0, 0, 0, 0});
    openLobby();
    const auto* typing = findFirst<LoadMachine>();
    ASSERT_EQ(typing != nullptr, GameConfiguration::debugFeaturesEnabled());
    if (!typing) return;
    play(.1);
    typing->inputField->edited.raise("3");
    play(2);
    EXPECT_EQ(textOf("ErrorTitle"), "This machine is resting");  // this document has none that plays
}

TEST_F(Lobby, TheCountdownDropsTheDayAndEndsInACollectButton) {
    openLobby();
    EXPECT_TRUE(isShown("CollectButton"));
    auto& lobby = *BaseLobbyScene::instance();
    PlayerClock::instance().setTimeOfNextBonus();
    lobby.setBonusWheelValues();
    lobby.setBonusWheelValues();  // still one countdown
    EXPECT_EQ(textOf("WheelTimer"), "03:59:59");
    play(2.1);
    EXPECT_EQ(textOf("WheelTimer"), "03:59:57");
    EXPECT_TRUE(isShown("SuperSpinButton"));
    stage.setUtc(utcNow() + 4 * 3600);
    play(1.2);
    EXPECT_TRUE(isShown("CollectButton"));
    const Colour first = get<Image>(*stage.player.find("CollectButton"))->colour;
    play(1);
    EXPECT_FALSE(get<Image>(*stage.player.find("CollectButton"))->colour == first) << "its colours run";
    EXPECT_FALSE(isShown("WheelTimer"));
}

TEST_F(Lobby, ItsBarTowardsTheSuperWheelSaysWhatTheWheelsOwnSays) {
    for (int spins = 0; spins < 3; ++spins) PlayerCounters::instance().incrementBonusWheelSuperCounter();
    openLobby();
    const auto shown = [this](const char* bar) { return get<Image>(*stage.player.find(bar))->fill; };
    EXPECT_FLOAT_EQ(shown("SuperSpinBar/Fill"), 3 / 5.f);
    stage.player.tap("CollectButton");
    play(.5);
    EXPECT_FLOAT_EQ(shown("SuperBar/Fill"), 3 / 5.f);
}

// Whoever has no chips left makes no further bet, which would ask for it.
TEST_F(Lobby, AGuestGetsTheJackpotWhoseAnswerWasLost) {
    wallet().openClaim("bet for a jackpot tier 1");
    wallet().setChips(0);
    replies["/ios_update_mega_progressive_jackpot"] = R"({"mega_pj_payout":500000})";
    openLobby();
    EXPECT_EQ(wallet().chips(), 500000);
    EXPECT_TRUE(isShown("JackpotWon"));
}

TEST_F(Lobby, ALostJackpotComesAfterTheVisitThatWonIt) {
    openLobby();
    const auto path = "/ios_update_mega_progressive_jackpot";
    replies[path] = "(no reply)";
    Node& machine = Node::create("Machine");
    add<MachineScreen>(machine);
    playForJackpot(41, 100, [](const JackpotWin&) { return false; });
    wallet().setChips(0);
    play(60);
    destroy(machine);
    play(60);
    EXPECT_EQ(requests(path), 1) << "its own answer may still come";
    unanswered.finish({.error = "lost"});
    replies[path] = R"({"mega_pj_payout":500000})";
    play(20);
    EXPECT_EQ(wallet().chips(), 500000);
    EXPECT_EQ(requests(path), 2);
}

// The wheel's picture is no way around the four hours.
TEST_F(Lobby, TheWheelsPictureSellsASpinWhileNoneIsDue) {
    openLobby();
    PlayerClock::instance().setTimeOfNextBonus();
    BaseLobbyScene::instance()->setBonusWheelValues();
    stage.player.tap("WheelIcon");
    play(.5);
    EXPECT_TRUE(isShown("BuySuperSpin"));
    EXPECT_FALSE(isShown("SpinWheel"));
}

TEST_F(Lobby, OnePanelAtATimeAndOneForEachPressOfTheBackKey) {
    openLobby();
    auto& lobby = *BaseLobbyScene::instance();
    lobby.OpenInboxDialog();
    lobby.OpenInboxDialog();
    lobby.OpenBonusWheel(false);
    GameManager::instance()->ShowBuyChipsPopup();
    play(1);
    EXPECT_FALSE(isShown("SpinWheel"));
    stage.player.backKey();
    play(.2);
    EXPECT_FALSE(isShown("Packs"));
    EXPECT_TRUE(isShown("EmptyText"));
    stage.player.backKey();
    play(.2);
    EXPECT_FALSE(isShown("EmptyText"));
}

TEST_F(Lobby, TheBackKeyLeavesALoadingMachine) {
    document["slotMachines"]["m.SlotMachine41"] = machine(0);
    document["slotMachines"]["m.SlotMachine41"]["gen2data"] = {{"bets", {100}}};
    useDocument();
    settings().setInt("MAX_SLOT_MACHINES_KEY", 42);
    const Json manifest = {
        {"kind", "text"}, {"file", "m.json"}, {"size", 2}, {"sha256", std::string(64, 'a')}};
    replies["/catalog.json"] = compactJson({{"version", 1}, {"assets", {{"42_manifest", manifest}}}});
    replies["/m.json"] = "(no reply)";
    content().setCatalogue("https://localhost", "catalog.json");
    content().initialise();
    openLobby();
    for (int visit = 0; visit < 2; ++visit) {
        stage.player.tap("Machine 41");
        play(2);
        EXPECT_TRUE(isShown("Status"));
        stage.player.backKey();
        play(.5);
        EXPECT_FALSE(isShown("Status"));
        EXPECT_FALSE(isShown("ErrorTitle"));
    }
}

TEST_F(Lobby, OfTwoQuickTapsOnlyOneOpensSomething) {
    useMachines({0, 0, 0, 0, 0});
    openLobby();
    const Vec2 machine = screenCentre(*stage.player.find("Machine 3"));
    const Vec2 inbox = screenCentre(*stage.player.find("InboxButton"));
    for (const auto& [first, second] : {std::pair{machine, inbox}, {inbox, machine}}) {
        stage.player.tapAt(first);
        stage.player.tapAt(second);
        play(2);
        EXPECT_EQ(isShown("EmptyText"), first == inbox);
        EXPECT_EQ(isShown("ErrorTitle"), first == machine);  // it was tried
        stage.player.backKey();
        play(.5);
    }
}

TEST_F(Lobby, AMachineThatCannotOpenLeadsBackToTheLobby) {
    useMachines({0, 0, 0, 0, 0});
    for (const char* key : {"m.SlotMachine3", "m.SlotMachine4"})
        document["slotMachines"][key]["mechanic"] = "spinning";
    useDocument();
    openLobby();
    for (const char* answer : {"Retry", "CloseButton"}) {
        if (answer == std::string("Retry")) {
            const Vec2 another = screenCentre(*stage.player.find("Machine 4"));
            stage.player.tap("Machine 3");
            play(.1);
            stage.player.tapAt(another);  // while the first one still grows
        }
        play(2);
        EXPECT_EQ(textOf("ErrorTitle"), "This machine is resting");
        EXPECT_FALSE(isShown("Status"));
        stage.player.tap(answer);
    }
    play(.5);
    EXPECT_FALSE(isShown("ErrorTitle"));
    stage.player.tap("ClassicTab");
}

TEST_F(Lobby, AMachineThatFindsNoRoomOnTheDeviceSaysSo) {
    useMachines({0, 0, 0, 0, 0});
    document["slotMachines"]["m.SlotMachine3"]["mechanic"] = "spinning";
    useDocument();
    openLobby();
    setDiskFull(true);
    stage.player.tap("Machine 3");
    play(2);
    EXPECT_EQ(textOf("ErrorTitle"), "Your Device Is Full!");
    EXPECT_TRUE(isShown("Retry"));
}

// The game cannot play the one and does not know the other: the number of tiles comes from elsewhere.
TEST_F(Lobby, AMachineThatCanNeverOpenOffersNoSecondTry) {
    useMachines({0, 0, 0, 0, 0});
    openLobby();
    for (const char* machine : {"Machine 3", "Machine 5"}) {
        stage.player.tap(machine);
        play(2);
        EXPECT_EQ(textOf("ErrorTitle"), "This machine is resting") << machine;
        EXPECT_FALSE(isShown("Retry")) << machine;
        stage.player.backKey();
        play(.5);
        EXPECT_FALSE(isShown("ErrorTitle")) << machine;
    }
}

// A sale locks its machine until something is bought; its neighbours stay open.
TEST_F(Lobby, AMachineOnSaleOpensTheStore) {
    document["slotMachines"]["m.SlotMachine41"] = machine(0);
    document["slotMachines"]["m.SlotMachine41"]["gen2data"] = {{"bets", {100}}};
    useDocument();
    settings().setInt("MAX_SLOT_MACHINES_KEY", 42);
    beginSale({41});
    openLobby();
    EXPECT_EQ(textOf("Machine 41/UnlockLevel"), "This Machine is Locked");
    stage.player.tap("Machine 41");
    play(1);
    ASSERT_TRUE(isShown("Packs"));
    stage.player.tap("Buy pack1");
    stage.player.waitForNode("ConfirmPurchase");
    play(.5);
    stage.player.tap("ConfirmPurchase");
    play(1);
    EXPECT_TRUE(PlayerProgress::instance().unlockPurchasedForSlotMachine(41));
    EXPECT_FALSE(isShown("Machine 41/UnlockLevel"));
}

// A lock stands only where a tap would not play.
TEST_F(Lobby, WhatAPurchaseOrAnEventHasOpenedShowsNoLevel) {
    useMachines({9, 9, 9});
    PlayerProgress::instance().setUnlockPurchasedForSlotMachine(0);
    beginEvent("unlock", {{"machines", {1}}});
    openLobby();
    stage.player.tap("ClassicTab");
    play(.5);
    EXPECT_FALSE(isShown("Machine 0/UnlockLevel"));
    EXPECT_FALSE(isShown("Machine 1/UnlockLevel"));
    EXPECT_TRUE(isShown("Machine 2/UnlockLevel"));
}

// Nobody has to leave the lobby and come back to see what is open.
TEST_F(Lobby, TilesFollowSalesAndBonusPoolsWhileTheyAreSeen) {
    document["slotMachineConstants"]["bonusTTL"] = 60;
    useMachines({0, 9});
    document["slotMachines"]["m.SlotMachine0"]["startingBonusPool"] = 100;
    useDocument();
    PlayerMachines::instance().addBonusPoolSymbol("Symbol.Bonus0", 0);
    openLobby();
    stage.player.tap("ClassicTab");
    play(.5);
    EXPECT_TRUE(isShown("Machine 0/BonusPool"));
    EXPECT_EQ(textOf("Machine 1/UnlockLevel"), "Locked Until\nLevel 9");
    beginSale({1}, {{"start", utcNow() + 10}, {"end", utcNow() + 20}});
    play(12);
    EXPECT_EQ(textOf("Machine 1/UnlockLevel"), "This Machine is Locked");
    play(10);
    EXPECT_EQ(textOf("Machine 1/UnlockLevel"), "Locked Until\nLevel 9");
    EXPECT_TRUE(isShown("Machine 0/BonusPool"));
    play(60);
    EXPECT_FALSE(isShown("Machine 0/BonusPool"));
}

// It closes nothing that the player's level has opened, and every machine of the registry.
TEST_F(Lobby, WhatASaleClosesIsShownLockedAndOpensTheStore) {
    document["slotMachines"]["m.SlotMachine30"] = machine(0);
    document["slotMachines"]["m.SlotMachine30"]["gen2data"] = {{"bets", {100}}};
    useMachines({0, 9});
    settings().setInt("MAX_SLOT_MACHINES_KEY", 31);
    beginSale({0, 1, 30});
    openLobby();
    for (const auto& [tile, isClosed] :
         {std::pair{"Machine 30", true}, {"Machine 0", false}, {"Machine 1", true}}) {
        if (tile != std::string("Machine 30")) stage.player.tap("ClassicTab");
        play(1);
        EXPECT_EQ(isShown(std::string(tile) + "/UnlockLevel"), isClosed) << tile;
        stage.player.tap(tile);
        play(2);
        EXPECT_EQ(isShown("Packs"), isClosed) << tile;
        stage.player.backKey();
        play(1);
    }
}

// The first tile in sight tells the page: the places of all tiles are whole columns of two.
TEST_F(Lobby, TurnsWholePages) {
    settings().setInt("MAX_SLOT_MACHINES_KEY", 3 + 41);  // 21 columns, of which 6 show at once
    openLobby();
    const auto firstColumn = [this] {
        const auto tiles = stage.player.find("HighRollerRoom/Tiles")->children();
        const auto shown =
            std::ranges::find_if(tiles, [](Node* tile) { return get<GroupFader>(*tile)->alpha > .99f; });
        return (shown - tiles.begin()) / 2;
    };
    auto* area = get<ScrollArea>(*stage.player.find("HighRollerRoom"));
    EXPECT_FALSE(isShown("PreviousPage"));
    for (const int column : {6, 12, 15}) {
        stage.player.tap("NextPage");
        play(1);
        EXPECT_EQ(firstColumn(), column);
    }
    EXPECT_FLOAT_EQ(area->position().x, 1);
    EXPECT_FALSE(isShown("NextPage"));
    stage.player.tap("PreviousPage");
    play(1);
    EXPECT_EQ(firstColumn(), 12);

    stage.player.wheel(screenSize() / 2, 1);
    play(1);
    EXPECT_EQ(firstColumn(), 6);  // moved a little, it goes on to the next page
    Node& bar = *stage.player.find("HighRollerRoom/ScrollBar");
    stage.player.tapAt(screenCentre(bar) + Vec2{200, 0});
    play(1);
    EXPECT_EQ(firstColumn(), 15);
}

TEST_F(Lobby, ARoomOpensWithItsFirstMachine) {
    settings().setInt("MAX_CLASSIC_SLOT_MACHINES_KEY", 30);
    settings().setInt("MAX_SLOT_MACHINES_KEY", 30 + 41);
    openLobby();
    auto* area = get<ScrollArea>(*stage.player.find("HighRollerRoom"));
    stage.player.tap("NextPage");
    play(1);
    EXPECT_GT(area->position().x, .1);
    stage.player.tap("ClassicTab");
    play(1);
    stage.player.tap("HighRollerTab");
    play(1);
    EXPECT_FLOAT_EQ(area->position().x, 0);
}

TEST_F(Lobby, KeepsItsPlaceInAWindowOfAnotherSize) {
    settings().setInt("MAX_SLOT_MACHINES_KEY", 3 + 41);
    openLobby();
    const auto isSeen = [this](std::size_t tile) {
        return get<GroupFader>(*stage.player.find("HighRollerRoom/Tiles")->children().at(tile))->alpha > .99f;
    };
    for (const auto& [turns, tile] : {std::pair<int, std::size_t>{1, 20}, {2, 40}}) {  // a page, and the end
        for (int turn = 0; turn < turns; ++turn) {
            stage.player.tap("NextPage");
            play(1);
        }
        for (const Vec2 window : {Vec2{1024, 768}, {2560, 1080}, {1366, 768}}) {
            EXPECT_TRUE(isSeen(tile));
            stage.player.resizeWindow(window);
            play(1.5);
        }
        EXPECT_TRUE(isSeen(tile));
    }
}

TEST_F(Lobby, AnOpenMachineAnswersTheMouse) {
    useMachines({0, 5, 0, 0, 0});
    openLobby();
    stage.player.tap("ClassicTab");
    play(1);
    for (const auto& [machine, isOpen] : {std::pair{"Machine 0", true}, {"Machine 1", false}}) {
        Display::current().move(screenCentre(*stage.player.find(machine)));
        stage.player.frames(2);
        EXPECT_EQ(isShown("PlayNowImageHolder"), isOpen) << machine;
    }
}

TEST_F(Lobby, OnlyTheOpenedRoomIsEverSeen) {
    instantiate("LobbyScene");
    for (int frame = 0; frame < 10; ++frame) {
        stage.player.frames();
        EXPECT_FALSE(isShown("ClassicRoom")) << frame;
    }
    EXPECT_TRUE(isShown("HighRollerRoom"));
}

// A download counts from the start again.
TEST_F(Lobby, TheLoadingBarNeverRunsBackwards) {
    const auto& bar = open<LoadingUIComponent>("Prefabs/UI/pfLoadingUICanvas");
    float shown = 0;
    for (const float progress : {.5f, .8f, 0.f, .4f, .9f, 1.f}) {
        publish(RemoteContentUpdateProgress{progress, ""});
        play(.5);
        EXPECT_GE(bar.fillImage->fill, shown) << progress;
        shown = bar.fillImage->fill;
    }
    EXPECT_FLOAT_EQ(shown, 1);
}

TEST_F(Lobby, OfflineARoomStaysAndRetryOpensTheOther) {
    settings().setInt("MAX_SLOT_MACHINES_KEY", 3 + 41);
    openLobby();
    setNetworkAttached(false);
    stage.player.tap("ClassicTab");
    stage.player.frames(1);
    play(.5);
    EXPECT_EQ(textOf("ErrorTitle"), "No Internet Connection!");
    EXPECT_TRUE(isShown("HighRollerRoom"));
    get<Button>(*stage.player.find("NextPage"))->clicked.raise();  // behind the message
    play(1);
    EXPECT_TRUE(isShown("PreviousPage")) << "its arrows still turn its pages";
    setNetworkAttached(true);
    stage.player.tap("Retry");
    play(.5);
    EXPECT_TRUE(isShown("ClassicRoom"));
    EXPECT_FALSE(isShown("ErrorTitle"));
}
