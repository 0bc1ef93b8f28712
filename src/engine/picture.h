#pragma once
// Private to the engine: what a file shows, and its parts as they were last drawn.
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/bitmap.h"

namespace engine {

constexpr int largestSide = 16384;  // pixels

// Scaling anew for every frame is what a processor can't do, so each part is kept in the size in which it is
// drawn. The pixels of the file, many times as many, serve only to make a further size: they go when nobody
// has asked for them in a while, and are decoded again from the file's bytes. Only `read` may run on other
// threads than the main one.
class Picture {
public:
    // None when the file is no PNG, JPEG or WebP, or claims to be huge.
    static std::shared_ptr<const Picture> read(std::string file);
    // Without a file the pixels stay.
    static std::shared_ptr<const Picture> make(std::shared_ptr<const Bitmap> pixels, std::string file = "");

    const int width, height;
    std::shared_ptr<const Bitmap> pixels() const;
    std::size_t restingBytes() const;  // of memory, without pixels that will go

    struct Scaled {
        PixelBox region;
        Vec2 fullSize;
        int width, height;
        Borders borders;  // in target pixels; none: one piece
        std::shared_ptr<const Bitmap> bitmap;
        int idleRests = 0;  // since it was drawn
    };
    mutable std::vector<Scaled> scaled;

    // Once a second: lets the pixels go that nobody has asked for since the last call, and the sizes of a
    // drawn picture that it has left.
    static void restAll();
    static void forgetSizes();  // the window has another one

    Picture(std::shared_ptr<const Bitmap> pixels, std::string file);

private:
    void rest() const;

    const std::string file_;
    mutable std::shared_ptr<const Bitmap> pixels_;
    mutable bool isAskedFor_ = true;
};

}  // namespace engine
