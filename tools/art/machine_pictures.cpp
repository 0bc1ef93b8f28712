#include "machine_pictures.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>

#include "kit.h"
#include "pay_table_pages.h"
#include "places.h"
#include "symbols.h"

namespace {

bool holds(const std::string& text, std::string_view part) { return text.find(part) != std::string::npos; }

// Of a pay-table button: its name tells side and state; some themes have one picture for all states.
Values buttonValues(const std::string& key) {
    Values values{{"greyed", "0"}, {"pressed", "0"}};
    values["sign"] = holds(key, "close")                        ? "M-9 -9 L9 9 M9 -9 L-9 9"
                     : holds(key, "left") || holds(key, "back") ? "M6 -13 L-10 0 L6 13 Z"
                                                                : "M-6 -13 L10 0 L-6 13 Z";
    if (holds(key, "close")) values.insert({{"fill", "url(#red)"}, {"lip", "#5e041c"}});
    if (key.ends_with("_pressed") || key.ends_with("_push")) values["pressed"] = "1";
    if (key.ends_with("_disabled") || key.ends_with("_dis")) values["greyed"] = "1";
    return values;
}

std::string digitOf(const std::string& key) {
    return key.ends_with("dollar") ? "$" : key.substr(key.size() - 1);
}

std::string_view recipeName(ArtRole role) {
    switch (role) {
        case ArtRole::background:
            return "background";
        case ArtRole::freeSpinsBackground:
            return "freeBackground";
        case ArtRole::title:
        case ArtRole::titleMessage:
        case ArtRole::freeSpinsTitleMessage:
            return "title";
        case ArtRole::freeSpinsChoice:
            return "freeSpinsChoice";
        case ArtRole::freeSpinsFrame:
            return "freeSpinsFrame";
        case ArtRole::freeSpinsStartDialog:
            return "freeSpinsStart";
        case ArtRole::freeSpinsAddedDialog:
            return "freeSpinsAdded";
        case ArtRole::freeSpinsEndDialog:
            return "freeSpinsEnd";
        case ArtRole::startDialogDigit:
        case ArtRole::startDialogDollar:
            return "digitLarge";
        case ArtRole::counterDigit:
            return "digitSmall";
        case ArtRole::payTableButton:
            return "button";
        default:
            return "";
    }
}

// A machine's messages stand in its look by the name of their picture; its title is its name, and that of a
// kind of free spins theirs.
std::string titleText(const Machine& machine, const std::string& key) {
    const Json messages = readObject(machine.look, "messages", Json::object());
    const auto ofKind = machine.values.find("name");
    return readText(messages, key,
                    ofKind != machine.values.end()
                        ? ofKind->second
                        : machine.values.at("upper") + " " + machine.values.at("lower"));
}

}  // namespace

std::string classicFrame(const Machine& machine) { return machine.art + "-reelframe-ipad"; }
std::string classicTitle(const Machine& machine) { return machine.art + "-title-ipad"; }

Cells cellsOf(const Machine& machine, const Json& recipes) {
    const WindowSize size = machine.isClassic ? WindowSize{5, 3} : windowSize(machine.family);
    const Json& cell = recipes["windows"][fmt::format("{}x{}", size.reels, size.rows)];
    return {cell[0], cell[1], cell[2], size.reels, size.rows};
}

void MachinePictures::add(const Machine& machine, const std::string& key, const Json& recipe,
                          std::vector<Layer> layers, double width, double height, Json more) {
    needs_.push_back(key);
    if (catalogue_.has(key)) return;
    const std::string file = fmt::format("m{}/{}.webp", machine.index, key);
    const double scale = readDouble(recipe, "scale", 2);
    const bool isGround = readText(recipe, "piece", "") == "scene";
    studio_.add({.file = "host/content/" + file,
                 .layers = std::move(layers),
                 .values = machine.values,
                 .width = width,
                 .height = height,
                 .scale = scale,
                 .isGround = isGround});
    more["density"] = scale;
    catalogue_.addSprite(key, file, more);
}

