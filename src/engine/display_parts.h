#pragma once
// Private to the engine: what display.cpp and input.cpp share.
#include <deque>

#include "engine/compositor.h"
#include "engine/display.h"
#include "engine/fonts.h"
#include "engine/widgets.h"

struct SDL_Window;

namespace engine {

struct InputEvent {
    enum class Kind {
        press,
        move,
        release,
        wheel,
        backKey,
        text,
        eraseLast,
        enter,
        paused,
        resumed,
        quit
    } kind;
    Vec2 screen;
    float steps = 0;
    std::string text;  // typed
};

struct BackKeyHandler {
    Subscription id;
    Weak<Scope> owner;
    std::function<bool()> handler;
};

// The one finger or mouse: what it is over, and what it holds down. Each time that is a node, of which all
// pointer handlers are called.
class PointerState {
public:
    void press(Vec2 screen);
    void move(Vec2 screen);
    void release(Vec2 screen);
    void cancel();
    void cancelOn(const Node& node);
    void checkHeld();  // a press ends when its node is hidden

private:
    void hover(Node* over);
    void follow(Vec2 screen);
    bool openedBelow(const Node& node) const;  // just now, while the pointer was there already
    void turnIntoScrolling(Vec2 screen);
    Weak<Node> held_, over_, pressedIn_;
    Vec2 start_, restsAt_;
    double restsSince_ = 0;
    bool isDown_ = false;
};

struct Display::Parts {
    Compositor compositor;
    Fonts fonts;
    SDL_Window* window = nullptr;
    bool isUncovered = true;  // the window lost what it showed
    std::deque<InputEvent> events;
    PointerState pointer;
    std::vector<BackKeyHandler> backKeys;
    int backKeyPresses = 0;
    Weak<TextField> edited;
};

}  // namespace engine
