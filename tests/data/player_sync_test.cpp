// The exchange with a server that is late, wrong, silent or gone, and the starts and ends of sessions.
#include "data/data_fixture.h"
#include "data/spin_journal.h"
#include "engine/services.h"
#include "server/player_record.h"

namespace {

class PlayerSyncTest : public DataTest {
protected:
    PlayerData& player() { return PlayerData::instance(); }
    void play() {
        player().addChips(500);
        for (int i = 0; i < 3; ++i) {
            player().incrementSpins();
            player().incrementLifetimeSpinsForSlotMachine(12);
        }
    }
};

}  // namespace

TEST_F(PlayerSyncTest, OneExchangeAtATimeAndAFailedOneIsSentAgain) {
    signIn(recordWith());
    play();
    player().sync();
    player().sync();
    ASSERT_EQ(waiting("sync"), 1);
    player().addChips(7);
    EXPECT_EQ(player().chips(), 100507);
    Asked request = take("sync");
    for (const char* failure : {"FAILED_MSG", "FAILURE", "<html>busy</html>", "", "{\"player_data\":", "{}",
                                R"({"error":"busy"})", R"({"player_data":null})"}) {
        request.reply(failure);
        EXPECT_EQ(player().chips(), 100507) << failure;
        EXPECT_EQ(player().totalSpins(), 3u) << failure;
        player().sync();
        request = take("sync");
        EXPECT_EQ(request.playerDeltas["deltaChips"], 507) << failure;
        EXPECT_EQ(request.playerDeltas["deltaSpins"], 3) << failure;
        EXPECT_EQ(request.playerDeltas["slotMachines"]["m.SlotMachine12"]["deltaSpins"], 3) << failure;
    }
}

// The last spins of a visit may fall into an exchange, and in the lobby nothing else would tell of them.
TEST_F(PlayerSyncTest, WhatASynchronisationComesTooEarlyForFollows) {
    signIn(recordWith());
    play();
    player().sync();
    player().sync();
    take("sync").reply(syncReply(recordWith({{"chips", 100500}})));
    EXPECT_EQ(waiting("sync"), 0) << "there is nothing to tell";
    player().sync();
    player().addChips(-300);
    player().sync();
    take("sync").reply(syncReply(recordWith({{"chips", 100500}})));
    ASSERT_EQ(waiting("sync"), 1);
    EXPECT_EQ(take("sync").playerDeltas["deltaChips"], -300);
}

// A won pot whose answer was lost: the server has credited it, and may have told so with a record meanwhile.
TEST_F(PlayerSyncTest, AClaimThatARecordMayHoldIsNotCountedTwice) {
    signIn(recordWith());
    const std::string lost = player().openClaim("lost"), later = "a number of its own";
    player().sync();
    take("sync").reply(syncReply(recordWith({{"chips", 190000}})));
    player().awardClaimed(90000, lost);
    EXPECT_EQ(player().chips(), 190000);
    take("sync").reply(syncReply(recordWith({{"chips", 190000}})));
    EXPECT_EQ(player().chips(), 190000);
    player().awardClaimed(90000, later);
    EXPECT_EQ(player().chips(), 280000);
    EXPECT_EQ(waiting("sync"), 0);
}

// The server leaves out what it already has, by the number under which changes travel until they are
// answered.
TEST_F(PlayerSyncTest, WhatGotNoReplyGoesOutAgainUnderItsNumber) {
    signIn(recordWith());
    play();
    player().sync();
    const Asked first = take("sync");
    const Json number = first.playerDeltas["exchange"];
    const auto expectAgain = [&](const Asked& request, int attempt, double chips) {
        EXPECT_EQ(request.playerDeltas["exchange"]["id"], number["id"]);
        EXPECT_EQ(request.playerDeltas["exchange"]["attempt"], attempt);
        EXPECT_EQ(request.playerDeltas["deltaChips"], chips);
    };
    first.reply("FAILED_MSG");
    player().addChips(7);
    player().sync();
    expectAgain(take("sync"), 2, 507);
    player().addChips(20);
    player().save();
    restart();  // while the second one is on its way
    startAs("fb:1");
    EXPECT_EQ(player().chips(), 100527);
    const Asked load = take("load");
    expectAgain(load, 3, 527);
    load.reply(loadReply(recordWith({{"chips", 100527}})));
    EXPECT_EQ(player().chips(), 100527);
    player().sync();
    const Json next = take("sync").playerDeltas;
    EXPECT_NE(next["exchange"]["id"], number["id"]);
    EXPECT_EQ(next["deltaChips"], 0);
}

