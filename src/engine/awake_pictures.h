#pragma once
// Pictures that will be shown in a moment, in sizes that nobody has asked for in a while. Their pixels, which
// may have gone since, are decoded on workers and stay for as long as this holds them. What is not ready in
// time is decoded by the frame that draws it, as it would be without this.
#include <memory>
#include <span>
#include <vector>

#include "engine/sprite.h"

namespace engine {

struct Bitmap;

class AwakePictures {
public:
    void wake(std::span<const Sprite> sprites);
    void letGo() { held_ = {}; }

private:
    struct Held {
        std::vector<std::shared_ptr<const Picture>> pictures;
        std::vector<std::shared_ptr<const Bitmap>> pixels;
    };
    void wake(const std::shared_ptr<const Picture>& picture);

    std::shared_ptr<Held> held_;
};

}  // namespace engine
