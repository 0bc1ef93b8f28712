#pragma once
// The pictures and documents of the machines as the content build left them, read without a content host.
#include <filesystem>

#include "base/files.h"
#include "base/json.h"
#include "engine/sprite.h"
#include "engine/templates.h"
#include "machines/data/gen2_game_scene.h"
#include "machines/parts/machine_visit.h"

class ShippedContent {
public:
    explicit ShippedContent(const std::filesystem::path& host)
        : files_(host / "content"), assets_(parseObject(read("catalog.json")).at("assets")) {}

    std::string text(const std::string& key) const { return read(assets_.at(key).at("file")); }

    engine::Sprite picture(const std::string& key) const {
        if (!assets_.contains(key)) return {};
        const Json& entry = assets_[key];
        engine::Sprite::Look look{.name = key, .density = readFloat(entry, "density", 1)};
        if (const Json* border = findMember(entry, "border"))
            look.borders = {(*border)[0], (*border)[1], (*border)[2], (*border)[3]};
        return engine::Sprite::decode(read(entry.at("file")), look);
    }

    // As the lobby hands it over; `data` is the machine's "gen2data".
    MachineVisit visit(int index, const Json* data) const {
        const std::string number = std::to_string(index + 1);
        const auto opening = Gen2GameScene::currentInstance().gen2SceneWithSlotMachineData(
            data, index, parseObject(text(number + "_manifest")));
        if (!opening) throw std::runtime_error(opening.error);
        MachineVisit visit{.slotMachineIndex = index, .slotMachineData = opening.record};
        for (const ArtPiece& piece : opening.record->art())
            visit.art[piece.role].push_back(picture(piece.key));
        for (const SymbolDef& def : readSymbolDefs(opening.record->family(), text(number + "_symbolDefs")))
            visit.art[ArtRole::symbol].push_back(picture(artKey(def.imageName)));
        return visit;
    }

    engine::Template screen(int index) const {
        return engine::readTemplate(text("Machine-" + std::to_string(index)));
    }

    // As if an engine with this data folder had fetched everything before; call it before the engine starts.
    void keepIn(const std::filesystem::path& dataFolder) const {
        const auto kept = dataFolder / "content";
        std::filesystem::create_directories(kept / "files");
        writeFile(kept / "catalogue.json", read("catalog.json"));
        for (const auto& [key, entry] : assets_.items()) {
            const auto file = kept / "files" / readText(entry, "sha256");
            if (!exists(file)) create_symlink(absolute(files_ / readText(entry, "file")), file);
        }
    }

private:
    std::string read(const std::string& name) const { return readFile(files_ / name); }
    std::filesystem::path files_;
    Json assets_;
};
