#include <signal.h>
#include <sys/resource.h>

#include "server/jackpots.h"
#include "server/players.h"
#include "server/server_fixture.h"

TEST_F(ServerTest, ANewPlayerStartsWithTheGuestsChangesAndOneBonus) {
    start();
    const Json first =
        signIn("fb:ann", {{"deltaChips", -400}, {"deltaXP", 25.5}, {"deltaResources", {{"Resource.A", 2}}}});
    EXPECT_EQ(first.at("token"), "fb:ann");
    EXPECT_EQ(first.at("FBConnectBonusChipsAward"), 2000);
    const Json record = readObject(first, "player_data");
    EXPECT_EQ(record.at("chips"), 99600);
    EXPECT_EQ(record.at("XP"), 25.5);
    EXPECT_EQ(record.at("tutorialComplete"), true);
    EXPECT_EQ(record.at("resources").at("Resource.A"), 2);
    EXPECT_EQ(record.at("slotMachines").begin().key(), "m.SlotMachine41");
    EXPECT_EQ(record.at("slotMachines").size(), 2u);
    EXPECT_EQ(signIn("fb:ann").at("FBConnectBonusChipsAward"), 0);
}

TEST_F(ServerTest, SynchronisationAddsChangesAndSurvivesARestart) {
    start();
    signIn("fb:ann");
    sync("fb:ann",
         {{"deltaChips", 500},
          {"deltaSpins", 3},
          {"slotMachines", {{"m.SlotMachine0", {{"deltaBonusPool", 250}, {"deltaSpins", 3}}}}}},
         {{"collections", {"MachineCollection.SlotMachine0Collection0"}},
          {"slotMachines",
           {{"m.SlotMachine0",
             {{"bonuses", {"b1"}},
              {"bonusExpireTime", 5},
              {"bonusPool", 9e9},
              {"spins", 9},
              {"unlockPurchased", true}}}}}});
    start();
    const Json record = sync("fb:ann", {{"deltaChips", 500}});
    EXPECT_EQ(record.at("chips"), 101000);
    EXPECT_EQ(record.at("spins"), 3);
    EXPECT_EQ(record.at("collections").size(), 1u);
    const Json& machine = record.at("slotMachines").at("m.SlotMachine0");
    EXPECT_EQ(machine.at("bonusPool"), 250);
    EXPECT_EQ(machine.at("spins"), 3);
    EXPECT_EQ(machine.at("bonuses"), Json({"b1"}));
    EXPECT_EQ(machine.at("unlockPurchased"), true);

    const Json paidOut =
        sync("fb:ann",
             {{"slotMachines", {{"m.SlotMachine0", {{"deltaBonusPool", 10}, {"claimedBonusPool", true}}}}}});
    EXPECT_EQ(paidOut.at("slotMachines").at("m.SlotMachine0").at("bonusPool"), 10);
}

TEST_F(ServerTest, ANewOrOldTelephoneTakesNothingAway) {
    start();
    signIn("fb:ann");
    const Json reached = {
        {"collections", {"c0", "c1"}},
        {"totalPurchases", 12.5},
        {"slotMachines", {{"m.SlotMachine41", {{"bonuses", Json::array()}, {"unlockPurchased", true}}}}}};
    sync("fb:ann", Json::object(), reached);
    const Json stale = {{"collections", {"c0"}},
                        {"totalPurchases", 0},
                        {"slotMachines", {{"m.SlotMachine41", {{"unlockPurchased", false}}}}}};
    for (const Json& record :
         {readObject(signIn("fb:ann"), "player_data"), sync("fb:ann", Json::object(), stale)}) {
        EXPECT_EQ(record.at("collections"), Json({"c0", "c1"}));
        EXPECT_EQ(record.at("totalPurchases"), 12.5);
        EXPECT_EQ(record.at("slotMachines").at("m.SlotMachine41").at("unlockPurchased"), true);
    }
}

