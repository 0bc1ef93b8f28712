#pragma once
// Plays motion files on a node. A broken or missing one leaves the node as it is, is logged by its name, and
// counts as ended.
#include <functional>
#include <string>

#include "engine/names.h"
#include "engine/node.h"

struct MotionOptions {
    double frameRate = 30;  // when the file names none
    bool loop = false;
    std::function<void(int)> onImageChange = {};     // picture number, from 1
    std::function<void()> onAnimationComplete = {};  // in a later frame; at the end of each pass
};

// As steps (`Tween`): what changes at one keyframe changes one after the other.
struct TweenAnimationLoader {
    static void runAnimationOnNode(Node& node, const std::string& animationFilePath, MotionOptions options);
};

// As actions (`CC`), once; places are world places, the start is measured in units of `originPoint`.
struct AnimationLoader {
    static void runAnimationOnNode(Node& node, const std::string& animationFilePath, Vec2 originPoint,
                                   double frameRate);
};
