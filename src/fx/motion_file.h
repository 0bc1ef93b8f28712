#pragma once
// A motion file: where a picture starts, and what it becomes at each of its keyframes.
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/geometry.h"
#include "engine/names.h"

struct MotionKeyframe {
    int index = 0;    // frame number
    double ease = 0;  // of the way to the next one: below 0 it starts slowly, above 0 it ends slowly
    std::optional<float> x, y, scaleX, scaleY, rotation;
    std::string rotateDirection;  // of the way to the next one: "cw", "ccw"
    std::optional<float> alpha;
    int firstFrame = 1;  // picture number, from 1
};

struct MotionFile {
    std::optional<double> frameRate;
    std::optional<float> x, y;
    Vec2 scale{1, 1};
    float rotation = 0;
    std::optional<Vec2> pivot;
    std::vector<MotionKeyframe> keyframes;

    static MotionFile parse(std::string_view xml);  // DocumentError
    // From the device's own file, else from the packaged one of that name.
    static MotionFile read(const std::string& path);
};
