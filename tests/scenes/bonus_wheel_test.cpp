#include "scenes/bonus_wheel.h"

#include "../engine/outside_fixture.h"
#include "core/common.h"
#include "core/sound_controller.h"
#include "data/game_machines.h"
#include "data/player_clock.h"
#include "data/player_counters.h"
#include "data/player_records.h"
#include "data/spin_journal.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/storage.h"
#include "scenes/base_lobby_scene.h"
#include "scenes/bottom_hud.h"
#include "scenes/lobby_fixture.h"

class BonusWheelTest : public LobbyTest {
protected:
    BonusWheel& openWheel(bool isUpsell = false) {
        auto& wheel = open<BonusWheel>("BonusWheel");
        wheel.sceneWithSuperSpinUpsell(isUpsell);
        play(.5);
        return wheel;
    }
    void untilItStands(const BonusWheel& wheel) {
        float last = 1;
        stage.player.waitFor("the wheel to stand", [&] {
            return std::exchange(last, wheel.wheel->wedgeHolder->rotation()) ==
                   wheel.wheel->wedgeHolder->rotation();
        });
    }
    void count(int spins) {
        for (int i = 0; i < spins; ++i) PlayerCounters::instance().incrementBonusWheelSuperCounter();
    }
};

TEST_F(BonusWheelTest, TheKindOfWheelAndWhatItTakes) {
    struct Case {
        int counter, owned;
        bool isUpsell;
        const char* button;
        int counterLeft, ownedLeft;
        bool restartsTheWait;
    };
    for (const Case& c :
         {Case{3, 0, false, "SpinWheel", 4, 0, true}, Case{4, 0, false, "SuperSpinWheel", 0, 0, true},
          Case{5, 0, false, "SpinWheel", 1, 0, true}, Case{2, 1, false, "SuperSpinWheel", 2, 0, false},
          Case{2, 1, true, "SuperSpinWheel", 2, 0, false}}) {
        SCOPED_TRACE(std::to_string(c.counter) + " counted, " + std::to_string(c.owned) + " owned");
        PlayerCounters::instance().clearBonusWheelSuperCounter();
        count(c.counter);
        if (c.owned) PlayerCounters::instance().awardBonusWheelSuperSpin();
        const double before = wallet().chips(), wait = PlayerClock::instance().timeOfNextBonus();
        openWheel(c.isUpsell);
        stage.player.tap(c.button);
        stage.player.waitFor("the prize", [&] { return wallet().chips() > before; });
        const double won = wallet().chips() - before,
                     first = c.button == std::string("SpinWheel") ? 500 : 5000;
        EXPECT_GE(won, first);
        EXPECT_LT(won, first + 240);
        EXPECT_EQ(PlayerCounters::instance().bonusWheelSuperCounter(), c.counterLeft);
        EXPECT_EQ(PlayerCounters::instance().bonusWheelSuperSpins(), c.ownedLeft);
        EXPECT_EQ(PlayerClock::instance().timeOfNextBonus() != wait, c.restartsTheWait);
        play(1.5);
        EXPECT_FALSE(isShown(c.button));
        stage.setUtc(utcNow() + 5 * 3600);
    }
}

TEST_F(BonusWheelTest, LobbyAndWheelShowTheSameWayAndItsLastPieceIsTheSuperSpin) {
    openLobby();
    for (const int counted : {0, 3, 4, 5}) {  // the last from another telephone: a new way begins
        SCOPED_TRACE(counted);
        PlayerCounters::instance().clearBonusWheelSuperCounter();
        count(counted);
        BaseLobbyScene::instance()->setBonusWheelValues();
        play(1);
        const float shown = BaseLobbyScene::instance()->bottomHUDHandler->bonusWheelProgressBar->fill;
        EXPECT_FLOAT_EQ(shown, float(counted % 5) / 5);
        const BonusWheel& wheel = openWheel();
        EXPECT_EQ(wheel.progressBar->fill, shown);
        EXPECT_EQ(isShown("SuperSpinWheel"), counted == 4);
        stage.player.backKey();
        play(.5);
    }
}

// An event that made the wheel a super wheel pays for its spin, also when it ends before the tap.
TEST_F(BonusWheelTest, AnEventThatEndsBeforeTheSpinCostsNothingThatWasEarnedOrBought) {
    for (const int owned : {0, 1}) {
        SCOPED_TRACE(owned);
        PlayerCounters::instance().clearBonusWheelSuperCounter();
        count(2);
        if (owned) PlayerCounters::instance().awardBonusWheelSuperSpin();
        beginEvent("super_spin", {{"end", utcNow() + 60}});
        openWheel();
        play(61);
        stage.player.tap("SuperSpinWheel");
        play(1);
        EXPECT_EQ(PlayerCounters::instance().bonusWheelSuperCounter(), 2);
        EXPECT_EQ(PlayerCounters::instance().bonusWheelSuperSpins(), owned);
        stage.player.backKey();
        play(.5);
        stage.setUtc(utcNow() + 5 * 3600);
    }
}

// Whoever owns a super spin could otherwise turn it for ever.
TEST_F(BonusWheelTest, AnEventPaysForAWheelThatIsDueAndNoOther) {
    beginEvent("super_spin");
    PlayerCounters::instance().awardBonusWheelSuperSpin();
    for (const int left : {1, 0}) {
        openWheel();
        stage.player.tap("SuperSpinWheel");
        play(1);
        stage.player.backKey();
        play(.5);
        EXPECT_EQ(PlayerCounters::instance().bonusWheelSuperSpins(), left);
    }
    openWheel();
    EXPECT_FALSE(isShown("SuperSpinWheel"));
}

