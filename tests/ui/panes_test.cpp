// Panes over the whole screen, and what those who test the game open.
#include "data/game_data.h"
#include "data/periodic_bonus.h"
#include "data/player_machines.h"
#include "dialogs/dialog_box_queue.h"
#include "dialogs/forced_outcomes.h"
#include "dialogs/load_machine.h"
#include "engine/clock.h"
#include "paged_lobby/bonus_pool_panel.h"
#include "scenes/lobby_fixture.h"
#include "ui/bet_pane.h"
#include "ui/periodic_bonus_popup.h"

using Manager = PeriodicBonusManager;
using Keys = std::vector<std::string>;

class Panes : public LobbyTest {
protected:
    Panes() {
        document["slotMachineConstants"]["bonusTTL"] = 60;
        document["slotMachines"]["m.SlotMachine7"] = {
            {"mechanic", "spinning"}, {"group", 0}, {"bonusGameAssetPrefix", "b"}, {"startingBonusPool", 0}};
        useDocument();
        for (const char* key : {Manager::KVT_Daily_Bonus_Key, Manager::KVT_Weekly_Bonus_Key,
                                Manager::KVT_Bonus_FreeSpinTokens_Key}) {
            Manager::instance().registerPeriodicBonus(
                key, {{"currencyType", "chips"}, {"amount", 1000}, {"cooldown", 3600}, {"title", key}});
        }
    }
    ~Panes() override { Manager::reset(); }
    static void collectAll() {
        for (const char* key : {Manager::KVT_Daily_Bonus_Key, Manager::KVT_Weekly_Bonus_Key,
                                Manager::KVT_Bonus_FreeSpinTokens_Key}) {
            Manager::instance().collectBonus(key);
        }
    }
};

TEST_F(Panes, BonusesThatAreDueComeFirst) {
    const Keys all{"Daily_Bonus_Chips", "Weekly_Bonus_Chips", "Bonus_FS_Tokens"};
    EXPECT_EQ(PeriodicBonusPopup::bonusKeysToShow(), all);
    Manager::instance().collectBonus(Manager::KVT_Daily_Bonus_Key);
    EXPECT_EQ(PeriodicBonusPopup::bonusKeysToShow(),
              (Keys{"Weekly_Bonus_Chips", "Bonus_FS_Tokens", "Daily_Bonus_Chips"}));
    wallet().grantFreeSpinTokens(1, "");  // who has tokens needs none
    EXPECT_EQ(PeriodicBonusPopup::bonusKeysToShow(), (Keys{"Weekly_Bonus_Chips", "Daily_Bonus_Chips"}));
}

TEST_F(Panes, OneButtonCollectsWhatHasBecomeDue) {
    collectAll();
    PeriodicBonusPopup::displayInstanceOnMachineEnter();
    EXPECT_FALSE(isShown("paneCanvas"));  // nothing worth stopping for
    const double before = wallet().chips();
    PeriodicBonusPopup::displayInstanceOnUserActivate();
    play(2);
    EXPECT_TRUE(isShown("TimerLabel"));
    stage.setUtc(utcNow() + 3600);
    play(2.5);
    EXPECT_FALSE(isShown("TimerLabel"));
    stage.player.tap("CollectButton");
    play(.4);
    EXPECT_EQ(wallet().chips(), before + 3000);
    EXPECT_FALSE(isShown("paneCanvas"));
}

TEST_F(Panes, TheBackKeyClosesTheOneOnTopButLeavesNoBonusBehind) {
    MegaPJSelectionPane::paneWithBets({1, 2}, 1, 1, {});
    DebugPane::paneWithDebugButtonLabels({"Try"}, {});
    stage.player.backKey();
    play(.2);
    EXPECT_FALSE(isShown("Try"));
    EXPECT_TRUE(isShown("Row 0"));
    stage.player.backKey();
    play(.2);
    EXPECT_FALSE(isShown("paneCanvas"));
    PeriodicBonusPopup::displayInstanceOnUserActivate();
    stage.player.backKey();
    play(.2);
    EXPECT_TRUE(isShown("PeriodicBonusRow"));
}

