#include "engine/awake_pictures.h"

#include <algorithm>

#include "engine/background.h"
#include "engine/picture.h"

namespace engine {

void AwakePictures::wake(std::span<const Sprite> sprites) {
    if (!held_) held_ = std::make_shared<Held>();
    for (const Sprite& sprite : sprites)
        if (sprite && !std::ranges::count(held_->pictures, sprite.picture())) wake(sprite.picture());
}

void AwakePictures::wake(const std::shared_ptr<const Picture>& picture) {
    held_->pictures.push_back(picture);
    if (!picture->isAsleep()) return held_->pixels.push_back(picture->pixels());
    workers().run([picture, to = std::weak_ptr(held_)]() -> Workers::Result {
        if (to.expired()) return {};
        return [picture, to, pixels = picture->decodeAgain()] {
            const auto held = to.lock();
            if (!held || !pixels) return;
            picture->wake(pixels);
            if (!picture->isAsleep()) held->pixels.push_back(picture->pixels());
        };
    });
}

}  // namespace engine
