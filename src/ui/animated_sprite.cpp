#include "ui/animated_sprite.h"

#include <fmt/format.h>

#include "core/ui_utils.h"
#include "fx/animation_loader.h"
#include "ui/placing.h"

Animation Animation::animationWithImageName(const std::string& imageName, int frameDigits, int frameCount,
                                            double frameDelay) {
    std::vector<std::string> names;
    for (int n = 1; n <= frameCount; ++n) names.push_back(fmt::format("{}{:0{}}", imageName, n, frameDigits));
    return initWithSpriteFrames(names, frameDelay);
}

Animation Animation::animationWithImageName(const std::string& imageName, int frameDigits,
                                            const std::vector<int>& frameNumbers, double frameDelay) {
    std::vector<std::string> names;
    for (const int n : frameNumbers) names.push_back(fmt::format("{}-{:0{}}", imageName, n, frameDigits));
    return initWithSpriteFrames(names, frameDelay);
}

Animation Animation::initWithSpriteFrames(const std::vector<std::string>& names, double delay) {
    Animation animation{.frameDelay = delay};
    for (const std::string& name : names) animation.frameNames.push_back(UIUtils::getKeySprite(name));
    return animation;
}

Image& AnimatedSprite::animatedSpriteWithFrameNames(Node& parent, std::vector<Sprite> frames,
                                                    double frameDelay) {
    Node& holder = cornerNode(&parent, "animatedSprite");
    Image& image = UIUtils::createImage(&holder, {});
    image.setSprite(frames.empty() ? Sprite() : frames.front());
    image.setNativeSize();
    image.node().setName("BG");
    image.maskable = true;
    holder.setSize(image.node().size());
    FrameCycle::on(image, std::move(frames), frameDelay);
    return image;
}

Image& BaseAnimatedSprite::spriteWithFrameNames(Node& parent, std::vector<Sprite> frames,
                                                SpriteMotion motion) {
    Image& image = add<Image>(Node::create("BaseAnimatedSprite", &parent, fixed({})),
                              frames.empty() ? Sprite() : frames[0]);
    image.setNativeSize();
    const auto showFrame = [shown = Weak(image), frames = std::move(frames)](int number) {
        const auto index = static_cast<std::size_t>(number) - 1;  // counted from 1
        if (shown && index < frames.size()) shown->setSprite(frames[index]);
    };
    TweenAnimationLoader::runAnimationOnNode(image.node(), motion.animationFilePath,
                                             {.frameRate = motion.frameRate,
                                              .loop = motion.loop,
                                              .onImageChange = showFrame,
                                              .onAnimationComplete = std::move(motion.onAnimationComplete)});
    return image;
}

AnimatedMaskedSprite AnimatedMaskedSprite::spriteWithImageFrameNames(Node& holder,
                                                                     const std::vector<Layer>& layers,
                                                                     const std::string& maskFrameName,
                                                                     const SpriteMotion& maskMotion) {
    AnimatedMaskedSprite group;
    Image& mask =
        BaseAnimatedSprite::spriteWithFrameNames(holder, {UIUtils::getKeySprite(maskFrameName)}, maskMotion);
    mask.node().setName("AnimatedMaskedSprite");
    add<Mask>(mask.node());
    group.mask = mask;
    for (const Layer& layer : layers) {
        Image& image = BaseAnimatedSprite::spriteWithFrameNames(
            mask.node(), {UIUtils::getKeySprite(layer.imageFrameName)},
            {layer.animationFilePath, maskMotion.frameRate, maskMotion.loop});
        image.node().setName(
            fmt::format("BaseAnimatedSprite_{}_index_{}", layer.imageFrameName, group.images.size()));
        group.images.emplace_back(image);
    }
    return group;
}
