#include "machines/spin/wheel.h"

#include <gtest/gtest.h>

#include "base/number_text.h"
#include "machines/spin/spin.h"
#include "spin/sample_sheets.h"

namespace {

// The three symbols stand on the only line.
SpinResult spinLine(std::string_view symbols) {
    Json text = parseObject(sample::wheel);
    text["lines"] = parseList("[[0,0,0]]");
    text["paytable"]["3Bar"]["2"] = 6;
    text["wheel"]["awards"] = {0, 0};
    Json strips = Json::array(), weights = Json::array();
    for (const std::string& name : split(symbols, ' ')) {
        strips.push_back({name, "Blank", "Blank"});
        weights.push_back({1, 0, 0});
    }
    text["reels"] = {{"symbols", strips}, {"weights", weights}};
    Random random(1);
    return spin(readSpinSheet(SlotFamily::Wheel, text), {}, random);
}

TEST(Wheel, paysBarsAndCherriesAndDoublesForSubstitutes) {
    struct Case {
        std::string_view line;
        double pay;
        std::string_view symbol;
        int cells;
    };
    const Case cases[] = {
        {"3Bar 3Bar 3Bar", 40, "3Bar", 3},      {"3Bar 3Bar Blank", 6, "AnyBar", 3},
        {"1Bar 2Bar 3Bar", 3, "AnyBar", 3},     {"Wild 3Bar 3Bar", 80, "3Bar", 3},
        {"3Bar Wild JP", 160, "3Bar", 3},       {"Cherry Blank Blank", 2, "Cherry", 1},
        {"Blank Blank Cherry", 2, "Cherry", 1}, {"Cherry Blank SPIN", 2, "SPIN", 2},
        {"Wild Cherry Blank", 10, "Cherry", 2}, {"Sym1 Sym1 Sym1", 0, "", 0},
        {"Wild Wild Wild", 0, "", 0},           {"JP JP JP", 0, "", 0},
    };
    for (const Case& test : cases) {
        const SpinResult result = spinLine(test.line);
        EXPECT_EQ(result.payout, test.pay) << test.line;
        EXPECT_EQ(result.jackpot, test.line == "JP JP JP") << test.line;
        EXPECT_EQ(result.wheelStop >= 0, test.line.ends_with("SPIN")) << test.line;
        ASSERT_EQ(result.winLines.size(), test.pay > 0 ? 1U : 0U) << test.line;
        if (test.pay == 0) continue;
        EXPECT_EQ(symbolName(SlotFamily::Wheel, result.winLines[0].symbol), test.symbol) << test.line;
        EXPECT_EQ(result.winLines[0].count, test.cells) << test.line;
    }
}

TEST(Wheel, theJackpotGrowsByWholeChips) {
    const SpinSheet sheet = sample::sheetOf(SlotFamily::Wheel);
    const TimedJackpot& jackpot = std::get<WheelSheet>(sheet.game).jackpot;
    EXPECT_EQ(jackpot.valueAfter(90.5), 1090);
    EXPECT_EQ(jackpot.shortestResetSeconds, 7200);
    EXPECT_EQ(jackpot.longestResetSeconds, 14400);
    EXPECT_EQ(jackpot.valueAfter(1e9), jackpot.valueAfter(14400)) << "the device's clock jumped ahead";
}

}  // namespace
