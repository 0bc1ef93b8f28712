// What the player does: the window's events and the scripted ones, in one queue.
#include <SDL_events.h>

#include <algorithm>

#include "engine/display_parts.h"
#include "engine/errors.h"

namespace engine {

namespace {

using Kind = InputEvent::Kind;

Vec2 placeOf(int x, int y) { return {float(x) + .5f, screenSize().y - float(y) - .5f}; }

void readWindowEvent(const SDL_WindowEvent& event, Display::Parts& parts) {
    if (event.event == SDL_WINDOWEVENT_EXPOSED || event.event == SDL_WINDOWEVENT_SIZE_CHANGED)
        parts.isUncovered = true;
    if (event.event == SDL_WINDOWEVENT_MINIMIZED || event.event == SDL_WINDOWEVENT_HIDDEN)
        parts.events.push_back({Kind::paused});
    if (event.event == SDL_WINDOWEVENT_RESTORED || event.event == SDL_WINDOWEVENT_SHOWN)
        parts.events.push_back({Kind::resumed});
}

void readKey(const SDL_KeyboardEvent& event, Display::Parts& parts) {
    const SDL_Keycode key = event.keysym.sym;
    if ((key == SDLK_ESCAPE || key == SDLK_AC_BACK) && !event.repeat) parts.events.push_back({Kind::backKey});
    if (key == SDLK_BACKSPACE) parts.events.push_back({Kind::eraseLast});
    if (key == SDLK_RETURN || key == SDLK_KP_ENTER) parts.events.push_back({Kind::enter});
}

void readEvent(const SDL_Event& event, Display::Parts& parts) {
    const auto add = [&parts](InputEvent made) { parts.events.push_back(std::move(made)); };
    switch (event.type) {
        case SDL_QUIT:
            return add({Kind::quit});
        case SDL_WINDOWEVENT:
            return readWindowEvent(event.window, parts);
        case SDL_KEYDOWN:
            return readKey(event.key, parts);
        case SDL_TEXTINPUT:
            return add({.kind = Kind::text, .text = event.text.text});
        case SDL_MOUSEMOTION:
            return add({Kind::move, placeOf(event.motion.x, event.motion.y)});
        case SDL_MOUSEBUTTONDOWN:
            if (event.button.button == SDL_BUTTON_LEFT)
                add({Kind::press, placeOf(event.button.x, event.button.y)});
            return;
        case SDL_MOUSEBUTTONUP:
            if (event.button.button == SDL_BUTTON_LEFT)
                add({Kind::release, placeOf(event.button.x, event.button.y)});
            return;
        case SDL_MOUSEWHEEL:
            return add({Kind::wheel, placeOf(event.wheel.mouseX, event.wheel.mouseY),
                        event.wheel.preciseY - event.wheel.preciseX});
        default:
            return;
    }
}

void turnWheel(Vec2 screen, float steps) {
    for (Node* node = hitTest(screen); node; node = node->parent()) {
        if (auto* area = get<ScrollArea>(*node)) return area->wheel(steps);
    }
}

}  // namespace

void Display::act(const InputEvent& event, News& news) {
    PointerState& pointer = parts_->pointer;
    TextField* field = parts_->edited.get();
    switch (event.kind) {
        case Kind::press:
            if (field) field->endEdit();
            return pointer.press(event.screen);
        case Kind::move:
            return pointer.move(event.screen);
        case Kind::release:
            return pointer.release(event.screen);
        case Kind::wheel:
            return turnWheel(event.screen, event.steps);
        case Kind::backKey:
            field ? field->endEdit() : void(++parts_->backKeyPresses);
            return;
        case Kind::text:
            return field ? field->type(event.text) : void();
        case Kind::eraseLast:
            return field ? field->removeLast() : void();
        case Kind::enter:
            return field ? field->endEdit() : void();
        case Kind::paused:
            news.paused = true, news.resumed = false;
            return;
        case Kind::resumed:
            news.resumed = true;
            return;
        case Kind::quit:
            news.quit = true;
            return;
    }
}

Display::News Display::readInput() {
    if (parts_->window) {
        for (SDL_Event event; SDL_PollEvent(&event);) readEvent(event, *parts_);
    }
    parts_->pointer.checkHeld();
    News news;
    // Of several moves in a row only the last counts: each asks the whole tree what lies under it.
    for (auto events = std::exchange(parts_->events, {}); !events.empty(); events.pop_front()) {
        const bool isPassed =
            events.size() > 1 && events[0].kind == Kind::move && events[1].kind == Kind::move;
        if (!isPassed) act(events.front(), news);
    }
    return news;
}

void Display::cancelPress() { parts_->pointer.cancel(); }

void Display::press(Vec2 screen) { parts_->events.push_back({Kind::press, screen}); }
void Display::move(Vec2 screen) { parts_->events.push_back({Kind::move, screen}); }
void Display::release(Vec2 screen) { parts_->events.push_back({Kind::release, screen}); }
void Display::wheel(Vec2 screen, float steps) { parts_->events.push_back({Kind::wheel, screen, steps}); }
void Display::pressBackKey() { parts_->events.push_back({Kind::backKey}); }
void Display::type(const std::string& text) { parts_->events.push_back({.kind = Kind::text, .text = text}); }
void Display::pressEnter() { parts_->events.push_back({Kind::enter}); }

// ---- Back key

Subscription onBackKey(Owner owner, std::function<bool()> handler) {
    auto& handlers = Display::current().parts().backKeys;
    std::erase_if(handlers, [](const BackKeyHandler& old) { return !old.owner; });
    const Subscription id = newSubscription();
    handlers.push_back({id, owner.scope(), std::move(handler)});
    return id;
}

void closeOnBackKey(Node& node) {
    struct Closing : Component {
        void created() override {
            onBackKey(*this, [this] { return destroy(node()), true; });
        }
    };
    add<Closing>(node);
}

void removeBackKey(Subscription id) {
    std::erase_if(Display::current().parts().backKeys,
                  [id](const BackKeyHandler& old) { return old.id == id; });
}

void Display::answerBackKey() {
    for (; parts_->backKeyPresses > 0; --parts_->backKeyPresses) {
        const auto handlers = parts_->backKeys;  // a handler may close its dialog
        for (auto it = handlers.rbegin(); it != handlers.rend(); ++it) {
            if (!it->owner) continue;
            bool isUsed = true;  // also when it fails half-way
            runHandler("back key", [&] { isUsed = it->handler(); });
            if (isUsed) break;
        }
    }
}

}  // namespace engine
