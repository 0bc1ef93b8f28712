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

// Click = press and release on it. Its first Image or Text below takes taps by itself. A handler may destroy
// the button or its screen. Not interactable: disabled look, no click, still catches taps.
class Button : public Component, public PointerHandler {
public:
    Event<> clicked;

    void setInteractable(bool on);
    bool isInteractable() const { return interactable_; }
    // Missing looks show the normal one; without any the image is tinted while pressed.
    struct Looks {
        Sprite normal, highlighted, pressed, selected, disabled;
    };
    void setLooks(Looks looks);
    const Looks& looks() const { return looks_; }
    Weak<Image> image;  // set by the builder; else the node's own
    bool shrinksWhenPressed = true;

    void pointerDown(const Pointer&) override;
    void pointerUp(const Pointer&) override;
    void pointerEnter() override;
    void pointerExit() override;
    void pointerCancel() override;

protected:
    void created() override;
    void update(double seconds) override;

private:
    void refreshLook();
    Looks looks_;
    bool interactable_ = true, pressed_ = false, inside_ = false;
    float shrink_ = 0;
};

class Toggle : public Component, public PointerHandler {
public:
    Event<bool> changed;  // also when code sets another value
    void setOn(bool on);
    bool isOn() const { return on_; }
    void setInteractable(bool on) { interactable_ = on; }
    Weak<Node> onLook, offLook;  // shown by state

    void pointerDown(const Pointer&) override;
    void pointerUp(const Pointer&) override;

protected:
    void created() override;

private:
    bool on_ = false, interactable_ = true;
};

class ScrollBar;

// A window (with a Clip) over one content node. Position 0..1, left to right and top to bottom; moved by
// dragging, mouse wheel, bar and code. `changed` only when the value really changes: handlers write back into
// the bar.
class ScrollArea : public Component, public PointerHandler {
public:
    Event<Vec2> changed;
    Weak<Node> content;
    Weak<ScrollBar> horizontalBar, verticalBar;
    bool horizontal = true, vertical = false;

    Vec2 position() const { return position_; }
    void setPosition(Vec2 position);

    void pointerDown(const Pointer&) override;
    void pointerMove(const Pointer&) override;
    void pointerUp(const Pointer&) override;
    void wheel(float steps);

protected:
    void created() override;
    void update(double seconds) override;

private:
    Vec2 position_, velocity_, last_;
    bool dragging_ = false;
};

class ScrollBar : public Component, public PointerHandler {
public:
    Event<float> changed;
    Weak<Node> handle;
    bool vertical = false;
    float value() const { return value_; }
    void setValue(float value);
    void setShownPart(float part);  // size of the handle

    void pointerDown(const Pointer&) override;
    void pointerMove(const Pointer&) override;

private:
    void place();
    float value_ = 0, part_ = .2f;
};

class TextField : public Component, public PointerHandler {
public:
    Event<const std::string&> edited;  // at the end of an edit; setting the text raises none
    Weak<Text> label;
    void setText(std::string text);
    const std::string& text() const { return text_; }
    void pointerUp(const Pointer&) override;

private:
    std::string text_;
};

// Escape or the device's key: once a press, in step 5, newest handler first, until one answers "used". One
// press closes one thing.
Subscription onBackKey(Owner owner, std::function<bool()> handler);
void removeBackKey(Subscription id);

// The topmost element that a tap at this place of the screen would hit.
Node* hitTest(Vec2 screen);

}  // namespace engine
