// What one spin leaves to the next: held wilds, picks, reel sets, forced outcomes from the sheet.
#include "machines/spin/spin.h"

#include <gtest/gtest.h>

#include "spin/sample_sheets.h"

namespace {

// Fixes only the positions; the other fields of the forced spin keep their defaults.
ForcedSpin stops(std::array<int, maxReels> positions) { return {positions}; }

CellSet cell(int reel, int row) {
    CellSet cells;
    cells.add(reel, row);
    return cells;
}

// Plays the landing spin and then four respins, feeding the wilds of each result into the next
// state. The wild goes from reel 4 to reel 0 in row 2, and each step but the last grants one more
// spin.
TEST(Spins, aWildWalksOneReelToTheLeftInEachRespin) {
    const SpinSheet sheet = sample::sheetOf(SlotFamily::ZuraRuza);
    const ForcedSpin landing = stops({0, 3, 2, 0, 0});  // a wild on the fifth reel, bottom row
    // Stop 3 on the fifth reel shows Minor2, Major1, Minor3, so the respins land no new wild and
    // the walking one is alone.
    const ForcedSpin nothing = stops({0, 3, 2, 0, 3});
    Random random(1);
    SpinState state{false, ReelSet::Wild};
    // The first spin is a paid one and must drop this wild; otherwise the first comparison would
    // find two cells.
    state.wilds = cell(2, 0);  // of an earlier series
    SpinResult result = spin(sheet, state, random, &landing);
    for (int reel = 4; reel > 0; --reel) {
        EXPECT_EQ(result.wilds, cell(reel, 2));
        EXPECT_EQ(result.freeSpins, 1);
        // The wild must also be in the window, since these stops alone would not show it there
        // after the first spin.
        EXPECT_EQ(symbolName(sheet.family, result.window.at(reel, 2)), "Wild");
        state.free = true;
        state.wilds = result.wilds;
        result = spin(sheet, state, random, &nothing);
    }
    EXPECT_EQ(result.wilds, cell(0, 2));
    EXPECT_EQ(result.freeSpins, 0);
}

TEST(Spins, freeSpinsOfTheBonusReelsHoldTheirWildsAndMultiply) {
    const SpinSheet sheet = sample::sheetOf(SlotFamily::ZuraRuza);
    // On the free strips only the second reel shows a wild: stop 1 gives Minor1, Wild, Minor3,
    // hence the cell in row 1.
    const ForcedSpin forced = stops({3, 1, 2, 0, 0});
    Random random(1);
    SpinState state{true};
    state.wilds = cell(1, 0);
    const SpinResult once = spin(sheet, state, random, &forced);
    CellSet held = cell(1, 0);
    held.add(1, 1);  // landed in this spin
    EXPECT_EQ(once.wilds, held);
    // Guards the last check, which would hold trivially if both payouts were 0.
    EXPECT_GT(once.payout, 0);
    EXPECT_TRUE(once.pickItems.empty());
    state.freeSpinMultiplier = 3;
    // The held wilds in the state are still those of the first call, so the two spins differ only
    // in the multiplier.
    EXPECT_EQ(spin(sheet, state, random, &forced).payout, 3 * once.payout);
}

TEST(Spins, threeBonusReelsOpenAPickOfTheItemsForTheirCells) {
    Json text = parseObject(sample::zuraruza);
    // Two neighbouring Bonus cells let the first reel count 2, 1 or 0 at stops 0, 1 and 2. With
    // one each on the second and third reels that makes 4, 3 or 2 cells.
    text["reels_bonus"][0] = {"Bonus", "Bonus", "Minor1", "Minor2", "Minor3"};
    const SpinSheet sheet = readSpinSheet(SlotFamily::ZuraRuza, text);
    struct Pick {
        std::array<int, maxReels> stops;
        std::vector<std::string> items;
        bool shown;
    };
    const Pick picks[] = {
        {{1, 0, 0, 0, 0}, {"spins_10", "spins_8_x3", "coins_5"}, true},
        {{0, 0, 0, 0, 0}, {"spins_10", "coins_10"}, true},
        {{0, 0, 2, 0, 0}, {}, false},  // three cells on two reels: no button on a third
        {{2, 0, 0, 0, 0}, {}, false},
    };
    Random random(1);
    for (const auto& [positions, items, shown] : picks) {
        const ForcedSpin forced = stops(positions);
        const SpinResult result = spin(sheet, {}, random, &forced);
        EXPECT_EQ(result.pickItems, items);
        // The flag compares as 1 or 0, so an opened pick counts as one scatter event, however many
        // cells it has.
        EXPECT_EQ(result.scattersCount, shown);
    }
    // More cells than the sheet lists: the items of its largest count.
    EXPECT_EQ(std::get<ZuraRuzaSheet>(sheet.game).itemsFor(9), std::vector<std::string>{"spins_8_x3"});
}

TEST(Spins, raravHoldsEveryWildOfASeriesAndPaidSpinsNone) {
    const SpinSheet sheet = sample::sheetOf(SlotFamily::Rarav);
    // Only the first reel shows a WILD, in row 0. The third strip has one at position 4, just
    // below the four rows.
    const ForcedSpin forced = stops({0, 2, 0, 0, 0});
    Random random(1);
    SpinState state{true};
    state.wilds = cell(3, 3);
    CellSet held = cell(3, 3);
    held.add(0, 0);
    EXPECT_EQ(spin(sheet, state, random, &forced).wilds, held);
    // The same stops land the same wild again, but a paid spin passes on neither that one nor the
    // held one.
    state.free = false;
    EXPECT_TRUE(spin(sheet, state, random, &forced).wilds.empty());
}

TEST(Spins, sixScattersPayTheHighestListedCount) {
    Json text = parseObject(sample::rarav);
    // Two scatters on every reel make ten, beyond the highest listed count of 5. The pay is then
    // that of five, 50, times 4, the number of lines.
    for (Json& strip : text["reels_base"]) strip = {"SCATTER", "SCATTER", "K", "Q"};
    const SpinSheet sheet = readSpinSheet(SlotFamily::Rarav, text);
    const ForcedSpin forced = stops({0, 0, 0, 0, 0});
    Random random(1);
    const SpinResult result = spin(sheet, {}, random, &forced);
    EXPECT_EQ(result.scatters.count(), 10);
    EXPECT_EQ(result.scatterPay, 50 * 4);
}

TEST(Spins, aNamedTestOfDezeVivorPlaysThePaidReels) {
    const SpinSheet sheet = sample::sheetOf(SlotFamily::DezeVivor);
    Random random(1);
    // The state says free spin, yet the paid strips are played. Row 0 starts A, A, K, and two A
    // pay 1. WILDS lies in row 1 of the third reel; if it filled the reel, three A would pay 5.
    EXPECT_EQ(spin(sheet, {true}, random, sheet.findTest("paid")).payout, 1);
}

TEST(Spins, geishaPaysInChipsForTheBet) {
    const SpinSheet sheet = sample::sheetOf(SlotFamily::Geisha);
    Random random(1);
    SpinState state;
    state.betBases = 100 / 50.0;
    const SpinResult result = spin(sheet, state, random, sheet.findTest("free"));
    // Each wild counts as two ways. A has 4 * 2 ways for 15, K has 2 * 3 for 50 and PIC1 has 2 * 2
    // for 20: 120 + 300 + 80 = 500. With 2 for the scatters and a bet of 2 bases, that is 1004.
    EXPECT_EQ(result.payout, 1004);
    EXPECT_EQ(result.freeSpins, 8);
    EXPECT_TRUE(result.wildsMultiplied);
    EXPECT_EQ(result.winLines[0].pay, 240);
}

TEST(Spins, blanksStandOnTheStripsOfGeishaAndNeverPay) {
    Json text = parseObject(sample::geisha);
    for (Json& strip : text["reels_normal"]) strip = {"x"};
    // Gives the blank a pay on purpose, so that a full window of blanks would show up in the
    // payout if it counted.
    text["paytable"]["x"] = {{"5", 100}};
    Random random(1);
    EXPECT_EQ(spin(readSpinSheet(SlotFamily::Geisha, text), {}, random).payout, 0);
}

TEST(Spins, ofTwoRunsThatPayTheSameTheMachineSaysWhichIsShown) {
    Json text = parseObject(sample::rezez);
    text["paytable"] = {{"A", {{"3", 5}, {"4", 5}}}};
    text["lines"] = {{0, 0, 0, 0, 0}};
    for (Json& strip : text["reels_normal"]) strip = {"A", "K"};
    // The line reads A, A, A, A, K: as four or as three A it pays 5, and K has no pay in this
    // table.
    text["reels_normal"][4] = {"K", "K"};
    const SpinSheet sheet = readSpinSheet(SlotFamily::Rezez, text);
    Random random(1);
    const ForcedSpin aces{.stops = std::array{0, 0, 0, 0, 0}};
    for (const bool longer : {true, false}) {
        const SpinResult result = spin(sheet, {.longerWinsTie = longer}, random, &aces);
        EXPECT_EQ(result.payout, 5);
        EXPECT_EQ(result.winLines.at(0).count, longer ? 4 : 3);
    }
}

TEST(Spins, aForcedCloneReplacesWholeReels) {
    const SpinSheet sheet = sample::sheetOf(SlotFamily::Rezez);
    Random random(1);
    const SpinResult result = spin(sheet, {}, random, sheet.findTest("clone"));
    // The first three reels become PIC1_1 to PIC1_4 from top to bottom. Each of the 4 lines then
    // has three pictures of one set, paid as PIC1 with 20.
    EXPECT_EQ(result.payout, 80);
    EXPECT_EQ(symbolName(sheet.family, result.window.at(2, 3)), "PIC1_4");
    EXPECT_EQ(symbolName(sheet.family, result.winLines[3].symbol), "PIC1");
}

TEST(Spins, neverStopOnTheLastPositionExceptOnWaysMachines) {
    for (int i = 0; i < slotFamilyCount; ++i) {
        const auto family = static_cast<SlotFamily>(i);
        const SpinSheet sheet = sample::sheetOf(family);
        Random random(7);
        int highest = 0;
        for (int n = 0; n < 2000; ++n) highest = std::max(highest, spin(sheet, {}, random).stops[0]);
        // Only the first reel is measured. For ZuraRuza either paid reel set will do, as both
        // first strips have four symbols.
        const int last = static_cast<int>(sample::stripsOf(family)[0].size()) - 1;
        // An exact match checks both sides: the highest allowed stop must turn up in the 2000
        // spins and none may lie above it.
        EXPECT_EQ(highest, sample::drawsEveryStop(family) ? last : last - 1) << familyName(family);
    }
}

TEST(Spins, theReelSetOfAPaidSpinIsDrawnByItsPercentage) {
    Json text = parseObject(sample::zuraruza);
    for (const int percent : {0, 30, 100}) {
        text["reel_weights"]["wild"] = percent;
        const SpinSheet sheet = readSpinSheet(SlotFamily::ZuraRuza, text);
        Random random(3);
        int wild = 0;
        for (int n = 0; n < 10'000; ++n) wild += chooseNextReels(sheet, random) == ReelSet::Wild;
        // At 0 and 100 percent no deviation is allowed. At 30 percent 3000 are expected, with a
        // standard deviation of about 46, so 200 leaves ample room.
        EXPECT_NEAR(wild, percent * 100, percent == 30 ? 200 : 0);
    }
}

}  // namespace
