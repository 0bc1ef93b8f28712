// Windows whose winning cells leave and are filled again.
#include <gtest/gtest.h>

#include <cmath>

#include "machines/spin/cascade.h"
#include "machines/spin/spin_lines.h"
#include "spin/sample_sheets.h"

namespace {

Strip stripOf(SpinSheet& sheet, std::initializer_list<std::string_view> names) {
    Strip strip;
    for (const auto name : names) strip.push_back(symbolFromName(sheet.family, name));
    return strip;
}

// Forcing all stops makes the result depend on the strips alone; the seed just has to be the same
// each time.
SpinResult dravinSpin(const SpinSheet& sheet, std::array<int, maxReels> stops) {
    Random random(1);
    const ForcedSpin forced{stops};
    return spin(sheet, {}, random, &forced);
}

TEST(Dravin, fillsTheGapsFromAboveTheWindow) {
    const SpinResult result = dravinSpin(sample::sheetOf(SlotFamily::Dravin), {0, 0, 0, 0, 0});
    ASSERT_EQ(result.steps.size(), 3U);
    EXPECT_EQ(result.steps[1].stops, (std::array{5, 5, 5, 5, 5}));
    EXPECT_EQ(result.steps[2].stops, (std::array{4, 4, 4, 4, 4}));
    EXPECT_EQ(result.steps[0].removed.count(), 5);
    EXPECT_TRUE(result.steps[2].removed.empty());
    EXPECT_EQ(result.window, result.steps[0].window);
}

// Three bonus symbols stand in the landing window, a fourth falls in; the table ends at four, and a fifth one
// awards nothing.
TEST(Dravin, countsTheBonusSymbolsOfTheLastWindow) {
    SpinSheet sheet = sample::sheetOf(SlotFamily::Dravin);
    auto& game = std::get<DravinSheet>(sheet.game);
    // At stop 0 all reels show AA in their second cell, and that line makes a cell leave each
    // reel. Reel 3 keeps its Bonus in the last place of the strip, just above the window, so it
    // drops in with the first fall.
    for (std::size_t reel = 0; reel < game.normal.size(); ++reel)
        game.normal[reel] =
            stripOf(sheet, {reel < 3 ? "Bonus" : "CC", "AA", "DD", "EE", reel == 3 ? "Bonus" : "FF"});
    EXPECT_EQ(dravinSpin(sheet, {0, 0, 0, 0, 0}).freeSpins, 15);
    // Stop 2 takes AA out of the last reel's window. Nothing falls on reel 3, and the three bonus
    // symbols that landed earn 10.
    EXPECT_EQ(dravinSpin(sheet, {0, 0, 0, 0, 2}).freeSpins, 10);
    // Now the last reel also has a Bonus waiting above its window, which brings the count to five.
    game.normal[4] = game.normal[3];
    EXPECT_EQ(dravinSpin(sheet, {0, 0, 0, 0, 0}).freeSpins, 0);
}

// With strips of one symbol each window wins, so only the limit can end the cascade. The last step
// counts towards longestCascade but removes nothing, as no window follows it.
TEST(Dravin, endsEvenWhereEveryWindowPays) {
    SpinSheet sheet = sample::sheetOf(SlotFamily::Dravin);
    for (Strip& strip : std::get<DravinSheet>(sheet.game).normal) strip = stripOf(sheet, {"AA"});
    const SpinResult result = dravinSpin(sheet, {0, 0, 0, 0, 0});
    EXPECT_EQ(result.steps.size(), std::size_t{longestCascade});
    EXPECT_TRUE(result.steps.back().removed.empty());
}

TEST(Tumble, eachFurtherWindowPaysOneTimeMore) {
    const TumbleSheet sheet = readTumbleSheet(parseObject(sample::tumble), "normal");
    const Json names = parseObject(
        R"({"a":"Symbol.Minor1","b":"Symbol.Minor2","c":"Symbol.Minor3","d":"Symbol.Minor4","e":"Symbol.Minor5"})");
    const auto columns = [&](std::initializer_list<std::string_view> texts) {
        Json list = Json::array();
        for (const auto text : texts) {
            Json column = Json::array();
            for (const char letter : text) column.push_back(names[std::string(1, letter)]);
            list.push_back(column);
        }
        return list;
    };
    // Each string is a reel from top to bottom, and each refill string lists the cells that fall
    // into it in order. The middle row aaade pays 10. The a's leave, the b's drop to the middle,
    // and bbbde pays 4 times 2. After the next fall the row reads cdede and pays nothing, hence 10
    // + 8 + 0 = 18. The wins list keeps the plain 4, before multiplication.
    Json line{{"window", columns({"bac", "bac", "bac", "ddd", "eee"})},
              {"refill", columns({"cd", "dc", "ee", "", ""})}};
    const Json answer = answerSpinLine(sheet, line);
    EXPECT_EQ(answer["payout"], 18);
    EXPECT_EQ(answer["freeSpins"], 0);
    EXPECT_EQ(answer["tumbles"], parseList("[10,8,0]"));
    EXPECT_EQ(answer["wins"], parseList(R"([{"pay":10,"symbol":"Symbol.Minor1","count":3,"index":0},
                                            {"pay":4,"symbol":"Symbol.Minor2","count":3,"index":0}])"));
    // Reel 1 now has one refill cell but loses two, so the line can't be played to its end and
    // must be refused.
    line["refill"][1].erase(1);
    EXPECT_THROW(answerSpinLine(sheet, line), DocumentError);
}

// Each reel's cells are alike, so a window's middle row is full of the paying symbol with a known chance. The
// first two come from the landing tables, the later ones from the others.
TEST(Tumble, aLongRunPaysWhatAllCascadesPay) {
    Json text = parseObject(sample::tumble);
    for (const char* name : {"normal", "normal_tumble"}) {
        text["parsChoices"][name]["payTable"] = {{"Symbol.Minor1", {{"5", 8}}}};
        text["parsChoices"][name]["reels"]["Symbol.Minor2"] = {1, 1, 1, 1, 1};
    }
    text["parsChoices"]["normal"]["reels"]["Symbol.Minor1"] = {4, 4, 4, 4, 4};
    text["parsChoices"]["normal_tumble"]["reels"]["Symbol.Minor1"] = {9, 9, 9, 9, 9};
    const TumbleSheet sheet = readTumbleSheet(text, "normal");
    double exact = 0, reached = 1;
    // `reached` is the chance that this window and all before it paid: 0.8^5 = 0.328 for the
    // first, 0.107 for the second. Each adds 8 times its multiplier, which stops growing at 5. The
    // loop ends one short of longestCascade because the last permitted window pays nothing.
    for (int window = 1; window < longestCascade; ++window) {
        reached *= std::pow(window <= 2 ? 0.8 : 0.9, 5);
        exact += reached * 8 * std::min(window, 5);
    }
    Random random(3);
    constexpr int spins = 300'000;
    double sum = 0, squares = 0;
    for (int n = 0; n < spins; ++n) {
        const double pay = spinTumble(sheet, false, random).payout;
        sum += pay;
        squares += pay * pay;
    }
    const double mean = sum / spins;
    // Allows three standard errors, estimated from the spread of the pays themselves.
    EXPECT_NEAR(mean, exact, 3 * std::sqrt((squares / spins - mean * mean) / spins));
}

// Full of special symbols: three scatters leave and win free spins, and no more fall after them.
TEST(Tumble, scattersTreasuresAndBogasFallByTheirRules) {
    Json text = parseObject(sample::tumble);
    for (const char* name : {"normal", "normal_tumble"})
        for (const char* symbol : {"Scatter0", "Boga0", "Treasure0", "Bonus0", "Major1"})
            text["parsChoices"][name]["reels"][std::string("Symbol.") + symbol] = {3, 3, 3, 3, 3};
    Random random(9);
    int awards = 0;
    for (const char* mechanic : {"tumble", "tumbleBoga"}) {
        text["mechanic"] = mechanic;
        const TumbleSheet sheet = readTumbleSheet(text, "normal");
        int bogas = 0;
        for (int n = 0; n < 2000; ++n) {
            const ClassicResult result = spinTumble(sheet, false, random);
            bogas += result.boga.count();
            awards += result.freeSpins > 0;
            // Five is the award for one set of scatters; a higher figure would mean that more had
            // landed during the cascade.
            EXPECT_LE(result.freeSpins, 5);
            for (const CascadeStep& step : result.steps)
                EXPECT_TRUE(findCells(step.window, PClassic_SymbolIDs_New::BONUS).empty());
            // Only the last window has to be free of treasures; earlier ones may still show them.
            EXPECT_TRUE(findCells(result.steps.back().window, PClassic_SymbolIDs_New::TREASURE).empty());
            EXPECT_TRUE(spinTumble(sheet, true, random).scatters.empty());
        }
        // Bogas have to turn up under tumbleBoga and stay away under tumble, although the reels
        // carry them in both cases.
        EXPECT_EQ(bogas > 0,
                  sheet.landing.mechanic == ClassicMechanic::Tumble && text["mechanic"] == "tumbleBoga");
    }
    // Without enough awards the upper limit above would hold trivially.
    EXPECT_GT(awards, 100);
}

}  // namespace
