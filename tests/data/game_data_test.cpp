#include "data/data_fixture.h"
#include "data/live_ops.h"
#include "engine/stage.h"

namespace {

class GameDataTest : public DataTest {
protected:
    GameData& game() { return GameData::instance(); }
    void change(const std::function<void(Json&)>& edit) {
        Json document = game().getGameData();
        edit(document);
        game().useDocument(std::move(document));
    }
    void pack(int version) {
        Json document = smallDocument();
        document["gameDataVersion"] = version;
        makeFolder(folder + "packaged");
        writeFile(folder + "packaged/defaultGameData.txt", enciphered(document));
    }
    std::string stored() { return readFile(folder + "gameData.txt"); }
};

}  // namespace

TEST_F(GameDataTest, TheNewerOfStoredAndPackagedDocumentHolds) {
    removeFile(folder + "gameData.txt");
    pack(7);
    restart();
    GameData::Reset();
    EXPECT_EQ(game().version(), 7);
    const std::string first = stored();

    pack(8);
    restart();
    GameData::Reset();
    EXPECT_EQ(game().version(), 8);
    EXPECT_NE(stored(), first);

    const std::string second = stored();
    pack(6);
    restart();
    GameData::Reset();
    EXPECT_EQ(game().version(), 8);
    EXPECT_EQ(stored(), second);

    writeFile(folder + "gameData.txt", "damaged");
    GameData::Reset();
    EXPECT_EQ(game().version(), 6);
}

TEST_F(GameDataTest, AnUpdateThatCannotBeReadKeepsTheOldDocumentAndStillReports) {
    Json twice = smallDocument();
    twice["slotMachines"]["x.SlotMachine12"] = Json::object();
    int reports = 0;
    for (const std::string& text :
         {std::string(), std::string("<html>"), enciphered(twice), std::string("AAAA")}) {
        game().updateGameData(text, [&] { ++reports; });
        EXPECT_EQ(game().slotMachineCount(), 3);
    }
    EXPECT_EQ(reports, 4);

    Json other = smallDocument();
    other["gameDataVersion"] = 9;
    other["slotMachines"]["SlotMachine7"] = Json::object();      // no prefix
    other["slotMachines"]["a.b.SlotMachine3"] = Json::object();  // three parts
    other["slotMachines"]["a.SlotMachineABC"] = {{"name", "Zero"}};
    game().updateGameData(enciphered(other), [&] { ++reports; });
    EXPECT_EQ(reports, 5);
    EXPECT_EQ(game().version(), 9);
    EXPECT_EQ(game().nameForSlotMachine(0), "Zero");
    EXPECT_FALSE(game().slotMachineKeyFromIndex(7));
    EXPECT_FALSE(game().slotMachineKeyFromIndex(3));
}

TEST_F(GameDataTest, SettingsHaveTheirLimits) {
    struct Case {
        const char* key;
        Json value;
        std::function<double()> read;
        double result;
    };
    const std::vector<Case> cases = {
        {"syncInterval", 30, [&] { return game().syncInterval(); }, 60},
        {"syncInterval", "90", [&] { return game().syncInterval(); }, 90},
        {"pjMaxIntervalBetweenUpdates", 0,
         [&] { return game().progressiveJackpotMaxIntervalBetweenUpdates(); }, 300},
        {"bogaProbabilityDenominator", 0, [&] { return game().bogaProbabilityDenominator(); }, 1},
        {"deltaXPMultiplier", -2, [&] { return game().deltaXPMultiplier(); }, 1},
        {"deltaXPMultiplier", 0.5, [&] { return game().deltaXPMultiplier(); }, 0.5}};
    for (const Case& one : cases) {
        change([&](Json& document) { document[one.key] = one.value; });
        EXPECT_EQ(one.read(), one.result) << one.key << " " << one.value;
    }
    EXPECT_EQ(game().requiredXPForPlayerLevel(0), 0);
    EXPECT_EQ(game().requiredXPForPlayerLevel(3), 5000);
    EXPECT_EQ(game().requiredXPForPlayerLevel(40), 20000);
    EXPECT_EQ(game().betForPlayerLevel(1, -2), 1);
    EXPECT_EQ(game().betForPlayerLevel(1, 9), 10);
    EXPECT_EQ(game().totalBetsForPlayerLevel(1, 20), (std::vector<double>{20, 40, 100, 200}));
    EXPECT_FALSE(game().abTestGetSideForTest("any"));
}