// The server would book the changes again when the next start sends them under a new number.
TEST_F(PlayerSyncTest, NothingLeavesThatCouldNotBeStored) {
    const auto isFull = std::make_shared<bool>(false);
    Disk disk = PlayerFiles::currentDisk();
    disk.write = [write = disk.write, isFull](const std::string& path, const std::string& text) {
        if (*isFull) throw std::runtime_error("no space left");
        write(path, text);
    };
    PlayerFiles::currentDisk() = disk;
    signIn(recordWith());
    play();
    player().save();
    *isFull = true;
    player().addChips(30);
    player().sync();
    EXPECT_EQ(waiting("sync"), 0);
    EXPECT_FALSE(player().isSyncing());
    EXPECT_EQ(player().chips(), 100530);
    *isFull = false;
    player().sync();
    EXPECT_EQ(take("sync").playerDeltas["deltaChips"], 530);

    resetGame();
    *isFull = true;
    startAs("fb:2");
    EXPECT_EQ(waiting("load"), 0);
    EXPECT_EQ(returnsToLogin, 1);  // a start that cannot go on says so
}

TEST_F(PlayerSyncTest, AGoodRecordWinsExceptForWhatOnlyTheDeviceKnows) {
    signIn(recordWith());
    player().setTimeOfNextBonus();
    player().setMaxBetDisabled(true);
    player().updateFavoriteMachinesSessionWithBet(10, 12);
    player().addPlayTime(30);
    player().sync();
    int completed = 0;
    Scope scope;
    PlayerData::completedSync.subscribe(scope, [&] { ++completed; });
    const double ready = player().timeOfNextBonus();
    Json record = recordWith({{"chips", 777}, {"bonusReadyTime", 5}, {"resources", "{\"Resource.A\":2}"}});
    const Asked request = take("sync");
    request.reply(syncReply(record));
    request.reply("FAILED_MSG");  // a second reply counts for nothing
    EXPECT_EQ(player().chips(), 777);
    EXPECT_EQ(player().resources()["Resource.A"], 2);
    EXPECT_EQ(player().timeOfNextBonus(), ready);
    EXPECT_EQ(player().favoriteMachines(), std::vector<int>{12});
    EXPECT_EQ(player().playTime(), 30);
    EXPECT_EQ(completed, 1);

    // A record without collections cannot be used, yet the changes have arrived.
    play();
    player().sync();
    record.erase("collections");
    take("sync").reply(syncReply(record));
    EXPECT_EQ(player().chips(), 1277);
    EXPECT_EQ(completed, 2);
    player().sync();
    EXPECT_EQ(take("sync").playerDeltas["deltaChips"], 0);
}

