#pragma once
// Small pictures that change or move by themselves.
#include <functional>
#include <string>
#include <vector>

#include "ui/frame_cycle.h"

// Frames with the time that each is shown. A frame that is missing is an empty picture.
struct Animation {
    std::vector<Sprite> frameNames;
    double frameDelay = 0;
    int loops = 0;

    // imageName + "01" up to the count, or imageName + "-" + each number; `frameDigits` with leading zeros.
    static Animation animationWithImageName(const std::string& imageName, int frameDigits, int frameCount,
                                            double frameDelay);
    static Animation animationWithImageName(const std::string& imageName, int frameDigits,
                                            const std::vector<int>& frameNumbers, double frameDelay);
    static Animation initWithSpriteFrames(const std::vector<std::string>& names, double delay);
};

// A node with an image that runs through its frames.
struct AnimatedSprite {
    static Image& animatedSpriteWithFrameNames(Node& parent, std::vector<Sprite> frames, double frameDelay);
};