TEST_F(GameDataTest, MachineRowsAndTheirLevels) {
    EXPECT_EQ(game().promoIconNameForSlotMachine(99), std::nullopt);
    EXPECT_EQ(game().themeColorForSlotMachine(99), 1);
    EXPECT_THROW(game().nameForSlotMachine(99), DocumentError);
    EXPECT_TRUE(game().isGen2SlotMachine(41));
    EXPECT_FALSE(game().isGen2SlotMachine(12));
    EXPECT_EQ(game().slotMachineKeysInGroup(0),
              (std::vector<std::string>{"m.SlotMachine12", "m.SlotMachine4"}));
    EXPECT_EQ(*game().payLinesForSlotMachine(12), Json::parse("[[1,1,1]]"));

    EXPECT_EQ(game().jackpotMultiplierForSlotMachine(12, 2) * 2.5e8, 3.25e8);  // no chip is lost
    EXPECT_EQ(game().jackpotMultiplierForSlotMachine(12, 0), 1);
    EXPECT_EQ(game().startingBonusPoolChipsForSlotMachine(12, 1), 1200);  // the row after its own
    EXPECT_EQ(game().freeSpinsForSlotMachine(12, 2, 3), 12);
    EXPECT_EQ(game().freeSpinsForSlotMachine(4, 2, 3), 10);
    EXPECT_EQ(game().freeSpinsForSlotMachine(12, 2, 5), 0);
    EXPECT_EQ(game().assetWithName("bg.png", 12, true), "kotw-bg-ipad.png");
    EXPECT_EQ(game().assetWithName("manifest.json", 41, false), "gk/manifest.json");
    EXPECT_ANY_THROW(game().pathForAssetWithFileName("../settings.json"));
}

TEST_F(GameDataTest, DrawsFollowTheWeights) {
    const auto draws = [&](std::vector<double> values) {
        dropGame();
        platform.reset();
        openEngine(std::make_unique<ScriptedRandom>(std::move(values)));
    };
    const Json rows = parseJson(R"([[3,"A"],[1,"B"]])");
    draws({2, 3, 4});
    EXPECT_EQ(*game().selectFromWeightedChoices(rows, 5), "A");
    EXPECT_EQ(*game().selectFromWeightedChoices(rows, 5), "B");
    EXPECT_EQ(game().selectFromWeightedChoices(rows, 5), nullptr);
    draws({0.5, 2.99, 3});
    EXPECT_EQ(game().randomBonusWheelWedgeIndexForSuperSpin(false), 0);
    EXPECT_EQ(game().randomBonusWheelWedgeIndexForSuperSpin(false), 1);
    EXPECT_EQ(game().randomBonusWheelWedgeIndexForSuperSpin(false), 2);
}

TEST_F(GameDataTest, SearchesInTables) {
    for (const auto& [amount, index] : {std::pair{150., 1}, {149., 0}, {50., 0}, {1000., 2}, {400., 2}}) {
        EXPECT_EQ(GameData::closestIndexInBetAmounts({100, 200, 400}, amount), index) << amount;
    }
    for (const auto& [bet, level] : {std::pair{99., NO_JACKPOT},
                                     {100., BRONZE_JACKPOT},
                                     {5000., SILVER_JACKPOT},
                                     {20000., GOLD_JACKPOT}}) {
        EXPECT_EQ(game().megaProgressiveJackpotLevelForBet(bet), level) << bet;
    }
    EXPECT_EQ(game().megaProgressiveJackpotKeyForLevel(SILVER_JACKPOT), "silver");
    EXPECT_EQ(game().megaProgressiveJackpotKeyForLevel(NO_JACKPOT), std::nullopt);
    EXPECT_EQ(game().bonusPoolMultipliersContaining(1), (std::vector<int>{8, 1, 2, 3, 4}));
    EXPECT_TRUE(game().bonusPoolMultipliersContaining(9).empty());
}

TEST_F(GameDataTest, JackpotsKnowTheirNewestWinner) {
    const auto winners = [](std::vector<double> times) {
        Json list = {"no document", {{"timestamp", "yesterday"}}};  // what cannot be read is left out
        for (double time : times) list.push_back({{"timestamp", time}});
        return Json{{"leaderboards", compactJson({{"silver", ""}, {"bronze", list}})},
                    {"values", ""},
                    {"estRates", {{"bronze", -3}}}};
    };
    const double now = 1'700'000'000;
    game().setProgressiveJackpotData(winners({now}));
    EXPECT_EQ(game().newestProgressiveJackpotWinnerForKey("bronze"), nullptr);
    game().setProgressiveJackpotData(winners({now + 60, now}));
    ASSERT_NE(game().newestProgressiveJackpotWinnerForKey("bronze"), nullptr);
    EXPECT_EQ(game().newestMegaProgressiveJackpotWinner()->at("timestamp"), now + 60);
    game().setProgressiveJackpotData(winners({now + 60}));
    EXPECT_EQ(game().newestProgressiveJackpotWinnerForKey("bronze"), nullptr);
    EXPECT_EQ(game().progressiveJackpotEstimatedRateForKey("bronze"), 0);

    game().updateProgressiveJackpotData();
    game().setProgressiveJackpotData(winners({now + 90}));  // a bet is answered first
    take("jackpots").reply(compactJson({{"pj_data", winners({now})}}));
    EXPECT_EQ(game().progressiveJackpotLeaderboardForKey("bronze")[0]["timestamp"], now + 90);

    const Json sorted =
        GameData::sortLeaderboard(parseJson(R"([{"timestamp":5},{"timestamp":9},{"timestamp":7}])"));
    EXPECT_EQ(sorted, parseJson(R"([{"timestamp":9},{"timestamp":7},{"timestamp":5}])"));
}

