/*
 * Holds cut-down machine sheets as JSON text and turns them into what the tests play. textOf picks
 * the text for a family, sheetOf parses and reads it into a SpinSheet, and stripsOf and
 * drawsEveryStop tell a test which stops a random spin can reach. Tests may also parse a text
 * themselves, change their copy and read that, so the constants stay untouched. Strip order, line
 * rows and pays belong together: expected windows and payouts are worked out from them, so moving
 * one symbol can alter several results.
 */
#pragma once
// A small sheet for each machine family, for forced spins: their free spins would never end.
#include "machines/spin/classic.h"
#include "machines/spin/sheet.h"

namespace sample {

// Row r of a reel shows the strip entry at stop + r, starting again at the strip's end. At the
// stops 0, 0, 0 of nue_bonus, row 0 reads D, D, D and row 1 reads B, BB, BBB. ANY is a key of the
// paytable only; on a strip it gets the sheet refused.
inline constexpr std::string_view diamonds =
    R"json({"reels":[["D","B","BL","BB","R","BBB","W","BL"],["D","BB","BL","BBB","R","B","W","BL"],
   ["D","BBB","BL","B","R","BB","W","BL"]],
 "lines":[[1,1,1],[0,0,0],[2,2,2]],
 "paytable":{"D":{"3":500,"2":5,"1":1},"W":{"3":100},"R":{"3":50},"BBB":{"3":30},"BB":{"3":20},
   "B":{"3":10},"ANY":{"3":4}},
 "tests":{"nue_bonus":[0,0,0]}})json";

// The stops of "free" bring SCATTER into row 2 of the first three reels: positions 0 + 2, 2 + 2
// and 1 + 2. Both reel sets are equal, so the same stops give the same window in paid and free
// spins. P1 has pays up to a count of 10, twice the number of reels.
inline constexpr std::string_view vodidore =
    R"json({"reels_normal":[["P1","A","SCATTER","K","2P1","Q","J"],["2P1","K","A","W","SCATTER","T","P2"],
   ["W","P1","K","SCATTER","A","N","P3"],["P1","Q","T","A","2P2","J","K"],
   ["P1","J","W","A","N","SCATTER","P4"]],
 "reels_free":[["P1","A","SCATTER","K","2P1","Q","J"],["2P1","K","A","W","SCATTER","T","P2"],
   ["W","P1","K","SCATTER","A","N","P3"],["P1","Q","T","A","2P2","J","K"],
   ["P1","J","W","A","N","SCATTER","P4"]],
 "lines":[[1,1,1,1,1],[0,0,0,0,0],[2,2,2,2,2]],
 "paytable":{"P1":{"3":5,"4":10,"5":20,"6":40,"7":80,"8":150,"9":300,"10":1000},
   "A":{"3":3,"4":6,"5":12},"K":{"3":3,"4":6,"5":12}},
 "free_spins":10,
 "tests":{"free":[0,2,1,0,0]}})json";

// Q stands on no strip, yet it has pays and a weight: it can only come into play through the SS
// weights. In the base table it is the sole choice; in the free table it has 3 parts of 4. At
// stops 0 the whole of row 1 is SS.
inline constexpr std::string_view vivodo =
    R"json({"reels":[["P1","SS","K","BONUS","A","W"],["P1","SS","J","A","BONUS","K"],
   ["W","SS","A","J","K","BONUS"],["P1","SS","T","A","K","J"],["P1","SS","J","K","A","T"]],
 "lines":[[0,0,0,0,0],[1,1,1,1,1],[2,2,2,2,2]],
 "paytable":{"P1":{"3":10,"4":40,"5":150},"Q":{"3":3,"4":8,"5":25},"K":{"3":3,"4":8,"5":25}},
 "free_spins":8,
 "ss_weights_base":{"Q":1},
 "ss_weights_free":{"P1":1,"Q":3},
 "tests":{"wilds":[0,0,0,0,0]}})json";

