#include "machines/classic/tumble_bar.h"

#include <fmt/format.h>

#include <algorithm>
#include <utility>

#include "core/screen_parts.h"
#include "engine/tween.h"

namespace {

constexpr Vec2 stepSize{84, 76};
constexpr float stepPitch = 84, edge = 14;
constexpr Colour unlitTimes{.55f, .45f, .75f, 1};

}  // namespace

void TumbleBar::build(std::string_view litStep) {
    node().setSize({width, stepPitch * highestTumbleMultiplier + edge});
    lights_ = add<CommandExecutor>(node());
    addPicture(node(), "Board", "panel", filling());
    for (int multiplier = 1; multiplier <= highestTumbleMultiplier; ++multiplier)
        steps_[static_cast<std::size_t>(multiplier - 1)] = buildStep(multiplier, litStep);
    show(1);
}

TumbleBar::Step TumbleBar::buildStep(int multiplier, std::string_view litStep) {
    const float y = -edge - stepPitch * (static_cast<float>(multiplier) - .5f) + edge / 2;
    Node& place = Node::create(fmt::format("Times {}", multiplier), &node(),
                               fixed(stepSize, {0, y}, {.5f, 1}, {.5f, .5f}));
    Image& unlit = addPicture(place, "Unlit", "well_square", filling());
    Image& light = addPicture(place, "Lit", litStep, filling());
    Text& times = addText(place, "Times", fmt::format("x{}", multiplier), filling(6, 6, 6, 10),
                          {.font = "number", .size = 40, .fits = true});
    light.renderAlpha = 0;
    return {unlit, light, times};
}

// What an earlier change left undone is part of this one.
void TumbleBar::show(int multiplier) {
    const int before = std::exchange(shown_, multiplier);
    lights_->end();
    Commands changes;
    for (int step = highestTumbleMultiplier; step > 0; --step) {
        const Step& one = stepOf(step);
        const bool isLit = one.light->renderAlpha > 0, shines = step <= multiplier;
        one.times->colour = shines ? Colour{} : unlitTimes;
        if (isLit == shines) continue;
        changes.push_back(std::make_shared<SpritesCrossFadeCommand>(shines ? *one.unlit : *one.light,
                                                                    shines ? *one.light : *one.unlit));
    }
    if (multiplier > before) std::ranges::reverse(changes);
    lights_->addCommandsToEndOfActiveQueue(std::move(changes));
    if (multiplier > before && before > 0) pulse(stepOf(multiplier));
}

void TumbleBar::pulse(const Step& step) {
    Node& place = *step.light->node().parent();
    place.moveTo(node().childCount());  // over its neighbours
    tweenScale(place, {1.6f, 1.6f}, {.seconds = .2, .done = [step = Weak(place)] {
                                         if (step) tweenScale(*step, {1, 1}, {.seconds = .2});
                                     }});
}
