/*
 * Turns pointer events into the pressed, inside and sinking state of a widget, and that state into
 * looks and clicks. Each change calls refreshLook, by which a Button picks its sprite, while
 * dullness gives the tint. A press that ends inside an interactable widget reaches released, which
 * raises clicked or flips a Toggle.
 */
#include <algorithm>

#include "engine/display_parts.h"
#include "engine/widgets.h"

namespace engine {

void Widget::setInteractable(bool on) {
    if (interactable_ == on) return;
    interactable_ = on;
    if (!on) Display::current().parts().pointer.cancelOn(node());
    refreshLook();
}

void Widget::pointerDown(const Pointer&) {
    if (!interactable_) return;
    pressed_ = inside_ = true;
    sinking_ = 1;
    refreshLook();
}

void Widget::pointerUp(const Pointer&) {
    // pressed_ is cleared whether or not the press counts, so refreshLook already sees the widget
    // let go.
    const bool counts = std::exchange(pressed_, false) && inside_ && interactable_;
    refreshLook();
    if (counts) released();  // last: it may destroy this
}

void Widget::pointerEnter() {
    inside_ = true;
    refreshLook();
}

void Widget::pointerExit() {
    inside_ = false;
    refreshLook();
}

void Widget::pointerCancel() {
    pressed_ = false;
    refreshLook();
}

void Widget::update(double seconds) {
    const bool down = pressed_ && inside_;
    if (!down && sinking_ <= 0) return;
    // Falls by 8 a second, so from 1 to rest takes 0.125 s. looksPressed holds above .3, which is
    // about 0.09 s after a quick tap.
    sinking_ = down ? 1 : std::max(0.f, sinking_ - float(seconds) * 8);
    if (!down) refreshLook();
}

Colour Widget::dullness() const {
    if (!interactable_) return {.55f, .55f, .6f};
    return looksPressed() ? Colour{.82f, .82f, .82f} : Colour{};
}

void Button::created() {
    if (!image) image = get<Image>(node());
    refreshLook();
}

void Button::setLooks(Looks looks) {
    looks_ = std::move(looks);
    refreshLook();
}

void Button::refreshLook() {
    if (!looks_.normal) return;
    if (!image) image = get<Image>(node());
    if (!image) return;
    const Sprite* wanted = &looks_.normal;
    if (!isInteractable()) {
        wanted = &looks_.disabled;
    } else if (looksPressed()) {
        wanted = &looks_.pressed;
    } else if (isUnderPointer()) {
        wanted = &looks_.highlighted;
    }
    image->setSprite(*wanted ? *wanted : looks_.normal);
}

Colour Button::dullness() const {
    // A sprite made for the state replaces the tint; having both would darken it twice.
    const bool hasLook = isInteractable() ? bool(looks_.pressed) : bool(looks_.disabled);
    return hasLook ? Colour{} : Widget::dullness();
}

void Toggle::created() { showState(); }
void Toggle::started() { showState(); }  // the looks are set by now

void Toggle::setOn(bool on) {
    if (on_ == on) return;
    on_ = on;
    showState();
    changed.raise(on);
}

void Toggle::showState() {
    setActive(onLook.get(), on_);
    setActive(offLook.get(), !on_);
}

}  // namespace engine
