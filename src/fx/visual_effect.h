#pragma once
// A playing effect. It lives on its holder, a node that callers place, hide, put things on and destroy; the
// effect ends with it. What it shows follows from its time alone, whatever the frame rate.
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "engine/component.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "fx/visual_effect_data.h"

// Other pictures for the layers of an effect, by the name that the file gives them.
struct EffectPictures {
    std::map<std::string, std::variant<std::string, Sprite>> spriteFrameNameSubstitutionReference;
    // Texts to replace in the names, in this order, and the folder that all names then get.
    std::vector<std::pair<std::string, std::string>> spriteFrameNameGlobalStringSub;
    std::string spritePath;

    Sprite spriteFor(const std::string& spriteFrameName) const;
};

// One layer of a playing effect.
class VQ_VisualEffectChild {
public:
    VQ_VisualEffectChild(const EffectLayer& data, Node& effect, const EffectPictures& pictures);

    const EffectLayer& data() const { return *data_; }
    Node* holder() const { return holder_.get(); }
    void replaceCurrentNodeSprite(const std::string& spriteName);
    void throwParticles(int fromFrame, int toFrame);
    void stopAllParticles();
    bool shakes(int fromFrame, int toFrame) const;

    Vec2 getDataAnchorPoint(int frame) { return at(data_->anchorPoint, frame, anchorKey_); }
    Vec2 getDataPosition(int frame) { return at(data_->position, frame, positionKey_) + spriteOffset_; }
    Vec2 getDataScale(int frame) { return at(data_->scale, frame, scaleKey_); }
    float getDataRotation(int frame) { return at(data_->rotation, frame, rotationKey_); }
    void fade(int frame);

private:
    // From the key of the last frame on, since time mostly goes on by one frame.
    template <class T>
    static T at(const EffectTrack<T>& track, int frame, std::size_t& key) {
        while (key + 1 < track.size() && track[key + 1].frameNumber <= frame) ++key;
        while (key > 0 && track[key].frameNumber > frame) --key;
        return track[key].value;
    }

    const EffectLayer* data_;
    Weak<Node> holder_;
    Weak<CCParticleSystem> particles_;
    Vec2 spriteOffset_;  // of a trimmed picture
    std::size_t anchorKey_ = 0, positionKey_ = 0, scaleKey_ = 0, rotationKey_ = 0, alphaKey_ = 0;
};

class VQ_VisualEffect : public Component {
public:
    using Data = std::shared_ptr<const VQ_VisualEffectNodeData>;
    using Callback = std::function<void(VQ_VisualEffect&)>;
    VQ_VisualEffect(Data data, EffectPictures pictures)
        : visualEffectNodeData(std::move(data)), pictures_(std::move(pictures)) {}

    const Data visualEffectNodeData;
    bool loops = false;
    float timeScale = 1;
    Callback delegate, completionBlock;  // at the end, in this order
    std::vector<Weak<Node>> shaken;      // what its blows shake: the scene behind it

    Node& holder() const { return node(); }
    // Plays once and then goes; or hides itself; or keeps its last frame. Or loops, when told to.
    void startAnimatingWithAutoRemove() { startAnimating({.autoRemove = true}); }
    void startAnimatingWithAutoHide() { startAnimating({.hideOnComplete = true}); }
    void startAnimatingWithRandomizedStartTime() { startAnimating({.randomizedStartTime = true}); }
    struct Start {
        bool autoRemove = false, hideOnComplete = false, randomizedStartTime = false;
    };
    void startAnimating(Start how);
    void startAnimating() { startAnimating({}); }
    void pauseAnimating() { isAnimating_ = false; }
    void resumeAnimating() { isAnimating_ = true; }
    void hideEffect();
    void jumpToEndOfAnimation();  // with its callbacks
    void setNormalizedProgress(float progress);
    void resetAnimation();
    bool isCurrentlyAnimating() const { return isAnimating_; }
    bool animationAtEnd() const { return elapsed_ >= visualEffectNodeData->duration; }
    bool hasLooped() const { return hasLooped_; }
    void setReversed(bool reversed) { reversed_ = reversed; }
    void setColor(const Colour& colour);  // of the layers that are cut by others
    void destroyEffect() { destroy(holder()); }
    VQ_VisualEffectChild* getNodeByName(const std::string& nodeName);  // of several the last one
    void animationUpdate(double seconds);

protected:
    void created() override { show(elapsed_); }
    void update(double seconds) override;

private:
    struct MaskNode {  // the picture that cuts, and below it the one that is cut
        int matte;
        Weak<Image> shape, cut;
    };
    void buildLayers();
    void addMask(int matte);
    void addNested();
    void finish();
    int frameAt(double seconds) const;
    void show(double seconds);
    void throwParticles(double seconds);
    double timeOf(const VQ_VisualEffect& nested, double seconds) const;
    void pose(int layer, int frame);
    void updateMask(const MaskNode& mask);

    EffectPictures pictures_;
    std::vector<VQ_VisualEffectChild> layers_;
    std::vector<MaskNode> maskLayers_;
    std::vector<std::pair<int, Weak<VQ_VisualEffect>>> nested_;
    Start how_;
    bool isAnimating_ = false, hasLooped_ = false, reversed_ = false, isBuilt_ = false;
    double elapsed_ = 0;
    int thrownUpTo_ = -1;  // frame of the last particles
};
