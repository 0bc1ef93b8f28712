#pragma once
// All loaded effects, by name. A machine loads its own when it opens and drops them when it is left; what
// plays keeps what it needs. The first file of a name wins. A broken file is logged by its name, and shows
// nothing.
#include <map>
#include <memory>
#include <string>
#include <string_view>

#include "fx/visual_effect.h"

class VQ_VisualEffectManager {
public:
    static VQ_VisualEffectManager& sharedInstance();

    // The files that the machine's manifest names, from its folder.
    void prepareVFXManagerForGen2SlotMachine(int slotMachineIndex, const Json& animations);
    void prepareVFXManagerForAppEntryWithAssetPath(const std::string& assetPath,
                                                   const std::string& effectName);
    void unloadAllEffects() { loadedEffects_.clear(); }

    // Not there: nothing happens. The effects of some machines are corrected by hand.
    void loadXMLEffectFromFile(const std::string& file, int slotMachineIndex = 0);
    // `folder`: of its particle files. DocumentError
    void loadXMLEffectFromData(std::string_view data, const std::string& folder = {},
                               int slotMachineIndex = 0);
    bool doesEffectAlreadyExist(const std::string& effectName) const {
        return loadedEffects_.contains(effectName);
    }
    // One that isn't loaded becomes empty, and stays so until all are dropped.
    VQ_VisualEffect::Data getEffectDataNamed(const std::string& effectName);

    // On a new holder, its middle at the upper left corner of `parent` until it is placed; not started.
    VQ_VisualEffect& getEffect(const std::string& effectName, Node* parent, EffectPictures pictures = {});
    // In the place of another one, which goes.
    VQ_VisualEffect& replaceEffect(VQ_VisualEffect& effect, const std::string& effectName,
                                   EffectPictures pictures = {});

private:
    std::map<std::string, VQ_VisualEffect::Data> loadedEffects_;
};

// One of the game's own effects ("Effects/" of the packaged files), in the middle of `parent`. Started.
VQ_VisualEffect& playEffect(const std::string& name, Node& parent);
// Reads these and their pictures now, so that nothing waits for them later. Answers the pictures.
std::vector<Sprite> prepareEffects(const std::vector<std::string>& names);