// The record of a player with many machines is larger than the forms that web servers usually take.
TEST_F(ServerTest, TakesLargeRecords) {
    start();
    signIn("fb:ann");
    Json collections = Json::array();
    for (int i = 0; i < 2000; ++i) collections.push_back("MachineCollection.SlotMachine" + std::to_string(i));
    EXPECT_EQ(sync("fb:ann", Json::object(), {{"collections", collections}}).at("collections").size(), 2000u);
}

TEST_F(ServerTest, ChipsNeverFallBelowZeroAndBadChangesChangeNothing) {
    start();
    signIn("fb:ann");
    EXPECT_EQ(post("/rest/ios_sync", {{"token", "fb:ann"}},
                   {{"playerData", {{"tutorialComplete", true}}},
                    {"playerDeltas", {{"deltaXP", 5}, {"deltaChips", "many"}}}})
                  ->status,
              400);
    EXPECT_EQ(server->playerRecord("fb:ann").at("XP"), 0);
    EXPECT_EQ(sync("fb:ann", {{"deltaChips", -1e9}}).at("chips"), 0);
    EXPECT_EQ(sync("fb:ann", {{"deltaChips", 5}}).at("chips"), 5);
    // A sum that no number can hold would make the record unreadable for good.
    const Json most = {{"playerData", {{"tutorialComplete", true}}},
                       {"playerDeltas", {{"deltaXP", 1.5e308}}}};
    EXPECT_EQ(post("/rest/ios_sync", {{"token", "fb:ann"}}, most)->status, 200);
    EXPECT_EQ(post("/rest/ios_sync", {{"token", "fb:ann"}}, most)->status, 400);
    EXPECT_EQ(sync("fb:ann", {{"deltaChips", 1}}).at("chips"), 6);
}

// A device that saw no reply sends the same changes again, with what came since, under the same number.
TEST_F(ServerTest, ChangesThatComeAgainCountOnce) {
    start();
    const auto changes = [](double chips, double pool, bool claimed) -> Json {
        return {{"deltaChips", chips},
                {"deltaResources", {{"Resource.A", 2}}},
                {"slotMachines",
                 {{"m.SlotMachine0", {{"deltaBonusPool", pool}, {"claimedBonusPool", claimed}}}}}};
    };
    const auto sent = [&](const char* number, const Json& some) {
        return sync("fb:ann", some, Json::object(), number);
    };
    EXPECT_EQ(signIn("fb:ann", changes(500, 100, false), "e1 1").at("FBConnectBonusChipsAward"), 2000);
    EXPECT_EQ(signIn("fb:ann", changes(500, 100, false), "e1 2").at("FBConnectBonusChipsAward"), 2000);
    const auto expect = [](const Json& record, double chips, double pool) {
        EXPECT_EQ(record.at("chips"), chips);
        EXPECT_EQ(record.at("resources").at("Resource.A"), 2);
        EXPECT_EQ(record.at("slotMachines").at("m.SlotMachine0").at("bonusPool"), pool);
    };
    expect(sent("e1 3", changes(530, 140, false)), 100530, 140);
    expect(sent("e1 3", changes(530, 140, false)), 100530, 140);  // somebody repeats the request itself
    expect(sent("e1 1", changes(500, 100, false)), 100530, 140);  // and an old one comes late
    start();
    expect(sent("e1 4", changes(670, 25, true)), 100670, 25);  // paid out since, and opened anew
    for (int i = 1; i <= 40; ++i) sent(("other" + std::to_string(i) + " 1").c_str(), {{"deltaChips", 1}});
    time = time + 500 * 86400.;
    expect(sent("e1 4", changes(670, 25, true)), 100710, 25);  // from a telephone that lay in a drawer
    expect(sent("e1 5", changes(680, 25, true)), 100720, 25);
    EXPECT_EQ(signIn("fb:ann", Json::object(), "e2 1").at("FBConnectBonusChipsAward"), 0);
}

