#include "engine/edge_light.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/bitmap.h"

namespace engine {

namespace {

constexpr unsigned solidFrom = 245;  // alpha
constexpr int lineBlur = 2, glowBlur = 5;

// How solid a picture is at each canvas unit, from 0 to 1.
struct Field {
    int width, height;
    std::vector<float> values = std::vector<float>(std::size_t(width) * std::size_t(height));
    std::size_t place(int x, int y) const { return std::size_t(y) * std::size_t(width) + std::size_t(x); }
    float& at(int x, int y) { return values[place(x, y)]; }
    float at(int x, int y) const { return values[place(x, y)]; }
};

constexpr auto margin = static_cast<int>(edgeLightReach);

bool isSolid(Pixel pixel) { return pixel >> 24 >= solidFrom; }

// A slice of a taller picture is solid along its whole upper or lower end, and goes on there.
int reachBeyond(const Bitmap& source, int end) {
    const auto solid = std::count_if(source.row(end), source.row(end) + source.width, isSolid);
    return solid > source.width / 2 ? margin : 0;
}

Field solidPartsOf(const Bitmap& source, int above, int below) {
    Field field{source.width + 2 * margin, source.height + 2 * margin};
    const int last = source.height - 1;
    for (int y = -above; y <= last + below; ++y)
        for (int x = 0; x < source.width; ++x)
            if (isSolid(source.row(std::clamp(y, 0, last))[x])) field.at(x + margin, y + margin) = 1;
    return field;
}

// Each value the mean of those up to `reach` away in its row; rows become columns.
Field smearedAndTurned(const Field& field, int reach) {
    Field turned{field.height, field.width};
    for (int y = 0; y < field.height; ++y) {
        float sum = 0;
        for (int x = -reach; x < field.width; ++x) {
            if (x + reach < field.width) sum += field.at(x + reach, y);
            if (x - reach > 0) sum -= field.at(x - reach - 1, y);
            if (x >= 0) turned.at(y, x) = sum / static_cast<float>(2 * reach + 1);
        }
    }
    return turned;
}

Field blurred(Field field, int reach) {
    for (int pass = 0; pass < 4; ++pass) field = smearedAndTurned(field, reach);
    return field;
}

// 1 on the edge, 0 away from it.
float nearness(float solid) { return 1 - std::abs(2 * solid - 1); }

// White where it is hottest, then gold, then red.
std::uint32_t lightOf(float line, float glow) {
    const float core = std::clamp(line * 3.4f - .6f, 0.f, 1.f), alpha = std::max(core, glow * .7f);
    const auto part = [](float value) {
        return static_cast<std::uint32_t>(std::lround(std::clamp(value, 0.f, 1.f) * 255));
    };
    const float heat = std::clamp(line * 1.5f - .3f, 0.f, 1.f);
    return part(alpha) << 24 | part(heat * heat * .9f) << 16 | part(.45f + .55f * heat) << 8 | 255U;
}

}  // namespace

bool isMostlySolid(const Sprite& sprite) {
    if (!sprite) return false;
    const auto bitmap = uprightBitmap(sprite);
    const auto solid = std::ranges::count_if(bitmap->pixels, isSolid);
    return static_cast<std::size_t>(solid) * 3 > bitmap->pixels.size();
}

Box solidPartOf(const Sprite& sprite, int from, int to) {
    const auto bitmap = uprightBitmap(sprite);
    PixelBox solid{to, bitmap->height, from, 0};
    for (int y = 0; y < bitmap->height; ++y) {
        const Pixel *row = bitmap->row(y), *last = row + to;
        const Pixel* first = std::find_if(row + from, last, isSolid);
        if (first == last) continue;
        while (!isSolid(last[-1])) --last;
        solid = solid.joined({int(first - row), y, int(last - row), y + 1});
    }
    if (solid.isEmpty()) return {};
    return {{float(solid.left), float(bitmap->height - solid.bottom)},
            {float(solid.width()), float(solid.height())}};
}

Sprite edgeLightOf(const Sprite& sprite) {
    if (!sprite) return {};
    const Vec2 size = sprite.size();
    const auto units = [](float length) { return std::max(1, static_cast<int>(std::lround(length))); };
    const auto source = uprightBitmap(sprite.scaled(units(size.x), units(size.y)));
    const int above = reachBeyond(*source, 0), below = reachBeyond(*source, source->height - 1);
    const Field solid = solidPartsOf(*source, above, below);
    const Field line = blurred(solid, lineBlur), glow = blurred(solid, glowBlur);
    std::vector<std::uint32_t> pixels(solid.values.size());
    for (std::size_t i = solid.place(0, above); i < solid.place(0, solid.height - below); ++i)
        pixels[i] = lightOf(nearness(line.values[i]), nearness(glow.values[i]));
    // The line of a slice begins in the one above it, so that no size leaves it a gap.
    for (int x = 0; above > 0 && x < solid.width; ++x)
        if (isSolid(pixels[solid.place(x, above)]))
            pixels[solid.place(x, above - 1)] = pixels[solid.place(x, above)];
    return Sprite::fromPixels(solid.width, solid.height, pixels, {.name = sprite.name()});
}

}  // namespace engine
