#include "ui/prize_wheel.h"

#include <algorithm>
#include <cmath>

#include "core/sound_controller.h"
#include "engine/clock.h"
#include "engine/tween.h"

namespace {

constexpr float degreesPerWedge = 15;
constexpr float fastest = 500, slowest = 3;  // degrees a second
constexpr float wheelSize = 600, lampRadius = 283;

Vec2 onCircle(float radius, float degrees) {
    const float angle = degrees * 3.14159265f / 180;
    return {radius * std::cos(angle), radius * std::sin(angle)};
}

}  // namespace

// ---- How it looks

// Wedge i stands at the top when the wheel is turned by 15 x i degrees.
void PrizeWheel::build(Vec2 centre) {
    addPictureAt(node(), "Rays", "rays", centre).colour = Colour::hex(0xffd95a, .22f);
    Node& wheel = Node::create("Wheel", &node(), fixed({wheelSize, wheelSize}, centre));
    wedgeHolder = wheel;
    normalWheelHolder = addPicture(wheel, "Normal", "wheel_normal", filling()).node();
    superWheelHolder = addPicture(wheel, "Super", "wheel_super", filling()).node();
    for (int i = 0; i < wedges; ++i) {
        const float angle = 90 - degreesPerWedge * static_cast<float>(i);
        Text& label = addText(wheel, "Wedge " + std::to_string(i), "", fixed({132, 30}, onCircle(196, angle)),
                              {.font = "text", .size = 21, .fits = true});
        label.node().setRotation(angle);
        wedgeText[static_cast<std::size_t>(i)] = label;
    }
    for (const char* look : {"wheel_light_off", "wheel_light_half", "wheel_light_on"})
        lights_.push_back(kitSprite(look));
    for (int i = 0; i < MAX_LIGHTS; ++i) {
        const float angle = 90 - 360.f / MAX_LIGHTS * static_cast<float>(i);
        const Place place = fixed({28, 28}, centre + onCircle(lampRadius, angle));
        addPicture(node(), "Bulb", "wheel_light_off", place);  // what is left where no lamp burns
        lightImages.push_back(addPicture(node(), "Lamp " + std::to_string(i), "wheel_light_on", place));
    }
    pointer = addPictureAt(node(), "Pointer", "wheel_pointer", centre + Vec2{0, 336}, {.5f, .5f}, {.5f, .85f})
                  .node();
    useLook(false);
}

void PrizeWheel::useLook(bool isSuper) {
    isSuper_ = isSuper;
    setActive(*normalWheelHolder, !isSuper);
    setActive(*superWheelHolder, isSuper);
    stop(running_);
    running_ = start(*this, runLights());
}

void PrizeWheel::showPrizes(const std::vector<std::string>& prizes) {
    for (std::size_t i = 0; i < wedgeText.size() && !prizes.empty(); ++i)
        wedgeText[i]->setText(prizes[i % prizes.size()]);
}

// ---- How it turns

// Three whole turns less the drawn wedge, clockwise, ever slower, to exactly the wedge.
Routine PrizeWheel::turnTo(int wedge) {
    if (auto* sounds = SoundController::instance()) rattle_ = sounds->playSound("Sounds/wheel_spin", true);
    const float total = -static_cast<float>(3 * wedges - wedge) * degreesPerWedge;
    float speed = 1;
    for (float at = -1; at > total; at -= speed * static_cast<float>(frameTime())) {
        turn(at, speed);
        speed = fastest + (slowest - fastest) * std::clamp(at / total, 0.f, 1.f);
        co_await nextFrame();
    }
    turn(total, 0);
    stop(rattle_);
    playSoundEffect("Sounds/wheel_stop");
    showWonWedge(wedge);
}

// The pegs between the wedges push the pointer aside.
void PrizeWheel::turn(float degrees, float speed) {
    wedgeHolder->setRotation(degrees);
    const float sinceLastPeg = std::fmod(degreesPerWedge / 2 - degrees, degreesPerWedge) / degreesPerWedge;
    const float push = speed > 0 ? std::max(0.f, 1 - 2.2f * sinceLastPeg) : 0;
    pointer->setRotation(-22 * push);
}

void PrizeWheel::showWonWedge(int wedge) {
    Text& won = *wedgeText[static_cast<std::size_t>(wedge)];
    won.colour = Colour::hex(0xfff27a);
    tweenScale(won.node(), {1.35f, 1.35f}, {.seconds = .4, .ease = Ease::backOut});
    punchScale(*wedgeHolder, {.03f, .03f}, .6);
}

// ---- Its lamps

Routine PrizeWheel::runLights() {
    const double step = isSuper_ ? .15 : .05;
    const int steps = isSuper_ ? 10 : TOTAL_LIGHTS;
    for (int at = isSuper_ ? 0 : 47;; at = (at + 1) % steps) {
        co_await wait(step);
        isSuper_ ? showSuperLights(at) : showRegularLights(at);
    }
}

// A run of six lamps circles the rim, dark while it passes the places beyond the last lamp.
void PrizeWheel::showRegularLights(int step) {
    for (const auto& lamp : lightImages) setActive(lamp->node(), false);
    for (int k = 0; k < 6; ++k) {
        const int position = (step + k) % TOTAL_LIGHTS;
        if (position >= static_cast<int>(lightImages.size())) continue;
        const auto& lamp = lightImages[static_cast<std::size_t>(position)];
        lamp->setSprite(lights_[static_cast<std::size_t>(k / 2)]);
        setActive(lamp->node(), true);
    }
}

// All lamps flash together, then odd and even ones in turn.
void PrizeWheel::showSuperLights(int step) {
    for (std::size_t i = 0; i < lightImages.size(); ++i) {
        const int phase = step < 4 ? 0 : static_cast<int>(i % 2);
        lightImages[i]->setSprite(lights_[step % 2 == phase ? 2 : 1]);
        setActive(lightImages[i]->node(), true);
    }
}