TEST_F(ServerTest, TheLatestNumbersStayAlsoInAFileOfEarlierVersions) {
    Database database(folder / "players.sqlite");
    database.run(
        "CREATE TABLE exchanges(player TEXT, exchange TEXT, changes TEXT, time REAL,"
        " PRIMARY KEY(player, exchange))");
    Players players(database);
    const auto isKnown = [&](const char* number) { return !players.taken("fb:ann", number).is_null(); };
    players.setTaken("fb:ann", "first", Json::object());
    database.run(
        "WITH RECURSIVE numbers(number) AS (SELECT 1 UNION ALL SELECT number+1 FROM numbers LIMIT 99999)"
        " INSERT INTO exchanges(player,exchange,changes) SELECT 'fb:ann',number,'{}' FROM numbers");
    EXPECT_TRUE(isKnown("first"));
    players.setTaken("fb:ann", "last", Json::object());
    EXPECT_FALSE(isKnown("first"));
    EXPECT_TRUE(isKnown("1") && isKnown("last"));
}

// The first one filled a pool that the second one knows from its sign-in only.
TEST_F(ServerTest, TwoDevicesFillOnePoolAndOneEmptiesIt) {
    start();
    signIn("fb:ann");
    const auto device = [&](const Json& symbols, double end, bool isPaidOut = false) {
        return sync(
                   "fb:ann", {{"slotMachines", {{"m.SlotMachine0", {{"claimedBonusPool", isPaidOut}}}}}},
                   {{"slotMachines", {{"m.SlotMachine0", {{"bonuses", symbols}, {"bonusExpireTime", end}}}}}})
            .at("slotMachines")
            .at("m.SlotMachine0");
    };
    device({"a", "b"}, 500);
    EXPECT_EQ(device({"a"}, 500).at("bonuses"), Json({"a", "b"}));
    EXPECT_EQ(device(Json::array(), 0).at("bonuses"), Json({"a", "b"}));
    EXPECT_EQ(device({"c"}, 500).at("bonuses"), Json({"a", "b", "c"}));
    EXPECT_EQ(device({"b"}, 900).at("bonuses"), Json({"b"}));
    const Json paidOut = device(Json::array(), 0, true);
    EXPECT_EQ(paidOut.at("bonuses"), Json::array());
    EXPECT_EQ(paidOut.at("bonusExpireTime"), 0);
}

TEST_F(ServerTest, ADamagedDatabaseIsKeptAsideAndTheServerStarts) {
    start();
    for (int i = 0; i < 60; ++i) signIn("fb:ann" + std::to_string(i));
    server.reset();
    std::ifstream file(folder / "data/players.sqlite", std::ios::binary);
    std::string bytes(std::istreambuf_iterator<char>(file), {});
    ASSERT_GT(bytes.size(), 20000u);
    std::string torn = bytes;
    std::fill(torn.begin() + 4096, torn.begin() + 16384, 'x');
    for (const std::string& damaged : {std::string("no database at all"), torn, bytes.substr(0, 5000)}) {
        write("data/players.sqlite", damaged);
        log.clear();
        start();
        EXPECT_NE(log.find("damaged"), std::string::npos) << log;
        EXPECT_TRUE(server->playerRecord("fb:ann1").is_null());
        signIn("fb:ann1");
        server.reset();
    }
    std::ifstream kept(folder / "data/players.sqlite.damaged1");
    EXPECT_EQ(std::string(std::istreambuf_iterator<char>(kept), {}), "no database at all");
}

