#pragma once
// Private to the engine: what a file shows, and its parts as they were last drawn.
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/bitmap.h"

namespace engine {

constexpr int largestSide = 16384;  // pixels

// Scaling anew for every frame is what a processor can't do, so each part is kept in the size in which it is
// drawn. The pixels of the file, many times as many, serve only to make a further size: they go when nobody
// has asked for them in a while, and are decoded again from the file's bytes. Only `read` and `decodeAgain`
// may run on other threads than the main one.
class Picture {
public:
    // None when the file is no PNG, JPEG or WebP, or claims to be huge. What is far larger than any picture
    // of the game keeps only as many pixels as show it on a tile, unless it is a sheet.
    static std::shared_ptr<const Picture> read(std::string file, Sprite::Use use);
    // Without a file the pixels stay.
    static std::shared_ptr<const Picture> make(std::shared_ptr<const Bitmap> pixels, std::string file = "");

    const int width, height;
    std::shared_ptr<const Bitmap> pixels() const;
    std::size_t restingBytes() const;  // of memory, without pixels that will go

    // So that no frame waits for the pixels of a picture that is about to be shown again.
    bool isAsleep() const { return !pixels_; }
    std::shared_ptr<const Bitmap> decodeAgain() const;  // none when memory is short
    void wake(std::shared_ptr<const Bitmap> pixels) const;

    struct Scaled {
        PixelBox region;
        Vec2 fullSize;
        int width, height;
        Borders borders;  // in target pixels; none: one piece
        std::shared_ptr<const Bitmap> bitmap;
        std::uint64_t lastDrawn;  // frame
    };
    mutable std::vector<Scaled> scaled;

    static void countFrame();
    static std::uint64_t frame();
    // Now and then: lets the pixels go that nobody has asked for since the last call, and the sizes that a
    // drawn picture has left long ago.
    static void restAll();
    // After the first frame in a window of another size: the sizes that it did not need.
    static void forgetOtherSizes();

    Picture(std::shared_ptr<const Bitmap> pixels, std::string file);

private:
    void keep(std::shared_ptr<const Bitmap> pixels) const;
    void rest() const;

    const std::string file_;
    mutable std::shared_ptr<const Bitmap> pixels_;  // none: asleep
    mutable bool isAskedFor_ = true;
};

}  // namespace engine
