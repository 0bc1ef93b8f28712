#include "machines/parts/coin_shower.h"

#include <array>

#include "core/screen_parts.h"
#include "engine/painter.h"

namespace {

constexpr float gravity = 1500;
constexpr float coinSize = 58, paperSize = 26;
// A turning coin in a few widths, so that each is prepared once.
constexpr std::array<float, 6> widths{1, .8f, .45f, .2f, .45f, .8f};

}  // namespace

void CoinShower::started() {
    pictures_ = {kitSprite("coin"),       kitSprite("coin"),       kitSprite("confetti_1"),
                 kitSprite("confetti_2"), kitSprite("confetti_3"), kitSprite("confetti_4")};
    for (int i = 0; i < pieces; ++i) flying_.push_back(newPiece(i));
}

CoinShower::Piece CoinShower::newPiece(int number) {
    const auto draw = [this](double low, double high) {
        return static_cast<float>(chance_.randomFloat(low, high));
    };
    const Vec2 size = node().size();
    const float side = number % 2 ? 1.f : -1.f;
    const float x = side * draw(0, size.x * .42f);
    return {.startsAt = seconds * number / pieces,
            .at = {x, -coinSize},
            .speed = {-side * draw(-60, 260), draw(.75, 1.3) * size.y * 1.55f},
            .picture = chance_.randomInt(0, static_cast<int>(pictures_.size())),
            .turn = chance_.randomInt(0, static_cast<int>(widths.size()))};
}

void CoinShower::update(double seconds) {
    time_ += seconds;
    const auto step = static_cast<float>(seconds);
    bool any = false;
    for (Piece& piece : flying_) {
        if (time_ < piece.startsAt) {
            any = true;
            continue;
        }
        piece.speed.y -= gravity * step;
        piece.at += piece.speed * step;
        any = any || piece.at.y > -2 * coinSize || piece.speed.y > 0;
    }
    if (!any) remove(this);
}

void CoinShower::draw(Painter& painter) {
    const float middle = node().size().x / 2;
    for (const Piece& piece : flying_) {
        if (time_ < piece.startsAt || piece.at.y < -coinSize) continue;
        const bool isCoin = piece.picture < 2;
        const float size = isCoin ? coinSize : paperSize;
        const auto turn = static_cast<std::size_t>(time_ * 14 + piece.turn) % widths.size();
        const float width = size * widths[turn];
        painter.picture(pictures_[static_cast<std::size_t>(piece.picture)],
                        {piece.at + Vec2{middle - width / 2, -size / 2}, {width, size}});
    }
}