TEST_F(ServerTest, AWalletOutlivesDamageBesideIt) {
    start();
    signIn("fb:ann");
    const auto win = [this](int number) {
        return sync("fb:ann", {{"deltaChips", 1}}, Json::object(), ("bet" + std::to_string(number)).c_str());
    };
    for (int i = 0; i < 200; ++i) win(i);
    const auto jackpots = [this] {
        return reply("/ia/ios_get_current_progressive_jackpot_data", {}, Json::object()).at("pj_data");
    };
    jackpots();
    time = time + 3600;
    const Json grown = jackpots();
    server.reset();
    std::ifstream file(folder / "data/players.sqlite", std::ios::binary);
    std::string bytes(std::istreambuf_iterator<char>(file), {});
    const std::size_t pageSize = 4096, page = bytes.find("bet77") / pageSize * pageSize;
    write("data/players.sqlite", bytes.replace(page, pageSize, pageSize, 'x'));
    Database(folder / "data/players.sqlite").run("SELECT 1");  // a start that ended before the wallets came
    start();
    EXPECT_EQ(win(199).at("chips"), 100200);  // whose answer was lost
    EXPECT_EQ(win(200).at("chips"), 100201);
    EXPECT_EQ(jackpots(), grown);
}

TEST_F(ServerTest, AWalletOutlivesDamageToTheIndexOfPlayers) {
    start();
    signIn("fb:ann", {{"deltaChips", 77}});
    server.reset();
    const std::filesystem::path file = folder / "data/players.sqlite";
    const std::size_t page = Database(file).run(
        "SELECT rootpage FROM sqlite_master WHERE name='sqlite_autoindex_players_1'")[0][0];
    std::ifstream stream(file, std::ios::binary);
    std::string bytes(std::istreambuf_iterator<char>(stream), {});
    write("data/players.sqlite", bytes.replace((page - 1) * 4096, 4096, 4096, 'x'));
    start();
    EXPECT_EQ(server->playerRecord("fb:ann").at("chips"), 100077);
}

// The file itself is whole then, and says nothing of it.
TEST_F(ServerTest, ATextThatWasDamagedKeepsNobodyOut) {
    start();
    signIn("fb:ann");
    for (const char* message : {"one", "two"})
        server->sendToInbox("fb:ann", Json::object(), {{"message", message}});
    server.reset();
    std::ifstream file(folder / "data/players.sqlite", std::ios::binary);
    std::string bytes(std::istreambuf_iterator<char>(file), {});
    for (const char* text : {"slotMachines", "one"}) bytes.replace(bytes.find(text), 3, 3, '\0');
    write("data/players.sqlite", bytes);
    start();
    EXPECT_EQ(readObject(signIn("fb:ann"), "player_data").at("chips"), 100000);
    EXPECT_EQ(reply("/rest/ios_inbox", {{"token", "fb:ann"}}).at("inbox_items")[0].at("message"), "two");
}

TEST_F(ServerTest, StartsOnAFullDisk) {
    start();
    signIn("fb:ann");
    server.reset();
    rlimit before{};
    getrlimit(RLIMIT_FSIZE, &before);
    const rlimit none{0, before.rlim_max};
    const auto handler = signal(SIGXFSZ, SIG_IGN);
    setrlimit(RLIMIT_FSIZE, &none);
    EXPECT_NO_THROW(start());
    setrlimit(RLIMIT_FSIZE, &before);
    signal(SIGXFSZ, handler);
    ASSERT_TRUE(server);
    EXPECT_EQ(sync("fb:ann", {{"deltaChips", 5}}).at("chips"), 100005);  // there is room again
}

TEST_F(ServerTest, UnknownTokensAreErrors) {
    start();
    for (const char* token : {"", "fb:", "fb:nobody", "ann", "fb:../x", "fb:a'--"}) {
        EXPECT_EQ(post("/rest/ios_sync", {{"token", token}}, Json::object())->status, 401) << token;
    }
    EXPECT_EQ(post("/rest/ios_content", {{"token", "fb:a b"}}, Json::object())->status, 401);
    EXPECT_TRUE(server->playerRecord("fb:nobody").is_null());
    EXPECT_EQ(log.find("fb:"), std::string::npos);
}

