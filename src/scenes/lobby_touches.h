#pragma once
// Small behaviours that make the lobby feel alive: explanations on a tap, changing messages, a "play now"
// sign under the mouse, and the breathing of things that want to be tapped.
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
