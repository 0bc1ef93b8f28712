#include "data/data_fixture.h"
#include "data/date_text.h"
#include "server/player_record.h"

namespace {

class PlayerDataTest : public DataTest {
protected:
    PlayerData& player() { return PlayerData::instance(); }
};

}  // namespace

TEST_F(PlayerDataTest, BetsTakeThePaidChipsFirst) {
    player().addPurchasedChips(1000);
    player().deductBet(400, 12);
    EXPECT_EQ(player().paidBalance(), 600);
    EXPECT_EQ(player().chips(), 100600);
    player().addPurchasedChips(400);
    player().addFreeChips(700, false);
    player().deductBet(1500, 12);
    EXPECT_EQ(player().paidBalance(), 0);
    EXPECT_EQ(player().freeBalance(), 200);
    player().deductBet(0, 12);  // no bet, no share of it
    player().deductBet(300, 12);
    EXPECT_EQ(player().freeBalance(), 0);
    EXPECT_EQ(settings().getDouble("freeBalance", -1), 0);
}

TEST_F(PlayerDataTest, ABadSumNeverReachesTheWallet) {
    const double nothing = 0. / 0.;
    player().addChips(nothing);
    player().awardChips(1 / 0.);
    player().addFreeChips(nothing, false);
    player().addXP(nothing, 12);
    player().addPlayTime(nothing);
    player().addChips(5);
    player().save();
    restart();
    EXPECT_EQ(player().chips(), 100005);
    EXPECT_EQ(player().freeBalance(), 0);
}

TEST_F(PlayerDataTest, AwardsGoWhereTheServerLooks) {
    player().awardChips(500);
    EXPECT_EQ(player().chips(), 100500);
    player().awardResources({{"Resource.A", 2}});  // without a server record nothing was awarded
    EXPECT_TRUE(player().resources().empty());

    signIn(recordWith());
    player().awardChips(500);
    player().awardResources({{"Resource.A", 2}, {"Resource.CasinoChips", 5000}});
    player().sync();
    EXPECT_EQ(take("sync").playerDeltas["deltaChips"], 0);
    EXPECT_EQ(player().chips(), 105500);
    EXPECT_EQ(player().resources(), (Json{{"Resource.A", 2}}));
}

TEST_F(PlayerDataTest, ExperienceRaisesTheLevelAndOpensOneMachine) {
    EXPECT_EQ(player().level(), 1);
    EXPECT_TRUE(player().isSlotMachineLocked(12));
    EXPECT_FALSE(player().addXP(999, 12));
    EXPECT_TRUE(player().addXP(5000, 12));
    EXPECT_EQ(player().level(), 3);
    EXPECT_EQ(player().unlockedSlotMachineIndex, 12);  // the first in the document's order, not machine 4
    EXPECT_FALSE(player().isSlotMachineLocked(4));
    EXPECT_FALSE(player().isSlotMachineLocked(41));  // a registry machine knows no level
    EXPECT_TRUE(player().isClassicSlotMachineLocked(41));
    player().addXP(1e9, 12);
    EXPECT_EQ(player().level(), 3);  // the last row is a threshold only

    Json document = smallDocument();
    document["deltaXPCap"] = 500;
    document["playerLevels"].push_back({{"requiredXP", 1e12}});
    GameData::instance().useDocument(document);
    EXPECT_EQ(player().level(), 4);
    const double before = player().XP();
    player().addXP(800, 12);
    EXPECT_EQ(player().XP(), before + 500);
}

TEST_F(PlayerDataTest, TheDefaultBetFollowsTheWallet) {
    EXPECT_EQ(player().defaultAdaptiveBetIndexForBetAmounts({100, 1000, 5000}), 1);
    Json document = smallDocument();
    document.erase("walletToBetRatio");
    GameData::instance().useDocument(document);
    EXPECT_EQ(player().defaultAdaptiveBetIndexForBetAmounts({100, 1000, 5000}), 0);
    EXPECT_EQ(player().defaultAdaptiveBetIndexForBetAmounts({}), 0);
}

TEST_F(PlayerDataTest, AMachinesDefaultBetIsFoundAlsoBelowOneChip) {
    Json document = smallDocument();
    document["playerBets"] = {0.1, 0.3, 0.7};
    document["slotMachines"]["m.SlotMachine12"]["defaultBet"] = 0.3;
    GameData::instance().useDocument(document);
    EXPECT_EQ(player().defaultBetIndexForSlotMachine(12), 1);
}

TEST_F(PlayerDataTest, CountersClearForTheServerToo) {
    signIn(recordWith({{"spinsSinceBonusWheel", 5}, {"bonusWheelSuperCounter", 3}}));
    player().incrementSpins();
    player().incrementBonusWheelSuperCounter();
    EXPECT_EQ(player().spinsSinceBonusWheel(), 6u);
    player().clearSpinsSinceBonusWheel();
    player().clearBonusWheelSuperCounter();
    player().awardBonusWheelSuperSpin();
    EXPECT_EQ(player().spinsSinceBonusWheel(), 0u);
    EXPECT_EQ(player().bonusWheelSuperCounter(), 0);
    player().sync();
    const Json deltas = take("sync").playerDeltas;
    EXPECT_EQ(deltas["deltaSpinsSinceBonusWheel"], -5);
    EXPECT_EQ(deltas["deltaBonusWheelSuperCounter"], -3);
    EXPECT_EQ(deltas["deltaBonusWheelSuperSpins"], 1);
}

