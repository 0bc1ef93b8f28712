#include <fmt/format.h>
#include <gtest/gtest.h>

#include "base/json.h"
#include "base/xml.h"

namespace {

std::string repeated(const std::string& text, int count) {
    std::string all;
    for (int i = 0; i < count; ++i) all += text;
    return all;
}

}  // namespace

TEST(Json, HalfALetterIsReplacedAndTheRestStays) {
    const std::pair<const char*, const char*> cases[]{
        {R"(["Ann \ud83d"])", "Ann \ufffd"},  // a name that was cut within a pair
        {R"(["Ann \ude00 \ud83d\ude00"])", "Ann \ufffd \U0001f600"},
        {"[\"M\xfcller\"]", "M\ufffdller"},  // in another encoding
        {"[\"Ann \xf0\x9f\x98\"]", "Ann \ufffd"},
    };
    for (const auto& [text, name] : cases) EXPECT_EQ(parseJson(text)[0], name);
    EXPECT_THROW(parseJson(R"(["\ud83d)"), DocumentError);
}

// Writing such a document once used up the stack.
TEST(Json, RefusesDocumentsNestedTooDeep) {
    const std::string deep = repeated("[", 100000) + repeated("]", 100000);
    for (const std::string& text : {deep, "/*\"*/" + deep, "//\"\n" + deep, "[\"\\\"\"," + deep + "]"}) {
        EXPECT_THROW(parseJson(text), DocumentError) << text.substr(0, 12);
    }
    EXPECT_THROW(readList({{"a", deep}}, "a"), DocumentError);
    // Brackets in texts and comments are no nesting.
    const std::string brackets = repeated("[", 1000);
    EXPECT_EQ(parseJson("{/*" + brackets + "*/\"a\":\"\\\"" + brackets + "\"}").at("a"), "\"" + brackets);
    EXPECT_EQ(parseJson(repeated("[", 100) + repeated("]", 100)).size(), 1u);
}

// A megabyte of packed game data can hold eighty million empty lists, which would fill the memory.
TEST(Json, RefusesMoreThanTwoMillionValues) {
    EXPECT_EQ(parseJson("[" + repeated("[],", 1'999'998) + "[]]").size(), 1'999'999u);
    struct Case {
        const char* item;
        int values;
    };
    for (const auto& [item, values] : {Case{"[]", 1},
                                       {"{}", 1},
                                       {"[ /*,*/ ]", 1},
                                       {"\",[\"", 1},
                                       {"[[0]]", 3},
                                       {"{\"a\":{\"b\":0}}", 3}}) {
        const int most = (2'000'000 - 1) / values;  // beside the list that holds them
        const auto reason = [&](int count) -> std::string {
            try {  // the "x" spares the test the reading
                parseJson("[x" + repeated(item + std::string(","), count - 1) + item + "]");
            } catch (const DocumentError& error) {
                return error.what();
            }
            return "none";
        };
        EXPECT_EQ(reason(most), "malformed document at byte 2") << item;
        EXPECT_EQ(reason(most + 1), "a document of too many values") << item;
    }
}

TEST(Json, RefusesNumbersThatNoDoubleHolds) { EXPECT_THROW(parseJson("[1e999]"), DocumentError); }

TEST(Json, MembersKeepTheirOrderAndStayWhileOthersAreLookedUp) {
    std::string text, keys;
    for (int i = 0; i < 9; ++i) text += fmt::format("\"{}\": {{\"a\": [{}]}}, ", 9 - i, i);
    Json document = parseJson("{" + text + "\"5\": 1}");
    for (const auto& [key, value] : document.items()) keys += key;
    EXPECT_EQ(keys, "987654321");
    EXPECT_EQ(document["5"], 1);
    while (document.size() < 16) {
        const Json& first = document["9"];
        document["1"] = document.size();  // there already
        EXPECT_EQ(&first, &document["9"]);
        document[std::to_string(10 + document.size())] = 0;
    }
    EXPECT_EQ(document["9"], Json({{"a", {0}}}));
}

TEST(Xml, RefusesDocumentsNestedTooDeep) {
    EXPECT_THROW(xmlToJson(repeated("<a>", 100000) + repeated("</a>", 100000)), DocumentError);
    EXPECT_EQ(xmlToJson("<a b='1'><c>2</c><c>3</c></a>"), Json({{"a", {{"b", "1"}, {"c", {"2", "3"}}}}}));
}
