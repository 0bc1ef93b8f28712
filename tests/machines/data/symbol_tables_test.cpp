#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "base/json.h"
#include "machines/data/symbol_defs.h"
#include "machines/data/themes/classic_five_reels_slot_machine_data.h"

using testing::Contains;
using testing::Not;

namespace {

std::string symbol(std::string_view name, std::string_view inside = "") {
    return "<symbol name=\"" + std::string(name) + "\" defaultImage=\"" + std::string(name) + ".png\">" +
           std::string(inside) + "</symbol>";
}
std::string diamonds(std::string_view first, std::string_view last = "B") {
    std::string text = "<symbols>" + std::string(first);
    for (const char* name : {"R", "W", "BL", "BBB", "BB"}) text += symbol(name);
    return text + symbol(last) + "</symbols>";
}

TEST(SymbolDefs, AreOrderedByTheFamilysIds) {
    const auto defs =
        readSymbolDefs(SlotFamily::Diamonds, diamonds(symbol("D", "<soundEffect>d.mp3</soundEffect>")));
    ASSERT_EQ(defs.size(), 7u);
    EXPECT_EQ(defs[3].imageName, "BL.png");
    EXPECT_EQ(defs[0].soundEffect, "d.mp3");
    EXPECT_EQ(defs[1].soundEffect, std::nullopt);
    EXPECT_FALSE(defs[1].vfxDescriptions);
}

TEST(SymbolDefs, EffectsMayComeOnceOrOften) {
    const std::string aliases =
        "<imageAliases><alias key='bg' value='a.png'/><alias key='bg' value='b.png'/></imageAliases>";
    const std::string hit =
        "<vfxElem animName='VFXAnimationHit' effectName='d_hit'>" + aliases + "</vfxElem>";
    const std::string open = "<vfxElem animName='VFXAnimationOpen' effectName='d_open'/>";
    const auto once =
        readSymbolDefs(SlotFamily::Diamonds, diamonds(symbol("D", "<animations>" + hit + "</animations>")));
    ASSERT_EQ(once[0].vfxDescriptions->size(), 1u);
    EXPECT_EQ(once[0].vfxDescriptions->at(VFXAnimationHit).imageAliases.at("bg"), "b.png");
    const auto twice = readSymbolDefs(SlotFamily::Diamonds,
                                      diamonds(symbol("D", "<animations>" + hit + open + "</animations>")));
    EXPECT_EQ(twice[0].vfxDescriptions->at(-1).effectName, "d_open");
}

TEST(SymbolDefs, AFileThatLeavesAHoleIsRefused) {
    for (const auto& text :
         {diamonds(symbol("R")), diamonds(symbol("X")), diamonds(""), diamonds(symbol("D"), "b"),
          std::string("<symbols>") + symbol("D") + "</symbols>", std::string("<symbols/>"),
          std::string("<symbols><symbol")}) {
        EXPECT_THROW(readSymbolDefs(SlotFamily::Diamonds, text), DocumentError) << text;
    }
}

TEST(SymbolDefs, TheBlankAndClosedSymbolsNeedNoDescription) {
    const auto read = [](SlotFamily family, std::string_view leftOut, std::string_view more = "") {
        std::string text = "<symbols>" + std::string(more);
        for (int id = 0; id < symbolCount(family); ++id)
            if (symbolName(family, id) != leftOut) text += symbol(symbolName(family, id));
        return readSymbolDefs(family, text + "</symbols>");
    };
    EXPECT_EQ(read(SlotFamily::Buffalo, "x").back().imageName, "");
    EXPECT_EQ(read(SlotFamily::ThirdParty, "S1").back().symbolID, mysterySymbol(SlotFamily::ThirdParty));
    EXPECT_EQ(read(SlotFamily::Geisha, "", symbol("x")).size(), 12u);
    EXPECT_THROW(read(SlotFamily::Vivodo, "SS"), DocumentError);
}

TEST(ClassicSymbols, ListEveryPictureButTheMissingOnes) {
    ClassicFiveReelsSlotMachineData data("slot-12");
    const auto all = data.getAllSymbolNames();
    ASSERT_EQ(all.size(), 18u);
    EXPECT_EQ(all.front(), "slot-12-minor-1-001");
    EXPECT_EQ(all[12], "slot-12-bonus-0-001");
    EXPECT_EQ(all.back(), "GameScene-TreasureChestClosed");
    data.addToIgnoreSymbolList("slot-12-bonus-2-001");
    EXPECT_THAT(data.getAllSymbolNames(), Not(Contains("slot-12-bonus-2-001")));
    EXPECT_EQ(data.getSymbolName(PClassic_SymbolIDs_New::JACKPOT), "slot-12-jackpot-0");
    EXPECT_EQ(data.getSymbolName(PClassic_SymbolIDs_New::BONUS), "slot-12-bonus");
    EXPECT_EQ(data.payLineYOffsets(35)[2], data.payLineYOffsets(5)[2]);
}

}  // namespace
