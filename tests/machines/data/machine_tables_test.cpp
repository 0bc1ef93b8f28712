/*
 * Checks the tables that turn a machine's index into a theme, a set of asset entries and a list of
 * art to load. A row leads to its theme, the theme and the row together give the assets, and the
 * assets with the background give the art. Rows are built in, and a JSON document can add to them
 * or replace them. The last case covers a separate table of per-machine corrections. Expected
 * values are written out here, so a deliberate change to a theme has to be repeated in this place.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <algorithm>
#include <map>
#include <set>

#include "machines/data/machine_data_config.h"
#include "machines/data/themes/machine_art.h"
#include "machines/data/themes/machine_rows.h"

using testing::Contains;
using testing::HasSubstr;
using testing::Not;

namespace {

// The row and its theme are dereferenced unchecked, so the index has to belong to a playable
// machine.
Json assetsOf(const MachineRows& rows, int index) {
    const MachineRow& row = *rows.row(index);
    return machineAssets(*themeOf(row), row);
}

// Returns the keys of one role in the order of the art list, which some cases below compare
// exactly.
std::vector<std::string> artOf(const MachineRows& rows, int index, ArtRole role) {
    std::vector<std::string> keys;
    for (const auto& piece : machineArt(*themeOf(*rows.row(index)), assetsOf(rows, index), "bg.png")) {
        if (piece.role == role) keys.push_back(piece.key);
    }
    return keys;
}

// Machines that share a family, a number of asset entries (the common bar's included) and a place.
struct Group {
    // What machines of a group have in common; expectTheme() compares all four values for each of
    // them.
    SlotFamily family;
    std::size_t entries;
    float gap, y;
    std::vector<int> machines;
};
// Each playable built-in machine stands here exactly once. A machine left out is expected to be
// refused.
const Group playable[] = {
    {SlotFamily::Diamonds, 52, 40, -344, {41}},
    {SlotFamily::Darada, 49, 40, -344, {49}},
    {SlotFamily::Diamonds, 53, 40, -344, {35, 59, 62, 83}},
    {SlotFamily::Diamonds, 52, 40, -344, {54, 60}},
    {SlotFamily::Diamonds, 53, 30, -344, {98, 100, 115, 123, 133}},
    {SlotFamily::Diamonds, 46, 50, -110, {72}},
    {SlotFamily::Diamonds, 48, 50, -200, {70}},
    {SlotFamily::Diamonds, 49, 50, -50, {89, 112, 132, 141}},
    {SlotFamily::Diamonds, 49, 50, -40, {106}},
    {SlotFamily::VodiDore, 70, 12, -340, {42}},
    {SlotFamily::VodiDore, 69, 12, -340, {53}},
    {SlotFamily::VodiDore, 72, 12, -340, {73}},
    {SlotFamily::VodiDore, 72, 12, -300, {97}},
    {SlotFamily::VodiDore, 72, 14, -350, {107, 117, 135}},
    {SlotFamily::ZuraRuza, 63, 0, -145, {37}},
    {SlotFamily::ZuraRuza, 73, 5, -145, {52}},
    {SlotFamily::ZuraRuza, 73, 5, -300, {76}},
    {SlotFamily::ZuraRuza, 73, 7, -280, {96}},
    {SlotFamily::ZuraRuza, 73, 7, -270, {109, 124, 129}},
    {SlotFamily::Vivodo, 76, 12, -340, {40, 51}},
    {SlotFamily::Vivodo, 77, 12, -340, {71, 77, 87, 93, 121, 131, 138, 150}},
    {SlotFamily::Rarav, 67, 0, -340, {45, 84}},
    {SlotFamily::Rarav, 67, 9, -340, {80, 90}},
    {SlotFamily::Beer, 67, 0, -340, {43}},
    {SlotFamily::Dravin, 73, 12, -320, {47}},
    {SlotFamily::Dravin, 68, 12, -345, {81, 91}},
    {SlotFamily::Dravin, 72, 12, -345, {63, 103, 111, 119, 122, 130}},
    {SlotFamily::Dravin, 73, 12, -345, {136, 142}},
    {SlotFamily::Wheel, 79, 10, -360, {44}},
    {SlotFamily::Wheel, 80, 10, -360, {50, 78, 101}},
    {SlotFamily::Wheel, 80, 10, -350, {114, 128, 148}},
    {SlotFamily::Doziviz, 80, 16, -330, {34}},
    {SlotFamily::Doziviz, 87, 16, -330, {67}},
    {SlotFamily::Frozen, 88, 16, -330, {82}},
    {SlotFamily::Frozen, 88, 22.5, -350, {104}},
    {SlotFamily::Frozen, 89, 22.5, -350, {134}},
    {SlotFamily::Rarav, 70, 9, -340, {105, 116, 125, 144}},
    {SlotFamily::Rezez, 68, 12, -340, {58, 65, 85}},
    {SlotFamily::Rezez, 68, 5, -340, {95}},
    {SlotFamily::Rezez, 71, 8, -345, {113, 137}},
    {SlotFamily::Geisha, 92, 0, -340, {48}},
    {SlotFamily::Geisha, 74, 5, -310, {74, 79}},
    {SlotFamily::Geisha, 74, 1, -335, {88, 94}},
    {SlotFamily::Geisha, 74, 8, -345, {110, 120}},
    {SlotFamily::Geisha, 73, 0, -340, {75}},
    {SlotFamily::Geisha, 73, 9, -340, {102}},
    {SlotFamily::Geisha, 73, 2, -340, {118}},
    {SlotFamily::Egypt, 37, 0, -345, {33}},
    {SlotFamily::Egypt, 69, 6, -320, {57}},
    {SlotFamily::Egypt, 70, 6, -340, {108, 126}},
    {SlotFamily::Buffalo, 27, 0, -340, {30}},
    {SlotFamily::DezeVivor, 71, 16, -280, {31}},
    {SlotFamily::DezeVivor, 71, 16, -340, {56, 61}},
    {SlotFamily::DezeVivor, 72, 16, -360, {86}},
    {SlotFamily::DezeVivor, 72, 23, -360, {92}},
    {SlotFamily::DezeVivor, 73, 23, -345, {99}},
    {SlotFamily::DezeVivor, 74, 23, -345, {127, 140}},
    {SlotFamily::VovarizezuVavad, 59, 0, -326, {36}},
    {SlotFamily::Vedizavuz, 58, 12, -340, {46}},
};
// Numbers from 30 to 150 for which no row exists at all. Their refusal reads differently from that
// of a row whose theme has no live machine.
const std::set<int> withoutRow = {32, 38, 39, 64, 66, 68, 69, 149};

void expectTheme(const MachineRows& rows, const Group& group, int index) {
    SCOPED_TRACE(index);
    // Has to be an ASSERT: it leaves this helper before the theme of an unplayable row is
    // dereferenced.
    ASSERT_EQ(rows.whyNotPlayable(index), "");
    const Theme& theme = *themeOf(*rows.row(index));
    EXPECT_EQ(theme.family, group.family);
    EXPECT_EQ(assetsOf(rows, index).size(), group.entries);
    EXPECT_EQ(theme.place.gap, group.gap);
    EXPECT_EQ(theme.place.y, group.y);
}

TEST(MachineTables, EveryRowOpensAsItsThemeOrIsRefusedWithTheReason) {
    const MachineRows rows;
    std::map<int, std::string> refusals;
    // Starts by expecting a refusal for each index from 30 to 151, and the groups then strike out
    // theirs. So 32 keeps "not defined", 41 is removed, and 151 lies past the last built-in row.
    for (int index = 30; index <= 151; ++index)
        refusals[index] = index > 150 || withoutRow.contains(index) ? "not defined" : "no live machine";
    for (const Group& group : playable)
        for (const int index : group.machines) {
            expectTheme(rows, group, index);
            // Erasing yields 0 for a machine that is listed twice or lies outside the range, so
            // slips in the table itself show up as well.
            EXPECT_EQ(refusals.erase(index), 1u);
        }
    for (const auto& [index, reason] : refusals)
        EXPECT_THAT(rows.whyNotPlayable(index), HasSubstr(reason)) << index;
    EXPECT_EQ(rows.whyNotPlayable(32), "Slot machine data is not defined  for slot machine index = 32");
}

TEST(MachineTables, AThemeShowsItsOwnArtAndFillsTheBarOnlyWhereItIsSilent) {
    // Names with a machine's prefix come from its theme, and "common_" ones from the shared bar.
    // Machine 116 shows the mixture: its betYPosition is 40, while its betFrame is the common one.
    struct {
        int index;
        const char* key;
        Json value;
    } const cases[] = {
        {41, "reelFrame", "diamonds_reelframe.png"},
        {41, "betFontColor", "[240, 159, 1]"},
        {49, "buttonMaxBetNormal", "sevens_button_max_bet_normal.png"},
        {54, "buttonLeftTouched", "circus_button_left.png"},
        {62, "buttonCloseNormal", "button_close_normal.png"},
        {132, "title", "dino2_machine_title.png"},
        {52, "raiseBetYPosition", -20.},
        {52, "buttonSpinNormal", "derazo_button_spin_normal.png"},
        {117, "title", "babies_machine_title.png"},
        {117, "anticipationSound", "babies_font_counter.mp3"},
        {116, "betYPosition", 40.},
        {116, "betFontColor", "[255, 255, 255]"},
        {116, "betFrame", "common_frame_bet.png"},
        {84, "raiseBetXPosition", 170.},
        {58, "betYPosition", 45.},
        {58, "buttonSpinNormal", "common_button_spin_normal.png"},
        {94, "winFont", "monster_font_popup"},
        {48, "buttonStartTouched", "gk_button_start_push.png"},
        {48, "bonusGameItemNames", {"kimono", "sake", "fan"}},
        {53, "freeSpinsBackground", "sea_bonus_bg.png"},
        {71, "freeSpinsFrame", "garden_counter.png"},
    };
    const MachineRows rows;
    for (const auto& [index, key, value] : cases) {
        SCOPED_TRACE(std::to_string(index) + " " + key);
        // An absent key gives a null value, which fails the comparison with its trace and lets the
        // remaining cases run.
        EXPECT_EQ(assetsOf(rows, index).value(key, Json()), value);
    }
    EXPECT_FALSE(assetsOf(rows, 72).contains("title"));
    EXPECT_THAT(compactJson(assetsOf(rows, 123)), Not(HasSubstr("vantora")));  // whose skin it once was
}

// A remote row that names a template and brings its own data. The directory name "abc" turns up as
// the prefix of the files built from it.
Json templateRow(std::string_view theme, Json machineData) {
    return {{"data", theme}, {"codeDirName", "abc"}, {"machineData", std::move(machineData)}};
}

TEST(MachineTables, RemoteRowsAddReplaceAndNeverBreakTheOthers) {
    // Mixes good and bad rows on purpose, since a bad one must not spoil the others. Row 152 is
    // JSON packed in a string and is still read.
    const MachineRows rows(Json{
        {"151", templateRow("CloneMechanic", {{"title", "z"}, {"reelOverlay", "o.png"}, {"reelGap", "20"}})},
        {"152", compactJson(templateRow("PickemMechanic", {{"isUseCommonBottomHUD", "false"}}))},
        {"41", {{"data", "Voror"}}},
        {"42", nullptr},
        {"43x", {{"data", "Diamonds"}}},
        {"153", {{"data", "CloneMechanic"}, {"codeDirName", "abc"}}},
        {"154", {{"data", "CloneMechanic"}, {"codeDirName", nullptr}}},
        {"155", templateRow("Diamonds", Json::object())},
        {"156", templateRow("../Diamonds", Json::object())},
    });
    const Json clone = assetsOf(rows, 151);
    // The row's own title "z" does not count; the name is built from the directory instead. Its
    // reelOverlay, by contrast, is taken as given.
    EXPECT_EQ(clone["title"], "abc_machine_title.png");
    EXPECT_EQ(clone["reelOverlay"], "o.png");
    EXPECT_EQ(clone["betFrame"], "common_frame_bet.png");
    const Json pickem = assetsOf(rows, 152);
    // The placeholders stay in the text, since only the prefix is filled in at this point.
    EXPECT_EQ(pickem["bonusGameItemSelectFormat"], "abc_%@_%d_selectreveal");
    // The flag arrives as the text "false" and has to be read as false, so the entries of the
    // common bar are left out.
    EXPECT_FALSE(pickem.contains("betFrame"));

    // Built in, machine 41 belongs to Diamonds; the remote row replaces that.
    EXPECT_EQ(themeOf(*rows.row(41))->family, SlotFamily::Rarav);
    EXPECT_TRUE(rows.isPlayable(42));  // the built-in row stays
    // Rows 153 and 154 differ only in codeDirName. With a directory but no machineData the row is
    // refused; with a null directory it opens with the built-in art.
    EXPECT_FALSE(rows.isPlayable(153));
    EXPECT_EQ(assetsOf(rows, 154)["title"], "rezez_machine_title.png");
    // A row with its own directory has to name a template. "Diamonds" is a theme but no template,
    // and a name with a path in it is refused too.
    EXPECT_FALSE(rows.isPlayable(155));
    EXPECT_FALSE(rows.isPlayable(156));
    EXPECT_EQ(rows.problems().size(), 3u);
}

TEST(MachineTables, AStacksMachineBringsItsOwnNumbers) {
    Json numbers;
    for (const char* key :
         {"titleYPosition", "freeSpinsFrameXPosition", "freeSpinsFrameYPosition", "freeSpinsXPosition",
          "freeSpinsYPosition", "multiplierImageXPosition", "multiplierImageYPosition", "buttonLeftXPosition",
          "buttonRightXPosition", "buttonCloseXPosition", "buttonCloseYPosition", "freeSpinsStartYPosition",
          "freeSpinsAddedYPosition", "freeSpinsEndYPosition", "amountWonScale"}) {
        // Written as text, because remote numbers may come that way; "7.5" is expected back as the
        // number 7.5.
        numbers[key] = "7.5";
    }
    Json short1 = numbers;
    // One number short is enough to fail, as this template has no default for it.
    short1.erase("amountWonScale");
    const MachineRows rows(Json{{"160", templateRow("StacksMechanic", numbers)},
                                {"161", templateRow("StacksMechanic", short1)}});
    EXPECT_EQ(assetsOf(rows, 160)["amountWonScale"], 7.5);
    // The table itself was built without complaint. The gap is noticed only when the assets of
    // this row are put together.
    EXPECT_THROW(assetsOf(rows, 161), DocumentError);
}

TEST(MachineTables, TheArtListFollowsTheEntriesNotTheFileNames) {
    const MachineRows rows;
    // The file is called a counter, yet it is listed as the frame because it stands in the entry
    // freeSpinsFrame. Keys are file names without their extension.
    EXPECT_THAT(artOf(rows, 71, ArtRole::freeSpinsFrame), testing::ElementsAre("garden_counter"));
    EXPECT_THAT(artOf(rows, 33, ArtRole::titleMessage),
                testing::ElementsAre("qoe_message_freespin01", "qoe_message_freespin02"));
    // The same role is filled by differently spelled files, so the name cannot be what decides.
    EXPECT_THAT(artOf(rows, 49, ArtRole::reelFrame), testing::ElementsAre("sevens_reel_frame"));
    EXPECT_THAT(artOf(rows, 79, ArtRole::reelFrame), testing::ElementsAre("snowball_reel_frame"));
    EXPECT_THAT(artOf(rows, 53, ArtRole::freeSpinsAddedDialog),
                testing::ElementsAre("sea_popup_extra_start"));
    EXPECT_THAT(artOf(rows, 34, ArtRole::freeSpinsBackground),  // in the order of the kinds
                testing::ElementsAre("bonus_hades_bg", "bonus_zeus_bg"));
    EXPECT_EQ(artOf(rows, 89, ArtRole::payTableButton).size(), 3u);  // one page: no arrows
    EXPECT_EQ(artOf(rows, 42, ArtRole::payTableButton).size(), 9u);
    // This machine has neither start dialog digits nor a free spins background, and the lists are
    // then empty, without placeholders.
    EXPECT_TRUE(artOf(rows, 41, ArtRole::startDialogDigit).empty());
    EXPECT_TRUE(artOf(rows, 41, ArtRole::freeSpinsBackground).empty());
    for (const int picking : {75, 102, 118}) {
        EXPECT_EQ(artOf(rows, picking, ArtRole::freeSpinsBackground).size(), 1u) << picking;
        EXPECT_EQ(artOf(rows, picking, ArtRole::freeSpinsEndDialog).size(), 1u) << picking;
    }
    const auto digits = artOf(rows, 65, ArtRole::startDialogDigit);
    // Stops here if the list is short, because the next line reads the fourth digit by position.
    ASSERT_EQ(digits.size(), 10u);
    EXPECT_EQ(digits[3], "steam_font_large_3");
}

TEST(MachineDataConfig, TheFirstRowOfAMachineCountsAndNamesAreExact) {
    // Machine 89 has two correction rows, and the lookup has to stop at the first, which gives
    // -12.5 and not 3. That value is written as text and still comes back as a number.
    const MachineDataConfig config(parseObject(R"({
        "corrections": [{"machine": 72, "BaseReelY": 4}, {"machine": 89, "titleYPosition": "-12.5"},
                        {"machine": 89, "titleYPosition": 3}],
        "textures": [{"machine": 89, "a": "b"}],
        "animationSkips": [{"machine": 72, "type": "NodeAnimation"}]})"));
    EXPECT_EQ(config.GetCorrectionData(89, "titleYPosition"), -12.5f);
    // Keys are compared with their case, so a capital T finds nothing.
    EXPECT_EQ(config.GetCorrectionData(89, "TitleYPosition"), std::nullopt);
    // Machine 72 has a row without this field. The result is empty, not 0, so callers can tell "no
    // correction" from a correction of zero.
    EXPECT_EQ(config.GetCorrectionData(72, "titleYPosition"), std::nullopt);
    EXPECT_EQ(config.GetSprite(89, "a"), "b");
    // For sprites the sign of no replacement is an empty string, unlike the empty optional used
    // for numbers.
    EXPECT_EQ(config.GetSprite(72, "a"), "");
    EXPECT_TRUE(config.GetAnimationCorrectionData(72, NodeAnimation));
    // A skip applies to the named animation type only, so another type on the same machine still
    // plays.
    EXPECT_FALSE(config.GetAnimationCorrectionData(72, HightlightPayline));
    // The document has no section for free spins at all, which counts as no correction and not as
    // an error.
    EXPECT_FALSE(config.GetFreeSpinCorrectionData(72));
}

}  // namespace
