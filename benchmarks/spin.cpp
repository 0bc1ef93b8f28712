// How many spins a second one core computes, for each machine family. The last line is one JSON object.
#include <fmt/format.h>

#include <ctime>
#include <functional>
#include <iostream>

#include "machines/spin/classic.h"
#include "machines/spin/spin.h"
#include "machines/spin/tumble.h"

namespace {

constexpr int stripLength = 40;

// Twenty lines over rows 0 to 2, which every machine has.
const Json twentyLines =
    parseList(R"([[1,1,1,1,1],[0,0,0,0,0],[2,2,2,2,2],[0,1,2,1,0],[2,1,0,1,2],[0,0,1,2,2],
    [2,2,1,0,0],[1,0,0,0,1],[1,2,2,2,1],[0,1,1,1,0],[2,1,1,1,2],[0,1,0,1,0],[2,1,2,1,2],[1,0,1,0,1],[1,2,1,2,1],
    [1,1,0,1,1],[1,1,2,1,1],[0,0,2,0,0],[2,2,0,2,2],[0,2,0,2,0]])");

// Strips as a real machine has them: every symbol of the list, the later ones rarer.
Json strips(int reels, const std::vector<std::string>& symbols) {
    Random random(1);
    Json set = Json::array();
    for (int reel = 0; reel < reels; ++reel) {
        Json strip = Json::array();
        for (int i = 0; i < stripLength; ++i) {
            const int limit = random.randomInt(1, static_cast<int>(symbols.size()) + 1);
            strip.push_back(symbols[random.randomInt(0, limit)]);
        }
        set.push_back(std::move(strip));
    }
    return set;
}

Json payTable(const std::vector<std::string>& symbols) {
    Json table = Json::object();
    for (const std::string& symbol : symbols) table[symbol] = {{"3", 5}, {"4", 20}, {"5", 100}};
    return table;
}

Json sheetFor(SlotFamily family) {
    const std::vector<std::string> cards{"A", "K", "Q", "J"};
    const auto with = [&](std::vector<std::string> more) {
        more.insert(more.begin(), cards.begin(), cards.end());
        return more;
    };
    const auto lineGame = [&](const std::vector<std::string>& symbols,
                              std::initializer_list<std::string> sets) {
        Json sheet{{"lines", twentyLines}, {"paytable", payTable(symbols)}, {"free_spins", 10}};
        for (const std::string& set : sets) sheet[set] = strips(5, symbols);
        return sheet;
    };
    switch (family) {
        case SlotFamily::Diamonds:
        case SlotFamily::Darada: {
            const std::vector<std::string> symbols{"BL", "B", "BB", "BBB", "R", "W", "D"};
            Json sheet{{"reels", strips(3, symbols)}, {"paytable", payTable(symbols)}};
            sheet["lines"] = parseList("[[1,1,1],[0,0,0],[2,2,2]]");
            return sheet;
        }
        case SlotFamily::VodiDore:
            return lineGame(with({"P1", "P2", "2P1", "W", "SCATTER"}), {"reels_normal", "reels_free"});
        case SlotFamily::Vivodo: {
            Json sheet = lineGame(with({"P1", "P2", "SS", "W", "BONUS"}), {"reels"});
            sheet["ss_weights_base"] = sheet["ss_weights_free"] = {{"A", 3}, {"K", 2}, {"P1", 1}};
            return sheet;
        }
        case SlotFamily::ZuraRuza: {
            Json sheet =
                lineGame({"Minor1", "Minor2", "Minor3", "Minor4", "Major1", "Major2", "Wild", "Bonus"},
                         {"reels_wild", "reels_bonus", "reels_bonus_free"});
            sheet["reel_weights"] = {{"wild", 30}};
            sheet["bonus_game_items"] = {{"3", {"coins"}}};
            sheet["bonus_game_values"] = {{"coins", {{"type", "coins"}, {"multiplier", 5}}}};
            return sheet;
        }
        case SlotFamily::Rarav:
        case SlotFamily::Beer:
            return lineGame(with({"PIC1", "PIC2", "PIC3", "WILD", "SCATTER"}), {"reels_base", "reels_free"});
        case SlotFamily::Egypt:
        case SlotFamily::VovarizezuVavad:
            return lineGame(with({"P1", "P2", "P3", "W", "BONUS"}), {"reels"});
        case SlotFamily::DezeVivor: {
            Json sheet = lineGame(with({"P1", "P2", "P3", "BONUS"}), {"reels_normal", "reels_free"});
            for (Json& strip : sheet["reels_normal"]) strip[0] = "WILDS";
            return sheet;
        }
        case SlotFamily::Vedizavuz: {
            Json sheet = lineGame(with({"P1", "P2", "SS", "W", "BONUS"}), {"reels"});
            sheet["ss"] = "P1";
            return sheet;
        }
        case SlotFamily::Rezez: {
            Json sheet = lineGame(with({"PIC4", "PIC5", "W", "BONUS"}), {"reels_normal", "reels_free"});
            sheet["free_spins_retrigger"] = 5;
            sheet["feature_trigger_normal"] = sheet["feature_trigger_free"] = "0.05";
            sheet["feature_reels_weighted_normal"] =
                sheet["feature_reels_weighted_free"] = {"11000", "11100"};
            sheet["feature_symbols_weighted"] = {"P1"};
            sheet["feature_symbol_sets"] = {{"P1", {"PIC1_1", "PIC1_2", "PIC1_3", "PIC1_4"}}};
            return sheet;
        }
        case SlotFamily::Geisha:
        case SlotFamily::Buffalo:
        case SlotFamily::Deal: {
            Json sheet = lineGame(with({"T", "PIC1", "PIC2", "PIC3", "W", "SCATTER"}),
                                  {"reels", "reels_normal", "reels_free"});
            sheet["free_spins"] = sheet["free_spins_retrigger"] = {{"3", 10}};
            return sheet;
        }
        case SlotFamily::Dravin: {
            Json sheet = lineGame({"AA", "BB", "CC", "DD", "EE", "FF", "GG", "Wild", "Bonus"},
                                  {"reels_normal", "reels_free"});
            sheet["free_spins"] = {{"3", 10}};
            return sheet;
        }
        case SlotFamily::Doziviz:
        case SlotFamily::Frozen: {
            Json sheet = lineGame(with({"P1", "P2", "W", "BONUS"}), {"reels_hades"});
            sheet["reels_zeus"] = strips(5, with({"P1", "P2", "WP1", "BONUS"}));
            sheet["free_spins"] = {{"hades", 5}, {"zeus", 3}};
            sheet["multipliers"] = {2, 3, 5};
            return sheet;
        }
        case SlotFamily::ThirdParty: {
            const std::vector<std::string> symbols{"H1", "H2", "M1", "M2", "L1", "L2", "W1", "B1", "S1"};
            Json sheet = lineGame(symbols, {"reels", "reels_alt", "reels_free", "reels_free_alt"});
            const Json changes{{"some", {{"replace", {0, 1, 0, 1, 0}}, {"weight", 1}}}};
            sheet["pars"] = {{"paytable", sheet["paytable"]},
                             {"free_spins", {0, 0, 0, 10}},
                             {"replacementWeight", {{"M1", 1}, {"H2", 3}}},
                             {"replacementWeightFreeSpins", {{"M1", 1}, {"H2", 3}}},
                             {"reelReplacementConfig", changes},
                             {"reelReplacementConfigFreeSpins", changes}};
            return sheet;
        }
        case SlotFamily::Wheel: {
            const std::vector<std::string> symbols{"3Bar", "2Bar", "1Bar",  "Cherry",
                                                   "Wild", "JP",   "Blank", "SPIN"};
            const Json reels = strips(3, symbols);
            Json weights = Json::array();
            for (const Json& strip : reels) weights.push_back(std::vector<int>(strip.size(), 1));
            return {{"reels", {{"symbols", reels}, {"weights", weights}}},
                    {"lines", parseList("[[1,1,1],[0,0,0],[2,2,2]]")},
                    {"paytable", payTable(symbols)},
                    {"wheel", {{"weights", {1, 2}}, {"awards", {5, 10}}}}};
        }
    }
    return {};
}

