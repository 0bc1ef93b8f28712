#include "machines/spin/pay_lines.h"

#include <gtest/gtest.h>

#include "base/json.h"
#include "base/number_text.h"
#include "machines/spin/egypt.h"
#include "machines/spin/ways.h"

namespace {

struct Case {
    std::string_view hand, pays;  // {"A":{"3":5}}
    int pay;
    std::string_view symbol;
    int count;
};

PayTable tableOf(SlotFamily family, std::string_view text) {
    PayTable table;
    const Json pays = parseObject(text);
    for (const auto& [name, counts] : pays.items())
        for (const auto& [count, pay] : counts.items())
            table.set(symbolFromName(family, name), static_cast<int>(*parseWhole(count)), pay.get<int>());
    return table;
}

std::vector<SymbolId> handOf(SlotFamily family, std::string_view text) {
    std::vector<SymbolId> hand;
    for (const std::string& name : split(text, ' ')) hand.push_back(symbolFromName(family, name));
    return hand;
}

template <class Match>
void expectWins(SlotFamily family, std::span<const Case> cases, const Match& match) {
    for (const Case& test : cases) {
        const std::vector<SymbolId> hand = handOf(family, test.hand);
        const LineWin win = match(tableOf(family, test.pays), Hand(hand));
        EXPECT_EQ(win.pay, test.pay) << test.hand;
        EXPECT_EQ(symbolName(family, win.symbol), test.symbol) << test.hand;
        EXPECT_EQ(win.count, test.count) << test.hand;
    }
}

TEST(PayLines, aRunPaysItsBestPart) {
    constexpr auto family = SlotFamily::Rarav;
    const Case cases[] = {
        {"WILD WILD A A K", R"({"WILD":{"3":10},"A":{"3":5,"4":15}})", 15, "A", 4},
        {"WILD WILD WILD K Q", R"({"WILD":{"3":10},"K":{"4":5}})", 10, "WILD", 3},
        {"WILD WILD WILD K K", R"({"WILD":{"3":10},"K":{"5":10}})", 10, "K", 5},
        {"WILD WILD WILD WILD WILD", R"({"WILD":{"3":10,"4":40,"5":100}})", 100, "WILD", 5},
        {"A WILD A WILD K", R"({"A":{"4":15}})", 15, "A", 4},
        {"A A K A A", R"({"A":{"3":5}})", 0, "A", 2},
        {"SCATTER A A A A", R"({"A":{"4":15},"SCATTER":{"2":9}})", 0, "SCATTER", 1},
        {"WILD SCATTER A A A", R"({"WILD":{"2":5},"A":{"4":15}})", 0, "WILD", 1},
    };
    const RunRules rules{wildSymbol(family), scatterSymbol(family)};
    expectWins(family, cases, [&](const auto& pays, Hand hand) { return matchBestRun(pays, hand, rules); });
}

TEST(PayLines, aTieMayGoToTheShorterRunAndAWildMayDouble) {
    constexpr auto family = SlotFamily::Rarav;
    RunRules rules{wildSymbol(family), scatterSymbol(family), false};
    const Case shorter[] = {{"WILD WILD WILD K K", R"({"WILD":{"3":10},"K":{"5":10}})", 10, "WILD", 3}};
    expectWins(family, shorter, [&](const auto& pays, Hand hand) { return matchBestRun(pays, hand, rules); });
    rules = {wildSymbol(family), scatterSymbol(family), true, true};
    const Case doubled[] = {
        {"WILD A A K Q", R"({"A":{"3":5}})", 10, "A", 3},
        {"WILD A WILD K Q", R"({"A":{"3":5}})", 10, "A", 3},
        {"A A A K Q", R"({"A":{"3":5}})", 5, "A", 3},
        {"WILD WILD WILD WILD WILD", R"({"WILD":{"5":100}})", 100, "WILD", 5},
    };
    expectWins(family, doubled, [&](const auto& pays, Hand hand) { return matchBestRun(pays, hand, rules); });
}

TEST(PayLines, aWildMayWinByAPayOfItsOwn) {
    constexpr auto family = SlotFamily::Egypt;
    constexpr std::string_view pays =
        R"({"W":{"2":20,"3":50,"4":80,"5":200},"A":{"3":10,"4":30,"5":100},"BONUS":{"5":9}})";
    constexpr std::string_view single = R"({"W":{"1":4,"2":40},"A":{"2":3,"3":10,"4":30}})";
    const auto match = [](const EgyptRules& rules) {
        return [rules](const PayTable& table, Hand hand) {
            return matchWithWildPay(table, hand, wildSymbol(family), scatterSymbol(family), rules);
        };
    };
    const Case doubled[] = {
        {"W W A A K", pays, 60, "A", 4},  {"A W A K W", pays, 20, "A", 3},
        {"W W W W W", pays, 400, "W", 5}, {"W W BONUS BONUS BONUS", pays, 0, "BONUS", 0},
        {"A A A K A", pays, 10, "A", 3},  {"W W A A K", single, 80, "W", 2},
        {"A W K K K", single, 8, "W", 0}, {"W W W W W", single, 8, "W", 0},
        {"A A K W K", single, 3, "A", 2},
    };
    expectWins(family, doubled, match({}));
    const Case beyond[] = {{"A A K W A", single, 4, "W", 0}, {"W W A A K", pays, 30, "A", 4}};
    expectWins(family, beyond, match({.wildDoubles = false, .wildsBeyondRun = true}));
}

TEST(PayLines, barsPayTogether) {
    constexpr auto family = SlotFamily::Diamonds;
    constexpr std::string_view pays = R"({"ANY":{"3":4},"BB":{"3":20,"2":7},"R":{"2":3},"BL":{"1":1}})";
    const Case cases[] = {
        {"B BB BBB", pays, 4, "ANY", 3}, {"BB BB BB", pays, 20, "BB", 3}, {"BB BB B", pays, 4, "ANY", 3},
        {"R BL R", pays, 3, "R", 3},     {"BL R R", pays, 1, "BL", 3},    {"BB R BB", pays, 7, "BB", 3},
        {"W R R", pays, 0, "W", 3},
    };
    const auto id = [](std::string_view name) { return symbolFromName(family, name); };
    const BarRules rules{1U << id("B") | 1U << id("BB") | 1U << id("BBB"), id("ANY")};
    expectWins(family, cases, [&](const auto& table, Hand hand) { return matchAnyBar(table, hand, rules); });
}

// The window of a ways machine, a column for each reel.
Window windowOf(std::initializer_list<std::string_view> columns) {
    Window window{{}, maxReels, maxRows};
    int reel = 0;
    for (const std::string_view column : columns) {
        const std::vector<SymbolId> cells = handOf(SlotFamily::Geisha, column);
        std::copy(cells.begin(), cells.end(), window.cells[reel++].begin());
    }
    return window;
}

TEST(Ways, countCellsAndDoubleForWilds) {
    struct WaysCase {
        std::string_view second, third;
        int wildReelsToDouble;
        double payout;
        bool multiplied;
    };
    const WaysCase cases[] = {
        {"A A J J", "A J J J", 2, 10, false},
        {"A W J J", "A J J J", 2, 10, false},  // one reel with wilds is not enough in a paid spin
        {"A W J J", "A J J J", 1, 15, true},
        {"A W J J", "W J J J", 2, 30, true},
    };
    const PayTable pays = tableOf(SlotFamily::Geisha, R"({"A":{"3":5},"W":{"3":50}})");
    const SymbolId wild = wildSymbol(SlotFamily::Geisha), scatter = scatterSymbol(SlotFamily::Geisha);
    for (const auto& [second, third, wildReels, payout, multiplied] : cases) {
        const Window window = windowOf({"A T T T", second, third, "J J J J", "J J J J"});
        std::vector<WinLine> wins;
        const WaysResult result = evaluateWays(window, pays, {wild, scatter, wildReels}, wins);
        EXPECT_EQ(result.payout, payout) << second << ", " << third;
        EXPECT_EQ(result.multiplied, multiplied) << second << ", " << third;
    }
}

TEST(Ways, wildsServeOnlyThemselvesWhenTheFirstReelShowsOne) {
    const PayTable pays = tableOf(SlotFamily::Geisha, R"({"A":{"2":1,"3":5},"W":{"3":50}})");
    std::vector<WinLine> wins;
    const Window window = windowOf({"A W T T", "W J J J", "W W J J", "J J J J", "J J J J"});
    const WaysResult result = evaluateWays(
        window, pays, {wildSymbol(SlotFamily::Geisha), scatterSymbol(SlotFamily::Geisha), 1}, wins);
    EXPECT_EQ(result.payout, 100);
    EXPECT_FALSE(result.multiplied);
    ASSERT_EQ(wins.size(), 1U);
    EXPECT_EQ(wins[0].cells.count(), 4);
}

TEST(Ways, onlyTheCellsThatPayShine) {
    const PayTable pays = tableOf(SlotFamily::Geisha, R"({"A":{"3":5}})");
    std::vector<WinLine> wins;
    const Window window = windowOf({"A T T T", "J W J J", "A A J J", "J J J J", "A W J J"});
    evaluateWays(window, pays, {wildSymbol(SlotFamily::Geisha), scatterSymbol(SlotFamily::Geisha), 2}, wins);
    ASSERT_EQ(wins.size(), 1U);
    EXPECT_EQ(wins[0].cells.reels, (CellSet{{1, 2, 3, 0, 0}}.reels));
}

}  // namespace
