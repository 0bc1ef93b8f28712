/*
 * Checks line wins, scatter awards and named tests of the third-party machines by altering the
 * sample sheet and playing single forced spins. spinLine builds strips for a wanted row and
 * returns the result, so the pay cases need only symbols and pays. The other tests edit the parsed
 * sheet themselves and fix the mystery symbol and the changed reels, which a spin would otherwise
 * draw.
 */
#include "machines/spin/thirdparty.h"

#include <gtest/gtest.h>

#include "base/number_text.h"
#include "machines/spin/spin.h"
#include "spin/sample_sheets.h"

namespace {

// The five symbols stand in the top row, which is the only line.
SpinResult spinLine(std::string_view symbols, const Json& pays) {
    Json text = parseObject(sample::thirdparty);
    text["lines"] = parseList("[[0,0,0,0,0]]");
    text["pars"]["paytable"] = pays;
    // Clearing keeps it a list, so the new strips can be appended. Each starts with its wanted
    // symbol, which the all-zero stops put into row 0.
    text["reels"].clear();
    for (const std::string& name : split(symbols, ' '))
        text["reels"].push_back({name, "L5", "L5", "L5", "L5"});
    Random random(1);
    const ForcedSpin forced{.stops = std::array<int, maxReels>{},
                            .mystery = symbolFromName(SlotFamily::ThirdParty, "M3")};
    return spin(readSpinSheet(SlotFamily::ThirdParty, text), {}, random, &forced);
}

TEST(ThirdParty, aRunPaysAsItsSymbolOrAsItsWilds) {
    struct Case {
        std::string_view line, pays;
        double pay;
        std::string_view symbol;
        int count;
        std::vector<int> reels;  // that shine
    };
    // The better reading of a line wins. W1 W1 H2 H2 pays 10 as four H2 and not 3 as two wilds,
    // while W1 W1 W1 L3 pays 25 as wilds and not 2 as four L3. In the third case the wilds pay
    // although they are not adjacent. B1 is worth 9 at any count but never pays on a line, and it
    // blocks the run behind it. S1 counts as the mystery symbol M3.
    const Case cases[] = {
        {"W1 W1 H2 H2 L1", R"({"H2":{"4":10},"W1":{"2":3}})", 10, "H2", 4, {0, 1, 2, 3}},
        {"W1 W1 W1 L3 H1", R"({"L3":{"4":2},"W1":{"3":25}})", 25, "W1", 3, {0, 1, 2}},
        {"H1 W1 H1 W1 M2", R"({"H1":{"4":1},"W1":{"2":3}})", 3, "W1", 2, {1, 3}},
        {"W1 W1 B1 H1 H1", R"({"W1":{"2":3},"B1":[9,9,9,9,9,9]})", 3, "W1", 2, {0, 1}},
        {"B1 H1 H1 H1 H1", R"({"H1":{"4":5},"B1":[9,9,9,9,9,9]})", 0, "", 0, {}},
        {"S1 M3 S1 H1 H1", R"({"M3":{"3":"0.25"}})", 0.25, "M3", 3, {0, 1, 2}},
    };
    for (const Case& test : cases) {
        const SpinResult result = spinLine(test.line, parseObject(test.pays));
        EXPECT_EQ(result.payout, test.pay) << test.line;
        ASSERT_EQ(result.winLines.size(), test.pay > 0 ? 1U : 0U) << test.line;
        // A losing line has no entry to look at, so the checks below would read past the end.
        if (test.pay == 0) continue;
        EXPECT_EQ(symbolName(SlotFamily::ThirdParty, result.winLines[0].symbol), test.symbol) << test.line;
        EXPECT_EQ(result.winLines[0].count, test.count) << test.line;
        CellSet lit;
        for (const int reel : test.reels) lit.add(reel, 0);
        EXPECT_EQ(result.winLines[0].cells, lit) << test.line;
    }
}

TEST(ThirdParty, freeSpinsFollowTheirListForAnyNumberOfScatters) {
    Json text = parseObject(sample::thirdparty);
    text["pars"]["free_spins"] = {0, 0, 3, 10};
    const SpinSheet sheet = readSpinSheet(SlotFamily::ThirdParty, text);
    // The generator starts from the same seed in each call, so the awards differ only through the
    // reels that change strips.
    const auto award = [&](const ReelMask& changed) {
        Random random(1);
        const ForcedSpin forced{.mystery = symbolFromName(SlotFamily::ThirdParty, "M1"),
                                .changedReels = changed};
        return spin(sheet, {}, random, &forced).freeSpins;
    };
    // Each of the first three reels shows one, but none on its other strip.
    EXPECT_EQ(award({}), 10);
    // One changed reel leaves two scatters, and entry 2 of the list is 3. With two changed reels,
    // entry 1 gives 0.
    EXPECT_EQ(award({true}), 3);
    EXPECT_EQ(award({true, true}), 0);
}

TEST(ThirdParty, aNamedTestFixesTheMysterySymbolAndTheChangedReels) {
    Json text = parseObject(sample::thirdparty);
    // H9 is no symbol of this family, so "strange" is left out while the sheet itself is still
    // read.
    text["tests"] = parseObject(R"({"some":{"symbolToUse":"H3","reelsToReplace":[0,1,0,1,0]},
        "strange":{"symbolToUse":"H9","reelsToReplace":[0,1,0,1,0]}})");
    const SpinSheet sheet = readSpinSheet(SlotFamily::ThirdParty, text);
    ASSERT_TRUE(sheet.findTest("some"));
    EXPECT_FALSE(sheet.findTest("strange"));
    Random random(1);
    const SpinResult result = spin(sheet, {}, random, sheet.findTest("some"));
    EXPECT_EQ(symbolName(SlotFamily::ThirdParty, result.mystery), "H3");
    // The list of the named test applies, not that of the replacement also called "some", which
    // changes the fourth reel alone.
    EXPECT_EQ(result.changedReels, (ReelMask{false, true, false, true, false}));
}

}  // namespace
