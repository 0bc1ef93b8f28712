#include "fx/sheet_effect.h"

#include <map>

#include "core/sprite_frame_cache.h"
#include "core/ui_utils.h"
#include "data/game_data.h"
#include "engine/graphics.h"
#include "engine/storage.h"
#include "fx/moved_sprite.h"

namespace UI {

namespace {

std::string pathOf(const std::string& fileName) {
    const std::string path = GameData::instance().pathForVFXAssetWithFileName(fileName);
    return fileExists(path) ? path : joinBelow(assetFolder() + "VFXAssets/", fileName);
}

std::string sheetOf(const std::string& effectName, const char* ending) {
    return pathOf(effectName + "-SpriteSheet-hd" + ending);
}

// How many effects show the frames of a sheet.
std::map<std::string, int>& users() {
    static std::map<std::string, int> counts;
    return counts;
}

void leaveSheet(const std::string& sheet) {
    const auto found = users().find(sheet);
    if (found == users().end() || --found->second > 0) return;
    users().erase(found);
    SpriteFrameCache::instance().removeSpriteFramesFromFile(sheet);
}

}  // namespace

EffectPart EffectPart::named(const std::string& assetName, const std::string& suffix) {
    return {assetName + ".png", assetName + suffix + ".xml"};
}

VFX& VFX::create(Node& parent, std::string name) {
    return add<VFX>(Node::create(std::move(name), &parent, fixed({}, {}, {0, 1})));
}

void VFX::useSpriteSheet(const std::string& effectName, std::function<void()> onPlistLoaded) {
    sheet_ = sheetOf(effectName, ".plist");
    ++users()[sheet_];
    UIUtils::loadPlistAndImage(
        sheet_, sheetOf(effectName, ".png"),
        [effect = Weak(*this), sheet = sheet_, onPlistLoaded = std::move(onPlistLoaded)] {
            if (effect) return onPlistLoaded();
            if (!users().contains(sheet)) SpriteFrameCache::instance().removeSpriteFramesFromFile(sheet);
        });
}

void VFX::destroyed() {
    if (!sheet_.empty()) leaveSheet(sheet_);
}

void VFX::addAnimatedSprite(const EffectPart& part, bool loop) {
    BaseAnimatedSprite::spriteWithFrameNames(
        node(), {UIUtils::getKeySprite(part.frameName)},
        {pathOf(part.animationFileName), frameRate, loop, onAnimationComplete});
    attachedCallback_ = true;
}

void VFX::addAnimatedMaskedSprite(const std::vector<EffectPart>& images, const EffectPart& mask, bool loop) {
    std::vector<AnimatedMaskedSprite::Layer> layers;
    for (const EffectPart& image : images)
        layers.push_back({image.frameName, pathOf(image.animationFileName)});
    AnimatedMaskedSprite::spriteWithImageFrameNames(
        node(), layers, mask.frameName,
        {pathOf(mask.animationFileName), frameRate, loop, attachedCallback_ ? nullptr : onAnimationComplete});
    attachedCallback_ = true;
}

// ---- The game's own

namespace {

// Words that follow the effect's name: frame and motion, and those of the mask.
struct Row {
    std::string_view frame, motion, maskFrame = {}, maskMotion = {};
    bool loops = false;
};

VFX& play(Node& parent, const std::string& effect, const std::string& sheet, std::span<const Row> rows) {
    VFX& vfx = VFX::create(parent, effect);
    vfx.useSpriteSheet(sheet, [&vfx, sheet, rows] {
        const auto part = [&](std::string_view frame, std::string_view motion) {
            return EffectPart{sheet + "-" + std::string(frame) + ".png",
                              sheet + "-" + std::string(motion) + ".xml"};
        };
        for (const Row& row : rows) {
            const EffectPart image = part(row.frame, row.motion);
            if (row.maskFrame.empty())
                vfx.addAnimatedSprite(image, row.loops);
            else
                vfx.addAnimatedMaskedSprite({image}, part(row.maskFrame, row.maskMotion), row.loops);
        }
    });
    return vfx;
}

constexpr Row bonusGameStart[] = {{"Frame", "Frame", "FrameMask", "FrameMask"},
                                  {"BONUSGAME", "BONUSGAME", "FrameMask", "TextMask"},
                                  {"GlowEdge", "TextGlowEdge", "TextGlowEdgeMask", "TextGlowEdgeMask"},
                                  {"GlowEdge", "GlowEdge", "GlowEdgeMask", "GlowEdgeMask"},
                                  {"START", "START"},
                                  {"ShockRing", "ShockRing2"},
                                  {"ShockRing", "ShockRing1"},
                                  {"GlowBall", "GlowBall"},
                                  {"ThickShockRing", "ThickShockRing"}};
constexpr Row levelUp[] = {{"RadialBurst", "RadialBurst", "RadialBurstMask", "RadialBurstMask", true},
                           {"ThickShockRing", "ThickShockRing"}};
constexpr Row levelUpEyes[] = {{"LeftEyeWhite", "LeftEyeWhite", {}, {}, true},
                               {"LeftPupil", "LeftPupil", "LeftEyeMask", "LeftEyeMask", true},
                               {"LeftEyelash", "LeftEyelash", {}, {}, true},
                               {"RightEyeWhite", "RightEyeWhite", {}, {}, true},
                               {"RightPupil", "RightPupil", "RightEyeMask", "RightEyeMask", true},
                               {"RightEyelash", "RightEyelash", {}, {}, true}};

}  // namespace

VFX& playBonusGameStartVFX(Node& parent, std::function<void()> onAnimationComplete) {
    VFX& vfx = play(parent, "BonusGameStartVFX", "BonusGameStartVFX", bonusGameStart);
    vfx.onAnimationComplete = std::move(onAnimationComplete);
    return vfx;
}
VFX& playLevelUpVFX(Node& parent) { return play(parent, "LevelUpVFX", "LevelUpVFX", levelUp); }
Sprite prepareLevelUpVFX() {
    const std::string sheet = sheetOf("LevelUpVFX", ".plist");
    if (SpriteFrameCache::instance().holds(sheet)) return UIUtils::getKeySprite("LevelUpVFX-RadialBurst");
    ++users()[sheet];
    UIUtils::loadPlistAndImage(sheet, sheetOf("LevelUpVFX", ".png"), {});
    return {};
}
VFX& playLevelUpEyesVFX(Node& parent) { return play(parent, "LevelUpEyesVFX", "LevelUpVFX", levelUpEyes); }

}  // namespace UI