// Twenty lines are the least this family accepts, so none can be dropped. The keys of
// bonus_game_items are counts of Bonus cells, and each item named there needs its entry in
// bonus_game_values. The "pick" test names its reel set because paid spins use two; at stops 0 the
// bonus strips show three Bonus cells in row 1, which selects the items under "3".
inline constexpr std::string_view zuraruza =
    R"json({"reels_wild":[["Major1","Minor1","Minor2","Major2"],["Major2","Minor1","Wild","Minor3"],
   ["Major1","Wild","Minor2","Minor4"],["Major3","Minor1","Minor2","Minor5"],
   ["Major1","Minor3","Wild","Minor2"]],
 "reels_bonus":[["Major1","Bonus","Minor1","Minor2"],["Major1","Bonus","Minor3","Minor4"],
   ["Major1","Bonus","Minor2","Minor5"],["Major1","Minor1","Minor2","Major3"],
   ["Major1","Minor2","Minor4","Major2"]],
 "reels_bonus_free":[["Major1","Minor1","Wild","Minor2"],["Major2","Minor1","Wild","Minor3"],
   ["Major1","Wild","Minor2","Minor4"],["Major3","Minor1","Minor2","Minor5"],
   ["Major1","Minor3","Minor1","Minor2"]],
 "lines":[[1,1,1,1,1],[0,0,0,0,0],[2,2,2,2,2],[0,1,2,1,0],[2,1,0,1,2],[0,0,1,2,2],[2,2,1,0,0],
   [1,0,0,0,1],[1,2,2,2,1],[0,1,1,1,0],[2,1,1,1,2],[0,1,0,1,0],[2,1,2,1,2],[1,0,1,0,1],[1,2,1,2,1],
   [1,1,0,1,1],[1,1,2,1,1],[0,0,2,0,0],[2,2,0,2,2],[0,2,0,2,0]],
 "paytable":{"Major1":{"3":20,"4":60,"5":200},"Minor1":{"3":5,"4":15,"5":50}},
 "reel_weights":{"wild":30},
 "bonus_game_items":{"3":["spins_10","spins_8_x3","coins_5"],"4":["spins_10","coins_10"],
   "5":["spins_8_x3"]},
 "bonus_game_values":{"spins_10":{"type":"freespins","count":10},
   "spins_8_x3":{"type":"freespins","count":8,"multiplier":3},"coins_5":{"type":"coins","multiplier":5},
   "coins_10":{"type":"coins","multiplier":10}},
 "tests":{"pick":{"stops":[0,0,0,0,0],"reel_set":"bonus"}}})json";

// The lines reach row 3, so the window is four rows high. At the stops 0 of "free" the first three
// reels each show one SCATTER, in rows 2, 3 and 2. The wild is spelled WILD here; W is an unknown
// symbol to this family.
inline constexpr std::string_view rarav =
    R"json({"reels_base":[["WILD","A","SCATTER","PIC1","K","Q"],["WILD","A","K","SCATTER","PIC1","J"],
   ["A","PIC1","SCATTER","K","WILD","T"],["A","K","PIC1","Q","J","N"],["K","PIC1","A","Q","T","N"]],
 "reels_free":[["WILD","A","SCATTER","PIC1","K","Q"],["WILD","A","K","SCATTER","PIC1","J"],
   ["A","PIC1","SCATTER","K","WILD","T"],["A","K","PIC1","Q","J","N"],["K","PIC1","A","Q","T","N"]],
 "lines":[[0,0,0,0,0],[1,1,1,1,1],[2,2,2,2,2],[3,3,3,3,3]],
 "paytable":{"WILD":{"2":5,"3":50,"4":200,"5":1000},"PIC1":{"3":20,"4":50,"5":200},
   "A":{"3":5,"4":15,"5":40},"K":{"3":5,"4":15,"5":40},"SCATTER":{"3":2,"4":10,"5":50}},
 "free_spins":10,
 "tests":{"free":[0,0,0,0,0]}})json";

