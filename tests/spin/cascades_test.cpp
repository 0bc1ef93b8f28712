// Windows whose winning cells leave and are filled again.
#include <gtest/gtest.h>

#include "machines/spin/cascade.h"
#include "machines/spin/spin.h"
#include "spin/sample_sheets.h"

namespace {

Strip stripOf(SpinSheet& sheet, std::initializer_list<std::string_view> names) {
    Strip strip;
    for (const auto name : names) strip.push_back(symbolFromName(sheet.family, name));
    return strip;
}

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

// Three bonus symbols stand in the landing window, a fourth falls in; the table ends at four.
TEST(Dravin, countsTheBonusSymbolsOfTheLastWindow) {
    SpinSheet sheet = sample::sheetOf(SlotFamily::Dravin);
    auto& game = std::get<DravinSheet>(sheet.game);
    for (std::size_t reel = 0; reel < game.normal.size(); ++reel)
        game.normal[reel] =
            stripOf(sheet, {reel < 3 ? "Bonus" : "CC", "AA", "DD", "EE", reel == 3 ? "Bonus" : "FF"});
    EXPECT_EQ(dravinSpin(sheet, {0, 0, 0, 0, 0}).freeSpins, 15);
    EXPECT_EQ(dravinSpin(sheet, {0, 0, 0, 0, 2}).freeSpins, 10);
    game.normal[4] = game.normal[3];
    EXPECT_EQ(dravinSpin(sheet, {0, 0, 0, 0, 0}).freeSpins, 15);
    EXPECT_EQ(dravinSpin(sheet, {0, 0, 1, 0, 0}).freeSpins, 0);
}

TEST(Dravin, endsEvenWhereEveryWindowPays) {
    SpinSheet sheet = sample::sheetOf(SlotFamily::Dravin);
    for (Strip& strip : std::get<DravinSheet>(sheet.game).normal) strip = stripOf(sheet, {"AA"});
    const SpinResult result = dravinSpin(sheet, {0, 0, 0, 0, 0});
    EXPECT_EQ(result.steps.size(), std::size_t{longestCascade});
    EXPECT_TRUE(result.steps.back().removed.empty());
}

}  // namespace
