#pragma once
// What is heard on a machine. Of some there are several versions, "reel_stop_a" to "reel_stop_h": they are
// steps of a scale, or keep from tiring what is heard at every spin.
#include <string>
#include <string_view>
#include <vector>

struct MachineSound {
    std::string_view name;
    int versions = 1;
};

// The machine's music brings them in its own key, as "sea_small_win_a".
inline constexpr MachineSound soundsInKey[] = {{"reel_stop", 8}, {"small_win", 5}, {"special_win"},
                                               {"Big_Win"},      {"Super_Win"},    {"Mega_Win"},
                                               {"scatter", 3},   {"suspense", 3},  {"coins_increase", 3}};
// The same everywhere.
inline constexpr MachineSound soundsWithoutKey[] = {
    {"Spin_Button", 4},     {"Autospin_Button", 4}, {"reel_spin", 4}, {"tumble_land", 4},
    {"tumble_burst", 4},    {"wheel_stop"},         {"level_up"},     {"symbol_bonus"},
    {"symbol_sticky_wild"}, {"symbol_walking_wild"}};

// With an earlier letter for a lower step.
inline std::string versionOf(std::string_view sound, int version) {
    return std::string(sound) + "_" + static_cast<char>('a' + version);
}

inline std::vector<std::string> filesOf(const MachineSound& sound) {
    if (sound.versions == 1) return {std::string(sound.name)};
    std::vector<std::string> files;
    for (int version = 0; version < sound.versions; ++version)
        files.push_back(versionOf(sound.name, version));
    return files;
}
