#include "machines.h"

#include <fmt/format.h>

#include "kit.h"
#include "machines/data/themes/classic_five_reels_slot_machine_data.h"

namespace {

constexpr int classicCount = 30;

Json rowOf(const Json& gameData, int index) {
    const Json* rows = findMember(gameData, "slotMachines");
    const Json* row = rows ? findMember(*rows, fmt::format("m.SlotMachine{}", index)) : nullptr;
    return row ? *row : Json::object();
}

// A machine without a look of its own gets the common one, so that it can be built before it is designed.
void dress(Machine& machine, const Json& themes, const Values& standard) {
    const Json* look = findMember(themes, std::to_string(machine.index));
    machine.look = look ? *look : themes["common"];
    machine.values = textValues(machine.look);
    Values common = textValues(themes["common"]);
    machine.values.merge(common);
    machine.values.insert(standard.begin(), standard.end());
    const Json props = readList(machine.look, "props", Json::array());
    for (std::size_t i = 0; i < 6; ++i)
        machine.values[fmt::format("prop{}", i + 1)] = i < props.size() ? props[i].get<std::string>() : "";
}

Machine classicMachine(const Json& gameData, int index) {
    Machine machine;
    machine.index = index;
    machine.isClassic = true;
    machine.row = rowOf(gameData, index);
    machine.art = readText(machine.row, "assetPrefix", fmt::format("slot-{}", index + 1));
    machine.pictures = {{machine.art + "-bg-ipad", ArtRole::background}};
    return machine;
}

Machine registryMachine(const Json& gameData, int index, const MachineRow& row) {
    const Theme& theme = *themeOf(row);
    Machine machine;
    machine.index = index;
    machine.family = theme.family;
    machine.art = artWord(theme, row);
    const Json assets = machineAssets(theme, row);
    machine.background = standardBackground(assets, machine.art);
    machine.pictures = machineArt(assets, theme.family, machine.background);
    machine.row = rowOf(gameData, index);
    return machine;
}

Json lock(const Machine& machine) { return {{"id", machine.index}, {"name", machine.values.at("upper")}}; }

}  // namespace

MachineList listMachines(const Json& gameData, const Json& themes, const Values& standard) {
    MachineList list;
    auto add = [&](Machine machine, Json& locked) {
        dress(machine, themes, standard);
        if (!machine.isOpen()) locked.push_back(lock(machine));
        list.machines.push_back(std::move(machine));
    };
    for (int index = 0; index < classicCount; ++index)
        add(classicMachine(gameData, index), list.lockedClassic);
    const MachineRows rows(readObject(gameData, "gen2SlotMachines", Json::object()));
    for (int index = classicCount; index <= rows.all().rbegin()->first; ++index) {
        if (rows.isPlayable(index))
            add(registryMachine(gameData, index, *rows.row(index)), list.locked);
        else
            list.locked.push_back({{"id", index}, {"name", ""}});
    }
    return list;
}

std::vector<MachineSymbol> symbolsOf(const Machine& machine) {
    std::vector<MachineSymbol> symbols;
    if (machine.isClassic) {
        for (const std::string& key : ClassicFiveReelsSlotMachineData(machine.art).getAllSymbolNames())
            symbols.push_back({key.starts_with(machine.art) ? key.substr(machine.art.size() + 1) : key, key});
        return symbols;
    }
    for (int id = 0; getSymbolIndexFromName(machine.family, symbolName(machine.family, id)) == id; ++id) {
        std::string name(symbolName(machine.family, id));
        symbols.push_back({name, artKey(standardSymbolImage(machine.art, name))});
    }
    return symbols;
}
