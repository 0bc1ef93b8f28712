#pragma once
// The registry of machines: which of them can be played, and the record of the one that is open. One object
// serves the whole run; the rows that game data adds are read once, when they are first there.
#include <memory>
#include <string>

#include "machines/data/base_slot_machine_data.h"

// Whoever opens a machine holds its record. A refused machine is a value: the launch closes its loading
// screen and the player stays in the lobby.
struct MachineOpening {
    std::shared_ptr<BaseSlotMachineData> record;  // none: see the error
    std::string error;
    explicit operator bool() const { return record != nullptr; }
};

class Gen2GameScene {
public:
    static Gen2GameScene& currentInstance();
    static bool instanceExists();
    static void Reset();  // for a game that starts anew, and for tests

    // Asked before the loading screen shows. Empty: it can be played.
    std::string whyNotPlayable(int slotMachineIndex);
    bool isPlayable(int slotMachineIndex) { return whyNotPlayable(slotMachineIndex).empty(); }
    const MachineRow* gamePrefixesForSlotMachineIndex(int slotMachineIndex);

    // `slotMachineData` is the "gen2data" of the machine's row; none is refused.
    MachineOpening gen2SceneWithSlotMachineData(const Json* slotMachineData, int slotMachineIndex,
                                                const Json& manifest);
    // The last one made, while someone still holds it.
    std::shared_ptr<BaseSlotMachineData> slotMachineData() const { return record_.lock(); }

private:
    const MachineRows& rows();

    std::unique_ptr<MachineRows> rows_;
    bool hasRemoteRows_ = false;
    std::weak_ptr<BaseSlotMachineData> record_;
};
