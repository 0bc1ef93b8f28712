#include "core/sound_controller.h"

#include "base/number_text.h"
#include "core/content_cache.h"
#include "engine/errors.h"
#include "engine/storage.h"

namespace {

constexpr const char* musicKey = "isMusicEnabled";
constexpr const char* soundKey = "isSoundEnabled";

void storeSwitch(const char* key, bool on) {
    settings().setInt(key, on ? 0 : 1);
    settings().flush();
}

// A sound of the remote content; it starts when it arrives.
Pending<Sound> remoteSound(const std::string& path) {
    Pending<Sound> sound;
    auto* cache = AddressibleAssetInitializer::instance();
    if (!cache) return sound;
    cache->loadAddressableAsset(SoundController::contentKey(path),
                                AddressibleAssetInitializer::AssetType::AUDIO, [sound](const Asset& asset) {
                                    if (const Sound* clip = asset.sound()) sound.finish(*clip);
                                });
    return sound;
}

}  // namespace

void SoundController::created() {
    Single::created();
    if (!isTheOne()) return;
    keepAcrossScenes(node());
    music().setVolume(isMusicEnabled() ? 1 : 0);
}

bool SoundController::isMusicEnabled() const { return settings().getInt(musicKey) == 0; }
bool SoundController::isSoundEnabled() const { return settings().getInt(soundKey) == 0; }

void SoundController::setMusicState(bool enabled) {
    storeSwitch(musicKey, enabled);
    music().setVolume(enabled ? 1 : 0);
}

void SoundController::setSoundState(bool enabled) { storeSwitch(soundKey, enabled); }

void SoundController::playBackgroundMusic(const std::string& filePath) {
    music().setVolume(isMusicEnabled() ? 1 : 0);
    music().play(packagedSound(filePath));
}

void SoundController::playBackgroundMusicFromFile(const std::string& path) {
    music().setVolume(isMusicEnabled() ? 1 : 0);
    music().play(remoteSound(path));
}

void SoundController::stopBackgroundMusic() { music().stop(); }
void SoundController::stopInGameBackgroundMusic() { machineMusic().stop(); }

void SoundController::playMusicSound(const Sound& clip, bool loop) {
    if (isSoundEnabled()) machineMusic().play(clip, loop);
}

void SoundController::playInGameMusicFromFile(const std::string& path) {
    if (isSoundEnabled()) machineMusic().play(remoteSound(path), true);
}

Voice SoundController::playSound(const std::string& filePath, bool loop) {
    if (!isSoundEnabled()) return {};
    const Sound clip = packagedSound(filePath);
    if (!clip) log(LogLevel::error, "Missing Audio");
    return play(clip, loop);
}

Voice SoundController::playSoundFromFile(const std::string& filePath, bool loop) {
    return isSoundEnabled() ? play(remoteSound(filePath), loop) : Voice{};
}

Voice SoundController::playSoundOneShot(const Sound& clip) { return isSoundEnabled() ? play(clip) : Voice{}; }

void SoundController::PlaySoundByLable(const std::string& id) {
    for (const Chunk& chunk : audioholder) {
        if (chunk.lable == id) {
            playSound(chunk.clip);
            return;
        }
    }
}

std::string SoundController::contentKey(const std::string& path) {
    return trimmed(path.substr(0, path.find('.')));
}

Voice playSoundEffect(const std::string& packagedPath) {
    auto* sounds = SoundController::instance();
    return sounds ? sounds->playSound(packagedPath) : Voice{};
}