TEST_F(ServerTest, AGiftIsCreditedOnce) {
    start();
    signIn("fb:ann");
    server->sendToInbox("fb:ann", {{"Resource.A", "2"}},
                        {{"action", "requestCollectionItem"}, {"message", "Hi"}});
    const Json items =
        reply("/rest/ios_inbox", {{"token", "fb:ann"}}, {{"accessToken", "x"}}).at("inbox_items");
    ASSERT_EQ(items.size(), 2u);
    EXPECT_EQ(items[0].at("item").at("imageURL"),
              "https://" + server->host() + "/s/corvel/i/collection_items/a.png");

    const auto text = [](const Json& item, const char* key) { return item.at(key).get<std::string>(); };
    const httplib::Params answer = {{"token", "fb:ann"},
                                    {"rid", text(items[0], "id")},
                                    {"payload", text(items[0], "payload")},
                                    {"payloadToken", text(items[0], "payloadToken")}};
    signIn("fb:bob");
    httplib::Params stolen = answer;
    stolen.find("token")->second = "fb:bob";
    EXPECT_EQ(reply("/rest/acceptRequest", stolen), Json::object());
    EXPECT_EQ(reply("/rest/acceptRequest", answer).at("resourcesChanged"), Json({{"Resource.A", "2"}}));
    EXPECT_EQ(reply("/rest/acceptRequest", answer), Json::object());

    Json gift = {{"accessToken", "x"},
                 {"rid", items[1].at("id")},
                 {"payload", "guess"},
                 {"payloadToken", items[1].at("payloadToken")}};
    EXPECT_EQ(reply("/rest/ios_accept_inbox_item", {{"token", "fb:ann"}}, gift), Json::object());
    gift["payload"] = items[1].at("payload");
    EXPECT_EQ(reply("/rest/ios_accept_inbox_item", {{"token", "fb:ann"}}, gift).at("resourcesChanged"),
              Json({{"Resource.CasinoChips", "5000"}}));
    EXPECT_EQ(server->playerRecord("fb:ann").at("chips"), 105000);
    EXPECT_EQ(server->playerRecord("fb:ann").at("resources").at("Resource.A"), 2);

    EXPECT_TRUE(reply("/rest/ios_inbox", {{"token", "fb:ann"}}, Json::object()).at("inbox_items").empty());
    time = time + 86400;
    EXPECT_EQ(reply("/rest/ios_inbox", {{"token", "fb:ann"}}, Json::object()).at("inbox_items").size(), 1u);
}

TEST_F(ServerTest, ClaimsAreGrantedOnceAPeriod) {
    options.promoCodes = {{"WELCOME", 700}};
    start();
    signIn("fb:ann");
    const httplib::Params ann = {{"token", "fb:ann"}};
    EXPECT_EQ(reply("/rest/claimDailyBonus", ann), Json({{"bonus", 5000}}));
    EXPECT_EQ(reply("/rest/claimWeeklyBonus", ann), Json({{"bonus", 12000}}));
    time = time + 3600;
    const Json refused = reply("/rest/claimDailyBonus", ann);
    EXPECT_TRUE(refused.contains("message"));
    EXPECT_EQ(refused.at("currentServerTime").get<double>() - refused.at("collected").get<double>(), 3600);
    time = time + 86400;
    EXPECT_EQ(reply("/rest/claimDailyBonus", ann), Json({{"bonus", 5000}}));
    EXPECT_TRUE(reply("/rest/claimWeeklyBonus", ann).contains("message"));

    const httplib::Params code = {{"token", "fb:ann"}, {"promocode", "WELCOME"}};
    EXPECT_EQ(reply("/rest/claimPromoCodeBonus", code), Json({{"bonus", 700}}));
    EXPECT_EQ(reply("/rest/claimPromoCodeBonus", code), Json({{"message", "invalid code"}}));
    // Who saw no reply asks again under the same number.
    signIn("fb:bob");
    const httplib::Params bob = {{"token", "fb:bob"}, {"promocode", "WELCOME"}};
    for (const char* path :
         {"/rest/claimPromoCodeBonus", "/rest/claimDailyBonus", "/rest/claimWeeklyBonus"}) {
        const Json granted = reply(path, bob, nullptr, "c1");
        EXPECT_TRUE(granted.contains("bonus"));
        EXPECT_EQ(reply(path, bob, nullptr, "c1"), granted);
        EXPECT_TRUE(reply(path, bob, nullptr, "c2").contains("message"));
    }
    EXPECT_FALSE(
        readText(reply("/rest/ios_get_win_token", {{"token", "fb:ann"}, {"winType", "3"}}), "winToken")
            .empty());
}

