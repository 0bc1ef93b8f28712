#include "scenes/lobby_touches.h"

#include <cmath>

#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "engine/engine.h"
#include "engine/tween.h"

void ToolTip::created() {
    if (!toolTip) return;
    toolTip->setScale(0);
    setActive(*toolTip, false);
}

void ToolTip::pointerDown(const Pointer&) {
    if (auto* sounds = SoundController::instance()) sounds->PlaySoundByLable("button");
    EnableToolTip();
}

void ToolTip::EnableToolTip() {
    setActive(toolTip.get(), true);
    tweenScale(*toolTip, {1, 1}, {.seconds = .5, .ease = Ease::backOut});
    start(*this, hideLater());
}

Routine ToolTip::hideLater() {
    co_await wait(1.5);
    tweenScale(*toolTip, {0, 0},
               {.seconds = .2, .ease = Ease::backIn, .done = [this] { setActive(toolTip.get(), false); }});
}

void DisplayPlayNowImageOnHover::started() {
    Image& image = addPicture(node(), "PlayNowImageHolder", "PlayNow", fixed({150, 150}));
    image.keepsAspect = true;
    imageHolder = image.node();
    setActive(*imageHolder, false);
}
void DisplayPlayNowImageOnHover::pointerEnter() {
    setActive(imageHolder.get(), buttonMain && buttonMain->isInteractable());
}
void DisplayPlayNowImageOnHover::pointerExit() { setActive(imageHolder.get(), false); }
void DisplayPlayNowImageOnHover::pointerDown(const Pointer&) { setActive(imageHolder.get(), false); }

void DynamicMessages::SetdynamicMessage() {
    if (messages.empty()) return;
    const int chosen = randomSource().randomInt(0, static_cast<int>(messages.size()));
    msg->setText(messages[static_cast<std::size_t>(chosen)]);
}

void Breathing::update(double elapsed) {
    time_ += elapsed;
    const double phase = time_ / seconds * 2 * 3.14159265;
    node().setScale(1 + amount * static_cast<float>(.5 - .5 * std::cos(phase)));
}

void Sparkles::started() {
    for (int i = 0; i < count; ++i) {
        Image& image = addPicture(node(), "Spark", "spark", fixed({size, size}));
        image.node().setScale(0);
        sparks_.push_back({image, -.45 * i});
    }
}

void Sparkles::move(Spark& spark) {
    const Vec2 room = node().size() / 2;
    const auto within = [this](float half) { return static_cast<float>(chance_.randomFloat(-half, half)); };
    spark.image->node().setAnchoredPosition({within(room.x), within(room.y)});
    spark.time = 0;
}

void Sparkles::update(double seconds) {
    constexpr double life = .9, pause = 1.3;
    for (Spark& spark : sparks_) {
        const bool waited = spark.time < 0;
        spark.time += seconds;
        if (spark.time > life + pause || (waited && spark.time >= 0)) move(spark);
        const double part = spark.time / life;
        const bool shines = part > 0 && part < 1;
        spark.image->node().setScale(shines ? static_cast<float>(std::sin(part * 3.14159265)) : 0);
        spark.image->node().setRotation(static_cast<float>(part * 90));
    }
}
