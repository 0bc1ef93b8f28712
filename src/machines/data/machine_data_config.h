#pragma once
// Corrections by hand for single machines whose art does not fit where it is put. Whoever lays out a machine
// asks here, and keeps its own value when there is none. Values are screen units.
//
// The packaged file "MachineLayout.json" holds four lists, each row with its "machine":
//   "corrections"      and numbers by their ids: {"machine": 89, "titleYPosition": -12.5}
//   "textures"         and pictures that stand in for others: {"machine": 89, "fair_title": "fair_name"}
//   "animationSkips"   and the "type" of effect that it shows in a simpler way
//   "centredCounters"  whose free-spin counter has its number in the middle
#include <optional>
#include <string>
#include <string_view>

#include "base/json.h"

enum AnimationType { ChildAnimation, HightlightPayline, NodeAnimation };

// The first row of a machine counts.
class MachineDataConfig {
public:
    explicit MachineDataConfig(Json lists = Json::object()) : lists_(std::move(lists)) {}
    static const MachineDataConfig& pInstance();  // as the packaged file has it

    std::optional<float> GetCorrectionData(int machineID, std::string_view correctionID) const;
    bool GetAnimationCorrectionData(int machineID, AnimationType type) const;
    std::string GetSprite(int machineID, std::string_view textureName) const;  // empty: the theme's own
    bool GetFreeSpinCorrectionData(int machineID) const;

private:
    Json list(std::string_view key) const { return readList(lists_, key, Json::array()); }
    Json rowOf(std::string_view key, int machineID) const;  // none: empty
    Json lists_;
};
