// A sheet that cannot be played never reaches a spin: it is refused with the reason.
#include "machines/spin/sheet.h"

#include <gtest/gtest.h>

#include "spin/sample_sheets.h"

namespace {

// One change to a sample sheet and the error it must cause. The value is itself JSON text, so a
// string needs its own quotes inside the raw literal.
struct Case {
    SlotFamily family;
    std::string_view place;   // JSON pointer into the sample sheet
    std::string_view value;   // put there; empty: the place is removed
    std::string_view reason;  // part of the error text
};

// Works on a freshly parsed sheet, so no case sees the change of another.
Json changed(const Case& test) {
    Json sheet = parseObject(sample::textOf(test.family));
    const Json::json_pointer place{std::string(test.place)};
    // For a top-level place such as "/reels" the parent is the whole sheet.
    Json& parent = sheet[place.parent_pointer()];
    // A list erases by index and an object by key, hence the two branches: "/lines/19" has to
    // become the number 19. A place that does not exist yet, such as "/paytable/Dia", is added by
    // the assignment.
    if (test.value.empty() && parent.is_array())
        parent.erase(std::stoul(place.back()));
    else if (test.value.empty())
        parent.erase(place.back());
    else
        sheet[place] = Json::parse(test.value);
    return sheet;
}

TEST(Sheets, thatCannotBePlayedAreRefused) {
    using enum SlotFamily;
    // Many rows use a name that is right for one family and wrong for another: W is a wild for
    // Vivodo, but Rarav knows only WILD. Others break a link between two parts, as when coins_10
    // loses its value while an item list still names it.
    const Case cases[] = {
        {Diamonds, "/reels/1/2", R"("X")", "unknown symbol \"X\""},
        {Diamonds, "/reels/1/2", R"("ANY")", "cannot stand on a strip"},
        {Diamonds, "/reels/1", "[]", "empty strip"},
        {Diamonds, "/reels", R"([["D"],["D"]])", "2 strips for 3 reels"},
        {Diamonds, "/reels", "", "reels"},
        {Diamonds, "/lines/0/0", "3", "row 3 is outside the window"},
        {Diamonds, "/lines/0", "[1,1]", "each of 3 reels"},
        {Diamonds, "/lines", "[]", "empty"},
        {Diamonds, "/paytable", "", "paytable"},
        {Diamonds, "/paytable/D/3", R"("many")", "paytable.D"},
        {Diamonds, "/paytable/D/3", "-1", "-1"},
        {Diamonds, "/paytable/Dia", R"({"3":1})", "Dia"},
        {Diamonds, "/tests/nue_bonus", R"({"stops":[0,0,0]})", "nue_bonus"},
        {VodiDore, "/free_spins", "", "free_spins"},
        {VodiDore, "/reels_free", "", "reels_free"},
        {Vivodo, "/reels/0/0", R"("Wild")", "unknown symbol"},
        {Vivodo, "/ss_weights_base/Q", "0", "total weight 0"},
        {Vivodo, "/ss_weights_free/SS", "1", "mystery"},
        {ZuraRuza, "/lines/19", "", "fewer than 20 lines"},
        {ZuraRuza, "/bonus_game_values/coins_10", "", "coins_10"},
        {Rarav, "/reels_base/0/0", R"("W")", "unknown symbol"},
        {Rezez, "/feature_trigger_free", R"("1.5")", "feature_trigger_free"},
        {Rezez, "/feature_reels_weighted_normal/0", R"("111111")", "mask"},
        {Rezez, "/feature_symbols_weighted/0", R"("P9")", "P9"},
        {Rezez, "/reels_free/4/0", R"("T")", "unknown symbol"},
        {Geisha, "/free_spins", "8", "free_spins"},
        {DezeVivor, "/reels_free/2/1", R"("W")", "unknown symbol \"W\""},
        {Vedizavuz, "/ss", R"("X")", "unknown symbol \"X\""},
        {Geisha, "/reels_normal/2/1", R"("N")", "unknown symbol"},
    };
    // The try block is the loop's body, so a refusal ends only its own case and the rest still
    // run. An exception of another type is not caught here and fails the test.
    for (const Case& test : cases) try {
            readSpinSheet(test.family, changed(test));
            // Reached only when the changed sheet was accepted.
            ADD_FAILURE() << familyName(test.family) << test.place;
        } catch (const DocumentError& error) {
            // Only a part of the message is compared, so its other wording may change freely.
            EXPECT_NE(std::string(error.what()).find(test.reason), std::string::npos) << error.what();
        }
}

TEST(Sheets, mayBringNumbersAsText) {
    // The inner quotes make this the JSON string "700", not a number. The reason stays empty
    // because no error is expected.
    const Case pay{SlotFamily::Diamonds, "/paytable/D/3", R"("700")", {}};
    const SpinSheet sheet = readSpinSheet(pay.family, changed(pay));
    EXPECT_EQ(std::get<BarSheet>(sheet.game).pays.pay(symbolFromName(pay.family, "D"), 3), 700);
}

// A wrong entry of the debug menu costs that entry, not the machine.
TEST(Sheets, keepTheTestsThatHaveTheirFamilysForm) {
    // ZuraRuza wants an object with stops and a reel set, so this bare list is dropped while
    // "pick" beside it survives. Contrast Diamonds above, where a nue_bonus of the wrong form
    // refuses the whole sheet.
    const SpinSheet sheet = readSpinSheet(SlotFamily::ZuraRuza,
                                          changed({SlotFamily::ZuraRuza, "/tests/list", "[0,0,0,0,0]", {}}));
    EXPECT_EQ(sheet.findTest("list"), nullptr);
    // Must stop the test on null, since the next line dereferences the result.
    ASSERT_NE(sheet.findTest("pick"), nullptr);
    EXPECT_EQ(sheet.findTest("pick")->reelSet, ReelSet::Bonus);
}

TEST(Families, knowTheirSymbols) {
    using enum SlotFamily;
    struct Name {
        SlotFamily family;
        std::string_view name;
        int id;
    };
    // The same name has a different number in each family: T is 12, 9 or 10, and -1 for Rezez,
    // which writes "10". Case matters, as "scatter" shows. A -1 does not mean that strips refuse
    // the name: Wild stands on the strips of ZuraRuza.
    const Name names[] = {
        {VodiDore, "T", 12}, {Vivodo, "T", 9},          {Rarav, "T", 9},        {Geisha, "T", 10},
        {Rezez, "T", -1},    {Rezez, "10", 18},         {ZuraRuza, "Wild", -1}, {ZuraRuza, "Bonus", 12},
        {Geisha, "x", -1},   {VodiDore, "scatter", -1}, {Diamonds, "ANY", -1},  {Diamonds, "B", 6},
        {Rarav, "WILD", 0},  {Rezez, "PIC1", -1},       {Rezez, "W", 20},       {Vivodo, "BONUS", 10},
    };
    for (const auto& [family, name, id] : names)
        EXPECT_EQ(getSymbolIndexFromName(family, name), id) << familyName(family) << ' ' << name;
}

}  // namespace
