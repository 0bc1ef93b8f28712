// Prints what the machines ask of the content host, taken from the tables that the game itself plays from:
// one line a key with machine index, kind, use and key.
//
//   machine-keys [game_data.json]
//
// With game data: the machines that have a row there, the rows that it adds, and its asset prefixes. Without:
// the built-in machines, whose sounds then begin with their art word.
#include <iostream>

#include "base/files.h"
#include "machines/data/themes/classic_five_reels_slot_machine_data.h"
#include "machines/data/themes/machine_art.h"
#include "machines/data/themes/machine_rows.h"

namespace {

constexpr std::string_view machineKeyStart = "SlotMachine";

class Machines {
public:
    explicit Machines(const Json& gameData)
        : rows_(readObject(gameData, "gen2SlotMachines", Json::object())), hasGameData_(!gameData.empty()) {
        for (const auto& problem : rows_.problems()) std::cerr << problem << '\n';
        const Json table = readObject(gameData, "slotMachines", Json::object());
        for (const auto& [key, row] : table.items()) {
            const auto at = key.find(machineKeyStart);
            if (at != std::string::npos) table_[std::stoi(key.substr(at + machineKeyStart.size()))] = row;
        }
    }

    bool isPlayable(int index) const {
        return rows_.isPlayable(index) &&
               (!hasGameData_ || readText(tableRow(index), "mechanic", "") == "gen2machine");
    }
    void forEachClassic(auto&& call) const {
        for (const auto& [index, row] : table_) {
            if (readText(row, "mechanic", "") != "gen2machine") call(index, readText(row, "assetPrefix"));
        }
    }
    void forEachPlayable(auto&& call) const {
        for (const auto& [index, row] : rows_.all()) {
            if (!isPlayable(index)) continue;
            const Theme& theme = *themeOf(row);
            const std::string art(artWord(theme, row));
            call(index, theme, art, machineAssets(theme, row), readText(tableRow(index), "assetPrefix", art));
        }
    }

private:
    Json tableRow(int index) const {
        const auto found = table_.find(index);
        return found == table_.end() ? Json::object() : found->second;
    }

    MachineRows rows_;
    std::map<int, Json> table_;
    bool hasGameData_;
};

void forEachSymbol(SlotFamily family, auto&& call) {
    for (int id = 0; getSymbolIndexFromName(family, symbolName(family, id)) == id; ++id) {
        call(symbolName(family, id));
    }
}

void print(int index, std::string_view kind, std::string_view use, std::string_view key) {
    std::cout << index << '\t' << kind << '\t' << use << '\t' << key << '\n';
}

void printSounds(int index, SlotFamily family, const std::string& prefix) {
    for (const char letter : {'a', 'b', 'c', 'd', 'e'})
        print(index, "audio", "spin", prefix + "_spin_" + letter);
    if (family == SlotFamily::Diamonds || family == SlotFamily::Darada) return;  // no free spins
    print(index, "audio", "freeSpins", prefix + "_free_spin_music");
    if (family != SlotFamily::ZuraRuza) return;
    for (const char* name : {"bonus", "sticky_wild", "walking_wild"}) {
        print(index, "audio", name, prefix + "_symbol_" + name);
    }
}

void list(const Machines& machines) {
    machines.forEachClassic([](int index, const std::string& prefix) {
        print(index, "template", "machine", "Machine-" + std::to_string(index));
        print(index, "sprite", artRoleName(ArtRole::background), prefix + "-bg-ipad");
        for (const auto& name : ClassicFiveReelsSlotMachineData(prefix).getAllSymbolNames()) {
            print(index, "sprite", artRoleName(ArtRole::symbol), name);
        }
    });
    machines.forEachPlayable([](int index, const Theme& theme, const std::string& art, const Json& assets,
                                const std::string& prefix) {
        const std::string number = std::to_string(index + 1);  // the documents count from 1, templates from 0
        print(index, "text", "manifest", number + "_manifest");
        print(index, "text", "symbolDefs", number + "_symbolDefs");
        print(index, "template", "machine", "Machine-" + std::to_string(index));
        for (const auto& [key, role] : machineArt(assets, theme.family, standardBackground(assets, art))) {
            print(index, "sprite", artRoleName(role), key);
        }
        forEachSymbol(theme.family, [&](std::string_view symbol) {
            print(index, "sprite", artRoleName(ArtRole::symbol), artKey(standardSymbolImage(art, symbol)));
        });
        printSounds(index, theme.family, prefix);
    });
}

}  // namespace

int main(int count, char** words) {
    try {
        list(Machines(count > 1 ? parseObject(readFile(words[1])) : Json::object()));
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "machine-keys: " << error.what() << '\n';
        return 1;
    }
}
