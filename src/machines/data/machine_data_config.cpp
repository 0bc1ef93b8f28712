/*
 * Looks up a machine's corrections in lists parsed from a packaged text. The shared object is
 * parsed again only when that text changes, and most lookups take the first row that `rowOf`
 * finds.
 */
#include "machines/data/machine_data_config.h"

#include <algorithm>
#include <array>

#include "engine/errors.h"
#include "engine/storage.h"

const MachineDataConfig& MachineDataConfig::pInstance() {
    static std::string read;
    static MachineDataConfig config;
    const std::string text = engine::packagedText("MachineLayout").value_or("");
    if (text == read) return config;
    // Remembered before parsing, and the lists are emptied first: a text that fails to parse
    // leaves no corrections and is not parsed again at every call.
    read = text;
    config = MachineDataConfig();
    engine::guarded("layout of the machines", [&] { config = MachineDataConfig(parseObject(text)); });
    return config;
}

// Returns a copy, since `list` itself makes a temporary one.
Json MachineDataConfig::rowOf(std::string_view key, int machineID) const {
    for (const Json& row : list(key))
        if (readInt(row, "machine") == machineID) return row;
    return Json::object();
}

std::optional<float> MachineDataConfig::GetCorrectionData(int machineID,
                                                          std::string_view correctionID) const {
    const Json row = rowOf("corrections", machineID);
    if (!findMember(row, correctionID)) return std::nullopt;
    return readFloat(row, correctionID);
}

bool MachineDataConfig::GetAnimationCorrectionData(int machineID, AnimationType type) const {
    // Indexed by `AnimationType`, so the order must follow the enum.
    constexpr std::array names{"ChildAnimation", "HightlightPayline", "NodeAnimation"};
    return std::ranges::any_of(list("animationSkips"), [&](const Json& row) {
        return readInt(row, "machine") == machineID && readText(row, "type") == names[type];
    });
}

std::string MachineDataConfig::GetSprite(int machineID, std::string_view textureName) const {
    return readText(rowOf("textures", machineID), textureName, "");
}

bool MachineDataConfig::GetFreeSpinCorrectionData(int machineID) const {
    // A row that was found holds at least its "machine", so empty means none.
    return !rowOf("centredCounters", machineID).empty();
}
