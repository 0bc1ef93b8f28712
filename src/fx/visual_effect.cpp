#include "fx/visual_effect.h"

#include <algorithm>
#include <cmath>

#include "base/number_text.h"
#include "core/sprite_frame_cache.h"
#include "core/ui_utils.h"
#include "engine/engine.h"
#include "engine/tween.h"

namespace {

constexpr Vec2 upperLeft{0, 1};
constexpr double shakeSeconds = .5;

std::string keyOf(const std::string& name) {
    return name.ends_with(".png") ? name.substr(0, name.size() - 4) : name;
}

}  // namespace

Sprite EffectPictures::spriteFor(const std::string& spriteFrameName) const {
    std::string name = spriteFrameName;
    const auto other = spriteFrameNameSubstitutionReference.find(name);
    if (other != spriteFrameNameSubstitutionReference.end()) {
        if (const auto* sprite = std::get_if<Sprite>(&other->second)) return *sprite;
        name = std::get<std::string>(other->second);
    }
    for (const auto& [from, to] : spriteFrameNameGlobalStringSub) name = replacedAll(name, from, to);
    return UIUtils::getKeySprite(keyOf(spritePath.empty() ? name : spritePath + "/" + name));
}

// ---- A layer

VQ_VisualEffectChild::VQ_VisualEffectChild(const EffectLayer& data, Node& effect,
                                           const EffectPictures& pictures)
    : data_(&data) {
    Node& node =
        Node::create("VQ_VisualEffectChild_" + data.nodeName, &effect, fixed(data.size, {}, upperLeft));
    holder_ = node;
    if (!data.spriteFrameName.empty()) {
        add<Image>(node, pictures.spriteFor(data.spriteFrameName)).setNativeSize();
        const SpriteFrame* frame = SpriteFrameCache::instance().getKeySprite(data.spriteFrameName);
        if (frame) spriteOffset_ = frame->offset;
    }
    if (data.shade) add<Image>(node).colour = *data.shade;
    if (data.particles && !data.particleFrames.empty()) {
        const Sprite picture = pictures.spriteFor(data.particleFrames.front().particleImageName);
        particles_ = add<CCParticleSystem>(node, data.particles, picture);
    }
}

void VQ_VisualEffectChild::replaceCurrentNodeSprite(const std::string& spriteName) {
    auto* image = holder_ ? get<Image>(*holder_) : nullptr;
    if (!image) return;
    image->setSprite(UIUtils::getKeySprite(keyOf(spriteName)));
    image->setNativeSize();
}

void VQ_VisualEffectChild::throwParticles(int fromFrame, int toFrame) {
    if (!particles_) return;
    for (const VQ_ParticleFrame& frame : data_->particleFrames) {
        if (frame.frameNumber >= fromFrame && frame.frameNumber <= toFrame) particles_->burst();
    }
}

bool VQ_VisualEffectChild::shakes(int fromFrame, int toFrame) const {
    return data_->shake != Vec2{} && std::ranges::any_of(data_->moments, [&](int frame) {
               return frame >= fromFrame && frame <= toFrame;
           });
}

void VQ_VisualEffectChild::fade(int frame) {
    auto* image = data_->alpha.empty() || !holder_ ? nullptr : get<Image>(*holder_);
    if (image) image->colour.alpha = at(data_->alpha, frame, alphaKey_);
}

void VQ_VisualEffectChild::stopAllParticles() {
    if (particles_) particles_->clear();
}

// ---- The effect

// Also before `created`, which waits while a template is built.
void VQ_VisualEffect::buildLayers() {
    if (std::exchange(isBuilt_, true)) return;
    node().setPivot({.5f, .5f});
    node().setSize(visualEffectNodeData->size);
    if (visualEffectNodeData->isClipped) add<Clip>(node());
    layers_.reserve(visualEffectNodeData->layers.size());
    for (const EffectLayer& layer : visualEffectNodeData->layers)
        layers_.emplace_back(layer, node(), pictures_);
    for (int i = 0; i < int(layers_.size()); ++i) {
        if (layers_[i].data().masks != EffectLayer::none) addMask(i);
    }
    addNested();
}

