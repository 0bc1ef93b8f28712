#pragma once
// Effects from a sprite sheet: pictures in a pile on one holder, each moved by a motion file of its own, some
// seen only through another one. All their files lie in the folder of the effects package, or come with the
// game.
#include <functional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/component.h"
#include "engine/graphics.h"
#include "engine/names.h"

namespace UI {

// Frame and motion file of a picture. A part's own name alone stands for both.
struct EffectPart {
    std::string frameName, animationFileName;

    static EffectPart named(const std::string& assetName, const std::string& suffix = "");
};

// Lives on its holder, in the middle of the upper left corner of `parent` until it is placed.
class VFX : public Component {
public:
    double frameRate = 30;  // of motion files that name none
    // At the end of each picture that doesn't loop; of masked ones only when they came first.
    std::function<void()> onAnimationComplete;

    static VFX& create(Node& parent, std::string name = "VFX");
    // The frames go with the last effect that shows them. A broken sheet is logged by its name.
    void useSpriteSheet(const std::string& effectName, std::function<void()> onPlistLoaded);

    void addAnimatedSprite(const EffectPart& part, bool loop);
    void addAnimatedMaskedSprite(const std::vector<EffectPart>& images, const EffectPart& mask, bool loop);
    void OnExit() { destroy(node()); }

protected:
    void destroyed() override;

private:
    std::string sheet_;
    bool attachedCallback_ = false;
};

// The game's own: their parts from the lowest on.
VFX& playBonusGameStartVFX(Node& parent, std::function<void()> onAnimationComplete);
VFX& playLevelUpVFX(Node& parent);
Sprite prepareLevelUpVFX();  // reads its sheet and keeps it; answers it, empty until it is there
VFX& playLevelUpEyesVFX(Node& parent);

}  // namespace UI