Json classicDocument() {
    const Json document = parseObject(R"({"parsChoices":{"normal":{"xpm":1,
        "payTable":{"Symbol.Minor1":{"3":4,"4":10,"5":50},"Symbol.Minor2":{"3":4,"4":10,"5":50},
            "Symbol.Minor3":{"3":5,"4":20,"5":80},"Symbol.Major0":{"3":10,"4":40,"5":200},
            "Symbol.Wild0":{"2":10,"3":50,"4":200,"5":1000}},
        "reels":{"Symbol.Minor1":[9,9,9,9,9],"Symbol.Minor2":[9,9,9,9,9],"Symbol.Minor3":[8,8,8,8,8],
            "Symbol.Major0":[5,5,5,5,5],"Symbol.Wild0":[1,1,1,1,1],"Symbol.Scatter0":[1,1,1,1,1],
            "Symbol.Boga0":[1,1,1,1,1],"Symbol.Bonus0":[1,0,0,0,0],"Symbol.Treasure0":[1,1,1,1,1]}}}})");
    Json whole = document;
    whole["payLines"] = twentyLines;
    whole["parsChoices"]["normal_tumble"] = whole["parsChoices"]["normal"];
    return whole;
}

// Of the core's own time: what else the machine does is no matter.
double spinsPerSecond(const std::function<void()>& spinOnce) {
    constexpr int batch = 10'000;
    const std::clock_t start = std::clock();
    double seconds = 0;
    std::int64_t spins = 0;
    do {
        for (int i = 0; i < batch; ++i) spinOnce();
        spins += batch;
        seconds = static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC;
    } while (seconds < 0.5);
    return static_cast<double>(spins) / seconds;
}

}  // namespace

int main() {
    Json figures = Json::object();
    const auto measure = [&](std::string_view name, const std::function<void()>& spinOnce) {
        const auto speed = static_cast<std::int64_t>(spinsPerSecond(spinOnce));
        std::cout << fmt::format("{:10} {:>9} spins a second\n", name, speed);
        figures[std::string(name)] = speed;
    };
    Random random(1);
    SpinResult result;
    for (int i = 0; i < slotFamilyCount; ++i) {
        const auto family = static_cast<SlotFamily>(i);
        const SpinSheet sheet = readSpinSheet(family, sheetFor(family));
        measure(familyName(family), [&] { spinInto(result, sheet, {}, random); });
    }
    const ClassicSheet classic = readClassicSheet(classicDocument());
    const ClassicSpinInput input{classic.pars, classic.lines};
    measure("classic", [&] { spinClassic(input, random); });
    const TumbleSheet tumble = readTumbleSheet(classicDocument(), "normal");
    measure("tumble", [&] { spinTumble(tumble, false, random); });
    std::cout << compactJson(figures) << std::endl;
}
