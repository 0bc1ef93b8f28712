#pragma once
// Points, sizes and colours. Lengths are canvas units, y grows up; angles are degrees, counter-clockwise.
#include <algorithm>
#include <cstdint>

namespace engine {

struct Vec2 {
    float x = 0, y = 0;
    Vec2 operator+(Vec2 o) const { return {x + o.x, y + o.y}; }
    Vec2 operator-(Vec2 o) const { return {x - o.x, y - o.y}; }
    Vec2 operator*(Vec2 o) const { return {x * o.x, y * o.y}; }
    Vec2 operator*(float f) const { return {x * f, y * f}; }
    Vec2 operator/(float f) const { return {x / f, y / f}; }
    Vec2& operator+=(Vec2 o) { return *this = *this + o; }
    bool operator==(const Vec2&) const = default;
};

struct Box {  // lower left corner and size
    Vec2 corner, size;
    bool contains(Vec2 p) const {
        return p.x >= corner.x && p.y >= corner.y && p.x < corner.x + size.x && p.y < corner.y + size.y;
    }
    bool operator==(const Box&) const = default;
};

struct Colour {  // each 0..1; drawing clamps
    float red = 1, green = 1, blue = 1, alpha = 1;
    constexpr Colour() = default;
    constexpr Colour(float r, float g, float b, float a = 1) : red(r), green(g), blue(b), alpha(a) {}
    // 0xRRGGBB, opaque unless told otherwise.
    static constexpr Colour hex(std::uint32_t rgb, float alpha = 1) {
        return {((rgb >> 16) & 255) / 255.f, ((rgb >> 8) & 255) / 255.f, (rgb & 255) / 255.f, alpha};
    }
    Colour withAlpha(float a) const { return {red, green, blue, a}; }
    Colour operator*(const Colour& o) const {
        return {red * o.red, green * o.green, blue * o.blue, alpha * o.alpha};
    }
    bool operator==(const Colour&) const = default;
};

}  // namespace engine
