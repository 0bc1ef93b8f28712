// The pages of every machine, drawn with the sheet of its family: together they have to tell all that a
// player may ask, however many pages the machine has.
#include "art/pay_table_pages.h"

#include <gtest/gtest.h>

#include <set>

#include "art/files.h"
#include "art/machines.h"
#include "machines/spin/spin.h"

namespace {

Json content(const std::string& name) { return parseObject(readFile(CONTENT_FOLDER "/" + name)); }

// Machines that the game data does not offer yet borrow the row of one of their family.
Json rowOfFamily(const std::vector<Machine>& machines, SlotFamily family) {
    for (const Machine& machine : machines)
        if (!machine.isClassic && machine.isOpen() && machine.family == family) return machine.row;
    return Json::object();
}

struct Told {
    std::size_t grids = 0, pays = 0;
    std::set<std::string> captions;
    double smallest = 100;  // letters
};

Told tellAll(const Machine& machine, const Json& recipes, const Json& rules) {
    Told told;
    for (const ArtPiece& page : machine.pictures) {
        if (page.role != ArtRole::payTablePage) continue;
        for (const Layer& layer : payTablePage(machine, page.key, recipes, rules, 1100, 620)) {
            told.grids += layer.piece == "linegrid";
            told.pays += layer.piece == "payline";
            if (layer.piece == "caption") told.captions.insert(layer.values.at("text"));
            if (const auto size = layer.values.find("size"); size != layer.values.end())
                told.smallest = std::min(told.smallest, std::stod(size->second) * layer.scale);
        }
    }
    return told;
}

SpinSheet playedBy(const Machine& machine) {
    return readSpinSheet(machine.family, machine.row.at("gen2data").at("gen2pars"));
}

std::size_t countPays(const Json& table, const SpinSheet& sheet) {
    std::size_t count = 0;
    for (const auto& [symbol, pays] : table.items())
        for (const auto& [cells, pay] : pays.items()) count += std::stoi(cells) <= mostOnLine(sheet, symbol);
    return count;
}

MachineList allMachines(const Json& recipes) {
    return listMachines(parseObject(readFile(GAME_DATA)),
                        {content("art/themes.json"), content("art/palettes.json"), recipes.at("fonts")});
}

const Json& sheetOf(const Machine& machine) {
    const Json& pars = machine.row.at("gen2data").at("gen2pars");
    return machine.family == SlotFamily::ThirdParty ? pars.at("pars") : pars;
}

TEST(PayTablePages, TellEveryPayEveryLineAndEveryRule) {
    const Json recipes = content("art/machine.json"), rules = content("art/rules.json");
    const MachineList list = allMachines(recipes);
    int checked = 0;
    for (Machine machine : list.machines) {
        if (machine.isClassic) continue;
        if (!machine.isOpen()) machine.row = rowOfFamily(list.machines, machine.family);
        SCOPED_TRACE(machine.index);
        const Json& sheet = sheetOf(machine);
        const Told told = tellAll(machine, recipes, rules);
        EXPECT_EQ(told.grids, readList(sheet, "lines", Json::array()).size());
        EXPECT_EQ(told.pays, countPays(sheet.at("paytable"), playedBy(machine)));
        EXPECT_GT(told.smallest, 15.9);
        for (const auto& [topic, rows] : rules.at(std::string(familyName(machine.family))).items()) {
            if (!rows.is_array()) continue;
            for (const Json& row : rows)
                if (const std::string text = row.at("text")[0]; text.find('{') == std::string::npos)
                    EXPECT_TRUE(told.captions.contains(text)) << topic << ": " << text;
        }
        ++checked;
    }
    EXPECT_GE(checked, 67);
}

TEST(PayTablePages, PromiseNoWinThatTheReelsNeverShow) {
    struct Case {
        int machine;
        std::string symbol;
        int most;
    };
    const std::vector<Case> cases{{40, "W", 5},     // on every reel
                                  {45, "WILD", 0},  // on none that begins a line
                                  {47, "Wild", 5},  // there in free spins only
                                  {34, "WP1", 0},   // fills whole reels, but never the first
                                  {155, "W1", 4},   // counts wherever it stands, on four reels
                                  {97, "P1", 10},   // with twins or wilds on every reel
                                  {97, "P2", 8},    // without twins at both ends
                                  {40, "P1", 20}};  // with the help of wilds
    const std::vector<Machine> machines = allMachines(content("art/machine.json")).machines;
    for (const Case& one : cases) {
        const auto machine = std::ranges::find(machines, one.machine, &Machine::index);
        EXPECT_EQ(mostOnLine(playedBy(*machine), one.symbol), one.most) << one.machine << ' ' << one.symbol;
    }
}

TEST(PayTablePages, NameTheBetThatTheyPayFor) {
    const Json recipes = content("art/machine.json"), rules = content("art/rules.json");
    for (const Machine& machine : allMachines(recipes).machines) {
        if (machine.isClassic || !machine.isOpen()) continue;
        // The bet at which the pays of a spin are chips: one for each line, or the base of a ways machine.
        const int lines = playedBy(machine).lineCount(),
                  bet = lines > 0 ? lines : readInt(machine.row.at("gen2data"), "betBase");
        const std::string note =
            "The numbers are for a bet of " + std::to_string(bet) + " chips and grow with it.";
        EXPECT_TRUE(tellAll(machine, recipes, rules).captions.contains(note)) << machine.index;
    }
}

// What the machine pays for the first scatters that win, in the numbers of its pay table; 0: none ever do.
double scatterPaysPerPromise(const Machine& machine) {
    const SpinSheet sheet = playedBy(machine);
    const std::string scatter(symbolName(machine.family, scatterSymbol(machine.family)));
    const Json promises = readObject(sheetOf(machine).at("paytable"), scatter, Json::object());
    Random random(1);
    for (int left = promises.empty() ? 0 : 100'000; left > 0; --left)
        if (const SpinResult result = spin(sheet, {}, random); result.scatterPay > 0)
            return result.scatterPay / readDouble(promises, std::to_string(result.scatters.count()));
    return 0;
}

TEST(PayTablePages, SayWhereScattersPayOnEachLine) {
    const Json recipes = content("art/machine.json"), rules = content("art/rules.json");
    for (const Machine& machine : allMachines(recipes).machines) {
        if (machine.isClassic || !machine.isOpen()) continue;
        SCOPED_TRACE(machine.index);
        const bool says = tellAll(machine, recipes, rules).captions.contains("and counts on every line.");
        EXPECT_EQ(says, scatterPaysPerPromise(machine) > 1);
    }
}

}  // namespace
