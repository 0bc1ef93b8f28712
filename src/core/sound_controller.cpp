#include "core/sound_controller.h"

#include <algorithm>

#include "base/number_text.h"
#include "core/content_cache.h"
#include "core/machine_sounds.h"
#include "engine/content.h"
#include "engine/errors.h"
#include "engine/storage.h"

namespace {

constexpr const char* musicKey = "isMusicEnabled";
constexpr const char* soundKey = "isSoundEnabled";

constexpr int reelLayer = 1, fastLayer = 2;  // of a machine's loop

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
    endVisit();
    if (playing_ == filePath && music().isPlaying()) return;
    stopBackgroundMusic();
    music().play(packagedSound(filePath));
    playing_ = filePath;
}

void SoundController::playBackgroundMusicFromFile(const std::string& path) {
    stopBackgroundMusic();
    music().setVolume(isMusicEnabled() ? 1 : 0);
    music().play(remoteSound(path));
}

void SoundController::stopBackgroundMusic() {
    music().stop();
    playing_.clear();
    endVisit();
}

// ---- The music of a machine

void SoundController::endVisit() {
    owned_.clear();
    visit_.reset();
}

void SoundController::loadMachineSound(const std::string& key, const std::function<void(const Sound&)>& use) {
    if (!content().has(key)) return;
    content().load(key, AssetKind::audio).then(*visit_, [use](const Asset& asset) {
        if (const Sound* sound = asset.sound()) use(*sound);
    });
}

void SoundController::startLoop(const Sound& loop) {
    playing_.clear();
    music().play(loop);
}

// What plays goes on until the loop is there.
void SoundController::enterMachine(const std::string& name) {
    endVisit();
    visit_ = std::make_unique<Scope>();
    areFreeSpinsRunning_ = false;
    const auto prepare = [](const std::string& file) { packagedSound("Sounds/" + file); };
    for (const MachineSound& sound : soundsWithoutKey) std::ranges::for_each(filesOf(sound), prepare);
    for (const MachineSound& sound : soundsInKey) {
        for (const std::string& file : filesOf(sound)) {
            prepare(file);  // so that none is read while the machine is played
            loadMachineSound(name + "_" + file,
                             [this, file](const Sound& own) { owned_.emplace(file, own); });
        }
    }
    loadMachineSound(name + "_theme", [this, name](const Sound& loop) {
        startLoop(loop);
        playFreeSpins(areFreeSpinsRunning_);
        loadMachineSound(name + "_theme_spin", [](const Sound& more) { music().setLayer(reelLayer, more); });
        loadMachineSound(name + "_theme_free", [](const Sound& fast) { music().setLayer(fastLayer, fast); });
    });
}

void SoundController::useMachineSound(const std::string& name, const std::string& filePath) {
    if (visit_)
        loadMachineSound(contentKey(filePath), [this, name](const Sound& own) { owned_[name] = own; });
}

void SoundController::useMachineMusic(const std::string& filePath) {
    if (visit_) loadMachineSound(contentKey(filePath), [this](const Sound& loop) { startLoop(loop); });
}

void SoundController::turnReels(bool areTurning) { music().join(reelLayer, areTurning); }
void SoundController::playFreeSpins(bool areRunning) {
    areFreeSpinsRunning_ = areRunning;  // also for a loop that is still to come
    music().lead(areRunning ? fastLayer : 0);
}

// ---- Sounds
void SoundController::stopInGameBackgroundMusic() { machineMusic().stop(); }

void SoundController::playMusicSound(const Sound& clip, bool loop) {
    if (isSoundEnabled()) machineMusic().play(clip, loop);
}

std::string SoundController::anotherVersion(const std::string& name) {
    const auto isIt = [&name](const MachineSound& sound) { return sound.name == name && sound.versions > 1; };
    const auto* sound = std::ranges::find_if(soundsWithoutKey, isIt);
    if (sound == std::end(soundsWithoutKey)) return name;
    int& version = lastVersion_[name];
    version = (version + 1 + static_cast<int>(chance_() % (sound->versions - 1))) % sound->versions;
    return versionOf(name, version);
}

Sound SoundController::machineSound(const std::string& filePath) {
    const auto folder = filePath.rfind('/') + 1;
    const std::string name = anotherVersion(filePath.substr(folder));
    const auto own = owned_.find(name);
    return own != owned_.end() ? own->second : packagedSound(filePath.substr(0, folder) + name);
}

Voice SoundController::playSound(const std::string& filePath, bool loop, float volume) {
    if (!isSoundEnabled()) return {};
    const Sound clip = machineSound(filePath);
    if (!clip) log(LogLevel::error, "Missing Audio");
    return play(clip, loop, volume);
}

void SoundController::prepareSound(const std::string& filePath) {
    if (isSoundEnabled()) prepare(machineSound(filePath));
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

Voice playSoundEffect(const std::string& packagedPath, float volume) {
    auto* sounds = SoundController::instance();
    return sounds ? sounds->playSound(packagedPath, false, volume) : Voice{};
}
