#include "machines/parts/machine_air.h"

#include <algorithm>
#include <cmath>

#include "base/random.h"
#include "core/screen_parts.h"

struct AirStyle {
    std::string_view name;
    const char* picture;
    std::uint32_t colour;
    float size, speed;  // of the near ones; upwards when it is negative
    float sway;
    float turns = 0;  // degrees a second
    int count = 26;
};

namespace {

constexpr AirStyle styles[] = {
    {"snow", "glow", 0xffffff, 26, 42, 16},
    {"bubbles", "bubble", 0xffffff, 30, -44, 8, 0, 20},
    {"embers", "glow", 0xffa23a, 20, -58, 14},
    {"leaves", "leaf", 0xffffff, 24, 46, 34, 60, 16},
    {"petals", "petal", 0xffffff, 20, 38, 30, 45, 18},
    {"dust", "glow", 0xffe2a0, 14, -14, 24, 0, 22},
    {"stars", "spark", 0xffffff, 20, 9, 0, 0, 22},
    {"fireflies", "glow", 0xd8ff7a, 18, -10, 30, 0, 16},
};

constexpr double stepSeconds = 1. / 15;  // more often nobody sees, and each step draws anew what it touches
constexpr float farPart = .45f;          // of size and speed

}  // namespace

void addAir(Node& node, const std::string& name, const Node& frame) {
    const auto* style = std::ranges::find(styles, name, &AirStyle::name);
    if (style != std::end(styles)) add<MachineAir>(node, *style, frame);
}

void MachineAir::created() {
    Random chance(29);  // looks only: never the game's own source
    const auto part = [&chance] { return static_cast<float>(chance.randomFloat(0, 1)); };
    for (int i = 0; i < style_.count; ++i) {
        const bool isNear = i % 3 == 0;
        const float depth = (isNear ? 1 : farPart) * (.8f + .4f * part());
        const float size = style_.size * depth;
        Image& image = addPicture(node(), "Flake", style_.picture, fixed({size, size}, {}, {0, 0}));
        image.colour = Colour::hex(style_.colour, isNear ? .85f : .5f);
        flakes_.push_back({image.node(), i % 2 == 0, part(), part(), size, style_.speed * depth});
    }
}

void MachineAir::update(double seconds) {
    time_ += seconds;
    sinceStep_ += seconds;
    if (sinceStep_ < stepSeconds) return;
    sinceStep_ = 0;
    for (const Flake& flake : flakes_) place(flake);
}

// In whole units, on a way that begins anew where it ends.
void MachineAir::place(const Flake& flake) const {
    const Vec2 room = node().size();
    const float beside = (room.x - frame_->size().x * frame_->scale().x) / 2;
    const float way = room.y + 2 * flake.size;
    const auto time = static_cast<float>(time_);
    const float fallen = std::fmod(flake.start * way + flake.speed * time, way);
    const float y = room.y + flake.size - (fallen < 0 ? fallen + way : fallen);
    const float swing = style_.sway * std::sin(time * .8f + flake.start * 40);
    const float x = flake.across * beside + swing;
    flake.node->setAnchoredPosition({std::round(flake.isLeft ? x : room.x - x), std::round(y)});
    if (style_.turns != 0)
        flake.node->setRotation(std::round(style_.turns * time / 12 + flake.start * 360) * 12);
}
