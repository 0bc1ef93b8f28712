#include "machines/parts/machine_sounds.h"

#include "core/sound_controller.h"
#include "engine/content.h"
#include "engine/storage.h"

MachineSounds::MachineSounds() {
    for (const char* name :
         {"Spin_Button", "Autospin_Button", "reel_spin", "reel_stop", "coins_increase", "small_win",
          "special_win", "wheel_stop", "Big_Win", "Mega_Win", "free_spins", "level_up"}) {
        packagedSound("Sounds/" + std::string(name));
    }
}

void MachineSounds::load(const std::vector<std::string_view>& names,
                         const std::function<std::string(std::string_view)>& keyOf) {
    for (const std::string_view name : names) {
        const std::string key = keyOf(name);
        if (!content().has(key)) continue;
        content()
            .load(key, AssetKind::audio)
            .then(scope_, [this, name = std::string(name)](const Asset& asset) {
                if (asset.sound()) sounds_[name] = *asset.sound();
            });
    }
}

Voice MachineSounds::play(std::string_view name, std::string_view otherwise) const {
    const auto found = sounds_.find(name);
    auto* controller = SoundController::instance();
    if (!controller) return {};
    if (found != sounds_.end()) return controller->playSoundOneShot(found->second);
    return otherwise.empty() ? Voice{} : controller->playSound("Sounds/" + std::string(otherwise));
}

void MachineSounds::playMusic(std::string_view name, std::string_view otherwise) const {
    const auto found = sounds_.find(name);
    const bool hasOwn = found != sounds_.end();
    if (auto* controller = SoundController::instance())
        controller->playMusicSound(hasOwn ? found->second : packagedSound("Sounds/" + std::string(otherwise)),
                                   true);
}