void MachinePictures::addByRole(const Machine& machine, const std::string& key, const std::string& role,
                                Values values) {
    const Json& recipe = recipes_.at("roles").at(role);
    Values own = textValues(readObject(recipe, "values", Json::object()));
    values.merge(own);
    std::vector<Layer> layers{{readText(recipe, "piece"), values}};
    const double width = recipe["size"][0], height = recipe["size"][1];
    if (layers[0].piece != "scene") return add(machine, key, recipe, std::move(layers), width, height);
    Machine there = machine;
    there.values = valuesInPlace(machine, recipes_, readText(recipe, "later", "0") == "1");
    add(there, key, recipe, std::move(layers), width, height);
    add(there, figuresKey(key), {{"scale", recipe.at("scale")}}, figuresOf(machine, recipes_), width,
        recipes_.at("figures").at("height"));
}

void MachinePictures::addShared(const Values& standard) {
    for (const auto& [key, recipe] : recipes_["shared"].items()) {
        const std::string file = fmt::format("shared/{}.webp", key);
        Values values = textValues(readObject(recipe, "values", Json::object()));
        const double scale = readDouble(recipe, "scale", 2);
        studio_.add({"host/content/" + file,
                     {{readText(recipe, "piece"), values}},
                     standard,
                     recipe["size"][0],
                     recipe["size"][1],
                     scale});
        Json more{{"density", scale}};
        if (recipe.contains("border")) more["border"] = recipe["border"];
        catalogue_.addSprite(key, file, more);
    }
}

void MachinePictures::add(const Machine& machine) {
    needs_.clear();
    addTile(machine);
    needs_.clear();  // the tile comes with the lobby
    symbolMoves_.clear();
    addSymbols(machine);
    for (const ArtPiece& piece : machine.pictures) addArt(machine, piece);
    if (machine.isClassic) {
        addArt(machine, {classicFrame(machine), ArtRole::reelFrame});
        addArt(machine, {classicTitle(machine), ArtRole::title});
    }
    if (!machine.isClassic) addDocuments(machine);
    addTemplate(machine);
}

void MachinePictures::addTile(const Machine& machine) {
    const Json& recipe = recipes_.at("roles").at("tile");
    const std::string key = fmt::format("machine_{}_icon_1-ipad", machine.number());
    add(machine, key, recipe, {{"tile", {}}}, recipe["size"][0], recipe["size"][1], {{"labels", {"UI"}}});
}

void MachinePictures::addSymbols(const Machine& machine) {
    const Cells cell = cellsOf(machine, recipes_);
    for (const MachineSymbol& symbol : symbolsOf(machine)) {
        if (catalogue_.has(symbol.key)) {  // shared by all classic machines
            needs_.push_back(symbol.key);
            continue;
        }
        Layer layer = symbolLayer(machine, symbol.name, recipes_, cell.width, cell.height);
        layer.x += cell.width / 2;
        layer.y += cell.height / 2;
        add(machine, symbol.key, {}, {layer}, cell.width, cell.height);
        if (layer.piece == "blank") continue;
        symbolMoves_[symbol.key] = moves_.nameFor(layer);
        addParts(machine, symbol.key, symbolParts(layer), cell);
    }
}

// Side by side.
void MachinePictures::addParts(const Machine& machine, const std::string& key, std::vector<Layer> parts,
                               const Cells& cell) {
    if (parts.empty()) return;
    for (std::size_t i = 0; i < parts.size(); ++i) parts[i].x += cell.width * i;
    const double width = cell.width * parts.size();
    add(machine, symbolPartsKey(key), {{"scale", 1.5}}, std::move(parts), width, cell.height);
}

