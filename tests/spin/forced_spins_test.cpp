// What a given outcome pays: whole spins of every family, from the sheet to the answer.
#include <gtest/gtest.h>

#include "machines/spin/spin_lines.h"
#include "spin/sample_sheets.h"

namespace {

struct Case {
    SlotFamily family;
    std::string_view spin, answer;
};

void expectAnswer(const Case& test) {
    const Json answer = answerSpinLine(sample::sheetOf(test.family), parseObject(test.spin));
    const Json expected = parseObject(test.answer);
    for (const auto& [key, value] : expected.items())
        EXPECT_EQ(answer.value(key, Json()), value) << familyName(test.family) << ' ' << test.spin;
}

TEST(ForcedSpins, payWhatTheirSheetSays) {
    using enum SlotFamily;
    const Case cases[] = {
        // Mixed bars and three equal symbols; equal ones need not be neighbours.
        {Diamonds, R"({"stops":[0,0,0]})", R"({"payout":504,"freeSpins":0,"wins":[
            {"pay":4,"symbol":"ANY","count":3,"index":0},{"pay":500,"symbol":"D","count":3,"index":1}]})"},
        {Darada, R"({"stops":[0,0,7]})",
         R"({"payout":5,"wins":[{"pay":5,"symbol":"D","count":3,"index":1}]})"},
        {Diamonds, R"({"stops":[8,16,8]})", R"({"payout":504})"},  // beyond the end a strip starts again
        // Twins and wilds count two in a line of pictures: 1 + 2 + 2 + 1 + 1.
        {VodiDore, R"({"stops":[0,0,0,0,0]})",
         R"({"payout":80,"freeSpins":0,"wins":[{"pay":80,"symbol":"P1","count":5,"index":1}]})"},
        {VodiDore, R"({"stops":[0,0,0,0,0],"free":true})", R"({"payout":160})"},
        {VodiDore, R"({"stops":[0,2,1,0,0]})", R"({"payout":0,"freeSpins":10,"wins":[]})"},
        {VodiDore, R"({"stops":[0,2,1,0,0],"free":true})", R"({"freeSpins":10})"},
        // The wild counts one cell here.
        {Vivodo, R"({"stops":[0,0,0,0,0]})", R"({"payout":175,"freeSpins":0,"wins":[
            {"pay":150,"symbol":"P1","count":5,"index":0},{"pay":25,"symbol":"Q","count":5,"index":1}]})"},
        {Vivodo, R"({"stops":[0,0,0,0,0],"mystery":"K"})", R"({"payout":175,"wins":[
            {"pay":150,"symbol":"P1","count":5,"index":0},{"pay":25,"symbol":"K","count":5,"index":1}]})"},
        {Vivodo, R"({"stops":[0,0,0,0,0],"free":true,"mystery":"Q"})", R"({"payout":350})"},
        {Vivodo, R"({"stops":[3,4,5,0,0]})", R"({"freeSpins":8})"},
        {Vivodo, R"({"stops":[3,4,0,0,0]})", R"({"freeSpins":0})"},
        // Three bonus cells open a pick, which is no free spin yet.
        {ZuraRuza, R"({"stops":[0,0,0,0,0]})",
         R"({"payout":200,"freeSpins":0,"wins":[{"pay":200,"symbol":"Major1","count":5,"index":1}]})"},
        // A walking wild owes a respin until it stands on the first reel.
        {ZuraRuza, R"({"stops":[0,0,2,0,3],"reelSet":"wild"})", R"({"freeSpins":1})"},
        {ZuraRuza, R"({"stops":[0,3,2,0,3],"reelSet":"wild"})", R"({"freeSpins":0})"},
        {ZuraRuza, R"({"stops":[0,3,2,0,3],"reelSet":"wild","free":true,"heldWilds":
            [[true,true,true],[false,false,false],[false,true,false],[false,false,false],[false,false,false]]})",
         R"({"freeSpins":1})"},
        {ZuraRuza, R"({"stops":[0,3,2,0,3],"reelSet":"wild","free":true,"heldWilds":
            [[true,true,true],[false,true,false],[false,false,false],[false,false,false],[false,false,false]]})",
         R"({"freeSpins":0})"},
        {ZuraRuza, R"({"stops":[0,3,2,0,3],"reelSet":"wild","heldWilds":
            [[true,true,true],[true,true,true],[true,true,true],[true,true,true],[true,true,true]]})",
         R"({"payout":0,"freeSpins":0})"},  // a paid spin starts without wilds
        // WILD WILD A A K, and three scatters pay for all four lines.
        {Rarav, R"({"stops":[0,0,0,0,0]})",
         R"({"payout":23,"freeSpins":10,"wins":[{"pay":15,"symbol":"A","count":4,"index":0}]})"},
        {Rarav, R"({"stops":[1,1,0,1,0]})", R"({"payout":13,"freeSpins":10})"},
        // The held wild covers the scatter of the third reel.
        {Rarav, R"({"stops":[1,1,0,1,0],"free":true,"heldWilds":
            [[0,0,0,0],[0,0,0,0],[0,0,1,0],[0,0,0,0],[0,0,0,0]]})",
         R"({"freeSpins":0})"},
        {Rezez, R"({"stops":[0,0,0,0,0],"feature":{"symbols":"P1","reels":"11100"}})",
         R"({"payout":80,"freeSpins":0})"},
        {Rezez, R"({"stops":[0,0,0,0,0]})", R"({"payout":0,"wins":[]})"},
        {Rezez, R"({"stops":[1,1,1,0,0]})", R"({"freeSpins":10})"},
        {Rezez, R"({"stops":[1,1,1,0,0],"free":true})", R"({"freeSpins":5})"},
        // A: 1 x 2+1 wilds x 1 wild x 1, doubled for each wild on the way.
        {Geisha, R"({"stops":[0,0,0,0,0]})", R"({"payout":502,"freeSpins":8,"wins":[
            {"pay":80,"symbol":"PIC1","count":3},{"pay":120,"symbol":"A","count":4},
            {"pay":300,"symbol":"K","count":5},{"pay":2,"symbol":"SCATTER","count":3}]})"},
        {Geisha, R"({"stops":[6,6,6,6,6]})", R"({"payout":502})"},
        {Beer, R"({"stops":[1,1,0,1,0],"free":true,"heldWilds":
            [[0,0,0,0],[0,0,0,0],[0,0,1,0],[0,0,0,0],[0,0,0,0]]})",
         R"({"freeSpins":0})"},
        {Buffalo, R"({"stops":[0,0,0,0,0]})", R"({"payout":502,"freeSpins":8})"},
        // One wild doubles; the blank pays nothing, whatever the sheet says.
        {Deal, R"({"stops":[0,0,0,0,0]})", R"({"payout":17,"freeSpins":0,"wins":[
            {"pay":15,"symbol":"A","count":3},{"pay":2,"symbol":"SCATTER","count":3}]})"},
        // Five AA leave, five BB fall into their place.
        {Dravin, R"({"stops":[0,0,0,0,0]})", R"({"payout":14,"freeSpins":0,"tumbles":[10,4,0],"wins":[
            {"pay":10,"symbol":"AA","count":5,"index":0},{"pay":4,"symbol":"BB","count":5,"index":0}]})"},
        {Dravin, R"({"stops":[1,0,0,0,0]})", R"({"payout":0,"tumbles":[0],"wins":[]})"},
        // 40 doubled for the wild, a cherry, and the wedge's award for each of three lines.
        {Wheel, R"({"stops":[0,0,0],"wheelStop":1})", R"({"payout":112,"freeSpins":0,"wins":[
            {"pay":80,"symbol":"3Bar","count":3,"index":0},{"pay":2,"symbol":"Cherry","count":1,"index":2}]})"},
        {Wheel, R"({"stops":[0,0,0],"wheelStop":0})", R"({"payout":97,"jackpot":false})"},
        // A wild doubles its line, and two scatters pay for all three.
        {Doziviz, R"({"stops":[0,0,0,0,0]})", R"({"payout":13,"freeSpins":0,"choice":false,"wins":[
            {"pay":10,"symbol":"A","count":3,"index":0}]})"},
        {Doziviz, R"({"stops":[0,0,0,0,0],"free":true,"reelSet":"hades","multiplier":3})",
         R"({"payout":39,"freeSpins":0,"wins":[{"pay":10,"symbol":"A","count":3,"index":0}]})"},
        {Doziviz, R"({"stops":[0,0,0,0,0],"free":true,"reelSet":"hades","multiplier":2.5})",
         R"({"payout":26})"},
        {Doziviz, R"({"stops":[0,0,0,0,0],"free":true,"reelSet":"zeus"})", R"({"payout":10,"freeSpins":0})"},
        // H2 with a wild, two M1 of which one was a mystery, and the scatters for both lines.
        {ThirdParty, R"({"stops":[0,0,0,0,0],"mystery":"M1"})", R"({"payout":8.5,"freeSpins":10,"wins":[
            {"pay":4,"symbol":"H2","count":3,"index":0},{"pay":0.5,"symbol":"M1","count":2,"index":1}]})"},
        {ThirdParty, R"({"stops":[0,0,0,0,0],"mystery":"M1","altReels":"00010"})",
         R"({"payout":14.5,"freeSpins":10})"},
        // W W A A K doubled, and three bonus cells.
        {Egypt, R"({"stops":[0,0,0,0,0]})", R"({"payout":32,"freeSpins":15,"wins":[
            {"pay":30,"symbol":"A","count":4,"index":0}]})"},
        {VovarizezuVavad, R"({"stops":[4,4,4,4,4]})", R"({"payout":32,"freeSpins":15})"},
        // The wild of the centre reel expands in free spins only, and reel 2 is copied behind it.
        {DezeVivor, R"({"stops":[0,0,0,0,0]})",
         R"({"payout":1,"freeSpins":0,"wins":[{"pay":1,"symbol":"A","count":2,"index":0}]})"},
        {DezeVivor, R"({"stops":[0,0,0,0,0],"free":true})",
         R"({"payout":50,"freeSpins":0,"wins":[{"pay":50,"symbol":"A","count":5,"index":0}]})"},
        {DezeVivor, R"({"stops":[1,1,1,0,0]})",
         R"({"payout":0,"freeSpins":15})"},  // listed, though it pays 0
        {Vedizavuz, R"({"stops":[0,0,0,0,0],"mystery":"P1"})",
         R"({"payout":40,"wins":[{"pay":40,"symbol":"P1","count":4,"index":0}]})"},
        {Vedizavuz, R"({"stops":[0,0,0,0,0],"mystery":"P1","free":true})", R"({"payout":80})"},
        {Vedizavuz, R"({"stops":[0,0,0,0,0],"mystery":["A","A","K","K","K"]})", R"({"payout":5})"},
        {Vedizavuz, R"({"stops":[1,1,1,0,0],"mystery":"P1"})", R"({"freeSpins":8})"},
    };
    for (const Case& test : cases) expectAnswer(test);
}