// Sent back, it would make the server refuse every exchange.
TEST_F(PlayerSyncTest, AMistypedValueIsNeitherAdoptedNorKept) {
    signIn(recordWith({{"totalPurchases", 5}}));
    player().addBonusPoolSymbol("Symbol.Bonus1", 12);
    player().setUnlockPurchasedForSlotMachine(12);
    const auto expectSound = [&](const Json& sent) {
        EXPECT_NO_THROW({
            Json record = recordWith();
            adoptDeviceState(record, sent);
        }) << sent;
        EXPECT_TRUE(sent["collections"].is_array());
    };
    const Json good = player().playerDataToSync();
    Json served = recordWith({{"totalPurchases", 5}});
    served["slotMachines"].merge_patch(good["slotMachines"]);
    const std::vector<Json> bad = {{{"totalPurchases", Json::array({1})}},
                                   {{"claimedMissedLevelUpRewards", 7}},
                                   {{"collections", {"a", nullptr}}},
                                   {{"chips", "many"}},
                                   {{"slotMachines", {{"m.SlotMachine12", {{"unlockPurchased", "?"}}}}}},
                                   {{"slotMachines", {{"m.SlotMachine12", {{"bonuses", {{"a", 1}}}}}}}}};
    for (const Json& values : bad) {
        Json record = served;
        record.merge_patch(values);
        player().sync();
        take("sync").reply(syncReply(record));
        expectSound(player().playerDataToSync());
        EXPECT_EQ(player().playerDataToSync()["slotMachines"], good["slotMachines"]) << values;
        EXPECT_EQ(player().totalPurchases(), 5);
        EXPECT_EQ(player().chips(), 100000);

        Json stored = parseObject(readFile(folder + "playerDataNew.json"));
        stored.merge_patch(values);
        restart();
        writeFile(folder + "playerDataNew.json", indentedJson(stored));
        startAs("fb:1");
        const Asked load = take("load");
        expectSound(load.playerData);
        load.reply(loadReply(served));
    }
}

TEST_F(PlayerSyncTest, WhatHappensDuringAnExchangeHoldsAfterIt) {
    Json record = recordWith({{"resources", {{"Resource.A", 3}}}});
    record["slotMachines"]["m.SlotMachine4"]["bonusPool"] = 900;
    signIn(record);
    player().sync();
    const Asked request = take("sync");
    player().addBonusPoolSymbol("Symbol.Bonus1", 12);
    player().consumeResources({{"Resource.A", 3}});
    player().setLevel(1, 12);
    player().setAwardedBonusForSlotMachine(12);
    player().setUnlockPurchasedForSlotMachine(41);
    player().clearBonusPoolForSlotMachine(4);
    request.reply(syncReply(record));
    const auto holds = [&] {
        EXPECT_EQ(*player().bonusPoolSymbolsForSlotMachine(12), Json{"Symbol.Bonus1"});
        EXPECT_EQ(player().resources()["Resource.A"], 0);
        EXPECT_EQ(player().levelForSlotMachine(12), 1);
        EXPECT_TRUE(player().awardedBonusForSlotMachine(12));
        EXPECT_TRUE(player().unlockPurchasedForSlotMachine(41));
        EXPECT_EQ(player().bonusPoolChipsForSlotMachine(4), 0);
    };
    holds();
    ASSERT_EQ(waiting("sync"), 1);  // it tells the server at once
    const Asked again = take("sync");
    EXPECT_EQ(again.playerDeltas["slotMachines"]["m.SlotMachine4"]["claimedBonusPool"], true);
    EXPECT_EQ(again.playerData["collections"].size(), 1u);
    again.reply("FAILED_MSG");
    holds();
}

TEST_F(PlayerSyncTest, AnExchangeInMidSpinLeavesItsWinOwed) {
    for (const bool isTaken : {true, false}) {
        for (const bool isKilled : {false, true}) {
            signIn(recordWith());
            player().deductBet(100, 12);
            SpinJournal::owe({.slotMachineIndex = 12, .chips = 300});
            player().save();
            player().sync();
            take("sync").reply(isTaken ? syncReply(recordWith({{"chips", 99900}})) : "FAILED_MSG");
            EXPECT_EQ(player().chips(), 99900);
            if (isKilled) {
                restart();
                startAs("fb:1");
            } else {
                SpinJournal::settleAll();
                player().sync();
            }
            EXPECT_EQ(player().chips(), 100200);
            EXPECT_EQ(take(isKilled ? "load" : "sync").playerDeltas["deltaChips"], isTaken ? 300 : 200);
            resetGame();
            asked.clear();
            std::filesystem::remove_all(folder);
            restart();
        }
    }
}

