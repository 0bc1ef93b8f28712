/*
 * Loads a machine's document by trying a fixed list of file names in order and handing over the
 * first that parses. A failed attempt starts the next from its own completion, until the list runs
 * out.
 */
#include "net/machine_manifest.h"

#include <array>

#include "base/number_text.h"
#include "engine/content.h"
#include "engine/errors.h"

namespace {

constexpr std::array manifestFiles{"manifest.json", "asset-data.json"};

void tryFile(int index, std::size_t file, std::function<void(const Json*)> done) {
    if (file == manifestFiles.size()) return done(nullptr);
    const std::string key = manifestKey(index, manifestFiles[file]);
    engine::content()
        .load(key, engine::AssetKind::text)
        .then([=, done = std::move(done)](const engine::Asset& asset) {
            Json manifest;
            const bool read = engine::guarded("machine manifest", [&] {
                if (!asset.text()) throw DocumentError(key + " cannot be loaded: " + asset.error);
                manifest = parseObject(*asset.text());
            });
            // The document lives only as long as this call, so `done` has to copy what it wants to
            // keep.
            if (read) return done(&manifest);
            tryFile(index, file + 1, done);
        });
}

}  // namespace

std::string manifestKey(int slotMachineIndex, std::string_view fileName) {
    // Keys count machines from one: index 0 with "asset-data.json" gives "1_asset-data".
    const std::string name = replacedAll(replacedAll(std::string(fileName), ".json", ""), "/", "");
    return std::to_string(slotMachineIndex + 1) + "_" + name;
}

void loadMachineManifest(int slotMachineIndex, std::function<void(const Json* manifest)> done) {
    tryFile(slotMachineIndex, 0, std::move(done));
}