// Each reel mask has one digit per reel, so "11100" marks the first three. A feature symbol such
// as P1 stands for a set of four pictures, one for each row of the window. P1 is listed twice and
// P2 once, so an even draw over the entries takes P1 two times in three. The triggers are written
// as text and must be probabilities: "1.5" is refused.
inline constexpr std::string_view rezez =
    R"json({"reels_normal":[["A","K","Q","J","BONUS","10"],["K","A","J","Q","BONUS","10"],
   ["Q","J","A","K","BONUS","W"],["J","Q","K","A","PIC4","10"],["A","K","Q","J","PIC5","10"]],
 "reels_free":[["A","K","Q","J","BONUS","10"],["K","A","J","Q","BONUS","10"],
   ["Q","J","A","K","BONUS","W"],["J","Q","K","A","PIC4","10"],["A","K","Q","J","PIC5","10"]],
 "lines":[[0,0,0,0,0],[1,1,1,1,1],[2,2,2,2,2],[3,3,3,3,3]],
 "paytable":{"W":{"3":50,"4":200,"5":1000},"PIC1":{"3":20,"4":50,"5":200},"A":{"3":5,"4":15,"5":40},
   "K":{"3":5,"4":15,"5":40}},
 "free_spins":10,
 "free_spins_retrigger":5,
 "feature_trigger_normal":"0.05",
 "feature_trigger_free":"0.2",
 "feature_reels_weighted_normal":["11000","11100"],
 "feature_reels_weighted_free":["11100","11111"],
 "feature_symbols_weighted":["P1","P1","P2"],
 "feature_symbol_sets":{"P1":["PIC1_1","PIC1_2","PIC1_3","PIC1_4"],
   "P2":["PIC2_1","PIC2_2","PIC2_3","PIC2_4"]},
 "tests":{"clone":{"stops":[0,0,0,0,0],"feature":{"symbols":"P1","reels":"11100"}}}})json";

// There are no lines, because wins are counted over all rows of neighbouring reels. free_spins
// must be a table by number of scatters, and a plain 8 is refused. At stops 0 the scatters lie on
// the first, second and fourth reels, which makes three and awards 8 spins.
inline constexpr std::string_view geisha =
    R"json({"reels_normal":[["A","K","PIC1","SCATTER","Q","J"],["A","W","A","SCATTER","K","T"],
   ["W","Q","PIC2","K","SCATTER","J"],["K","SCATTER","Q","A","J","T"],["Q","J","T","K","PIC1","A"]],
 "reels_free":[["A","K","PIC1","SCATTER","Q","J"],["A","W","A","SCATTER","K","T"],
   ["W","Q","PIC2","K","SCATTER","J"],["K","SCATTER","Q","A","J","T"],["Q","J","T","K","PIC1","A"]],
 "paytable":{"PIC1":{"3":20,"4":60,"5":200},"A":{"3":5,"4":15,"5":50},"K":{"3":5,"4":15,"5":50},
   "Q":{"3":4,"4":10,"5":40},"SCATTER":{"3":2,"4":10,"5":50}},
 "free_spins":{"3":8,"4":12,"5":20},
 "free_spins_retrigger":{"3":8},
 "tests":{"free":[0,0,0,0,0]}})json";

// SCATTER stands once on each of the first three strips and on neither of the last two. There are
// no named tests, so findTest has nothing to offer for this sheet.
inline constexpr std::string_view deal =
    R"json({"reels":[["A","K","x","SCATTER"],["A","W","Q","SCATTER"],["A","J","x","SCATTER"],
   ["Q","J","K","x"],["Q","T","K","x"]],
 "paytable":{"A":{"3":5},"K":{"3":4},"x":{"3":100},"SCATTER":{"3":2}}})json";