// The game's own server reads the clock of the device.
TEST_F(ServerTest, AClockThatRanAheadOnceClosesNothingForYears) {
    start();
    const httplib::Params ann = {{"token", "fb:ann"}};
    const auto claims = [&](double wait) {
        time = time + wait;
        return reply("/rest/claimDailyBonus", ann).contains("bonus");
    };
    const auto gifts = [&] { return reply("/rest/ios_inbox", ann, Json::object()).at("inbox_items").size(); };
    signIn("fb:ann");
    constexpr double years = 3 * 365 * 86400.;
    EXPECT_TRUE(claims(years));
    EXPECT_EQ(gifts(), 1u);
    EXPECT_FALSE(claims(-years));
    EXPECT_EQ(gifts(), 1u);
    EXPECT_TRUE(claims(86400));
    EXPECT_EQ(gifts(), 2u);
}

TEST_F(ServerTest, TheLatestWinnerStandsFirstWhateverTheClockSaid) {
    start();
    const auto newestAfterWinOf = [&](const char* player) {
        signIn(player);
        const Json won = reply("/rest/ios_collect_progressive_jackpot", {{"token", player}},
                               {{"slotMachineID", "m.SlotMachine0"}});
        return won.at("pj_data").at("leaderboards").at("ProgressiveJackpot.one")[0].at("playerName");
    };
    time = time + 1e8;
    EXPECT_EQ(newestAfterWinOf("fb:ann"), "ann");
    time = time - 1e8;
    EXPECT_EQ(newestAfterWinOf("fb:bob"), "bob");
}

TEST_F(ServerTest, AGuestsDeviceClaimsLikeAPlayer) {
    start();
    const httplib::Params guest = {{"token", "IDFA:0a1b-2c"}, {"promocode", "WELCOME"}};
    EXPECT_EQ(reply("/rest/claimDailyBonus", guest), Json({{"bonus", 5000}}));
    EXPECT_TRUE(reply("/rest/claimDailyBonus", guest).contains("message"));
    EXPECT_EQ(reply("/rest/claimPromoCodeBonus", guest), Json({{"bonus", 25000}}));
    EXPECT_EQ(reply("/rest/claimPromoCodeBonus", guest), Json({{"message", "invalid code"}}));
}

