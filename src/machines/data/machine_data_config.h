#pragma once
// Corrections by hand for single machines whose art does not fit where the theme puts it. Whoever lays out a
// machine asks here, and keeps its own value when there is none. Values are screen units.
#include <optional>
#include <span>
#include <string_view>

struct MachineCorrectionData {
    int machineID;
    std::string_view correctionID;  // "titleYPosition" and so on
    float correctionData;
};

enum AnimationType { ChildAnimation, HightlightPayline, NodeAnimation };

// A machine that shows an effect in a simpler way.
struct MachineAnimationSkipData {
    AnimationType type;
    int machineID;
};

// A picture that stands in for the one that the theme names.
struct MachineTextureData {
    int machineID;
    std::string_view spriteName, replacement;
};

// The first row that fits counts.
class MachineDataConfig {
public:
    static const MachineDataConfig& pInstance();

    std::optional<float> GetCorrectionData(int machineID, std::string_view correctionID) const;
    bool GetAnimationCorrectionData(int machineID, AnimationType type) const;
    std::string_view GetSprite(int machineID, std::string_view textureName) const;  // empty: the theme's own
    // Whether the label of the free-spin counter is centred on its place.
    bool GetFreeSpinCorrectionData(int machineID) const;

    std::span<const MachineCorrectionData> corrections;
    std::span<const MachineAnimationSkipData> animationSkips;
    std::span<const MachineTextureData> textures;
    std::span<const int> centredCounters;
};
