/*
 * Checks how classic five-reel windows are evaluated and drawn. Exact pays are tested on windows
 * built by hand with middleRow() and passed to evaluateClassic(), while the landing rules are
 * tested on thousands of windows from drawClassicWindow() with fixed seeds. Tests start from one
 * shared sample sheet or from an altered copy of its text, and set further fields of the input to
 * switch single rules on. The remaining tests cover the choice of a pars name from the player's
 * history and the refusal of unusable pars.
 */
#include "machines/spin/classic.h"

#include <gtest/gtest.h>

#include "base/number_text.h"
#include "machines/spin/strips.h"
#include "spin/sample_sheets.h"

using Symbols = PClassic_SymbolIDs_New;
using WinType = ClassicSlotWinType;

namespace {

// Parsed once, at the first call, and shared as const. A test that needs other figures parses the
// sample text again and changes its own copy.
const ClassicSheet& sampleSheet() {
    static const ClassicSheet sheet = readClassicSheet(parseObject(sample::classic));
    return sheet;
}

ClassicSpinInput sampleInput() { return {sampleSheet().pars, sampleSheet().lines}; }

// The middle row, which the first line follows; the other rows pay nothing.
Window middleRow(const std::array<SymbolId, classicReels>& symbols) {
    Window window{{}, classicReels, classicRows};
    for (int reel = 0; reel < classicReels; ++reel) {
        // The rows above and below alternate between two symbols, so a line along either of them
        // breaks at the second reel.
        const SymbolId other = reel % 2 ? Symbols::MAJOR2 : Symbols::MAJOR3;
        window.cells[reel] = {other, symbols[reel], other};
    }
    return window;
}

TEST(Classic, aLineOfWildsAndSymbolsPaysTheBetterOfBoth) {
    constexpr SymbolId W = Symbols::WILD, m1 = Symbols::MINOR1, m3 = Symbols::MINOR3, M = Symbols::MAJOR0;
    struct Case {
        std::array<SymbolId, classicReels> line;
        double pay;
        SymbolId symbol;
        int count;
        WinType type;
    };
    // Runs count from the left reel, so the treasure in front spoils the four m1 behind it. In the
    // second case the three wilds' 50 beats the four m1, yet the win is still reported as m1 with
    // a count of 4. Five wilds pay 1000 times the jackpot multiplier of 1.5; the other pays are
    // not multiplied.
    const Case cases[] = {
        {{W, W, m3, m3, M}, 20, m3, 4, WinType::FOUR_OF_A_KIND_WIN},
        {{W, W, W, m1, M}, 50, m1, 4, WinType::FOUR_OF_A_KIND_WIN},  // three wilds are worth more than 10
        {{W, W, W, W, W}, 1500, W, 5, WinType::JACKPOT_WIN},
        {{m1, W, m1, W, m1}, 50, m1, 5, WinType::FIVE_OF_A_KIND_WIN},
        {{m1, m1, M, m1, m1}, 1, m1, 2, WinType::STANDARD_WIN},
        {{M, M, M, M, m1}, 0, M, 4, WinType::FOUR_OF_A_KIND_WIN},  // without a pay still four of a kind
        {{W, W, Symbols::SCATTER, m1, m1}, 0, 0, 0, WinType::STANDARD_WIN},
        {{Symbols::TREASURE, m1, m1, m1, m1}, 0, 0, 0, WinType::STANDARD_WIN},
    };
    ClassicSpinInput input = sampleInput();
    input.jackpotMultiplier = 1.5;
    for (const Case& test : cases) {
        const ClassicResult result = evaluateClassic(input, middleRow(test.line));
        EXPECT_EQ(result.payout, test.pay);
        EXPECT_EQ(result.winType, test.type) << test.pay;
        // A line without a pay leaves no entry in winLines, so the symbol and count given for such
        // cases are not compared. The assertion also protects the index below.
        ASSERT_EQ(result.winLines.size(), test.pay > 0 ? 1U : 0U);
        if (test.pay == 0) continue;
        EXPECT_EQ(result.winLines[0].symbol, test.symbol);
        EXPECT_EQ(result.winLines[0].count, test.count);
    }
}

TEST(Classic, scattersAwardAndThreeBogasMarkTheirLine) {
    constexpr SymbolId S = Symbols::SCATTER, B = Symbols::BOGA, m1 = Symbols::MINOR1;
    ClassicSpinInput input = sampleInput();
    // The sample input does not bring the free spin table along, so it is set here. Three scatters
    // then award 5 without having to be neighbours.
    input.freeSpins = sampleSheet().freeSpins;
    EXPECT_EQ(evaluateClassic(input, middleRow({S, S, m1, S, m1})).freeSpins, 5);
    EXPECT_EQ(evaluateClassic(input, middleRow({S, S, m1, m1, m1})).freeSpins, 0);
    const ClassicResult bogas = evaluateClassic(input, middleRow({B, m1, B, m1, B}));
    // 0 is the index of the middle-row line; -1 stands for no line with three bogas.
    EXPECT_EQ(bogas.bogaLine, 0);
    EXPECT_EQ(bogas.bogaLineCells.count(), 3);
    EXPECT_EQ(bogas.payout, 0);
    EXPECT_EQ(evaluateClassic(input, middleRow({B, m1, B, m1, m1})).bogaLine, -1);
}

TEST(Classic, theDecisionTableTakesTheFirstRowThatHolds) {
    struct Case {
        std::string_view table;
        ClassicHistory history;
        std::string_view name;
    };
    // A row names a variable, then an inclusive range and the result. Nothing is known as "q", so
    // that row never holds, and the bounds for "y" are given as strings, which must work like
    // numbers. "default" always holds, so the "z" row after it is out of reach.
    constexpr std::string_view table =
        R"([["x",[0,100,"a"]],["q",[0,9999,"no"]],["y",["5","7","c"]],["default","b"],
        ["z",[0,1000,"late"]]])";
    // The history fields answer to x, y and z in this order. 100 is still inside the first range;
    // 101 is not, but y = 7 reaches the upper bound of the third row. An empty table gives
    // "normal". The last table's upper bound is the largest unsigned 64-bit number, which a signed
    // type could not hold.
    const Case cases[] = {
        {table, {100, 6, 0}, "a"},
        {table, {101, 7, 0}, "c"},
        {table, {150, 8, 0}, "b"},
        {"[]", {}, "normal"},
        {R"([["z",[1,18446744073709551615,"d"]]])", {0, 0, 3}, "d"},
    };
    for (const auto& [text, history, name] : cases) EXPECT_EQ(chooseParsName(parseList(text), history), name);
    EXPECT_THROW(chooseParsName(parseList(R"([["x",[0]]])"), {}), DocumentError);
}

