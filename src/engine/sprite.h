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

class Picture;  // pixels, and what is kept for drawing them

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
        // Sheets store frames without their clear margins, and some lying on their side, a quarter turn
        // clockwise.
        Vec2 fullSize;  // pixels, upright; zero: as stored
        bool isTurned = false;
    };
    // The frames of a sheet count in the points of its file. Another picture may come in fewer when it is far
    // larger than the game needs it.
    enum class Use { picture, sheet };
    // PNG, JPEG or WebP bytes; no picture: an empty sprite, one log line.
    static Sprite decode(std::string file, Look look, Use use = Use::picture);
    // Rows from the top, each pixel red, green, blue, alpha as bytes.
    static Sprite fromPixels(int width, int height, std::span<const std::uint32_t> rgba, Look look);
    // A part of this picture, in pixels from the bottom left; error when it leaves the picture.
    Sprite part(Box region, std::string name) const;
    Sprite named(std::string name) const;
    Sprite with(Look look) const;  // the same pixels

    // As `fromPixels` takes them, `pixelSize` of them.
    std::vector<std::uint32_t> pixels() const;
    Vec2 pixelSize() const;
    Sprite scaled(int width, int height) const;  // a picture of its own, in pixels

    const std::shared_ptr<const Picture>& picture() const { return picture_; }
    Box region() const { return region_; }  // as stored: pixels, origin bottom left
    const Look& look() const;

private:
    static Sprite of(std::shared_ptr<const Picture> picture, Look look);
    std::shared_ptr<const Picture> picture_;
    std::shared_ptr<const Look> look_;
    Box region_;
};

}  // namespace engine