// Neither of the two is drawn itself. The mask takes the place of the matte among the layers.
void VQ_VisualEffect::addMask(int matte) {
    const EffectLayer& data = layers_[matte].data();
    Node &mattes = *layers_[matte].holder(), &masked = *layers_[data.masks].holder();
    Node& mask = Node::create("VQ_VisualEffectMaskChild_" + data.nodeName + "_MASK", &node(), mattes.place());
    mask.moveTo(mattes.index());
    Image& shape = add<Image>(mask);
    add<Mask>(mask);
    if (const auto* picture = get<Image>(mattes)) shape.setSprite(picture->sprite());
    Node& inner = Node::create("SpriteToMask", &mask, masked.place());
    Image& cut = add<Image>(inner);
    const auto* picture = get<Image>(masked);
    cut.setSprite(picture ? picture->sprite() : Sprite());
    setActive(mattes, false);
    setActive(masked, false);
    maskLayers_.push_back({matte, shape, cut});
}

void VQ_VisualEffect::addNested() {
    for (int i = 0; i < int(layers_.size()); ++i) {
        if (const Data& data = layers_[i].data().nested)
            nested_.emplace_back(i, add<VQ_VisualEffect>(*layers_[i].holder(), data, pictures_));
    }
}

void VQ_VisualEffect::startAnimating(Start how) {
    resetAnimation();
    how_ = how;
    isAnimating_ = true;
    if (how.randomizedStartTime)
        elapsed_ = visualEffectNodeData->duration * effectsSource().randomInt(0, 10) / 10;
    setActive(node(), true);
    animationUpdate(0);
}

void VQ_VisualEffect::resetAnimation() {
    elapsed_ = 0;
    hasLooped_ = false;
    thrownUpTo_ = -1;
    for (VQ_VisualEffectChild& layer : layers_) layer.stopAllParticles();
}

void VQ_VisualEffect::hideEffect() {
    pauseAnimating();
    setActive(node(), false);
}

void VQ_VisualEffect::jumpToEndOfAnimation() {
    for (VQ_VisualEffectChild& layer : layers_) layer.stopAllParticles();
    elapsed_ = visualEffectNodeData->duration;
    thrownUpTo_ = frameAt(elapsed_);
    isAnimating_ = true;
    animationUpdate(0);
    isAnimating_ = false;
}

void VQ_VisualEffect::setNormalizedProgress(float progress) {
    isAnimating_ = true;
    elapsed_ = visualEffectNodeData->duration * progress;
    animationUpdate(0);
}

void VQ_VisualEffect::setColor(const Colour& colour) {
    for (const MaskNode& mask : maskLayers_) {
        if (mask.cut) mask.cut->colour = colour;
    }
}

VQ_VisualEffectChild* VQ_VisualEffect::getNodeByName(const std::string& nodeName) {
    buildLayers();
    const auto found = std::find_if(layers_.rbegin(), layers_.rend(), [&](const VQ_VisualEffectChild& layer) {
        return layer.data().nodeName == nodeName;
    });
    return found == layers_.rend() ? nullptr : &*found;
}

void VQ_VisualEffect::update(double seconds) { animationUpdate(seconds); }

void VQ_VisualEffect::animationUpdate(double seconds) {
    if (!isAnimating_) return;
    elapsed_ += seconds * timeScale;
    const double duration = visualEffectNodeData->duration;
    if (elapsed_ >= duration && loops && duration > 0) {
        hasLooped_ = true;
        elapsed_ = std::fmod(elapsed_, duration);
    }
    const bool isOver = elapsed_ >= duration;
    elapsed_ = std::min(elapsed_, duration);
    if (isOver) finish();
    show(elapsed_);
    throwParticles(elapsed_);
    if (isOver && how_.autoRemove) destroyEffect();
}