// All strips are alike, so equal stops put one symbol across a whole row. The only line is row 1:
// stops 0 show five AA there for 10, and stops 5 show five BB for 4.
inline constexpr std::string_view dravin =
    R"json({"reels_normal":[["BB","AA","CC","DD","EE","FF"],["BB","AA","CC","DD","EE","FF"],["BB","AA","CC","DD","EE","FF"],
   ["BB","AA","CC","DD","EE","FF"],["BB","AA","CC","DD","EE","FF"]],
 "reels_free":[["BB","AA","CC","DD","EE","FF"],["BB","AA","CC","DD","EE","FF"],["BB","AA","CC","DD","EE","FF"],
   ["BB","AA","CC","DD","EE","FF"],["BB","AA","CC","DD","EE","FF"]],
 "lines":[[1,1,1,1,1]],
 "paytable":{"AA":{"5":10},"BB":{"5":4}},
 "free_spins":{"3":10,"4":15}})json";

// The strips sit one level deeper than in the other sheets, beside weights that run parallel to
// them. Each reel's weights add up to 4. SPIN on the third reel has weight 0, which leaves it no
// share in a weighted draw.
inline constexpr std::string_view wheel =
    R"json({"reels":{"symbols":[["3Bar","Blank","Cherry"],["Wild","JP","Blank"],["3Bar","SPIN","Blank"]],
   "weights":[[1,2,1],[1,1,2],[1,0,3]]},
 "lines":[[0,0,0],[1,1,1],[2,2,2]],
 "paytable":{"Cherry":{"1":2,"2":5,"3":10},"AnyBar":{"2":1,"3":3},"3Bar":{"3":40}},
 "wheel":{"weights":[1,2],"awards":[5,10]},
 "jackpot":{"base":1000,"rate":3600,"reset_time_min":2,"reset_time_max":4}})json";

// Each strip has three symbols, as many as the rows the lines use, so a stop only changes their
// order. The free spins are given by reel set: 5 for hades and 3 for zeus.
inline constexpr std::string_view doziviz =
    R"json({"reels_hades":[["W","BONUS","K"],["A","Q","J"],["A","BONUS","T"],["K","J","Q"],["Q","K","P1"]],
 "reels_zeus":[["A","K","Q"],["WP1","J","T"],["A","T","J"],["K","Q","J"],["Q","K","P1"]],
 "lines":[[0,0,0,0,0],[1,1,1,1,1],[2,2,2,2,2]],
 "paytable":{"A":{"3":5},"W":{"5":500},"WP1":{"5":500},"BONUS":{"2":1,"3":3,"4":10,"5":50}},
 "free_spins":{"hades":5,"zeus":3},
 "multipliers":[2,3,5]})json";

// S1 is replaced by the mystery symbol, for which each replacement table here has a single
// candidate. A list such as free_spins is indexed by count, so three scatters give its entry 3,
// which is 10. The alt strips hold nothing but H2, which makes a changed reel easy to tell. The
// weights 9 and 1 leave one paid spin in ten for "some", which changes the fourth reel.
inline constexpr std::string_view thirdparty =
    R"json({"reels":[["W1","H1","S1","B1"],["H2","L1","M1","B1"],["H2","L2","M2","B1"],["L3","L4","M3","H3"],["L5",
   "H3","L1","M1"]],
 "reels_alt":[["H2","H2","H2","H2"],["H2","H2","H2","H2"],["H2","H2","H2","H2"],["H2","H2","H2","H2"],
   ["H2","H2","H2","H2"]],
 "reels_free":[["W1","H1","S1","B1"],["H2","L1","M1","B1"],["H2","L2","M2","B1"],["L3","L4","M3","H3"],
   ["L5","H3","L1","M1"]],
 "reels_free_alt":[["H2","H2","H2","H2"],["H2","H2","H2","H2"],["H2","H2","H2","H2"],["H2","H2","H2",
   "H2"],["H2","H2","H2","H2"]],
 "lines":[[0,0,0,0,0],[2,2,2,2,2]],
 "pars":{"lines":[[0,0,0,0,0],[2,2,2,2,2]],"paytable":{"H2":{"3":4,"4":10},"M1":{"2":0.5},"B1":[0,0,0,2,
   10,50]},"free_spins":[0,0,0,10,15,20],"replacementWeight":{"M1":1},
   "replacementWeightFreeSpins":{"H2":1},"reelReplacementConfig":{"none":{"replace":[0,0,0,0,0],
   "weight":9},"some":{"replace":[0,0,0,1,0],"weight":1}},
   "reelReplacementConfigFreeSpins":{"none":{"replace":[0,0,0,0,0],"weight":1}}}})json";