// A bet on few lines has no row: the chooser offers bets on all of them.
TEST_F(Panes, OnlyTheBetInPlayIsMarked) {
    for (const double current : {20., 1.}) {
        auto& pane = MegaPJSelectionPane::paneWithBets({20, 40}, 20, current, {});
        EXPECT_EQ(isShown("Current"), current == 20) << current;
        pane.onExit();
        play(.2);
    }
}

TEST_F(Panes, MoreThanFiveBetsScroll) {
    double chosen = 0;
    MegaPJSelectionPane::paneWithBets({1, 2, 3, 4, 5, 6, 7}, 1, 1,
                                      [&](double bet, JackpotLevel) { chosen = bet; });
    play(.4);
    EXPECT_EQ(textOf("Row 0") + textOf("Row 4"), "$5$1");
    EXPECT_FALSE(stage.player.canTap("_downArrowButton"));
    stage.player.tap("_upArrowButton");
    stage.player.tap("_upArrowButton");
    EXPECT_EQ(textOf("Row 0") + textOf("Row 4"), "$7$3");
    EXPECT_FALSE(stage.player.canTap("_upArrowButton"));
    stage.player.tap("Row 1");
    EXPECT_EQ(chosen, 6);
    play(.2);
    EXPECT_FALSE(isShown("paneCanvas"));
}

TEST_F(Panes, AForcedPoolSymbolIsTheNextOne) {
    PlayerMachines::instance().addBonusPoolSymbol("Symbol.Bonus0", 7);
    PlayerMachines::instance().addBonusPoolSymbol("Symbol.Bonus1", 7);
    ForcedReels reels;
    const auto keep = [&](const ForcedReels& forced) { reels = forced; };
    DialogBoxQueue::instance().setParentLayer(Node::create("Screen"));
    DialogBoxQueue::instance().pushDialogBox(
        ForceSpinOutcomeDialogBox::dialogBoxWithSlotMachineIndex(7, keep));
    play(.4);
    EXPECT_FALSE(stage.player.canTap("forcePJWinButton"));
    stage.player.tap("forceBonusPoolButton");
    EXPECT_EQ(reels, (ForcedReels{{0, 0, 0}, {1, 1, 1}, {2, 13, 2}, {3, 3, 3}, {4, 4, 4}}));
    EXPECT_TRUE(DialogBoxQueue::instance().empty());
}

TEST_F(Panes, ThePoolIsSeenWhileItRuns) {
    Node& screen = add<Canvas>(Node::create("Screen")).node();
    auto& pool = UI::BonusPool::bonusPoolWithSlotMachineIndex(screen, 7);
    EXPECT_FALSE(isShown("BonusPoolCounter"));
    PlayerMachines::instance().addBonusPoolSymbol("Symbol.Bonus3", 7);
    PlayerMachines::instance().addBonusPoolChips(1234, 7);
    pool.update();
    EXPECT_EQ(textOf("BonusPoolCounter"), "$1,234");
    EXPECT_EQ(getBelow<Text>(*stage.player.find("BonusPoolTimer"))->text().substr(0, 3), "00:");
    play(63);
    EXPECT_FALSE(isShown("BonusPoolCounter"));
}

TEST_F(Panes, AMachineNumberOpensItsMachine) {
    int opened = -1;
    LoadMachine& field = open<LoadMachine>("Prefabs/DebugLoadMachine");
    field.callback = [&](int machine) { opened = machine; };
    play(.1);
    for (const auto& [typed, machine] : {std::pair{"4a", -1}, {"", -1}, {"42", 42}}) {
        field.inputField->setText(typed);
        field.inputField->edited.raise(typed);
        EXPECT_EQ(opened, machine);
        EXPECT_EQ(field.inputField->text(), "");
    }
}
