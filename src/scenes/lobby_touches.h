#pragma once
// Small behaviours that make the lobby feel alive: explanations on a tap, changing messages, a "play now"
// sign under the mouse, and how things move that want to be tapped.
#include <string>
#include <vector>

#include "base/random.h"
#include "engine/component.h"
#include "engine/names.h"
#include "engine/routine.h"
#include "engine/widgets.h"

// A tap shows an explanation for a moment. Lives on what is tapped.
class ToolTip : public Component, public PointerHandler {
public:
    Weak<Node> toolTip;
    void EnableToolTip();
    void pointerDown(const Pointer&) override;

protected:
    void created() override;

private:
    Routine hideLater();
};

// Shows the sign while the mouse is over its button and the button can be used. Lives on the button.
class DisplayPlayNowImageOnHover : public Component, public PointerHandler {
public:
    Weak<Button> buttonMain;
    Weak<Node> imageHolder;
    void pointerDown(const Pointer&) override;
    void pointerEnter() override;
    void pointerExit() override;

protected:
    void started() override;
};

// One of several messages, by chance.
class DynamicMessages : public Component {
public:
    std::vector<std::string> messages;
    Weak<Text> msg;
    void SetdynamicMessage();

protected:
    void started() override { SetdynamicMessage(); }
};

// Swells and sinks a little, for ever. Only looks: the node's own scale is free again when it is removed.
class Breathing : public Component {
public:
    float amount = .04f;
    double seconds = 1.6;  // one breath

protected:
    void update(double seconds) override;

private:
    double time_ = 0;
};

// Turns soft rays in small steps, which spares the processor: each one draws anew what they reach.
class SlowTurn : public Component {
public:
    double degreesPerSecond = 1, stepSeconds = .25;

protected:
    void update(double seconds) override;

private:
    double time_ = 0;
};

// Rocks for a moment every few seconds, as something that waits for the player.
class Rocking : public Component {
protected:
    void update(double seconds) override;
    void disabled() override;

private:
    double time_ = 0;
};

// Every few seconds light runs over one of the node's children, in their order. Faded ones are left out.
class Glints : public Component {
protected:
    void update(double seconds) override;

private:
    double untilNext_ = 2;
    int next_ = 0;
};

// What lies over the picture of a machine that is not open yet: half light, a small lock, and what opens it.
struct LockLook {
    Weak<Node> shade;
    Weak<Text> opensAt;
};
LockLook addLock(Node& picture, const Place& place);

// Sparks that flash up at random places of the node, which shows nothing itself.
class Sparkles : public Component {
public:
    int count = 5;
    float size = 34;

protected:
    void started() override;
    void update(double seconds) override;

private:
    struct Spark {
        Weak<Image> image;
        double time;
    };
    void move(Spark& spark);
    std::vector<Spark> sparks_;
    Random chance_{77};  // looks only: never the game's own source
};
