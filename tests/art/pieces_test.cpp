#include "art/pieces.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "art/files.h"

namespace {

using testing::HasSubstr;

std::string noNames(std::string_view name) { throw TemplateError("no value " + std::string(name)); }

TEST(Expression, CountsAsPeopleDo) {
    const std::pair<const char*, double> cases[] = {
        {"1 + 2 * 3", 7},        {"(1 + 2) * 3", 9},       {"-2 - -3", 1},  {"7 % 4 / 2", 1.5},
        {"2 > 1 ? 10 : 20", 10}, {"0 ? 1 : 0 ? 2 : 3", 3}, {"2 == 2", 1},   {"min(4, 2) + max(4, 2)", 6},
        {"cos(60)", .5},         {"floor(2.9)", 2},        {"abs(-.5)", .5}};
    for (const auto& [text, value] : cases) EXPECT_NEAR(evaluate(text, noNames), value, 1e-9) << text;
    for (const char* text : {"1 +", "(1", "1 2", "width", "nothing(1)", "1 ? 2", ""})
        EXPECT_THROW(evaluate(text, noNames), TemplateError) << text;
}

TEST(Expression, FillsTextsInAndRoundsSums) {
    const auto find = [](std::string_view name) { return std::string(name == "word" ? "WILD" : "3"); };
    EXPECT_EQ(fillIn("{word}-{n}, {n / 7}, {n * 2}", find), "WILD-3, 0.43, 6");
    EXPECT_THROW(fillIn("{word", find), TemplateError);
}

TEST(Expression, MixesColours) {
    const auto find = [](std::string_view name) {
        return std::string(name == "sun" ? "#ffffff" : "url(#gold)");
    };
    EXPECT_EQ(fillIn("{mix(#000, sun, 1 / 5)}", find), "#333333");
    EXPECT_EQ(fillIn("{mix(mix(#000, sun, max(0, 1)), #f00, .2)}", find), "#ffcccc");
    EXPECT_THROW(fillIn("{mix(#000, metal, .5)}", find), TemplateError);
    EXPECT_THROW(fillIn("{mix(#000, sun)}", find), TemplateError);
}

class PiecesTest : public testing::Test {
protected:
    std::string draw(const std::string& pieces, const Values& values = {}) {
        writeIfChanged(folder_ / "test.xml", "<pieces>" + pieces + "</pieces>");
        writeIfChanged(folder_ / "icons.json", R"({"icons": {"dot": {"body": "<circle r='16'/>"}}})");
        return Pieces(folder_, folder_ / "icons.json").draw("main", values);
    }
    ~PiecesTest() override { std::filesystem::remove_all(folder_); }

private:
    std::filesystem::path folder_ =
        std::filesystem::temp_directory_path() /
        ("pieces-" + std::string(testing::UnitTest::GetInstance()->current_test_info()->name()));
};

TEST_F(PiecesTest, DefaultsFollowFromOtherParametersAndPaletteComesFromOutside) {
    EXPECT_EQ(
        draw(
            "<main><k:bar h='8'/></main><bar h='20' radius='{h / 2}'><r rx='{radius}' fill='{light}'/></bar>",
            {{"light", "red"}}),
        R"(<r fill="red" rx="4"></r>)");
}

TEST_F(PiecesTest, WhatStandsInsideKeepsItsOwnValues) {
    EXPECT_EQ(draw("<main h='1'><k:frame h='9'><k:repeat name='i' count='2'><r "
                   "a='{h}{i}'/></k:repeat></k:frame></main>"
                   "<frame h='5'><g><k:children/></g></frame>"),
              R"(<g><r a="10"></r><r a="11"></r></g>)");
}

TEST_F(PiecesTest, TextIsEscapedAndEmptyTestsDrawNothing) {
    EXPECT_EQ(draw("<main><k:if test='{below}'><b/></k:if><t>{label}</t></main>",
                   {{"below", ""}, {"label", "R&B <3"}}),
              "<t>R&amp;B &lt;3</t>");
}

TEST_F(PiecesTest, EmblemsAreCentredAndAskedForByName) {
    EXPECT_THAT(draw("<main><k:emblem name='dot' x='50' y='50' size='64'/></main>"),
                HasSubstr("translate(18.00,18.00) scale(2.0000)"));
    EXPECT_THAT(draw("<main><k:emblem name='dot'/></main><emblem_dot><rect/></emblem_dot>"),
                testing::AllOf(HasSubstr("<rect>"), testing::Not(HasSubstr("<circle"))));
    EXPECT_THROW(draw("<main><k:emblem name='cat'/></main>"), TemplateError);
    EXPECT_THROW(draw("<main><k:nothing/></main>"), TemplateError);
}

}  // namespace
