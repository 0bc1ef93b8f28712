#include "machines/parts/symbol_move.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/screen_parts.h"
#include "engine/tween.h"

namespace {

// [second, right, up, turn, width, height, light]
SymbolMove::Pose readPose(const Json& numbers) {
    const auto number = [&numbers](std::size_t place) {
        return static_cast<float>(toDouble(numbers.at(place), "pose"));
    };
    return {.second = number(0),
            .shift = {number(1), number(2)},
            .turn = number(3),
            .scale = {number(4), number(5)},
            .light = number(6)};
}

std::shared_ptr<const SymbolMove> readMove(const Json& row) {
    const auto move = std::make_shared<SymbolMove>();
    move->pivot = readFloat(row, "pivot", .5f);
    for (const Json& pose : readList(row, "poses")) move->poses.push_back(readPose(pose));
    return move;
}

}  // namespace

SymbolMoves readSymbolMoves(const Json& parameters) {
    const Json rows = readObject(parameters, "moves", Json::object()),
               symbols = readObject(parameters, "symbolMoves", Json::object());
    std::map<std::string, std::shared_ptr<const SymbolMove>> byName;
    for (const auto& [name, row] : rows.items()) byName[name] = readMove(row);
    SymbolMoves moves;
    for (const auto& [picture, name] : symbols.items())
        moves[picture] = byName.at(toText(name, "symbolMoves"));
    return moves;
}

// A picture that turned around comes to rest without turning back.
SymbolMove::Pose SymbolMove::at(double second) const {
    const auto after = std::ranges::upper_bound(poses, second, {}, &Pose::second);
    const Pose from = after == poses.begin() ? Pose{} : *std::prev(after);
    const Pose to =
        after != poses.end() ? *after : Pose{.second = seconds, .turn = std::round(from.turn / 360) * 360};
    const auto part =
        eased(Ease::sineInOut, static_cast<float>((second - from.second) / (to.second - from.second)));
    const auto between = [part](auto start, auto end) { return start + (end - start) * part; };
    return {.second = second,
            .shift = between(from.shift, to.shift),
            .turn = between(from.turn, to.turn),
            .scale = between(from.scale, to.scale),
            .light = between(from.light, to.light)};
}

void MovingSymbol::build(Image& symbol, Image& frame) {
    symbol_ = symbol;
    frame_ = frame;
    const auto addPart = [](Node& parent, const char* name) -> Image& {
        Image& part = engine::add<Image>(Node::create(name, &parent, filling()), Sprite{});
        part.keepsAspect = true;
        return part;
    };
    ground_ = addPart(symbol.node(), "Ground");
    light_ = addPart(node(), "Light");
    light_->setSprite(kitSprite("glow"));
    figure_ = addPart(node(), "Figure");
    label_ = addPart(node(), "Label");
    setActive(node(), false);
}

void MovingSymbol::begin(std::shared_ptr<const SymbolMove> move, const SymbolParts& parts, double delay) {
    move_ = std::move(move);
    second_ = -delay;
    hasPlate_ = parts.hasPlate;
    ground_->setSprite(parts.ground);
    figure_->setSprite(parts.figure);
    label_->setSprite(parts.label);
    symbol_->renderAlpha = 0;
    setActive(node(), true);
    // What moves on a plate may reach over its frame.
    (hasPlate_ ? node() : frame_->node()).moveTo(node().parent()->childCount());
    take({});
}

void MovingSymbol::end() {
    if (!move_) return;
    move_ = nullptr;
    take({});
    ground_->setSprite({});
    symbol_->renderAlpha = 1;
    setActive(node(), false);
}

void MovingSymbol::update(double seconds) {
    second_ += seconds;
    if (second_ < 0) return;
    if (second_ >= SymbolMove::seconds) return end();
    take(move_->at(second_));
}

// What has no plate takes its frame and its label along; that one is never seen from behind.
void MovingSymbol::take(const SymbolMove::Pose& pose) {
    light_->renderAlpha = pose.light;
    place(figure_->node(), pose);
    SymbolMove::Pose others = hasPlate_ ? SymbolMove::Pose{} : pose;
    place(frame_->node(), others);
    others.scale.x = std::abs(others.scale.x);
    place(label_->node(), others);
}

void MovingSymbol::place(Node& part, const SymbolMove::Pose& pose) const {
    const float height = node().size().y, pivot = move_ ? (move_->pivot - .5f) * height : 0;
    const float radians = pose.turn * std::numbers::pi_v<float> / 180, arm = pivot * pose.scale.y;
    part.setAnchoredPosition(pose.shift * height +
                             Vec2{std::sin(radians) * arm, pivot - std::cos(radians) * arm});
    part.setRotation(pose.turn);
    part.setScale(pose.scale);
}