TEST_F(PlayerSyncTest, APoolPaidOutDuringAFailedExchangeIsNotFilledAgain) {
    signIn(recordWith());
    player().addBonusPoolSymbol("Symbol.Bonus1", 12);
    player().sync();
    player().clearBonusPoolForSlotMachine(12);
    take("sync").reply("FAILED_MSG");
    EXPECT_EQ(player().bonusPoolChipsForSlotMachine(12), 0);
    player().sync();
    const Json deltas = take("sync").playerDeltas["slotMachines"]["m.SlotMachine12"];
    EXPECT_EQ(deltas["claimedBonusPool"], true);
    EXPECT_EQ(deltas["deltaBonusPool"], 0);
}

TEST_F(PlayerSyncTest, AFailedStartCostsAGuestNothing) {
    startAsGuest();
    take("gameData").reply(compactJson({{"game_data", enciphered(smallDocument())}}));
    player().addChips(1234);
    player().setAwardedBonusForSlotMachine(12);
    for (const char* failure : {"FAILED_MSG", "FAILURE", "<html>", ""}) {
        resetGame();
        PlayerData::instance().addPlayTime(5);  // somebody who is late creates an empty player
        PlayerData::instance().save();
        startAsGuest();
        take("gameData").reply(failure);
        EXPECT_GE(returnsToLogin, 1);
        EXPECT_FALSE(PlayerData::exists());
    }
    startAsGuest();
    EXPECT_EQ(player().chips(), 101234);
    EXPECT_TRUE(player().awardedBonusForSlotMachine(12));
}

TEST_F(PlayerSyncTest, AFailedStartCostsASocialPlayerNothing) {
    signIn(recordWith());
    player().addFreeChips(50000, false);  // bought for money
    player().save();
    resetGame();
    for (const char* failure : {"FAILED_MSG", "FAILURE", "<html>", "{}"}) {
        startAs("fb:1");
        const Asked load = take("load");
        EXPECT_EQ(load.playerDeltas["deltaChips"], 50000) << failure;
        load.reply(failure);
        EXPECT_FALSE(PlayerData::exists());
    }
    // The guest sees nothing of it, and neither does another player.
    startAsGuest();
    EXPECT_EQ(player().chips(), 100000);
    resetGame();
    startAs("fb:2");
    EXPECT_EQ(take("load").playerDeltas["deltaChips"], 0);
    resetGame();
    startAs("fb:1");
    EXPECT_EQ(take("load").playerDeltas["deltaChips"], 50000);
}

TEST_F(PlayerSyncTest, ALogoutWithoutNetworkKeepsTheChanges) {
    signIn(recordWith());
    play();
    Player::instance().signOutOfFacebook();  // synchronises for the last time
    const Asked last = take("sync");
    resetGame();
    startAsGuest();
    last.reply("FAILED_MSG");
    EXPECT_EQ(player().chips(), 100000);
    resetGame();
    startAs("fb:1");
    EXPECT_EQ(take("load").playerDeltas["deltaChips"], 500);
}

// Tokens and the wheel's wait belong to the device, whoever plays on it.
TEST_F(PlayerSyncTest, WhoReturnsBringsNoSpentTokensBack) {
    startAsGuest();
    player().grantFreeSpinTokens(2, "Bonus_FS_Tokens");
    player().save();
    resetGame();
    signIn(recordWith());
    player().deductFreeSpinToken();
    player().deductFreeSpinToken();
    player().save();
    resetGame();
    startAsGuest();
    EXPECT_EQ(player().freeSpinTokens(), 0);
}