TEST_F(PlayerDataTest, ABonusPoolOpensWithItsFirstSymbol) {
    EXPECT_TRUE(player().addBonusPoolSymbol("Symbol.Bonus1", 12));
    EXPECT_EQ(player().IsbonusPoolTime(12), utcNow() + 86400);
    EXPECT_EQ(player().bonusPoolChipsForSlotMachine(12), 1000);
    EXPECT_FALSE(player().addBonusPoolSymbol("Symbol.Bonus1", 12));
    EXPECT_TRUE(player().addBonusPoolSymbol("Symbol.Bonus2", 12));
    player().addBonusPoolChips(250, 12);
    EXPECT_EQ(player().bonusPoolChipsForSlotMachine(12), 1250);
    player().clearBonusPoolForSlotMachine(12);
    EXPECT_EQ(player().bonusPoolChipsForSlotMachine(12), 0);
    EXPECT_TRUE(player().bonusPoolSymbolsForSlotMachine(12)->empty());
    EXPECT_FALSE(player().addBonusPoolSymbol("Symbol.Bonus1", 99));  // no such machine
    EXPECT_EQ(player().bonusPoolChipsForSlotMachine(99), 0);
}

TEST_F(PlayerDataTest, CollectionsRaiseAMachineLevelByLevel) {
    EXPECT_FALSE(player().readyToRedeemCollectionForSlotMachine(12));  // nothing held is not enough
    player().addResourceIDs({"Resource.A", "Resource.A", "Resource.A"});
    EXPECT_TRUE(player().readyToRedeemCollectionForSlotMachine(12));
    for (int level = 1; level <= 5; ++level) {
        player().setLevel(level, 12);
        EXPECT_EQ(player().levelForSlotMachine(12), level);
    }
    player().setLevel(6, 12);
    EXPECT_EQ(player().levelForSlotMachine(12), 5);
    EXPECT_EQ(player().levelForSlotMachine(1), 0);  // "…SlotMachine12…" is another machine
    EXPECT_FALSE(player().readyToRedeemCollectionForSlotMachine(12));
}

TEST_F(PlayerDataTest, ItemsAreSpentFromWhatThePlayerOwnsInAll) {
    signIn(recordWith({{"resources", {{"Resource.A", 2}}}}));
    player().addResources({{"Resource.A", 4}, {"Resource.CasinoChips", 7}});
    EXPECT_EQ(player().resources(), (Json{{"Resource.A", 6}}));
    EXPECT_EQ(player().resources(), (Json{{"Resource.A", 6}}));  // reading adds nothing
    player().consumeResources({{"Resource.A", 3}});
    EXPECT_EQ(player().resources()["Resource.A"], 3);
    player().consumeResources({{"Resource.A", 9}});
    player().consumeResources({{"Resource.A", 9}});
    EXPECT_EQ(player().resources()["Resource.A"], 0);
    EXPECT_EQ(player().chips(), 100007);
}

TEST_F(PlayerDataTest, APoolThatWasOpenedInTheFutureEndsInTime) {
    Json record = recordWith();
    record["slotMachines"]["m.SlotMachine12"]["bonuses"] = {"Symbol.Bonus1"};
    record["slotMachines"]["m.SlotMachine12"]["bonusExpireTime"] = utcNow() + 10. * 365 * 86400;
    record["slotMachines"]["m.SlotMachine12"]["bonusPool"] = 700;
    signIn(record);
    const double latest = utcNow() + 86400;
    EXPECT_EQ(player().bonusPoolEndTimeForSlotMachine(12), latest);
    for (int hour = 1; hour <= 2; ++hour) {
        platform->step(3600);
        player().addBonusPoolChips(50, 12);
        player().sync();
        const Asked sync = take("sync");
        foldChanges(record, sync.playerDeltas);
        adoptDeviceState(record, sync.playerData);
        sync.reply(syncReply(record));
        EXPECT_EQ(player().IsbonusPoolTime(12), latest) << "it does not move on with the clock";
        EXPECT_EQ(player().bonusPoolChipsForSlotMachine(12), 700 + 50 * hour);
        EXPECT_EQ(*player().bonusPoolSymbolsForSlotMachine(12), Json{"Symbol.Bonus1"});
    }
    platform->step(86400);
    EXPECT_LT(player().IsbonusPoolTime(12), utcNow());
}

// As before it is set by the network.
TEST_F(PlayerDataTest, AClockThatStandsBehindForOneStartCostsNoPool) {
    constexpr double days = 10 * 86400;
    platform->step(days);
    player().addBonusPoolSymbol("Symbol.Bonus1", 12);
    const double end = player().IsbonusPoolTime(12);
    player().save();
    restart();  // the clock begins anew
    EXPECT_EQ(player().IsbonusPoolTime(12), utcNow() + 86400);
    player().save();
    restart();
    platform->step(days + 3600);
    EXPECT_EQ(player().IsbonusPoolTime(12), end);
    EXPECT_EQ(player().bonusPoolChipsForSlotMachine(12), 1000);
}