// BONUS stands only on the first, third and fifth strips, and stops 0 bring all three into row 1.
// W pays 0.5 for a single symbol, so payouts of this sheet need not be whole numbers.
inline constexpr std::string_view egypt =
    R"json({"reels":[["W","BONUS","K","A"],["W","Q","J","A"],["A","BONUS","T","K"],["A","J","Q","K"],
   ["K","BONUS","N","A"]],
 "lines":[[0,0,0,0,0],[1,1,1,1,1],[2,2,2,2,2]],
 "paytable":{"A":{"3":5,"4":15},"W":{"1":0.5,"2":10},"BONUS":{"3":2}},
 "tests":{}})json";

// The strips must say WILDS, although the pays are listed under W. The free strips leave out BONUS
// and are therefore one position shorter than the paid ones.
inline constexpr std::string_view dezevivor =
    R"json({"reels_normal":[["A","K","Q","BONUS"],["A","J","T","BONUS"],["K","WILDS","N","BONUS"],
   ["Q","K","J","BONUS"],["A","T","N","BONUS"]],
 "reels_free":[["A","K","Q"],["A","J","T"],["K","WILDS","N"],["Q","K","J"],["A","T","N"]],
 "lines":[[0,0,0,0,0],[1,1,1,1,1],[2,2,2,2,2]],
 "paytable":{"A":{"2":1,"3":5,"5":50},"W":{"5":500},"BONUS":{"3":0}},
 "tests":{"paid":[0,0,0,0,0]}})json";

// SS has no pays of its own; "ss" names the symbol for it and must be one the family knows. P1
// pays from four on, and stops 0 put SS, SS, W, SS at the start of row 0.
inline constexpr std::string_view vedizavuz =
    R"json({"reels":[["SS","A","K","BONUS"],["SS","K","J","BONUS"],["W","A","Q","BONUS"],
   ["SS","J","T","A"],["A","Q","P1","J"]],
 "lines":[[0,0,0,0,0],[1,1,1,1,1],[2,2,2,2,2]],
 "paytable":{"P1":{"4":40},"A":{"3":5}},
 "free_spins":8,
 "ss":"P1"})json";

// Here the reels are not ordered strips: each symbol has five numbers, one per reel. They add up
// to 16 on every reel, with each of Bonus0 to Bonus4 on just one reel. Both entries of parsDecide
// lead to "normal".
inline constexpr std::string_view classic = R"json({"payLines":[[1,1,1,1,1],[0,0,0,0,0],[2,2,2,2,2]],
 "parsDecide":[["x",[0,100,"normal"]],["default","normal"]],
 "parsChoices":{"normal":{"xpm":1,"payTable":{"Symbol.Minor1":{"2":1,"3":4,"4":10,"5":50},
   "Symbol.Minor3":{"3":5,"4":20,"5":80},"Symbol.Wild0":{"2":10,"3":50,"4":200,"5":1000}},
   "reels":{"Symbol.Minor1":[6,6,6,6,6],"Symbol.Minor3":[5,5,5,5,5],"Symbol.Wild0":[1,1,1,1,1],
   "Symbol.Scatter0":[1,1,1,1,1],"Symbol.Boga0":[1,1,1,1,1],"Symbol.Bonus0":[1,0,0,0,0],
   "Symbol.Bonus1":[0,1,0,0,0],"Symbol.Bonus2":[0,0,1,0,0],"Symbol.Bonus3":[0,0,0,1,0],
   "Symbol.Bonus4":[0,0,0,0,1],"Symbol.Treasure0":[1,1,1,1,1]}}},
 "slotMachineConstants":{"scatterTable":{"3":5,"4":10,"5":15}}})json";