TEST_F(PlayerSyncTest, FreeSpinsBelongToWhoWonThem) {
    signIn(recordWith());
    SpinJournal::owe({.slotMachineIndex = 12, .chips = 300, .series = FreeSpinSeries{.remaining = 10}});
    SpinJournal::settle();
    player().save();
    resetGame();
    startAsGuest();
    EXPECT_EQ(player().freeSpins(12), 0);
    resetGame();
    signIn(recordWith());
    EXPECT_EQ(player().freeSpins(12), 10);
    Json document = smallDocument();
    document["slotMachines"].erase("m.SlotMachine12");
    for (const Json& gameData : {document, smallDocument()}) {
        restart();
        startAs("fb:1");
        take("load").reply(compactJson({{"token", "fb:1"}, {"game_data", enciphered(gameData)}}));
    }
    EXPECT_EQ(player().freeSpins(12), 10) << "for a while there was no such machine";
}

// Earlier versions kept them in the settings.
TEST_F(PlayerSyncTest, FreeSpinsOfTheDeviceGoToWhoeverPlaysFirst) {
    startAsGuest();
    resetGame();
    settings().setInt("SlotMachinem.SlotMachine12.freeSpins", 6);
    settings().setInt("SlotMachinem.SlotMachine12.freeSpinsBetAmountIndex", 2);
    settings().setDouble("SlotMachinem.SlotMachine12.freeSpinsWinnings", 70);
    settings().setText("SlotMachinem.SlotMachine12.reelSetName", "free");
    settings().setText("SlotMachinem.SlotMachine12.heldWilds", "[0,4,0,0,0]");
    settings().flush();
    const std::string before = readFile(folder + "settings.json");
    signIn(recordWith());
    const FreeSpinSeries series = FreeSpinSeries::of(12);
    EXPECT_EQ(series.remaining, 6);
    EXPECT_EQ(series.betIndex, 2);
    EXPECT_EQ(series.winnings, 70);
    EXPECT_EQ(series.reelSetName, "free");
    EXPECT_EQ(series.wilds.reels[1], 4);
    auto files = storedFiles();
    files["settings.json"] = before;  // killed before they were written
    restartWith(files);
    startAsGuest();
    EXPECT_EQ(player().freeSpins(12), 0);
    resetGame();
    startAs("fb:1");
    EXPECT_EQ(player().freeSpins(12), 6);
}

// Two kills in a row, each between the player's files and the settings, and another player in between.
TEST_F(PlayerSyncTest, TokensAreThereWhoeverComesNext) {
    startAsGuest();
    const std::string none = readFile(folder + "settings.json");
    player().grantFreeSpinTokens(2, "Bonus_FS_Tokens");
    player().save();
    auto files = storedFiles();
    files["settings.json"] = none;
    restartWith(files);

    std::string then;  // as the next player's first write finds them
    Disk disk = Disk::device();
    disk.write = [&then, this, write = disk.write](const std::string& path, const std::string& text) {
        if (then.empty()) then = readFile(folder + "settings.json");
        write(path, text);
    };
    PlayerFiles::currentDisk() = disk;
    startAs("fb:1");
    files = storedFiles();
    files["settings.json"] = then;
    PlayerFiles::currentDisk() = Disk::device();
    restartWith(files);
    startAs("fb:1");
    EXPECT_EQ(player().freeSpinTokens(), 2);
}

TEST_F(PlayerSyncTest, APurchaseThatOutlivesItsSessionGoesToTheNextWhoPlays) {
    signIn(recordWith());
    resetGame();
    player().addFreeChips(50000, false);
    player().save();
    startAs("fb:1");
    EXPECT_EQ(take("load").playerDeltas["deltaChips"], 50000);
    resetGame();
    startAsGuest();
    EXPECT_EQ(player().chips(), 100000);
}

