/*
 * Opens machines and remembers the last one opened. An opening first asks the rows whether the
 * machine can be played, then builds its record; a failure at either step becomes the error text
 * of the result and is logged. The registry keeps only a weak pointer, so the record lives as long
 * as its holders.
 */
#include "machines/data/gen2_game_scene.h"

#include "data/game_feeds.h"
#include "engine/errors.h"

namespace {

std::unique_ptr<Gen2GameScene>& holder() {
    static std::unique_ptr<Gen2GameScene> instance;
    return instance;
}

}  // namespace

Gen2GameScene& Gen2GameScene::currentInstance() {
    if (!holder()) holder() = std::make_unique<Gen2GameScene>();
    return *holder();
}
bool Gen2GameScene::instanceExists() { return holder() != nullptr; }
// References from `currentInstance()` end here. The next call makes a new registry, which reads
// its rows afresh.
void Gen2GameScene::Reset() { holder().reset(); }

// The feed with the further rows may arrive after the first machine was opened.
const MachineRows& Gen2GameScene::rows() {
    if (hasRemoteRows_) return *rows_;
    const Json remote = GameFeeds::instance().gen2SlotMachines();
    hasRemoteRows_ = remote.is_object() && !remote.empty();
    // Without remote rows the table is built once and kept, though each call asks the feed again.
    // When they arrive it is built a second time, then no more.
    if (hasRemoteRows_ || !rows_) {
        rows_ = std::make_unique<MachineRows>(remote);
        for (const auto& problem : rows_->problems()) engine::log(engine::LogLevel::error, problem);
    }
    return *rows_;
}

std::string Gen2GameScene::whyNotPlayable(int slotMachineIndex) {
    return rows().whyNotPlayable(slotMachineIndex);
}

const MachineRow* Gen2GameScene::gamePrefixesForSlotMachineIndex(int slotMachineIndex) {
    return rows().row(slotMachineIndex);
}

MachineOpening Gen2GameScene::gen2SceneWithSlotMachineData(const Json* slotMachineData, int slotMachineIndex,
                                                           const Json& manifest) {
    MachineOpening opening{nullptr, whyNotPlayable(slotMachineIndex)};
    if (opening.error.empty()) {
        const std::string machine = "machine " + std::to_string(slotMachineIndex) + ": ";
        try {
            if (!slotMachineData) throw DocumentError("game data has no \"gen2data\" for it");
            opening.record = std::make_shared<BaseSlotMachineData>(
                slotMachineIndex, *rows().row(slotMachineIndex), *slotMachineData, manifest);
        } catch (const std::exception& error) {
            opening.error = machine + error.what();
        }
    }
    if (opening) {
        // Set only on success, so a refused machine does not displace the one that is open.
        record_ = opening.record;
    } else {
        engine::log(engine::LogLevel::error, opening.error);
    }
    return opening;
}