// The reels of "normal" offer only Minor1, while those of "normal_tumble" add Minor2. Three Minor1
// pay 1 in the first and 10 in the second, so a payout tells which table was used.
inline constexpr std::string_view tumble = R"json({"mechanic":"tumble","payLines":[[1,1,1,1,1]],
 "slotMachineConstants":{"scatterTable":{"3":5}},
 "parsDecide":[["default","normal"]],
 "parsChoices":{
   "normal":{"xpm":1,"payTable":{"Symbol.Minor1":{"3":1}},"reels":{"Symbol.Minor1":[1,1,1,1,1]}},
   "normal_tumble":{"xpm":1,"payTable":{"Symbol.Minor1":{"3":10},"Symbol.Minor2":{"3":4}},
     "reels":{"Symbol.Minor1":[1,1,1,1,1],"Symbol.Minor2":[1,1,1,1,1]}}}})json";

// Families that share a text still differ in how it is read, since callers pass the family on to
// readSpinSheet. A new family needs a case here before the tests that loop over all families can
// play it.
inline std::string_view textOf(SlotFamily family) {
    switch (family) {
        case SlotFamily::Diamonds:
        case SlotFamily::Darada:
            return diamonds;
        case SlotFamily::VodiDore:
            return vodidore;
        case SlotFamily::Vivodo:
            return vivodo;
        case SlotFamily::ZuraRuza:
            return zuraruza;
        case SlotFamily::Rarav:
        case SlotFamily::Beer:
            return rarav;
        case SlotFamily::Rezez:
            return rezez;
        case SlotFamily::Geisha:
        case SlotFamily::Buffalo:
            return geisha;
        case SlotFamily::Deal:
            return deal;
        case SlotFamily::Dravin:
            return dravin;
        case SlotFamily::Wheel:
            return wheel;
        case SlotFamily::Doziviz:
        case SlotFamily::Frozen:
            return doziviz;
        case SlotFamily::ThirdParty:
            return thirdparty;
        case SlotFamily::Egypt:
        case SlotFamily::VovarizezuVavad:
            return egypt;
        case SlotFamily::DezeVivor:
            return dezevivor;
        case SlotFamily::Vedizavuz:
            return vedizavuz;
    }
    // Reached only by a value that matches no case; the result is then an empty view.
    return {};
}

// Parses afresh on each call, so a test owns its sheet and may keep it while others are made.
inline SpinSheet sheetOf(SlotFamily family) { return readSpinSheet(family, parseObject(textOf(family))); }

// The first key of every sample holds the strips of a paid spin.
inline Json stripsOf(SlotFamily family) {
    // This relies on Json keeping its keys in the order of the text. Sorted by name, diamonds
    // would begin with "lines" and not with "reels".
    const Json sheet = parseObject(textOf(family));
    const Json& first = sheet.begin().value();
    // An object instead of a list means the wheel form, whose strips are under "symbols". The
    // result is a copy, because the parsed sheet ends with this call.
    return first.is_array() ? first : first["symbols"];
}

// The others never stop on a strip's last position.
inline bool drawsEveryStop(SlotFamily family) {
    const SpinSheet sheet = sheetOf(family);
    // Apart from Wheel, the answer depends on the type the sheet was read into, so families that
    // share a type share the answer.
    return family == SlotFamily::Wheel || std::holds_alternative<DozivizSheet>(sheet.game) ||
           std::holds_alternative<GeishaSheet>(sheet.game) || std::holds_alternative<EgyptSheet>(sheet.game);
}

}  // namespace sample
