#include "machines/parts/host_sounds.h"

#include "base/number_text.h"
#include "core/machine_sounds.h"
#include "core/sound_controller.h"
#include "engine/content.h"

namespace {

struct SoundRole {
    SlotFamily family;
    std::string_view role, ours;
    int versions = 0;         // of ours; 0: it has only one
    bool isNumbered = false;  // by version, where the name has "%d" or at its end
};
constexpr SoundRole roles[] = {
    {SlotFamily::Deal, "spinsSound", "reel_spin", 4, true},
    {SlotFamily::Deal, "payTablebtnClick", "Paytable_Button"},
    {SlotFamily::ThirdParty, "reelSpinsSound", "reel_spin", 4},
    {SlotFamily::ThirdParty, "bonusHitsSound", "scatter", 3, true},
    {SlotFamily::ThirdParty, "click2", "reel_stop", 8},
    {SlotFamily::ThirdParty, "bigWin", "Big_Win"},
    {SlotFamily::ThirdParty, "superWin", "Super_Win"},
    {SlotFamily::ThirdParty, "megaWin", "Mega_Win"},
};

std::string fileOf(const BaseSlotMachineData& machine, std::string_view role) {
    return readText(readObject(machine.assets(), "soundFiles", Json::object()), role, "");
}

std::string numbered(const std::string& file, const SoundRole& role, int version) {
    const std::string number = std::to_string(role.isNumbered ? version + 1 : 1);
    if (file.find("%d") != std::string::npos) return replacedAll(file, "%d", number);
    return role.isNumbered && role.family == SlotFamily::ThirdParty ? file + number : file;
}

}  // namespace

void useHostSounds(const BaseSlotMachineData& machine) {
    auto* controller = SoundController::instance();
    for (const SoundRole& role : roles) {
        const std::string file = role.family == machine.family() ? fileOf(machine, role.role) : "";
        if (file.empty() || !controller) continue;
        const std::string ours(role.ours);
        for (int version = 0; version < std::max(role.versions, 1); ++version)
            controller->useMachineSound(role.versions > 0 ? versionOf(ours, version) : ours,
                                        machine.pathToSoundFile(numbered(file, role, version)));
    }
}

// Hosts name the file with the machine's prefix once or twice.
void useHostMusic(const BaseSlotMachineData& machine) {
    const std::string once = machine.pathToBackgroundMusic(), twice = machine.pathToSoundFile(once);
    auto* controller = SoundController::instance();
    if (once.empty() || !controller) return;
    const bool hasTwice = engine::content().has(SoundController::contentKey(twice));
    controller->useMachineMusic(hasTwice ? twice : once);
}

void playHostSound(const BaseSlotMachineData& machine, std::string_view role) {
    const std::string file = fileOf(machine, role);
    auto* controller = SoundController::instance();
    if (!file.empty() && controller) controller->playSoundFromFile(machine.pathToSoundFile(file));
}