void MachinePictures::addArt(const Machine& machine, const ArtPiece& piece) {
    if (piece.kind >= 0) {
        Machine inItsLook = machine;
        inItsLook.values = machine.kinds.at(piece.kind);
        return addArt(inItsLook, {piece.key, piece.role});
    }
    if (piece.role == ArtRole::reelFrame || piece.role == ArtRole::reelOverlay ||
        piece.role == ArtRole::freeSpinsReelFrame) {
        const Cells cell = cellsOf(machine, recipes_);
        const double margin = recipes_["frameMargin"];
        Values values{
            {"reels", fmt::format("{}", cell.reels)},     {"rows", fmt::format("{}", cell.rows)},
            {"cellwidth", fmt::format("{}", cell.width)}, {"cellheight", fmt::format("{}", cell.height)},
            {"gap", fmt::format("{}", cell.gap)},         {"margin", fmt::format("{}", margin)}};
        // Free spins that have no colours of their own are framed in gold.
        if (piece.role == ArtRole::freeSpinsReelFrame && machine.kinds.empty()) values["edge"] = "url(#gold)";
        return add(machine, piece.key, {},
                   {{piece.role == ArtRole::reelOverlay ? "reeloverlay" : "reelframe", values}},
                   cell.reels * (cell.width + cell.gap) - cell.gap + 2 * margin,
                   cell.rows * cell.height + 2 * margin);
    }
    if (piece.role == ArtRole::payTablePage) {
        const Json& recipe = recipes_["roles"]["page"];
        const double width = recipe["size"][0], height = recipe["size"][1];
        return add(machine, piece.key, recipe,
                   payTablePage(machine, piece.key, recipes_, rules_, width, height), width, height);
    }
    const std::string_view role = recipeName(piece.role);
    if (role.empty()) return needs_.push_back(piece.key);
    Values values;
    if (piece.role == ArtRole::payTableButton) values = buttonValues(piece.key);
    if (role.starts_with("digit"))
        values = {{"text", digitOf(piece.key)}, {"ofdollar", piece.key.ends_with("dollar") ? "1" : "0"}};
    if (role == "title") values["name"] = titleText(machine, piece.key);
    addByRole(machine, piece.key, std::string(role), values);
}

void MachinePictures::addDocuments(const Machine& machine) {
    const Json manifest{{"animList", Json::array()},
                        {"spritesheets", Json::array()},
                        {"slotBgAsset", machine.background},
                        {"symbolDefs", "symbolDefs.xml"}};
    std::string symbols = "<symbols>\n";
    for (const MachineSymbol& symbol : symbolsOf(machine))
        symbols += fmt::format("  <symbol name=\"{}\" defaultImage=\"{}.png\"/>\n", symbol.name, symbol.key);
    const std::string folder = fmt::format("m{}/", machine.index);
    catalogue_.addDocument(fmt::format("{}_manifest", machine.number()), "text", folder + "manifest.json",
                           indentedJson(manifest));
    catalogue_.addDocument(fmt::format("{}_symbolDefs", machine.number()), "text", folder + "symbolDefs.xml",
                           symbols + "</symbols>\n");
}

// The cell sizes go with the template, so that the screen and the drawn frame fit each other.
void MachinePictures::addTemplate(const Machine& machine) {
    const Cells cell = cellsOf(machine, recipes_);
    Json parameters{{"reels", cell.reels},     {"rows", cell.rows},
                    {"cellWidth", cell.width}, {"cellHeight", cell.height},
                    {"reelGap", cell.gap},     {"frameMargin", recipes_["frameMargin"]}};
    if (const Json* air = findMember(recipes_["air"], placeOf(machine, recipes_))) parameters["air"] = *air;
    if (machine.isClassic) parameters["reelFrame"] = classicFrame(machine);
    parameters.update(moves_.parametersFor(symbolMoves_));
    const Json document{{"builder", machine.screen}, {"parameters", parameters}};
    catalogue_.addDocument(fmt::format("Machine-{}", machine.index), "template",
                           fmt::format("m{}/machine.json", machine.index), indentedJson(document), needs_);
}
