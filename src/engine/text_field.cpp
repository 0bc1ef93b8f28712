/*
 * Keeps the text of an input field and shows it in its label, with a blinking bar from pointerUp,
 * which registers the field as the edited one, until endEdit.
 */
#include <SDL_keyboard.h>

#include <cmath>

#include "engine/display_parts.h"
#include "engine/widgets.h"

namespace engine {

void TextField::setText(std::string text) {
    text_ = std::move(text);
    show();
}

void TextField::show() {
    // The bar shows in the first half of each second: at a blink_ of 1.3 it is on, at 1.7 off.
    const bool hasCursor = editing_ && std::fmod(blink_, 1) < .5;
    if (label) label->setText(hasCursor ? text_ + "|" : text_);
}

void TextField::pointerUp(const Pointer&) {
    editing_ = true;
    blink_ = 0;
    Display::Parts& parts = Display::current().parts();
    parts.edited = *this;
    if (parts.window) SDL_StartTextInput();
    show();
}

void TextField::type(const std::string& text) {
    text_ += text;
    show();
}

void TextField::removeLast() {
    while (!text_.empty() && (text_.back() & 0xc0) == 0x80) text_.pop_back();  // one letter, several bytes
    if (!text_.empty()) text_.pop_back();
    show();
}

void TextField::endEdit() {
    // A second call stops here, so one edit raises its event once.
    if (!std::exchange(editing_, false)) return;
    Display::Parts& parts = Display::current().parts();
    parts.edited = {};
    if (parts.window) SDL_StopTextInput();
    show();
    edited.raise(std::string(text_));  // the handler may clear the field
}

void TextField::update(double seconds) {
    if (!editing_) return;
    blink_ += seconds;
    show();
}

}  // namespace engine