TEST_F(ServerTest, JackpotsGrowAndAWonOneIsCreditedToAPlayer) {
    start();
    signIn("fb:ann");
    const auto snapshot = [&] {
        return reply("/ia/ios_get_current_progressive_jackpot_data", {}, Json::object()).at("pj_data");
    };
    EXPECT_EQ(snapshot().at("values").at("ProgressiveJackpot.one"), 100000);
    time = time + 43200;
    EXPECT_EQ(snapshot().at("values").at("ProgressiveJackpot.one"), 150000);
    const Json spins{{"slotMachineID", "m.SlotMachine0"}, {"deltaSpins", 1}};  // whoever plays them
    reply("/ia/ios_update_progressive_jackpot", {}, spins);
    const Json filled = reply("/rest/ios_update_progressive_jackpot", {{"token", "fb:ann"}}, spins);
    EXPECT_EQ(filled.at("pj_data").at("values").at("ProgressiveJackpot.one"), 150002);

    const Json won = reply("/rest/ios_collect_progressive_jackpot", {{"token", "fb:ann"}},
                           {{"slotMachineID", "m.SlotMachine0"}});
    EXPECT_EQ(won.at("pj_payout"), 150002);
    EXPECT_EQ(won.at("pj_data").at("values").at("ProgressiveJackpot.one"), 100000);
    EXPECT_EQ(won.at("pj_data").at("lastDecrements").at("ProgressiveJackpot.one"), 50002);
    const Json& winner = won.at("pj_data").at("leaderboards").at("ProgressiveJackpot.one")[0];
    EXPECT_EQ(winner.at("playerName"), "ann");
    EXPECT_EQ(server->playerRecord("fb:ann").at("chips"), 250002);

    const Json fed = reply("/ia/ios_update_mega_progressive_jackpot", {},
                           {{"slotMachineID", "m.SlotMachine41"}, {"bet", 99}});
    EXPECT_EQ(fed.at("mega_pj_payout"), 0);
    EXPECT_EQ(post("/ia/ios_update_mega_progressive_jackpot", {}, {{"slotMachineID", "m"}})->status, 400);
}

TEST_F(ServerTest, AJackpotAskedForAgainUnderItsNumberIsWonOnce) {
    start();
    signIn("fb:ann");
    signIn("fb:bob");
    const auto collect = [&](const char* path, const char* token, const char* device, const char* number) {
        return reply(path, {{"token", token}}, {{"slotMachineID", "m.SlotMachine0"}, {"IDFA", device}},
                     number)
            .at("pj_payout")
            .get<double>();
    };
    const char* const players = "/rest/ios_collect_progressive_jackpot";
    const char* const guests = "/ia/ios_collect_progressive_jackpot";
    EXPECT_EQ(collect(players, "fb:ann", "", "j1"), 100000);  // a pot grows once somebody has seen it
    time = time + 43200;
    EXPECT_EQ(collect(players, "fb:ann", "", "j1"), 100000);
    EXPECT_EQ(server->playerRecord("fb:ann").at("chips"), 200000);
    EXPECT_EQ(collect(players, "fb:bob", "", "j1"), 150000);  // numbers are each player's own
    time = time + 43200;
    EXPECT_EQ(collect(guests, "", "IDFA:0a1b-2c", "j1"), 150000);
    start();
    time = time + 86400;
    EXPECT_EQ(collect(guests, "", "IDFA:0a1b-2c", "j1"), 150000);
    EXPECT_EQ(collect(guests, "", "IDFA:0a1b-2c", "j2"), 200000);
}

TEST_F(ServerTest, ABetForATierPlaysOnceUnderItsNumber) {
    start();
    const auto potAfterBet = [&](const char* number) {
        return reply("/ia/ios_update_mega_progressive_jackpot", {},
                     {{"slotMachineID", "m.SlotMachine41"}, {"bet", 9999}, {"IDFA", "IDFA:0a1b-2c"}}, number)
            .at("pj_data")
            .at("values")
            .at("mega.silver")
            .get<double>();
    };
    const double first = potAfterBet("b1");
    EXPECT_EQ(potAfterBet("b1"), first);
    EXPECT_NE(potAfterBet("b2"), first);
}

TEST_F(ServerTest, TierJackpotsPayBackAHundredthOfTheBets) {
    Database database(folder / "jackpots.sqlite");
    const GameDocument document(options.gameDataFile);
    Random random(11);
    Jackpots jackpots(database, document, random);
    Database::Transaction transaction(database);
    const double bet = 100000;
    double won = 0;
    int wins = 0;
    constexpr int spins = 80000;
    for (int i = 0; i < spins; ++i) {
        const double payout = jackpots.playTier(bet, {"ann", "m"}, 0);
        won += payout;
        wins += payout > 0;
    }
    EXPECT_GT(wins, 10);
    EXPECT_NEAR(won / (bet * spins), 0.01, 0.004);
}
