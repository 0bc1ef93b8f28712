#pragma once
// Pictures. A Sprite is a cheap shared value: a copy outlives the content, the sheet or the screen it came
// from.
#include <cstdint>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "engine/geometry.h"

namespace engine {

struct Picture;  // pixels, and what is cached for drawing them

struct Borders {  // native units that keep their size when a picture is stretched
    float left = 0, bottom = 0, right = 0, top = 0;
    bool any() const { return left || bottom || right || top; }
    bool operator==(const Borders&) const = default;
};

class Sprite {
public:
    Sprite() = default;
    explicit operator bool() const { return picture_ != nullptr; }
    const std::string& name() const;  // code sorts by it and tests it
    Vec2 size() const;                // native: 1 = one canvas unit, whatever density the file has

    struct Look {
        std::string name;
        float density = 1;
        Borders borders;
    };
    // PNG or JPEG bytes; no picture: an empty sprite, one log line.
    static Sprite decode(std::span<const std::byte> bytes, Look look);
    static Sprite decode(std::string_view bytes, Look look);
    // Rows from the top, each pixel red, green, blue, alpha as bytes.
    static Sprite fromPixels(int width, int height, std::span<const std::uint32_t> rgba, Look look);
    // A part of this picture, in pixels from the bottom left; error when it leaves the picture.
    Sprite part(Box region, std::string name) const;
    Sprite named(std::string name) const;

    const std::shared_ptr<const Picture>& picture() const { return picture_; }
    Box region() const { return region_; }  // pixels, origin bottom left
    const Look& look() const;

private:
    std::shared_ptr<const Picture> picture_;
    std::shared_ptr<const Look> look_;
    Box region_;
};

}  // namespace engine
