#include "machines/classic/tumble_bar.h"

#include <fmt/format.h>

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
    addPicture(node(), "Board", "panel", filling());
    for (int multiplier = 1; multiplier <= highestTumbleMultiplier; ++multiplier)
        steps_[static_cast<std::size_t>(multiplier - 1)] = buildStep(multiplier, litStep);
    show(1);
}

TumbleBar::Step TumbleBar::buildStep(int multiplier, std::string_view litStep) {
    const float y = -edge - stepPitch * (static_cast<float>(multiplier) - .5f) + edge / 2;
    Node& place = Node::create(fmt::format("Times {}", multiplier), &node(),
                               fixed(stepSize, {0, y}, {.5f, 1}, {.5f, .5f}));
    addPicture(place, "Unlit", "well_square", filling());
    Image& light = addPicture(place, "Lit", litStep, filling());
    Text& times = addText(place, "Times", fmt::format("x{}", multiplier), filling(6, 6, 6, 10),
                          {.font = "number", .size = 40, .fits = true});
    return {light, times};
}

void TumbleBar::show(int multiplier) {
    const int before = std::exchange(shown_, multiplier);
    for (int step = 1; step <= highestTumbleMultiplier; ++step) {
        const Step& one = steps_[static_cast<std::size_t>(step - 1)];
        setActive(one.light->node(), step <= multiplier);
        one.times->colour = step <= multiplier ? Colour{} : unlitTimes;
    }
    if (multiplier > before && before > 0) pulse(steps_[static_cast<std::size_t>(multiplier - 1)]);
}

void TumbleBar::pulse(const Step& step) {
    Node& place = *step.light->node().parent();
    place.moveTo(node().childCount());  // over its neighbours
    tweenScale(place, {1.6f, 1.6f}, {.seconds = .2, .done = [step = Weak(place)] {
                                         if (step) tweenScale(*step, {1, 1}, {.seconds = .2});
                                     }});
}
