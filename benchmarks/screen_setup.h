#pragma once
// An engine for single screens of the built content: without a window, and the same each time.
#include <filesystem>
#include <memory>

#include "base/random.h"
#include "engine/engine.h"

inline engine::Setup screenSetup(const std::filesystem::path& content, const std::filesystem::path& folder) {
    return {.dataFolder = folder.string() + "/",
            .assetFolder = (content / "packaged").string() + "/",
            .window = {1366, 768},
            .headless = true,
            .virtualClock = true,
            .random = std::make_unique<Random>(3)};
}
