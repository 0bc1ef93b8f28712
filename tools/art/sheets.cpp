#include "sheets.h"

#include <fmt/format.h>

#include <algorithm>

#include "draw.h"
#include "files.h"

namespace {

struct SheetForm {
    int columns;
    double width, height;  // of one place; pictures keep their shape
};

void drawSheet(const std::string& path, const std::vector<std::string>& files, const SheetForm& form) {
    const int rows = (files.size() + form.columns - 1) / form.columns;
    std::vector<PlacedPicture> places;
    for (std::size_t i = 0; i < files.size(); ++i)
        places.push_back({files[i], form.width * (i % form.columns), form.height * (i / form.columns),
                          form.width - 12, form.height - 12});
    placePictures(places, form.width * form.columns + 12, form.height * rows + 12, path);
}

std::string fileOf(const std::string& folder, const Machine& machine, const std::string& key,
                   const char* ending) {
    return fmt::format("{}/host/content/m{}/{}{}", folder, machine.index, key, ending);
}

}  // namespace

void drawSheets(const std::vector<const Machine*>& machines, const std::string& outputFolder) {
    std::vector<std::string> tiles, symbols, pages;
    for (const Machine* machine : machines)
        tiles.push_back(
            fileOf(outputFolder, *machine, fmt::format("machine_{}_icon_1-ipad", machine->number()), ".png"));
    constexpr std::size_t symbolsShown = 12, machinesShown = 8, pagesShown = 4;
    std::vector<SlotFamily> shown;
    for (const Machine* machine : machines) {
        if (machine->isClassic || std::count(shown.begin(), shown.end(), machine->family)) continue;
        shown.push_back(machine->family);
        const std::vector<MachineSymbol> all = symbolsOf(*machine);
        for (std::size_t i = 0; i < symbolsShown && symbols.size() < symbolsShown * machinesShown; ++i)
            symbols.push_back(i < all.size() ? fileOf(outputFolder, *machine, all[i].key, ".png") : "");
        for (const ArtPiece& piece : machine->pictures)
            if (piece.role == ArtRole::payTablePage && piece.key.find("line") == std::string::npos &&
                pages.size() < shown.size() && pages.size() < pagesShown)
                pages.push_back(fileOf(outputFolder, *machine, piece.key, ".jpg"));
    }
    std::filesystem::create_directories(outputFolder + "/sheets");
    drawSheet(outputFolder + "/sheets/tiles.png", tiles, {14, 142, 170});
    drawSheet(outputFolder + "/sheets/symbols.png", symbols, {symbolsShown, 152, 126});
    drawSheet(outputFolder + "/sheets/pages.png", pages, {2, 900, 512});
}
