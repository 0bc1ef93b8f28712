// Prints what the machines ask of the content host, taken from the tables that the game itself plays from:
// one line a key with machine index, kind, use and key.
//
//   machine-keys [game_data.json [catalog.json]]
//
// With game data: the machines that have a row there, the rows that it adds, and their music. Without: the
// pictures of the built-in machines. With a catalogue as well: only what it lacks, which is an error, and
// what it offers to nobody.
#include <fmt/format.h>

#include <algorithm>
#include <iostream>
#include <set>

#include "base/files.h"
#include "core/machine_sounds.h"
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
    void forEachMusic(auto&& call) const {
        for (const auto& [index, row] : table_) call(index, readText(row, "music"));
    }
    void forEachPlayable(auto&& call) const {
        for (const auto& [index, row] : rows_.all()) {
            if (!isPlayable(index)) continue;
            const Theme& theme = *themeOf(row);
            const std::string art(artWord(theme, row));
            call(index, theme, art, machineAssets(theme, row));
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
    for (int id = 0; id < symbolCount(family); ++id) call(symbolName(family, id));
}

struct Wanted {
    int index;
    std::string kind, use, key;
};
using WantedList = std::vector<Wanted>;

// Lobby tile and template, as every machine has them.
void addEntrance(WantedList& keys, int index) {
    keys.push_back({index, "sprite", "icon", "machine_" + std::to_string(index + 1) + "_icon_1-ipad"});
    keys.push_back({index, "template", "machine", "Machine-" + std::to_string(index)});
}

// Its loop with the layers, and the sounds that it plays in its own key.
void addMusic(WantedList& keys, int index, const std::string& music) {
    const auto add = [&](const std::string& name) {
        keys.push_back({index, "audio", "music", music + "_" + name});
    };
    for (const char* layer : {"theme", "theme_spin", "theme_free"}) add(layer);
    for (const MachineSound& sound : soundsInKey) std::ranges::for_each(filesOf(sound), add);
}

void addSprite(WantedList& keys, int index, ArtRole role, std::string key) {
    keys.push_back({index, "sprite", std::string(artRoleName(role)), std::move(key)});
}

void addClassic(WantedList& keys, int index, const std::string& prefix) {
    addEntrance(keys, index);
    addSprite(keys, index, ArtRole::background, prefix + "-bg-ipad");
    addSprite(keys, index, ArtRole::freeSpinsBackground, prefix + "-evening-ipad");
    addSprite(keys, index, ArtRole::reelFrame, prefix + "-reelframe-ipad");
    addSprite(keys, index, ArtRole::title, prefix + "-title-ipad");
    for (const auto& name : ClassicFiveReelsSlotMachineData(prefix).getAllSymbolNames()) {
        addSprite(keys, index, ArtRole::symbol, std::string(name));
    }
}

WantedList listKeys(const Machines& machines) {
    WantedList keys;
    machines.forEachClassic([&](int index, const std::string& prefix) { addClassic(keys, index, prefix); });
    machines.forEachPlayable([&](int index, const Theme& theme, const std::string& art, const Json& assets) {
        const std::string number = std::to_string(index + 1);  // the documents count from 1, templates from 0
        addEntrance(keys, index);
        keys.push_back({index, "text", "manifest", number + "_manifest"});
        keys.push_back({index, "text", "symbolDefs", number + "_symbolDefs"});
        for (const ArtPiece& piece : machineArt(theme, assets, standardBackground(assets, art))) {
            addSprite(keys, index, piece.role, piece.key);
        }
        forEachSymbol(theme.family, [&](std::string_view symbol) {
            addSprite(keys, index, ArtRole::symbol, std::string(artKey(standardSymbolImage(art, symbol))));
        });
    });
    machines.forEachMusic([&](int index, const std::string& music) { addMusic(keys, index, music); });
    return keys;
}

void print(const WantedList& keys) {
    for (const auto& [index, kind, use, key] : keys) fmt::print("{}\t{}\t{}\t{}\n", index, kind, use, key);
}

// False when a machine would ask in vain.
bool compare(const WantedList& keys, const Json& catalogue) {
    const Json offered = readObject(catalogue, "assets");
    std::set<std::string> asked;
    int missing = 0;
    for (const auto& [index, kind, use, key] : keys) {
        if (!asked.insert(key).second) continue;
        if (use == artRoleName(ArtRole::symbol)) asked.insert(symbolPartsKey(key));
        if (use == artRoleName(ArtRole::background) || use == artRoleName(ArtRole::freeSpinsBackground))
            asked.insert(figuresKey(key));
        const Json* asset = findMember(offered, key);
        if (asset && readText(*asset, "kind") == kind) continue;
        fmt::print(stderr, "machine {}: the content lacks {} ({}, {})\n", index, key, kind, use);
        ++missing;
    }
    for (const auto& [key, asset] : offered.items()) {
        if (!asked.contains(key)) fmt::print("no machine asks for {}\n", key);
    }
    return missing == 0;
}

}  // namespace

int main(int count, char** words) {
    try {
        const auto read = [&](int word) { return parseObject(readFile(words[word])); };
        const WantedList keys = listKeys(Machines(count > 1 ? read(1) : Json::object()));
        if (count > 2) return compare(keys, read(2)) ? 0 : 1;
        print(keys);
        return 0;
    } catch (const std::exception& error) {
        std::cerr << "machine-keys: " << error.what() << '\n';
        return 1;
    }
}