TEST_F(BonusWheelTest, ASuperSpinThatAnotherDeviceHasUsedMeanwhileTurnsNoWheel) {
    signIn("ann");
    PlayerClock::instance().setTimeOfNextBonus();
    for (const int left : {0, 1}) {
        SCOPED_TRACE(left);
        PlayerCounters::instance().awardBonusWheelSuperSpin();
        openWheel();
        Json record = newPlayerRecord(100000, GameMachines::instance().slotMachineKeys());
        record["bonusWheelSuperSpins"] = left;
        replies["/ios_sync"] = compactJson({{"player_data", record}});
        stage.player.tap("SuperSpinWheel");
        play(1);
        EXPECT_EQ(SpinJournal::owedRewards() > 0, left > 0);
        EXPECT_EQ(textOf("YouWon").empty(), left > 0);
        stage.player.backKey();
        play(.5);
    }
}

// Nobody waits longer than a moment for a server that says nothing.
TEST_F(BonusWheelTest, AnOwnedSuperSpinTurnsWithoutTheServer) {
    signIn("ann");
    PlayerCounters::instance().awardBonusWheelSuperSpin();
    openWheel();
    replies["/ios_sync"] = "(no reply)";
    stage.player.tap("SuperSpinWheel");
    play(2.5);
    EXPECT_GT(SpinJournal::owedRewards(), 0);
}

TEST_F(BonusWheelTest, StopsExactlyOnTheDrawnWedgeAtAnyFrameRate) {
    for (const double frame : {1. / 60, 1. / 7}) {
        stage.player.frameSeconds = frame;
        auto& wheel = openWheel();
        const double before = wallet().chips();
        stage.player.tap("SpinWheel");
        play(.5);
        untilItStands(wheel);
        const double turned = -wheel.wheel->wedgeHolder->rotation();
        const int wedge = 72 - static_cast<int>(turned / 15);
        EXPECT_EQ(turned, (72 - wedge) * 15.);
        stage.player.waitFor("the prize", [&] { return wallet().chips() > before; });
        EXPECT_EQ(wallet().chips() - before, 500 + wedge * 10);
        play(1.5);
    }
}

// Nobody can refuse a prize to spin again: neither with the back key nor with the end of the game.
TEST_F(BonusWheelTest, ADrawnPrizeIsCreditedWhenTheWheelClosesAtAnyMoment) {
    makeFolder(assetFolder() + "Sounds");
    writeFile(assetFolder() + "Sounds/wheel_spin.wav", wavFile(40));
    add<SoundController>(Node::create("Sound"));
    for (const double seconds : {.2, 2., 8.}) {
        SCOPED_TRACE(seconds);
        PlayerCounters::instance().clearBonusWheelSuperCounter();
        const double before = wallet().chips();
        openWheel();
        stage.player.tap("SpinWheel");
        play(seconds);
        const Json stored = parseObject(readFile(dataFolder() + "playerDataNew.json"));
        const double owed = readDouble(stored.at("owed"), "rewards");
        EXPECT_GE(owed, 500) << "for the next start, should the game end now";
        EXPECT_EQ(livingCounts().voices, 1);
        stage.player.backKey();
        play(.5);
        EXPECT_EQ(livingCounts().voices, 0) << "a closed wheel is silent";
        EXPECT_EQ(wallet().chips() - before, owed);
        EXPECT_GT(PlayerClock::instance().timeOfNextBonus(), utcNow() + 3.9 * 3600);
        EXPECT_EQ(PlayerCounters::instance().bonusWheelSuperCounter(), 1);
        play(12);
        EXPECT_EQ(wallet().chips() - before, owed) << "credited once";
    }
}

TEST_F(BonusWheelTest, APrizeThatWasShownIsTheOneCredited) {
    const double before = wallet().chips();
    openWheel();
    stage.player.tap("SpinWheel");
    stage.player.tap("SpinWheel");
    stage.player.waitFor("the win", [&] { return textOf("YouWon").starts_with("YOU WON"); });
    const std::string shown = textOf("YouWon");
    stage.player.backKey();
    const double won = wallet().chips() - before;
    EXPECT_EQ(shown, "YOU WON " + Common::stringWithChips(won));
    EXPECT_GT(won, 0);
    EXPECT_NEAR(PlayerClock::instance().timeOfNextBonus(), utcNow() + 4 * 3600, 15);
    play(5);
    EXPECT_EQ(wallet().chips(), before + won);
}

TEST_F(BonusWheelTest, ABoughtSuperSpinIsKeptWhenThePopupIsClosed) {
    openWheel(true);
    stage.player.tap("BuySuperSpin");
    stage.player.waitForNode("ConfirmPurchase");
    play(.5);
    destroy(stage.player.waitForNode("BuySuperSpin").root());
    stage.player.tap("ConfirmPurchase");
    play(.5);
    EXPECT_EQ(PlayerCounters::instance().bonusWheelSuperSpins(), 1);

    openWheel(true);
    EXPECT_TRUE(isShown("SuperSpinWheel"));
    EXPECT_FALSE(isShown("BuySuperSpin"));
}
