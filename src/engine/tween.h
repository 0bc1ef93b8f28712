#pragma once
// Properties that move by themselves, in game time. A tween reads its start value when it begins to move,
// first moves in the frame after the call, ends on the exact value and then calls its completion once. Target
// or scope gone: silent, no completion. It goes on while the target is hidden. Of several on one property the
// last wins.
#include <functional>

#include "engine/graphics.h"

namespace engine {

enum class Ease { quadOut, quadIn, quadInOut, linear, sineIn, sineOut, sineInOut, backIn, backOut, cubicOut };
float eased(Ease ease, float progress);

struct Tweening {
    double seconds = 0;
    Ease ease = Ease::quadOut;
    double delay = 0;
    std::function<void()> done;
    bool forever = false;  // starts over at its end, no completion
    Scope* scope = nullptr;
};

void tweenScale(Node& node, Vec2 to, Tweening how);
void tweenLocalPosition(Node& node, Vec2 to, Tweening how);
void tweenAnchored(Node& node, Vec2 to, Tweening how);
void tweenAnchoredX(Node& node, float to, Tweening how);
void tweenAnchoredY(Node& node, float to, Tweening how);
void tweenWorldPosition(Node& node, Vec2 to, Tweening how);
void tweenRotation(Node& node, float to, Tweening how);
void tweenRotationBy(Node& node, float degrees, Tweening how);
void tweenFill(Image& image, float to, Tweening how);
void tweenAlpha(Graphic& graphic, float to, Tweening how);
void tweenGroupAlpha(GroupFader& fader, float to, Tweening how);
// Any other number: `set` is called with each value, from one to the other.
void tweenValue(Node& target, float from, float to, std::function<void(float)> set, Tweening how);
void stopTweens(Node& target);  // no completion, the values stay

// value = start + amount x (1 - p) x sin(2 pi x swings x p); ends on the start value. A new punch first ends
// a running one, so nothing keeps a wrong size.
void punchScale(Node& node, Vec2 amount, double seconds, int swings = 2, float elasticity = 1);
void punchPosition(Node& node, Vec2 amount, double seconds, int swings = 2);  // beside one of the scale

}  // namespace engine
