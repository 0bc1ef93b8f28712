#include "machines/spin/doziviz.h"

#include <gtest/gtest.h>

#include "machines/spin/whole_game.h"
#include "spin/sample_sheets.h"

namespace {

// Strips of three symbols show all of them.
SpinSheet sheetShowing(std::string_view reels) {
    Json text = parseObject(sample::doziviz);
    text["reels_hades"] = text["reels_zeus"] = parseList(reels);
    return readSpinSheet(SlotFamily::Doziviz, text);
}

SpinResult spinOnce(const SpinSheet& sheet, const SpinState& state = {}) {
    Random random(1);
    const ForcedSpin forced{std::array<int, maxReels>{}};
    return spin(sheet, state, random, &forced);
}

TEST(Doziviz, scatterCellsCountAndNotTheirReels) {
    const SpinSheet three = sheetShowing(
        R"([["BONUS","BONUS","K"],["Q","BONUS","J"],["T","K","J"],["K","J","Q"],["Q","K","T"]])");
    const SpinState hades{true, ReelSet::Hades}, zeus{true, ReelSet::Zeus};
    EXPECT_TRUE(spinOnce(three).choosesFreeSpins);
    EXPECT_EQ(spinOnce(three).freeSpins, 0);
    EXPECT_EQ(spinOnce(three, hades).freeSpins, 5);
    EXPECT_EQ(spinOnce(three, zeus).freeSpins, 3);
    EXPECT_FALSE(spinOnce(three, zeus).choosesFreeSpins);

    const SpinSheet six = sheetShowing(
        R"([["BONUS","BONUS","K"],["BONUS","BONUS","J"],["BONUS","BONUS","J"],["K","J","Q"],["Q","K","T"]])");
    EXPECT_EQ(spinOnce(six).payout, 150);  // as five, for each of three lines
}

// The wild's reel covers the scatter that stood on it, and a "W" is no wild here.
TEST(Doziviz, aWildOfZeusFillsItsReel) {
    const SpinSheet sheet = sheetShowing(
        R"([["A","BONUS","A"],["WP1","BONUS","J"],["A","BONUS","A"],["W","J","Q"],["Q","K","T"]])");
    const SpinResult result = spinOnce(sheet, {true, ReelSet::Zeus});
    EXPECT_EQ(result.scatters.count(), 2);
    EXPECT_EQ(result.freeSpins, 0);
    EXPECT_EQ(result.payout, 10 + 10 + 3);
    for (const WinLine& win : result.winLines) EXPECT_EQ(win.count, 3);
}

// Each line pays one, and no free spin wins another: 15 times 4, or 5 times 1, for one bet.
TEST(Doziviz, bothChoicesAreEquallyOftenTaken) {
    Json text = parseObject(sample::doziviz);
    for (const char* reels : {"reels_hades", "reels_zeus"})
        for (Json& strip : text[reels]) strip = {"A"};
    text["reels_hades"][0] = {"BONUS"};
    text["paytable"] = {{"A", {{"5", 1}}}, {"BONUS", {{"3", 4}}}};
    text["free_spins"] = {{"hades", 0}, {"zeus", 0}};
    text["multipliers"] = {1};
    const SpinSheet sheet = readSpinSheet(SlotFamily::Doziviz, text);
    Random random(5);
    SpinResult scratch;
    int hades = 0;
    for (int n = 0; n < 2000; ++n) {
        const double won = playWholeGame(sheet, 1, random, scratch).totalBets;
        ASSERT_TRUE(won == 4 + 15 * 4 || won == 4 + 5) << won;
        hades += won > 9;
    }
    EXPECT_NEAR(hades, 1000, 70);
    EXPECT_EQ(playWholeGame(sheet, 1, random, scratch, BonusChoice::First).totalBets, 4 + 15 * 4);
    EXPECT_EQ(playWholeGame(sheet, 1, random, scratch, BonusChoice::Second).totalBets, 4 + 5);
}

}  // namespace
