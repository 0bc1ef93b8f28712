/*
 * Builds images and hands their nodes to the animation loader together with a motion file. The
 * loader reports picture numbers through a callback, which swaps the image's sprite. A masked
 * group is made of the same kind of image: one carries the mask, and the layers hang below it.
 */
#include "fx/moved_sprite.h"

#include <fmt/format.h>

#include "core/ui_utils.h"
#include "fx/animation_loader.h"

Image& BaseAnimatedSprite::spriteWithFrameNames(Node& parent, std::vector<Sprite> frames,
                                                SpriteMotion motion) {
    // frames[0] has to be read before the list is moved into the callback below. An empty list
    // gives an empty sprite.
    Image& image = add<Image>(Node::create("BaseAnimatedSprite", &parent, fixed({})),
                              frames.empty() ? Sprite() : frames[0]);
    image.setNativeSize();
    const auto showFrame = [shown = Weak(image), frames = std::move(frames)](int number) {
        // Number 0 or less wraps round to a huge index, so the check below refuses it like one
        // past the end, and the picture stays.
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
        // Layers share the mask's frame rate and looping but not its onAnimationComplete, which is
        // left to the mask's own motion.
        Image& image = BaseAnimatedSprite::spriteWithFrameNames(
            mask.node(), {UIUtils::getKeySprite(layer.imageFrameName)},
            {layer.animationFilePath, maskMotion.frameRate, maskMotion.loop});
        // The size is taken before the image is added, so the first layer gets index 0.
        image.node().setName(
            fmt::format("BaseAnimatedSprite_{}_index_{}", layer.imageFrameName, group.images.size()));
        group.images.emplace_back(image);
    }
    return group;
}
