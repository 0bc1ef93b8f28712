#include "base/number_text.h"

#include <gtest/gtest.h>

#include "base/json.h"
#include "base/random.h"

TEST(NumberText, GroupsAndRoundsOnTheShortestDecimalForm) {
    struct Case {
        double value;
        int decimals;
        const char* text;
    };
    for (const auto& [value, decimals, text] : {Case{2.675, 2, "2.68"},
                                                {1234567, 0, "1,234,567"},
                                                {-1234.5, 0, "-1,235"},
                                                {999.995, 2, "1,000.00"},
                                                {0.4, 0, "0"},
                                                {0.5, 0, "1"},
                                                {12, 2, "12.00"},
                                                {-0.001, 2, "0.00"},
                                                {1e15, 0, "1,000,000,000,000,000"}}) {
        EXPECT_EQ(grouped(value, decimals), text);
    }
    EXPECT_EQ(ungroup("1,234,567.5"), 1234567.5);
    EXPECT_EQ(shortNumber(1.5, 2), "1.5");
    EXPECT_EQ(shortNumber(2.0, 2), "2");
    EXPECT_EQ(plainNumber(1e21), "1000000000000000000000");
}

TEST(Text, HoldsNothingOnOneLineThatATerminalObeys) {
    EXPECT_EQ(onOneLine("GET /\x1b[2J\r\n\x7f \u009b2J M\u00fcller\u00a0\U0001f600"),
              "GET / [2J    \u00a02J M\u00fcller\u00a0\U0001f600");
}

TEST(Json, ReadersTakeNumbersAndText) {
    const Json document =
        parseJson(R"({"a":5,"b":"5","c":5.0,"d":" +7 ","e":5.5,"f":"4a","g":"TRUE","h":"{\"x\":1}",
        /* a comment */ "a":6,"n":null,"t":"2024-05-01T00:00:00Z"})");
    EXPECT_EQ(readInt(document, "a"), 6);
    EXPECT_EQ(readInt(document, "b"), 5);
    EXPECT_EQ(readInt(document, "c"), 5);
    EXPECT_EQ(readInt(document, "d"), 7);
    EXPECT_THROW(readInt(document, "e"), DocumentError);
    EXPECT_THROW(readInt(document, "f", 1), DocumentError);
    EXPECT_TRUE(readBool(document, "g"));
    EXPECT_EQ(readInt(readObject(document, "h"), "x"), 1);
    EXPECT_EQ(readInt(document, "n", 9), 9);
    EXPECT_THROW(readInt(document, "missing"), DocumentError);
    EXPECT_EQ(readText(document, "t"), "2024-05-01T00:00:00Z");
    EXPECT_THROW(compactJson(Json(0.0 / 0.0)), DocumentError);
}

TEST(Random, StaysInRangeAndRepeatsWithItsSeed) {
    Random first(7), second(7);
    int counts[3] = {};
    for (int i = 0; i < 30000; ++i) {
        const int draw = first.randomInt(4, 7);
        ASSERT_EQ(draw, second.randomInt(4, 7));
        ASSERT_TRUE(draw >= 4 && draw < 7);
        ++counts[draw - 4];
    }
    for (int count : counts) EXPECT_NEAR(count, 10000, 400);
    EXPECT_EQ(first.randomInt(3, 3), 3);
}