TEST(ForcedSpins, thatCannotBePlayedSayWhy) {
    using enum SlotFamily;
    const Case cases[] = {
        {Diamonds, R"({})", "stops"},
        {Diamonds, R"({"stops":[0,0]})", "each of 3 reels"},
        {Wheel, R"({"stops":[0,0,0],"wheelStop":2})", "no wedge"},
        {Doziviz, R"({"stops":[0,0,0,0,0],"reelSet":"wild"})", "neither \"hades\" nor \"zeus\""},
        {Wheel, R"({"stops":[0,0,0]})", "wheelStop"},
        {Diamonds, R"({"stops":[0,0,-1]})", "below 0"},
        {Diamonds, R"({"stops":[0,0,"x"]})", "stops"},
        {Vivodo, R"({"stops":[0,0,0,0,0],"free":true})", "mystery"},  // two symbols could come
        {Vivodo, R"({"stops":[0,0,0,0,0],"mystery":"X"})", "mystery"},
        {ThirdParty, R"({"stops":[0,0,0,0,0]})", "mystery"},
        {ThirdParty, R"({"stops":[0,0,0,0,0],"mystery":"M1","altReels":"2"})", "mask"},
        {ZuraRuza, R"({"stops":[0,0,0,0,0],"reelSet":"other"})", "reelSet"},
        {Vedizavuz, R"({"stops":[0,0,0,0,0]})", "mystery"},
        {Vedizavuz, R"({"stops":[0,0,0,0,0],"mystery":["A","K"]})", "each reel"},
        {Rezez, R"({"stops":[0,0,0,0,0],"feature":{"symbols":"P9","reels":"11100"}})", "P9"},
        {Rezez, R"({"stops":[0,0,0,0,0],"feature":{"symbols":"P1","reels":"111000"}})", "mask"},
        {Rarav, R"({"stops":[0,0,0,0,0],"free":true,"heldWilds":[[0,0,0]]})", "heldWilds"},
    };
    for (const auto& [family, spin, reason] : cases) try {
            answerSpinLine(sample::sheetOf(family), parseObject(spin));
            ADD_FAILURE() << spin;
        } catch (const DocumentError& error) {
            EXPECT_NE(std::string(error.what()).find(reason), std::string::npos) << error.what();
        }
}

}  // namespace
