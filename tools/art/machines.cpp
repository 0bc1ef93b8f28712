#include "machines.h"

#include <fmt/format.h>

#include <algorithm>

#include "kit.h"
#include "machines/data/themes/classic_five_reels_slot_machine_data.h"

namespace {

Json rowOf(const Json& gameData, int index) {
    const Json* rows = findMember(gameData, "slotMachines");
    const Json* row = rows ? findMember(*rows, fmt::format("m.SlotMachine{}", index)) : nullptr;
    return row ? *row : Json::object();
}

std::vector<std::string> emblemsOf(const Json& look) {
    std::vector<std::string> emblems = look.at("pictures");
    for (const char* use : {"wild", "scatter", "bonus", "sticky"})
        if (const Json* emblem = findMember(look, use)) emblems.push_back(*emblem);
    return emblems;
}

Values lookOfKind(const Machine& machine, const Json& kind, const Json& palettes) {
    Values values = textValues(kind);
    Values colours = textValues(palettes.at(readText(kind, "palette")));
    values.merge(colours);
    Values others = machine.values;
    values.merge(others);
    return values;
}

// The two pictures beside the icon on its tile.
void setSides(Machine& machine) {
    std::vector<std::string> pictures = machine.look.at("pictures");
    std::erase(pictures, machine.values.at("icon"));
    std::erase_if(pictures, [](const std::string& picture) { return picture.starts_with('='); });
    machine.values["leftpicture"] = pictures.at(0);
    machine.values["rightpicture"] = pictures.at(1);
}

// A machine without a look of its own gets the common one, so that it can be built before it is designed.
void dress(Machine& machine, const Looks& looks) {
    const Json& common = looks.themes.at("common");
    const Json* look = findMember(looks.themes, std::to_string(machine.index));
    machine.look = look ? *look : common;
    machine.values = textValues(looks.fonts.at(readText(machine.look, "font")));  // earlier ones hold
    for (const Json& more : {looks.palettes.at(readText(machine.look, "palette")), machine.look, common}) {
        Values values = textValues(more);
        machine.values.merge(values);
    }
    machine.values.try_emplace("icon", machine.look.at("pictures")[0]);
    setSides(machine);
    machine.values.try_emplace("charm", machine.values.at("icon"));
    machine.values["index"] = std::to_string(machine.index);
    const Json& plates = looks.palettes.at(readText(machine.look, "palette")).at("plates");
    for (const Json& place : readList(machine.look, "plates", {0, 1, 2, 3, 4}))
        machine.plates.push_back(plates.at(place.get<std::size_t>()));
    for (const Json& kind : readList(machine.look, "freeSpins", Json::array()))
        machine.kinds.push_back(lookOfKind(machine, kind, looks.palettes));
}

void checkEmblems(const std::vector<Machine>& machines) {
    for (std::size_t a = 0; a < machines.size(); ++a)
        for (std::size_t b = a + 1; b < machines.size(); ++b) {
            std::vector<std::string> first = emblemsOf(machines[a].look),
                                     second = emblemsOf(machines[b].look);
            const auto shared = std::count_if(first.begin(), first.end(), [&](const std::string& emblem) {
                return std::find(second.begin(), second.end(), emblem) != second.end();
            });
            if (shared > 2)
                throw TemplateError(fmt::format("machines {} and {} share {} emblems", machines[a].index,
                                                machines[b].index, shared));
        }
}

std::string classicScreen(const std::string& mechanic) {
    if (mechanic == "classicProgressiveJackpot") return "JackpotMachine";
    return mechanic.starts_with("tumble") ? "TumbleMachine" : "ClassicMachine";
}

Machine classicMachine(const Json& gameData, int index) {
    Machine machine;
    machine.index = index;
    machine.isClassic = true;
    machine.row = rowOf(gameData, index);
    machine.screen = classicScreen(readText(machine.row, "mechanic", ""));
    machine.art = readText(machine.row, "assetPrefix", fmt::format("slot-{}", index + 1));
    machine.pictures = {{machine.art + "-bg-ipad", ArtRole::background},
                        {machine.art + "-evening-ipad", ArtRole::freeSpinsBackground}};
    return machine;
}

Machine registryMachine(const Json& gameData, int index, const MachineRow& row) {
    const Theme& theme = *themeOf(row);
    Machine machine;
    machine.index = index;
    machine.family = theme.family;
    machine.screen = theme.screen;
    machine.art = artWord(theme, row);
    const Json assets = machineAssets(theme, row);
    machine.background = standardBackground(assets, machine.art);
    machine.pictures = machineArt(theme, assets, machine.background);
    machine.row = rowOf(gameData, index);
    return machine;
}

Json lock(const Machine& machine) { return {{"id", machine.index}, {"name", machine.values.at("upper")}}; }

}  // namespace

MachineList listMachines(const Json& gameData, const Looks& looks) {
    MachineList list;
    auto add = [&](Machine machine, Json& locked) {
        dress(machine, looks);
        if (!machine.isOpen()) locked.push_back(lock(machine));
        list.machines.push_back(std::move(machine));
    };
    for (int index = 0; index < classicMachineCount; ++index)
        add(classicMachine(gameData, index), list.lockedClassic);
    const MachineRows rows(readObject(gameData, "gen2SlotMachines", Json::object()));
    for (int index = classicMachineCount; index <= rows.all().rbegin()->first; ++index) {
        if (rows.isPlayable(index))
            add(registryMachine(gameData, index, *rows.row(index)), list.locked);
        else
            list.locked.push_back({{"id", index}, {"name", ""}});
    }
    checkEmblems(list.machines);
    return list;
}

void checkSpelling(const std::vector<Machine>& machines, const Pieces& pieces) {
    for (const Machine& machine : machines) {
        std::vector<std::string> emblems = emblemsOf(machine.look);
        for (const char* use : {"mystery", "charm"}) emblems.push_back(machine.values.at(use));
        for (const std::string& emblem : emblems)
            if (!pieces.hasEmblem(emblem))
                throw TemplateError(
                    fmt::format("machine {}: no emblem is called \"{}\"", machine.index, emblem));
    }
}

std::vector<MachineSymbol> symbolsOf(const Machine& machine) {
    std::vector<MachineSymbol> symbols;
    if (machine.isClassic) {
        for (const std::string& key : ClassicFiveReelsSlotMachineData(machine.art).getAllSymbolNames())
            symbols.push_back({key.starts_with(machine.art) ? key.substr(machine.art.size() + 1) : key, key});
        return symbols;
    }
    for (int id = 0; id < symbolCount(machine.family); ++id) {
        std::string name(symbolName(machine.family, id));
        symbols.push_back({name, artKey(standardSymbolImage(machine.art, name))});
    }
    return symbols;
}
