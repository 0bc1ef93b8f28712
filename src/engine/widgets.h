#pragma once
// Taps and the widgets that live on them. One finger or the mouse; it hits the topmost element that takes
// taps, and the nearest node upwards that has a handler gets it. So full-screen layers swallow the rest.
#include <array>
#include <functional>

#include "engine/event.h"
#include "engine/graphics.h"

namespace engine {

struct Pointer {
    Vec2 screen;  // pixels from the lower left corner
};

// A component that also is a PointerHandler gets the presses on its node and below.
class PointerHandler {
public:
    virtual ~PointerHandler() = default;
    virtual void pointerDown(const Pointer&) {}
    virtual void pointerUp(const Pointer&) {}  // to the one that got the press, wherever the finger is
    virtual void pointerEnter() {}
    virtual void pointerExit() {}
    virtual void pointerMove(const Pointer&) {}  // while pressed
    // Instead of `pointerUp`: hidden, made non-interactable, or the press turned into scrolling.
    virtual void pointerCancel() {}
};

// A component whose whole node takes taps, with or without a picture, and that shows what the finger does: it
// shrinks a little and darkens while pressed, and looks dull while it isn't interactable.
class Widget : public Component, public PointerHandler {
public:
    Widget() : Component(widgetRole) {}
    // Off: no click, but it still catches taps. A press under way ends without a click.
    void setInteractable(bool on);
    bool isInteractable() const { return interactable_; }
    bool shrinksWhenPressed = true;

    void pointerDown(const Pointer&) override;
    void pointerUp(const Pointer&) override;
    void pointerEnter() override;
    void pointerExit() override;
    void pointerCancel() override;

protected:
    virtual void released() {}     // a press ended on it
    virtual void refreshLook() {}  // something below changed
    // For a moment also after a quick tap, so that every tap is seen.
    bool looksPressed() const { return pressed_ ? inside_ : sinking_ > .3f; }
    bool isUnderPointer() const { return inside_; }
    virtual Colour dullness() const;
    void update(double seconds) override;

private:
    friend struct WidgetLook;
    bool interactable_ = true, pressed_ = false, inside_ = false;
    float sinking_ = 0;  // 0 = at rest, 1 = pressed
};

// Click = press and release on it. A handler may destroy the button or its screen.
class Button : public Widget {
public:
    Event<> clicked;

    // Missing looks show the normal one and are tinted instead.
    struct Looks {
        Sprite normal, highlighted, pressed, selected, disabled;
    };
    void setLooks(Looks looks);
    const Looks& looks() const { return looks_; }
    Weak<Image> image;  // set by the builder; else the node's own

protected:
    void created() override;
    void released() override { clicked.raise(); }
    void refreshLook() override;
    Colour dullness() const override;

private:
    Looks looks_;
};

class Toggle : public Widget {
public:
    Event<bool> changed;  // also when code sets another value
    void setOn(bool on);
    bool isOn() const { return on_; }
    Weak<Node> onLook, offLook;  // shown by state

protected:
    void created() override;
    void started() override;
    void released() override { setOn(!on_); }

private:
    void showState();
    bool on_ = false;
};

class ScrollBar;

// A window (with a Clip) over one content node. Position 0..1, left to right and top to bottom; moved by
// dragging, mouse wheel, bar and code. `changed` only when the value really changes: handlers write back into
// the bar.
class ScrollArea : public Component, public PointerHandler {
public:
    ScrollArea() : Component(widgetRole) {}
    Event<Vec2> changed;
    Weak<Node> content;
    Weak<ScrollBar> horizontalBar, verticalBar;
    bool horizontal = true, vertical = false;

    Vec2 position() const { return position_; }
    void setPosition(Vec2 position);
    bool isAtRest() const;  // no finger moves it, and it no longer rolls

    void pointerDown(const Pointer&) override;
    void pointerMove(const Pointer&) override;
    void pointerUp(const Pointer&) override;
    void pointerCancel() override;
    void wheel(float steps);

protected:
    void update(double seconds) override;

private:
    Vec2 hidden() const;  // how much longer the content is than the window
    Vec2 shownFrom() const;
    void showFrom(Vec2 start);
    void noticeChange();
    void link(ScrollBar* bar, Weak<ScrollBar>& linked, bool vertical);

    Vec2 position_, velocity_, last_;
    double sinceMove_ = 0;
    bool dragging_ = false;
    Weak<ScrollBar> linkedHorizontal_, linkedVertical_;
};

class ScrollBar : public Component, public PointerHandler {
public:
    ScrollBar() : Component(widgetRole) {}
    Event<float> changed;
    Weak<Node> handle;
    bool vertical = false;
    float value() const { return value_; }
    void setValue(float value);
    void setShownPart(float part);  // size of the handle

    void pointerDown(const Pointer&) override;
    void pointerMove(const Pointer&) override;

protected:
    void started() override { place(); }

private:
    void place();
    float value_ = 0, part_ = .2f;
};

// One line. A tap begins an edit; the enter key, Escape or a tap elsewhere ends it.
class TextField : public Component, public PointerHandler {
public:
    TextField() : Component(widgetRole) {}
    Event<const std::string&> edited;  // at the end of an edit; setting the text raises none
    Weak<Text> label;
    void setText(std::string text);
    const std::string& text() const { return text_; }
    void pointerUp(const Pointer&) override;

protected:
    void update(double seconds) override;
    void disabled() override { endEdit(); }

private:
    friend class Display;
    void type(const std::string& text);
    void removeLast();
    void endEdit();
    void show();
    std::string text_;
    bool editing_ = false;
    double blink_ = 0;
};

// Escape or the device's key: once a press, in step 5, newest handler first, until one answers "used". One
// press closes one thing.
Subscription onBackKey(Owner owner, std::function<bool()> handler);
void removeBackKey(Subscription id);
void closeOnBackKey(Node& node);  // the key destroys it

// The topmost element that a tap at this place of the screen would hit.
Node* hitTest(Vec2 screen);

}  // namespace engine