// Only the first classicRows cells of a column belong to a classic window.
int countOn(const Window& window, int reel, SymbolId symbol) {
    const auto& column = window.cells[reel];
    return static_cast<int>(std::count(column.begin(), column.begin() + classicRows, symbol));
}

// Reels so full of special symbols that most draws are refused.
ClassicPars crowdedPars() {
    Json pars = parseObject(sample::classic)["parsChoices"]["normal"];
    for (const char* name :
         {"Symbol.Scatter0", "Symbol.Boga0", "Symbol.Treasure0", "Symbol.Bonus0", "Symbol.Bonus3"})
        pars["reels"][name] = {500, 500, 500, 500, 500};
    return readClassicPars(pars);
}

TEST(Classic, specialSymbolsLandAsOftenAsTheRulesAllow) {
    const ClassicPars pars = crowdedPars();
    ClassicSpinInput input{pars, sampleSheet().lines};
    // Marks the bonus of reel 0 as collected, so that bonuses may land on the other four reels
    // only.
    input.bonusCollected[0] = true;
    Random random(5);
    int bonuses = 0;
    for (int n = 0; n < 3000; ++n) {
        const Window window = drawClassicWindow(input, random);
        int bonus = 0, treasure = 0;
        for (int reel = 0; reel < classicReels; ++reel) {
            EXPECT_LE(countOn(window, reel, Symbols::SCATTER), 1);
            EXPECT_LE(countOn(window, reel, Symbols::BOGA), 1);
            // Scatters and bogas are limited on each reel, but bonuses and treasures over the
            // whole window, so these two are summed across the reels.
            bonus += countOn(window, reel, Symbols::BONUS);
            treasure += countOn(window, reel, Symbols::TREASURE);
        }
        EXPECT_LE(bonus, 1);
        EXPECT_LE(treasure, 1);
        EXPECT_EQ(countOn(window, 0, Symbols::BONUS), 0);  // already in the pool
        bonuses += bonus;
    }
    // Shows that bonuses do land; the upper limits alone would also hold if none were ever drawn.
    EXPECT_GT(bonuses, 1000);
}