TEST_F(GameDataTest, FeedsAskOnceAndNeverBlockWhoWaits) {
    int live = 0, good = 0, bad = 0;
    Scope scope;
    GameData::liveOpsDataUpdated.subscribe(scope, [&] { ++live; });
    GameData::progressiveJackpotDataUpdated.subscribe(scope, [&] { ++good; });
    GameData::progressiveJackpotDataFailed.subscribe(scope, [&] { ++bad; });
    for (const char* reply : {"FAILED_MSG", "<html>", R"({"live_ops_events":[]})"}) {
        game().updateLiveOpsData();
        game().updateLiveOpsData();
        ASSERT_EQ(waiting("liveOps"), 1);
        take("liveOps").reply(reply);
        game().updateProgressiveJackpotData();
        take("jackpots").reply(reply);
        game().updateGen2SlotMachinesData();
        take("machines").reply(reply == std::string("<html>") ? "{}" : reply);
        EXPECT_TRUE(game().gen2SlotMachines().empty());
    }
    EXPECT_EQ(live, 3);
    EXPECT_EQ(good, 1);
    EXPECT_EQ(bad, 2);
}

TEST_F(GameDataTest, LiveEventsOpenAndCloseByTime) {
    const double now = utcNow();
    const auto offer = [&](Json events) {
        game().updateLiveOpsData();
        take("liveOps").reply(compactJson({{"live_ops_events", std::move(events)}}));
    };
    const auto event = [&](const char* name, Json more) {
        Json result = {{"name", name}, {"start", now - 10}, {"end", now + 10}};
        result.update(more);
        return result;
    };
    const LiveOps& events = LiveOps::instance();
    offer({{{"name", "xp"}, {"start", now}, {"end", now + 10}}});
    EXPECT_EQ(events.activeXPEvent(), nullptr);
    platform->step(1);
    EXPECT_NE(events.activeXPEvent(), nullptr);
    EXPECT_EQ(events.activeJackpotEventForSlotMachine(12), nullptr);

    // One bad event must not hide the good ones.
    offer({Json{{"name", "unlock"}}, Json{{"start", "x"}}, event("unlock", {{"machines", "[4]"}}),
           event("sale", {{"_id", "PRESERVES"}}),
           event("sale", {{"_id", "PRESERVES"}, {"unlockMachine", true}, {"machines", {41, 12}}})});
    EXPECT_NE(events.activeUnlockEventForSlotMachine(4), nullptr);
    EXPECT_EQ(events.activeUnlockEventForSlotMachine(12), nullptr);
    EXPECT_FALSE(PlayerData::instance().isSlotMachineLocked(4));
    EXPECT_TRUE(PlayerData::instance().isSlotMachineLocked(12));

    // Whoever buys in the sale gets the machine.
    EXPECT_TRUE(PlayerData::instance().isSlotMachineLocked(41));
    EXPECT_EQ(game().currentBuyChipsImageFileName(), "iap_bg_unlock_no_sale-ipad");
    purchaseNotification.raise();
    EXPECT_FALSE(PlayerData::instance().isSlotMachineLocked(41));
    EXPECT_TRUE(PlayerData::instance().unlockPurchasedForSlotMachine(12));
    EXPECT_EQ(events.activePurchaseToUnlockEvent(), nullptr);
    EXPECT_EQ(PlayerData::instance().chips(), 100000);
}

TEST_F(GameDataTest, StoreProductsKeepTheirFirstNumbers) {
    change([](Json& document) { document["newMobileEconomySKUTable"]["pack.1"] = {1, 2, 3}; });
    EXPECT_EQ(game().skuTable.find("pack.1")->chips(), 150000);
    EXPECT_EQ(game().skuTable.find("super.1")->chips(), 0);
    const BuyPageData& page = game().GetBuyPageData();
    EXPECT_EQ(page.skus, std::vector<std::string>{"pack.1"});
    EXPECT_FALSE(page.ios);
    EXPECT_TRUE(page.android);

    GameData::Reset();  // a new start; the server's data cannot be read
    pack(1);
    restart();
    GameData::Reset();
    EXPECT_FALSE(game().skuTable.find("pack.1"));
    game().updateGameData("AAAA");
    EXPECT_TRUE(game().skuTable.find("pack.1"));
}
