#include "machines/parts/symbol_show.h"

#include "core/sound_controller.h"
#include "core/sprite_frame_cache.h"
#include "engine/content.h"
#include "engine/errors.h"
#include "fx/visual_effect_manager.h"
#include "machines/data/machine_data_config.h"
#include "machines/data/themes/machine_art.h"

namespace {

// Of a path the last name without its ending.
std::string stemOf(const std::string& path) {
    const std::string name = path.substr(path.rfind('/') + 1);
    return name.substr(0, name.rfind('.'));
}

}  // namespace

// One after the other: an effect may hold those before it. A machine's texts stand under its number, its
// pictures under their names.
Routine SymbolShow::load() {
    const int index = machine_->slotMachineIndex();
    const std::string own = std::to_string(index + 1) + "_";
    for (const std::string& path : machine_->slotMachineResourceNames()) {
        const std::string name = stemOf(path);
        const Asset list = co_await content().load(own + name, AssetKind::text),
                    sheet = co_await content().load(name, AssetKind::sprite);
        guarded("sprite sheet of a machine", [&] {
            if (!list.text() || !sheet.sprite()) throw DocumentError(name + ": " + list.error + sheet.error);
            SpriteFrameCache::instance().addSpriteFramesWithFile(*list.text(), *sheet.sprite(), path);
        });
    }
    for (const std::string& name : machine_->slotMachineAnimNames()) {
        const Asset effect = co_await content().load(own + stemOf(name), AssetKind::text);
        guarded("effect file of a machine", [&] {
            if (!effect.text()) throw DocumentError(name + ": " + effect.error);
            VQ_VisualEffectManager::sharedInstance().loadXMLEffectFromData(*effect.text(), {}, index);
        });
    }
    co_await machine_->symbolsReady();
    for (const SymbolDef& symbol : machine_->symbolDefsByID()) {
        if (!symbol.soundEffect) continue;
        const std::string name = *symbol.soundEffect,
                          key = SoundController::contentKey(machine_->pathToSoundFile(name));
        const Asset sound = co_await content().load(key, AssetKind::audio);
        if (sound.sound()) sounds_[name] = *sound.sound();
    }
}

void SymbolShow::destroyed() {
    for (const std::string& path : machine_->slotMachineResourceNames())
        SpriteFrameCache::instance().removeSpriteFramesFromFile(path);
    if (!machine_->slotMachineAnimNames().empty())
        VQ_VisualEffectManager::sharedInstance().unloadAllEffects();
}

void SymbolShow::clear() {
    for (Node* effect : node().children()) destroy(effect);
}

// One sound, or they would only be loud: that of the first picture, and a wild's where nothing else wins.
void SymbolShow::play(const ReelWindow& reels, const Window& window, const CellSet& cells) {
    clear();
    const std::vector<SymbolDef>& symbols = machine_->symbolDefsByID();
    const SymbolId wild = wildSymbol(machine_->family());
    std::string sound, soundOfWild;
    for (int reel = 0; reel < window.reels; ++reel) {
        for (const int row : cells.rowsOn(reel)) {
            const SymbolId id = window.at(reel, row);
            if (id < 0 || id >= std::ssize(symbols)) continue;
            const SymbolDef& symbol = symbols[static_cast<std::size_t>(id)];
            std::string& own = id == wild ? soundOfWild : sound;
            if (own.empty()) own = symbol.soundEffect.value_or("");
            if (!symbol.vfxDescriptions) continue;
            const auto hit = symbol.vfxDescriptions->find(VFXAnimationHit);
            if (hit != symbol.vfxDescriptions->end()) addEffect(hit->second, reels.cellCentre(reel, row));
        }
    }
    auto* controller = SoundController::instance();
    const auto found = sounds_.find(sound.empty() ? soundOfWild : sound);
    if (controller && found != sounds_.end()) controller->playSoundOneShot(found->second);
}

void SymbolShow::addEffect(const VFXDescription& effect, Vec2 place) {
    auto& effects = VQ_VisualEffectManager::sharedInstance();
    if (!effects.doesEffectAlreadyExist(effect.effectName)) return;
    EffectPictures pictures;
    for (const auto& [name, other] : effect.imageAliases)
        pictures.spriteFrameNameSubstitutionReference[name] = other;
    VQ_VisualEffect& playing = effects.getEffect(effect.effectName, &node(), std::move(pictures));
    playing.holder().setPlace(fixed(playing.visualEffectNodeData->size, place));
    playing.loops = !MachineDataConfig::pInstance().GetAnimationCorrectionData(machine_->slotMachineIndex(),
                                                                               HightlightPayline);
    playing.startAnimatingWithAutoRemove();
}
