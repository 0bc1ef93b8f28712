#pragma once
// The shipped game data as the game reads them, without the game.
#include <filesystem>

#include "base/files.h"
#include "data/game_data.h"
#include "engine/engine.h"
#include "engine/names.h"

class OpenedGameData {
public:
    OpenedGameData()
        : folder_(std::filesystem::temp_directory_path() / ("measured-" + newGuid())),
          engine_({.dataFolder = folder_.string() + "/",
                   .assetFolder = folder_.string() + "/",
                   .headless = true,
                   .virtualClock = true,
                   .random = std::make_unique<Random>(1)}) {
        engine::setLogOn(false);
        GameData::instance().useDocument(parseObject(readFile(file)));
    }
    ~OpenedGameData() {
        GameData::Reset();
        std::filesystem::remove_all(folder_);
    }

    static constexpr const char* file = "build/content/game_data.json";

private:
    std::filesystem::path folder_;
    engine::Engine engine_;
};
