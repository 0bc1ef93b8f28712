#include "build.h"

#include <algorithm>
#include <set>

#include "draw.h"
#include "effects.h"
#include "files.h"
#include "kit.h"
#include "machine_pictures.h"
#include "places.h"
#include "sheets.h"

namespace {

// What the lobby asks for first: which machines there are, and where the catalogue is.
void writeRemoteConfig(const BuildFolders& folders, const MachineList& list) {
    const Json catalogue{{"catalogVersion", 1},
                         {"_MaxSlotMachines", list.machines.back().number()},
                         {"_MaxClassicMachines", 30},
                         {"URLInfo_Prod",
                          {{"URL", "https://localhost:8443/content"},
                           {"catalogName", "catalog.json"},
                           {"catalogHashKey", nullptr}}}};
    const Json config{
        {"machinesToLock", {{"classicMachines", list.lockedClassic}, {"highRollerMachines", list.locked}}},
        {"assetCatalogInfo", Json::array({catalogue, catalogue, catalogue})}};
    writeIfChanged(folders.output + "/host/prod/content/RemoteConfig.json", indentedJson(config));
}

// What players collect, and their gifts: fetched one by one, by the address that the game data gives.
void addItems(Studio& studio, const Json& gameData, const Json& people, const Values& values) {
    const std::string folder = "host/s/corvel/i/collection_items/";
    const auto add = [&](const std::string& file, Layer layer) {
        studio.add({folder + file, {std::move(layer)}, values, 128, 128});
    };
    add("chips.png", {"coinspicture", {}});
    std::set<std::string> files;  // machines share some
    const Json names = readObject(gameData, "requiredResourceImageFileNames", Json::object());
    for (const auto& [item, file] : names.items()) files.insert(file.get<std::string>());
    for (const std::string& file : files) {
        const std::string name = file.substr(0, file.find('.'));
        add(file, {"icon", {{"emblem", readText(people, name, name)}}});
    }
}

bool isWanted(const Machine& machine, const BuildWishes& wishes) {
    if (wishes.machines.empty()) return machine.isOpen() || wishes.allMachines;
    return std::find(wishes.machines.begin(), wishes.machines.end(), machine.index) != wishes.machines.end();
}

}  // namespace

BuildReport buildContent(const BuildFolders& folders, const BuildWishes& wishes) {
    auto read = [&](const char* name) { return parseObject(readFile(folders.content + "/" + name)); };
    std::filesystem::create_directories(folders.output);
    useFonts(folders.packages + "/@expo-google-fonts", folders.output);
    packFonts(folders);
    packTexts(folders);

    const Pieces pieces(folders.content + "/art/pieces",
                        folders.packages + "/@iconify-json/fluent-emoji/icons.json");
    const Json scores = read("art/effects.json");
    Json kit = read("art/kit.json");
    kit["pictures"].update(effectPictures(scores));
    const Json recipes = read("art/machine.json"), rules = read("art/rules.json");
    const Values standard = textValues(kit["values"]);
    Studio studio(pieces, folders.output, folders.cache);
    addKit(studio, folders, kit);
    writeEffects(folders, scores, kit["pictures"]);
    addEffectSheets(studio, folders, scores, standard);

    const Json gameData = parseObject(readFile(folders.output + "/game_data.json"));
    addItems(studio, gameData, kit.at("people"), standard);
    const MachineList list =
        listMachines(gameData, {read("art/themes.json"), read("art/palettes.json"), recipes.at("fonts")});
    checkSpelling(list.machines, pieces);
    checkNeighbours(list.machines, recipes);
    Catalogue catalogue(folders.output);
    const Json moveTable = read("art/moves.json");
    const Moves moves(moveTable);
    MachinePictures pictures(studio, catalogue, recipes, rules, moves);
    pictures.addShared(standard);
    std::vector<const Machine*> built;
    for (const Machine& machine : list.machines)
        if (isWanted(machine, wishes)) built.push_back(&machine);
    for (const Machine* machine : built) pictures.add(*machine);
    studio.drawAll();
    catalogue.addParts();
    catalogue.write();
    writeRemoteConfig(folders, list);
    if (wishes.sheets) drawSheets(built, catalogue, recipes, folders.output + "/sheets");
    return {studio.pictureCount(), studio.renewedCount(), catalogue.size()};
}