void VQ_VisualEffect::finish() {
    isAnimating_ = false;
    if (how_.hideOnComplete) setActive(node(), false);
    const Callback told = delegate, completed = completionBlock;
    if (told) told(*this);
    if (completed) completed(*this);
}

// Halves go to the even frame.
int VQ_VisualEffect::frameAt(double seconds) const {
    const VQ_VisualEffectNodeData& data = *visualEffectNodeData;
    if (seconds <= 0 || data.duration <= 0) return 0;
    const auto frame = int(std::nearbyint(seconds / data.duration * data.numFrames));
    return std::clamp(frame, 0, std::max(0, data.numFrames - 1));
}

void VQ_VisualEffect::show(double seconds) {
    buildLayers();
    const int frame = frameAt(seconds);
    const int shown = reversed_ ? visualEffectNodeData->numFrames - 1 - frame : frame;
    for (const int layer : visualEffectNodeData->parentsFirst) pose(layer, shown);
    for (const MaskNode& mask : maskLayers_) updateMask(mask);
    for (const auto& [layer, effect] : nested_) {
        if (effect) effect->show(timeOf(*effect, seconds));
    }
}

void VQ_VisualEffect::throwParticles(double seconds) {
    const int frame = frameAt(seconds);
    if (frame < thrownUpTo_) thrownUpTo_ = -1;  // it began anew
    if (frame == thrownUpTo_) return;
    for (VQ_VisualEffectChild& layer : layers_) {
        layer.throwParticles(thrownUpTo_ + 1, frame);
        if (!layer.shakes(thrownUpTo_ + 1, frame)) continue;
        for (const auto& scene : shaken)
            if (scene) punchPosition(*scene, layer.data().shake, shakeSeconds, 3);
    }
    thrownUpTo_ = frame;
    for (const auto& [layer, effect] : nested_) {
        if (effect) effect->throwParticles(timeOf(*effect, seconds));
    }
}

// Of an effect within this one: it follows this one's clock.
double VQ_VisualEffect::timeOf(const VQ_VisualEffect& nested, double seconds) const {
    const double length = nested.visualEffectNodeData->duration;
    return loops && length > 0 ? std::fmod(seconds, length) : std::min(seconds, length);
}

// A layer that hangs on another one stands where that one stands.
void VQ_VisualEffect::pose(int index, int frame) {
    VQ_VisualEffectChild& layer = layers_[index];
    Node* holder = layer.holder();
    if (!holder) return;
    Vec2 position = layer.getDataPosition(frame), scale = layer.getDataScale(frame);
    float rotation = layer.getDataRotation(frame);
    const int parent = layer.data().parent;
    if (const Node* above = parent == EffectLayer::none ? nullptr : layers_[parent].holder()) {
        position = above->anchoredPosition();
        scale = scale * above->scale();
        rotation += above->rotation();
    }
    holder->setPivot(layer.getDataAnchorPoint(frame));
    holder->setAnchoredPosition(position);
    holder->setScale(scale);
    holder->setRotation(rotation);
    layer.fade(frame);
}

// The cut picture stands in the mask, yet where its layer is.
void VQ_VisualEffect::updateMask(const MaskNode& mask) {
    const Node* matte = layers_[mask.matte].holder();
    const Node* masked = layers_[layers_[mask.matte].data().masks].holder();
    if (!mask.shape || !mask.cut || !matte || !masked) return;
    Node &shape = mask.shape->node(), &cut = mask.cut->node();
    shape.setPlace(matte->place());
    shape.setScale(matte->scale());
    shape.setRotation(matte->rotation());
    const Vec2 scale = matte->scale();
    if (scale.x == 0 || scale.y == 0) return;
    cut.setPivot(masked->place().pivot);
    cut.setScale({masked->scale().x / scale.x, masked->scale().y / scale.y});
    cut.setRotation(masked->rotation() - matte->rotation());
    cut.setWorldPosition(masked->worldPosition());
}
