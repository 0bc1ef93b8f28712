#include "art/moves.h"

#include <gtest/gtest.h>

namespace {

const Json table = Json::parse(R"({"hop": {"pivot": 0, "poses": [], "emblems": ["frog", "rank"]},
                                   "swing": {"pivot": 1, "poses": [], "emblems": ["bell"]}})");

TEST(Moves, everySymbolHasOneByItsEmblemOrItsKind) {
    const Moves moves(table);
    EXPECT_EQ(moves.nameFor({"picture", {{"emblem", "bell"}}}), "swing");
    EXPECT_EQ(moves.nameFor({"rank", {{"text", "A"}}}), "hop");
    EXPECT_THROW(moves.nameFor({"picture", {{"emblem", "stone"}}}), TemplateError);
}

TEST(Moves, anEmblemCannotHaveTwo) {
    Json twice = table;
    twice["swing"]["emblems"].push_back("frog");
    EXPECT_THROW(Moves{twice}, TemplateError);
}

}  // namespace