TEST_F(PlayerSyncTest, AStartWaitsForThePlayersLastExchange) {
    const std::string accepted = R"({"player_data":{}})";
    for (const std::string& answer : {std::string("FAILED_MSG"), std::string("{}"), accepted}) {
        signIn(recordWith());
        play();
        player().sync();
        const Asked late = take("sync");
        resetGame();
        startAs("fb:1");
        EXPECT_EQ(waiting("load"), 0);  // it would overtake the changes
        late.reply(answer);
        const Asked load = take("load");
        EXPECT_EQ(load.playerDeltas["deltaChips"], answer == accepted ? 0 : 500);
        load.reply(loadReply(recordWith()));
        resetGame();
    }
}

TEST_F(PlayerSyncTest, StartUpGoesOnWithTheLocalRecordWhenTheServersIsUnreadable) {
    int arrivals = 0;
    Scope scope;
    PlayerData::signedInToFacebookWithFBConnectBonusChipsAward.subscribe(scope, [&](double) { ++arrivals; });
    for (const char* record : {"", "<html>", "{}", "null"}) {
        startAs("fb:1");
        take("load").reply(compactJson({{"token", "fb:1"}, {"player_data", record}, {"game_data", "?"}}));
        EXPECT_EQ(player().chips(), 100000) << record;
        resetGame();
    }
    EXPECT_EQ(arrivals, 4);
}

TEST_F(PlayerSyncTest, EachFirstSignInGetsItsAwardOnce) {
    for (int start = 1; start <= 2; ++start) {
        startAs("fb:1");
        const Asked load = take("load");
        EXPECT_TRUE(load.wantsBonus);
        EXPECT_EQ(load.firstSync, start == 1);
        load.reply(loadReply(recordWith({{"chips", 500}}), 200));
        EXPECT_EQ(player().chips(), 700);
        EXPECT_EQ(take("sync").playerDeltas["deltaChips"], 200);
        EXPECT_EQ(waiting("inbox"), 1);
        PlayerData::signedInToFacebookWithFBConnectBonusChipsAward.raise(200);
        EXPECT_EQ(player().chips(), 700);
        asked.clear();
        settings().setText("completedFirstSync", "true");
        resetGame();
    }
}

TEST_F(PlayerSyncTest, TheSignInAwardSurvivesADeathDuringTheStart) {
    startAs("fb:1");
    const Asked load = take("load");
    PlayerData::gameDataDownloadCompleted.subscribe(*host, [] { throw std::runtime_error("the end"); });
    load.reply(compactJson({{"token", "fb:1"},
                            {"FBConnectBonusChipsAward", 200},
                            {"player_data", compactJson(recordWith({{"chips", 500}}))}}));
    restart();
    startAs("fb:1");
    EXPECT_EQ(player().chips(), 700);
}

TEST_F(PlayerSyncTest, WhomTheServerDoesNotKnowPlaysOnAsGuest) {
    startAsGuest();
    player().addChips(11);
    resetGame();
    startAs("fb:1");
    take("load").reply("");
    EXPECT_EQ(user, nullptr);
    EXPECT_EQ(waiting("gameData"), 2);
    EXPECT_EQ(player().chips(), 100011);
}

TEST_F(PlayerSyncTest, DamagedFilesAreKeptAsideAndPlayGoesOn) {
    player().addChips(5);
    player().setAwardedBonusForSlotMachine(12);
    player().save();
    writeFile(folder + "playerDataNew.json", "{\"chips\": 12");
    settings().setText("currentInterstitialShows", "damaged");
    restart();
    EXPECT_EQ(player().chips(), 100005);
    EXPECT_EQ(readFile(folder + "playerDataNew.json.damaged1"), "{\"chips\": 12");
    writeFile(folder + "playerDeltasNew.json", "[]");
    removeFile(folder + "playerFiles.journal.last");
    restart();
    EXPECT_EQ(player().chips(), 100000);
    EXPECT_EQ(readFile(folder + "playerDeltasNew.json.damaged1"), "[]");
}

