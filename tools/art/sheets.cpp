#include "sheets.h"

#include <fmt/format.h>

#include <algorithm>
#include <filesystem>

#include "draw.h"
#include "files.h"
#include "machine_pictures.h"
#include "studio.h"

namespace {

using Places = std::vector<PlacedPicture>;

struct SheetForm {
    int columns;
    double width, height;  // of one place; pictures keep their shape
};

PlacedPicture placeOf(std::size_t number, const SheetForm& form) {
    return {"", form.width * (number % form.columns), form.height * (number / form.columns), form.width - 12,
            form.height - 12};
}

void drawSheet(const std::string& path, const Places& places, std::size_t count, const SheetForm& form) {
    const double rows = (count + form.columns - 1) / form.columns;
    placePictures(places, form.width * form.columns + 12, form.height * rows + 12, path);
}

Places gridOf(const std::vector<std::string>& files, const SheetForm& form) {
    Places places;
    for (const std::string& file : files) {
        places.push_back(placeOf(places.size(), form));
        places.back().path = file;
    }
    return places;
}

std::string keyOf(const Machine& machine, ArtRole role) {
    for (const ArtPiece& piece : machine.pictures)
        if (piece.role == role) return piece.key;
    return "";
}

// Reel by reel from the top. A picture that is higher than a cell comes in its parts, in their order.
std::vector<std::string> symbolsShown(const Machine& machine, std::size_t count) {
    std::vector<std::string> keys;
    for (const MachineSymbol& symbol : symbolsOf(machine))
        if (symbol.name != "Blank" && symbol.name != "x") keys.push_back(symbol.key);
    for (std::size_t i = 0; keys.size() < count; ++i) keys.push_back(keys[i]);
    return keys;
}

// Place, frame, symbols and name, as they stand on the screen.
void addScreen(Places& places, const Machine& machine, const Catalogue& catalogue, const Json& recipes,
               const PlacedPicture& room) {
    const Cells cells = cellsOf(machine, recipes);
    const double margin = recipes.at("frameMargin"), screenWidth = 1366, screenHeight = 768;
    const double width = cells.reels * (cells.width + cells.gap) - cells.gap + 2 * margin;
    const double height = cells.rows * cells.height + 2 * margin;
    const double scale = room.width / screenWidth;
    const double left = (screenWidth - width) / 2, top = 111;
    const auto place = [&](const std::string& key, double x, double y, double w, double h) {
        if (catalogue.has(key))
            places.push_back({catalogue.pathOf(key), room.x + (left + x) * scale, room.y + (top + y) * scale,
                              w * scale, h * scale});
    };
    const std::string background = keyOf(machine, ArtRole::background);
    place(background, -left, -top, screenWidth, screenHeight);
    place(machine.isClassic ? classicFrame(machine) : keyOf(machine, ArtRole::reelFrame), 0, 0, width,
          height);
    const std::vector<std::string> symbols = symbolsShown(machine, cells.reels * cells.rows);
    for (int i = 0; i < cells.reels * cells.rows; ++i)
        place(symbols[i], margin + i / cells.rows * (cells.width + cells.gap),
              margin + i % cells.rows * cells.height, cells.width, cells.height);
    const Json& title = recipes.at("roles").at("title").at("size");
    const std::string name = machine.isClassic ? classicTitle(machine) : keyOf(machine, ArtRole::title);
    place(name, (width - title[0].get<double>()) / 2, -46, title[0], title[1]);
    // To be seen whole: the game makes room for them beside the reels.
    const double reach = recipes.at("figures").at("height");
    place(figuresKey(background), -left, screenHeight - reach - top, screenWidth, reach);
}

std::vector<std::string> pagesShown(const std::vector<const Machine*>& machines, const Catalogue& catalogue) {
    std::vector<std::string> pages;
    std::vector<SlotFamily> shown;
    for (const Machine* machine : machines) {
        if (machine->isClassic || std::count(shown.begin(), shown.end(), machine->family)) continue;
        shown.push_back(machine->family);
        for (const ArtPiece& piece : machine->pictures)
            if (piece.role == ArtRole::payTablePage) pages.push_back(catalogue.pathOf(piece.key));
    }
    return pages;
}

}  // namespace

void drawSheets(const std::vector<const Machine*>& machines, const Catalogue& catalogue, const Json& recipes,
                const std::string& folder) {
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    std::vector<std::string> tiles;
    for (const Machine* machine : machines)
        tiles.push_back(catalogue.pathOf(fmt::format("machine_{}_icon_1-ipad", machine->number())));
    const SheetForm tileForm{14, 202, 244}, screenForm{2, 1012, 580}, pageForm{2, 760, 432};
    drawSheet(folder + "/tiles.png", gridOf(tiles, tileForm), tiles.size(), tileForm);

    constexpr std::size_t onOne = 8;
    onAllCores((machines.size() + onOne - 1) / onOne, [&](std::size_t sheet) {
        Places places;
        const std::size_t first = sheet * onOne, end = std::min(first + onOne, machines.size());
        for (std::size_t i = first; i < end; ++i)
            addScreen(places, *machines[i], catalogue, recipes, placeOf(i - first, screenForm));
        drawSheet(fmt::format("{}/screens-{}.png", folder, sheet + 1), places, end - first, screenForm);
    });
    const std::vector<std::string> pages = pagesShown(machines, catalogue);
    onAllCores((pages.size() + onOne - 1) / onOne, [&](std::size_t sheet) {
        const auto first = pages.begin() + sheet * onOne;
        const std::vector<std::string> some(first, first + std::min<std::size_t>(onOne, pages.end() - first));
        drawSheet(fmt::format("{}/pages-{}.png", folder, sheet + 1), gridOf(some, pageForm), some.size(),
                  pageForm);
    });
}
