#include "machines/data/machine_data_config.h"

#include <algorithm>

// Every machine's art is drawn for its place so far.
const MachineDataConfig& MachineDataConfig::pInstance() {
    static constexpr MachineDataConfig config{};
    return config;
}

std::optional<float> MachineDataConfig::GetCorrectionData(int machineID,
                                                          std::string_view correctionID) const {
    const auto found = std::ranges::find_if(corrections, [&](const MachineCorrectionData& row) {
        return row.machineID == machineID && row.correctionID == correctionID;
    });
    if (found == corrections.end()) return std::nullopt;
    return found->correctionData;
}

bool MachineDataConfig::GetAnimationCorrectionData(int machineID, AnimationType type) const {
    return std::ranges::any_of(animationSkips, [&](const MachineAnimationSkipData& row) {
        return row.machineID == machineID && row.type == type;
    });
}

std::string_view MachineDataConfig::GetSprite(int machineID, std::string_view textureName) const {
    const auto found = std::ranges::find_if(textures, [&](const MachineTextureData& row) {
        return row.machineID == machineID && row.spriteName == textureName;
    });
    return found == textures.end() ? std::string_view{} : found->replacement;
}

bool MachineDataConfig::GetFreeSpinCorrectionData(int machineID) const {
    return std::ranges::find(centredCounters, machineID) != centredCounters.end();
}