TEST(Classic, jackpotMachinesHaveRulesOfTheirOwn) {
    Json text = parseObject(sample::classic);
    text["mechanic"] = "classicProgressiveJackpot";
    Json& pars = text["parsChoices"]["normal"];
    // Makes four wilds worth more than five, which pay 1000. The ordinary mechanic still pays 1000
    // for a full line of wilds, while the jackpot mechanic takes the better 2000.
    pars["payTable"]["Symbol.Wild0"]["4"] = 2000;
    for (const char* name : {"Symbol.Jackpot0", "Symbol.Major3"}) pars["reels"][name] = {50, 50, 50, 50, 50};
    const ClassicSheet sheet = readClassicSheet(text);
    ClassicSpinInput input{sheet.pars, sheet.lines};
    constexpr SymbolId W = Symbols::WILD, J = Symbols::JACKPOT;
    EXPECT_FALSE(evaluateClassic(input, middleRow({J, J, J, J, J})).jackpot);
    EXPECT_EQ(evaluateClassic(input, middleRow({W, W, W, W, W})).payout, 1000);
    // Until here the input has its default mechanic, under which five jackpot symbols win no
    // jackpot. With the sheet's mechanic they do, but a wild can't replace one of them.
    input.mechanic = sheet.mechanic;
    EXPECT_TRUE(evaluateClassic(input, middleRow({J, J, J, J, J})).jackpot);
    EXPECT_FALSE(evaluateClassic(input, middleRow({J, J, J, J, W})).jackpot);
    EXPECT_EQ(evaluateClassic(input, middleRow({W, W, W, W, W})).payout, 2000);
    Random random(5);
    for (int n = 0; n < 1000; ++n) {
        const Window window = drawClassicWindow(input, random);
        for (int reel = 0; reel < classicReels; ++reel) EXPECT_LE(countOn(window, reel, J), 1);
        // Major3 was given a weight on every reel above, so its absence comes from the mechanic
        // and not from the strips.
        for (const SymbolId never : {Symbols::MAJOR3, Symbols::BOGA, Symbols::BONUS, Symbols::TREASURE})
            EXPECT_TRUE(findCells(window, never).empty());
    }
}

// Thirty lines over a denominator of sixty: bogas may land in every second spin.
TEST(Classic, fewerLinesMakeBogasRarer) {
    const ClassicPars pars = crowdedPars();
    // Only the number of lines matters here, 30 / 60 = 0.5; where they run has no effect on
    // whether a boga is in the window.
    const std::vector<PayLine> lines(30, PayLine{});
    ClassicSpinInput input{pars, lines};
    // Each call starts again from the same seed. That is why the shares for 0 and 1 can be
    // compared exactly: 0 sets no limit, and neither does 30 / 1.
    const auto share = [&](double denominator) {
        input.bogaProbabilityDenominator = denominator;
        Random random(5);
        int spins = 0;
        for (int n = 0; n < 4000; ++n)
            spins += !evaluateClassic(input, drawClassicWindow(input, random)).boga.empty();
        return spins / 4000.0;
    };
    EXPECT_GT(share(1), 0.95);
    EXPECT_EQ(share(0), share(1));
    // With 4000 spins the standard error of a share near one half is about 0.008, so 0.03 leaves
    // room for chance.
    EXPECT_NEAR(share(60), share(1) * 0.5, 0.03);
}

TEST(Classic, parsThatCannotBeDrawnAreRefused) {
    // The second string must occur in the error message. Reels are numbered from 0: in the first
    // case the third reel has weight for a scatter only, which leaves no ordinary symbol to fill
    // it.
    const std::pair<std::string_view, std::string_view> cases[] = {
        {R"({"xpm":1,"payTable":{},"reels":{"Symbol.Minor1":[1,1,0,1,1],"Symbol.Scatter0":[1,1,1,1,1]}})",
         "reel 2"},
        {R"({"xpm":1,"payTable":{},"reels":{"Symbol.Minor9":[1,1,1,1,1]}})", "Minor9"},
        {R"({"xpm":1,"payTable":{},"reels":{"Symbol.Minor1":[1,1,1,1]}})", "each of 5 reels"},
        {R"({"xpm":1,"reels":{"Symbol.Minor1":[1,1,1,1,1]}})", "payTable"},
        {R"({"payTable":{},"reels":{"Symbol.Minor1":[1,1,1,1,1]}})", "xpm"},
    };
    for (const auto& [pars, reason] : cases) try {
            readClassicPars(parseObject(pars));
            // Reached only if the pars were accepted. An exception of another type is not caught
            // here and fails the test as well.
            ADD_FAILURE() << pars;
        } catch (const DocumentError& error) {
            EXPECT_NE(std::string(error.what()).find(reason), std::string::npos) << error.what();
        }
}

}  // namespace