TEST_F(PlayerDataTest, ASeriesIsReadAsItWasWritten) {
    player().setFreeSpins(3, 12);
    player().addFreeSpins(2, 12);
    player().setFreeSpinWinnings(1e9 + .5, 12);
    player().setFreeSpinsBetAmountIndex(4, 12);
    player().setFreeSpinModeType(1, 12);
    player().setReelSetName("wild", 12);
    player().setFreeSpinMultiplier(7, 12);
    player().save();
    restart();
    EXPECT_EQ(player().freeSpinsForGen2Machine(12), 5);
    EXPECT_EQ(player().freeSpinWinningsForGen2Machine(12), 1e9 + .5);
    EXPECT_EQ(player().freeSpinsBetAmountIndexForGen2Machine(12), 4);
    EXPECT_EQ(player().freeSpinModeTypeForGen2Machine(12), 1);
    EXPECT_EQ(player().reelSetNameForGen2Machine(12), "wild");
    EXPECT_EQ(player().freeSpinMultiplierForGen2Machine(12), 7);
    EXPECT_EQ(player().freeSpins(4), 0);
}

TEST_F(PlayerDataTest, MachineSettingsKeepTheirNames) {
    player().setProgressiveJackpotStartTime(1'700'000'000, 12);
    EXPECT_TRUE(settings().has("m.SlotMachine12.progressiveJackpotStartTime"));
    EXPECT_EQ(player().progressiveJackpotStartTimeForGen2Machine(12), 1'700'000'000);
    EXPECT_EQ(player().progressiveJackpotResetTimeForGen2Machine(12), utcNow());
    player().setLastSlotMachinePlayed(0);
    EXPECT_EQ(player().lastSlotMachinePlayed(), -1);
}

TEST_F(PlayerDataTest, FavouritesAndCaps) {
    EXPECT_TRUE(player().favoriteMachines().empty());
    player().updateFavoriteMachinesSessionWithBet(50, 9);  // a machine that is gone
    player().updateFavoriteMachinesSessionWithBet(300, 41);
    player().updateFavoriteMachinesSessionWithBet(120, 12);
    player().updateFavoriteMachinesSessionWithBet(120, 4);
    EXPECT_EQ(player().favoriteMachines(), (std::vector<int>{12, 4}));

    for (int shows = 0; shows < 2; ++shows) {
        EXPECT_TRUE(player().canShowShareDialogForWinTypeName("BIG"));
        player().incrementShareDialogShowsForWinTypeName("BIG");
        player().incrementShareDialogShowsForWinTypeName("FIVEKIND");
    }
    EXPECT_FALSE(player().canShowShareDialogForWinTypeName("BIG"));
    EXPECT_TRUE(player().canShowShareDialogForWinTypeName("FIVEKIND"));
    EXPECT_FALSE(player().canShowShareDialogForWinTypeName("unheard of"));
}

TEST_F(PlayerDataTest, TheWheelWaitsFourHoursAlsoAfterARestart) {
    EXPECT_EQ(player().timeOfNextBonus(), utcNow());
    player().setTimeOfNextBonus();
    const double ready = player().timeOfNextBonus();
    EXPECT_EQ(ready, utcNow() + 4 * 3600);
    restart();
    EXPECT_EQ(player().timeOfNextBonus(), ready);
    settings().setText("BonusReadyTime2", "damaged");
    EXPECT_LT(player().timeOfNextBonus(), utcNow());

    for (double time : {0., 951782400., 1'700'000'001.}) EXPECT_EQ(parseDateText(dateText(time)), time);
    for (const char* text : {"", "2024-02-30T00:00:00+00:00", "2024-05-01T00:00:00Z"}) {
        EXPECT_FALSE(parseDateText(text)) << text;
    }
}

TEST_F(PlayerDataTest, TheInboxSurvivesBadReplies) {
    int raised = 0;
    Scope scope;
    PlayerData::gotInboxItems.subscribe(scope, [&] { ++raised; });
    const auto ask = [this](const char* reply) {
        player().loadInboxItems();
        EXPECT_TRUE(player().isInboxRequestLoading());
        take("inbox").reply(reply);
        platform->step(.1);
        EXPECT_FALSE(player().isInboxRequestLoading());
    };
    ask(R"({"inbox_items":[{"id":1},{"id":"2"}]})");
    for (const char* reply : {"FAILED_MSG", "<html>", "[]"}) {
        ask(reply);
        EXPECT_FALSE(player().couldBeAsked());
        EXPECT_EQ(player().inboxItems().size(), 2U);
    }
    player().removeInboxItemWithRequestID("3");
    player().removeInboxItemWithRequestID("1");
    EXPECT_EQ(player().inboxItems(), parseJson(R"([{"id":"2"}])"));
    EXPECT_EQ(raised, 5);
}
