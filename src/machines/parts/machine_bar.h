#pragma once
// What the screens of all machines share: the picture behind everything, the bar with the controls, and the
// panel that offers chips when the wallet cannot pay the next spin.
#include <string>

#include "core/long_press.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/widgets.h"

constexpr float machineBarHeight = 116;  // at the bottom; the top bar takes 78

// Covers the whole screen in any shape of window; what does not fit hangs over the edges.
Image& addScenery(Node& root, const std::string& name, const Sprite& picture);
void showEvening(
    Image& scenery);  // that of free spins comes over the usual one; stays away without a picture

// The spin button: a tap, or a long press for automatic spins.
struct SpinButton {
    enum class Face { spin, stop, stopAutoSpin };
    Weak<Button> button;
    Weak<LongPressEventTrigger> press;
    void show(Face face) const;
};
SpinButton addSpinButton(Node& bar);

Node& addMachineBar(Node& root);  // empty
Button& addInfoButton(Node& bar);
Button& addMaxBetButton(Node& bar);
// The last win, between the controls on both sides.
Text& addWinWell(Node& bar);
// A plate right over the last win and as wide, in any window; one that moves down goes behind it.
constexpr float overWinWell = 34;  // its place
Node& addOverWinWell(const Text& win, const std::string& name, float height);
std::string chipsText(double chips);

struct BetControl {
    Weak<Button> minus, plus, choose;  // `choose`: the number itself
    Weak<Text> value;
};
BetControl addBetControl(Node& bar);

// Hidden; its buttons open the store or close it.
Node& addLowChipsPanel(Node& root);
