#include "engine/sprite.h"

#include <fmt/format.h>

#include <algorithm>
#include <stdexcept>

#include "engine/errors.h"
#include "engine/picture.h"
#include "engine/picture_size.h"

namespace engine {

namespace {

// The same as `fromPixels` takes it.
std::uint32_t plainColour(Pixel pixel) {
    const unsigned alpha = pixel >> 24;
    if (alpha == 0) return 0;
    const auto part = [&](unsigned shift) {
        return std::min(255u, ((pixel >> shift & 255) * 255 + alpha / 2) / alpha);
    };
    return part(16) | part(8) << 8 | part(0) << 16 | alpha << 24;
}

}  // namespace

Sprite Sprite::of(std::shared_ptr<const Picture> picture, Look look) {
    Sprite sprite;
    sprite.region_ = {{}, {float(picture->width), float(picture->height)}};
    sprite.picture_ = std::move(picture);
    sprite.look_ = std::make_shared<const Look>(std::move(look));
    return sprite;
}

const std::string& Sprite::name() const { return look().name; }

const Sprite::Look& Sprite::look() const {
    static const Look none;
    return look_ ? *look_ : none;
}

Vec2 Sprite::pixelSize() const { return look().fullSize == Vec2{} ? region_.size : look().fullSize; }
Vec2 Sprite::size() const { return pixelSize() / look().density; }

Sprite Sprite::decode(std::string file, Look look, Use use) {
    const std::size_t size = file.size();
    const auto width = float(claimedSize(file).width);
    auto picture = Picture::read(std::move(file), use);
    if (!picture) {
        log(LogLevel::error,
            fmt::format("picture \"{}\": {} bytes that are no PNG or JPEG", look.name, size));
        return {};
    }
    look.density *= float(picture->width) / width;  // its size in native units stays
    return of(std::move(picture), std::move(look));
}

Sprite Sprite::fromPixels(int width, int height, std::span<const std::uint32_t> rgba, Look look) {
    if (width <= 0 || height <= 0 || width > largestSide || height > largestSide ||
        rgba.size() != std::size_t(width) * height) {
        throw std::invalid_argument(
            fmt::format("picture \"{}\": {} pixels are not {} x {}", look.name, rgba.size(), width, height));
    }
    auto bitmap = std::make_shared<Bitmap>(width, height);
    for (std::size_t i = 0; i < rgba.size(); ++i) {
        bitmap->pixels[i] = multiplied(rgba[i] & 255, rgba[i] >> 8 & 255, rgba[i] >> 16 & 255, rgba[i] >> 24);
    }
    bitmap->classify();
    return of(Picture::make(std::move(bitmap)), std::move(look));
}

Sprite Sprite::part(Box region, std::string name) const {
    if (look().fullSize != Vec2{}) {
        return scaled(int(pixelSize().x), int(pixelSize().y)).part(region, std::move(name));
    }
    const Vec2 end = region.corner + region.size;
    // Written so that a not-a-number fails, too.
    const bool inside = region.corner.x >= 0 && region.corner.y >= 0 && region.size.x >= 1 &&
                        region.size.y >= 1 && end.x <= region_.size.x && end.y <= region_.size.y;
    if (!picture_ || !inside) {
        throw std::out_of_range(fmt::format("part \"{}\" leaves the picture \"{}\"", name, this->name()));
    }
    Sprite sprite = *this;
    sprite.region_ = {region_.corner + region.corner, region.size};
    sprite.look_ = std::make_shared<const Look>(Look{std::move(name), look().density, {}});
    return sprite;
}

Sprite Sprite::named(std::string name) const {
    Look changed = look();
    changed.name = std::move(name);
    return with(std::move(changed));
}

Sprite Sprite::with(Look look) const {
    Sprite sprite = *this;
    if (sprite) sprite.look_ = std::make_shared<const Look>(std::move(look));
    return sprite;
}

std::vector<std::uint32_t> Sprite::pixels() const {
    if (!*this) return {};
    const auto bitmap = uprightBitmap(*this);
    std::vector<std::uint32_t> rgba(bitmap->pixels.size());
    std::transform(bitmap->pixels.begin(), bitmap->pixels.end(), rgba.begin(), plainColour);
    return rgba;
}

Sprite Sprite::scaled(int width, int height) const {
    if (!*this) return {};
    if (width <= 0 || height <= 0 || width > largestSide || height > largestSide) {
        throw std::invalid_argument(fmt::format("picture \"{}\" in {} x {} pixels", name(), width, height));
    }
    const bool isUpright = look().fullSize == Vec2{};
    const auto from = isUpright ? picture_->pixels() : uprightBitmap(*this);
    auto bitmap = std::make_shared<Bitmap>(width, height);
    scaleInto(*bitmap, {0, 0, width, height}, *from,
              isUpright ? regionFromTop(*this) : PixelBox{0, 0, from->width, from->height});
    bitmap->classify();
    return of(Picture::make(std::move(bitmap)), {name(), look().density});
}

}  // namespace engine
