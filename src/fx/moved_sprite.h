#pragma once
// Pictures that a motion file moves.
#include <functional>
#include <string>
#include <vector>

#include "engine/graphics.h"
#include "engine/names.h"

struct SpriteMotion {
    std::string animationFilePath;
    double frameRate = 30;
    bool loop = false;
    std::function<void()> onAnimationComplete = {};
};

// An image that a motion file moves; what the file says of pictures picks the frame.
struct BaseAnimatedSprite {
    static Image& spriteWithFrameNames(Node& parent, std::vector<Sprite> frames, SpriteMotion motion);
};

// Images that are seen only through another one, each with a motion of its own.
struct AnimatedMaskedSprite {
    struct Layer {
        std::string imageFrameName, animationFilePath;
    };
    Weak<Image> mask;
    std::vector<Weak<Image>> images;

    static AnimatedMaskedSprite spriteWithImageFrameNames(Node& holder, const std::vector<Layer>& layers,
                                                          const std::string& maskFrameName,
                                                          const SpriteMotion& maskMotion);
};