// At the start of the next run only the game data that came with the game is there.
TEST_F(PlayerSyncTest, AMachineThatOnlyTheServerKnowsKeepsItsStateThroughARestart) {
    Json document = smallDocument();
    document["slotMachines"]["m.SlotMachine50"] = {{"name", "New"}, {"startingBonusPool", 10}};
    const std::string gameData = enciphered(document);
    const auto start = [&] {
        startAsGuest();
        take("gameData").reply(compactJson({{"game_data", gameData}}));
    };
    start();
    player().addBonusPoolSymbol("Symbol.Bonus1", 50);
    player().setUnlockPurchasedForSlotMachine(50);
    SpinJournal::owe({.slotMachineIndex = 50, .chips = 7, .series = FreeSpinSeries{.remaining = 4}});
    player().save();
    restart();
    start();
    EXPECT_EQ(player().bonusPoolChipsForSlotMachine(50), 10);
    EXPECT_TRUE(player().unlockPurchasedForSlotMachine(50));
    EXPECT_EQ(player().chips(), 100007);
    EXPECT_EQ(player().freeSpins(50), 4);
    EXPECT_FALSE(SpinJournal::isOpen());

    // A signed-in player's record arrives before the game data that it belongs to.
    Json record = recordWith();
    record["slotMachines"]["m.SlotMachine50"] = record["slotMachines"]["m.SlotMachine12"];
    record["slotMachines"]["m.SlotMachine50"]["unlockPurchased"] = true;
    restart();
    startAs("fb:1");
    take("load").reply(
        compactJson({{"token", "fb:1"}, {"player_data", compactJson(record)}, {"game_data", gameData}}));
    EXPECT_TRUE(player().unlockPurchasedForSlotMachine(50));
}

TEST_F(PlayerSyncTest, UnreadableGameDataTakesNoMachineAway) {
    Json document = smallDocument();
    document["slotMachines"]["m.SlotMachine50"] = {{"name", "New"}, {"startingBonusPool", 10}};
    const auto guest = [](const std::string& gameData) { return compactJson({{"game_data", gameData}}); };
    const auto signedIn = [](const std::string& gameData) {
        return compactJson({{"token", "fb:1"}, {"player_data", ""}, {"game_data", gameData}});
    };
    const auto start = [&](const char* ident, const std::string& gameData) {
        restart();
        *ident ? startAs(ident) : startAsGuest();
        *ident ? take("load").reply(signedIn(gameData)) : take("gameData").reply(guest(gameData));
    };
    for (const char* ident : {"", "fb:1"}) {
        start(ident, enciphered(document));
        player().addBonusPoolSymbol("Symbol.Bonus1", 50);
        player().setUnlockPurchasedForSlotMachine(50);
        player().save();
        start(ident, "?");
        player().save();
        start(ident, enciphered(document));
        EXPECT_EQ(player().bonusPoolChipsForSlotMachine(50), 10) << ident;
        EXPECT_TRUE(player().unlockPurchasedForSlotMachine(50)) << ident;
    }
}

TEST_F(PlayerSyncTest, MachinesComeAndGoWithTheGameData) {
    player().setAwardedBonusForSlotMachine(12);
    Json document = smallDocument();
    document["slotMachines"].erase("m.SlotMachine4");
    document["slotMachines"]["m.SlotMachine50"] = {{"name", "New"}, {"startingBonusPool", 10}};
    startAsGuest();
    take("gameData").reply(compactJson({{"game_data", enciphered(document)}}));
    EXPECT_TRUE(player().awardedBonusForSlotMachine(12));
    EXPECT_TRUE(player().addBonusPoolSymbol("Symbol.Bonus1", 50));
    EXPECT_EQ(player().bonusPoolChipsForSlotMachine(50), 10);
    const Json sent = player().playerDataToSync();
    EXPECT_EQ(sent["slotMachines"].size(), 3u);
    EXPECT_EQ(sent["slotMachines"].begin().key(), "m.SlotMachine12");
    EXPECT_EQ(sent["slotMachines"]["m.SlotMachine50"].size(), 12u);
}
