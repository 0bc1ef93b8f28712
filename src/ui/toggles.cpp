#include "ui/toggles.h"

#include "core/sound_controller.h"
#include "ui/placing.h"

Checkbox& Checkbox::checkboxWithImageName(Node& parent, const std::string& imageName,
                                          std::function<void(Checkbox&)> onClick) {
    Node& node = cornerNode(&parent, "Checkbox");
    auto& box = add<Checkbox>(node);
    box.onClick_ = std::move(onClick);
    Button& back = addFrameButton(node, "BgImage", imageName + "-bg", [&box] { box.toggleCheckBox(); });
    node.setSize(back.node().size());
    Image& tick = addFrame(back.node(), "CheckedImage", imageName + "-checked");
    tick.node().setPlace(fixed(tick.node().size()));
    box.checkedImage_ = tick;
    box.setChecked(false);
    return box;
}

void Checkbox::toggleCheckBox() {
    setChecked(!isChecked());
    if (onClick_) onClick_(*this);
}

SlidingToggleButton& SlidingToggleButton::buttonWithImageName(Node& parent, const std::string& imageName,
                                                              const Words& words, bool enabled,
                                                              OnToggle onToggle) {
    auto& toggle = add<SlidingToggleButton>(cornerNode(&parent, "SlidingToggleButton"));
    toggle.onToggle_ = std::move(onToggle);
    toggle.build(imageName, words);
    toggle.setEnabledAtOnce(enabled);
    return toggle;
}

void SlidingToggleButton::build(const std::string& imageName, const Words& words) {
    Image& track = addFrame(node(), "_bgImage", imageName + "-bg");
    const Vec2 size = track.node().size();
    node().setSize(size);
    track.takesTaps = true;
    Button& button = add<Button>(track.node());
    button.shrinksWhenPressed = false;
    button.clicked.subscribe(*this, [this] { onTouchUp(); });
    Node& window = addFrame(node(), "_maskImage", imageName + "-mask").node();
    window.setPlace(fixed(window.size()));
    add<Mask>(window);
    Image& strip = addFrame(window, "_fgImage", imageName + "-fg");
    strip.maskable = true;
    // Each word in the middle of what the knob leaves free.
    const Vec2 room{strip.node().size().x - window.size().x, window.size().y};
    for (const float side : {0.f, 1.f}) {
        addLabel(strip.node(), side == 0 ? "enabledLabel" : "disabledLabel",
                 side == 0 ? words.enabled : words.disabled, fixed(room, {}, {side, .5f}, {side, .5f}),
                 {.font = "button", .size = 30, .fits = true});
    }
    strip_ = strip.node();
    knob_ = addFrame(node(), "_sliderImage", imageName + "-slider").node();
}

void SlidingToggleButton::setEnabledAtOnce(bool on) {
    stop(sliding_);
    enabled_ = on;
    drawSliderAtPosition(on ? 1 : 0);
}

// The new state holds before the callback runs.
void SlidingToggleButton::onTouchUp() {
    slideTo(!enabled_);
    if (onToggle_) onToggle_(*this);
    playSoundEffect("Sounds/generic_button");
}

void SlidingToggleButton::slideTo(bool on) {
    stop(sliding_);
    enabled_ = on;
    position_ = on ? 0 : 1;
    sliding_ = start(*this, moveSlider());
}

Routine SlidingToggleButton::moveSlider() {
    constexpr int steps = 5;
    const float step = (enabled_ ? 1.f : -1.f) / steps;
    for (int i = 1; i <= steps; ++i) {
        co_await wait(.02);
        drawSliderAtPosition(i == steps ? enabled_ : position_ + step);
    }
}

// On: the strip's left half lies in the window, and the knob at the right end.
void SlidingToggleButton::drawSliderAtPosition(float position) {
    position_ = position;
    const float room = strip_->size().x - strip_->parent()->size().x;
    putAt(*strip_, {room * (position - 1), 0});
    const Vec2 free = node().size() - knob_->size();
    putAt(*knob_, {free.x * position, -free.y / 2});
}
