/*
 * Moves properties over time. The public functions pack a target and its end value into a Begin
 * and put it in one shared list, which run steps through. When the delay is over, Begin reads the
 * start value and returns the Apply that writes the values from then on. Ended tweens are merely
 * marked during a step and erased after it, so a handler may start or stop tweens while the list
 * is being walked. Punches take the same path but first settle a running punch of their kind.
 */
#include "engine/tween.h"

#include <cmath>
#include <numbers>

#include "engine/errors.h"
#include "engine/parts.h"

namespace engine {

namespace {

constexpr double earlyEnough = 0.001;  // as for routines: both end in the same frame
constexpr float overshoot = 1.70158f;
constexpr float pi = std::numbers::pi_v<float>;

// Goes backwards before it goes forwards: at .5 it gives about -.088, so values leave the range
// between start and end for a while.
float backIn(float p) { return p * p * ((overshoot + 1) * p - overshoot); }

template <class Value>
Value between(Value from, Value to, float part) {
    // The end value is returned as it is, because from + (to - from) can miss it by a rounding
    // error.
    return part == 1 ? to : from + (to - from) * part;
}

Tweens& tweens() { return Engine::current().parts().tweens; }

// One property of a node or a component: read when the tween begins, written from then on.
template <class Value, class Target, class Read, class Write>
void run(Target& target, Node& node, Value to, Tweening how, Read read, Write write) {
    // Two closures in turn: the outer one runs when the tween begins and captures the start value,
    // the inner one at each step. Both hold the target by reference, which works because a tween
    // whose target is gone is no longer live and is skipped.
    tweens().add(target, node, std::move(how), [&target, to, read, write]() -> Tweens::Apply {
        return [&target, from = Value(read(target)), to, write](float part) {
            write(target, between(from, to, part));
        };
    });
}

}  // namespace

float eased(Ease ease, float p) {
    switch (ease) {
        case Ease::quadOut:
            return p * (2 - p);
        case Ease::quadIn:
            return p * p;
        case Ease::quadInOut:
            return p < .5f ? 2 * p * p : 1 - 2 * (1 - p) * (1 - p);
        case Ease::linear:
            return p;
        case Ease::sineIn:
            return 1 - std::cos(p * pi / 2);
        case Ease::sineOut:
            return std::sin(p * pi / 2);
        case Ease::sineInOut:
            return (1 - std::cos(p * pi)) / 2;
        case Ease::backIn:
            return backIn(p);
        case Ease::backOut:
            // The back-in curve turned round: at .5 it gives about 1.088, beyond the end, and then
            // settles on 1.
            return 1 - backIn(1 - p);
        case Ease::cubicOut:
            return 1 - (1 - p) * (1 - p) * (1 - p);
    }
    return p;
}

// ---- The running ones

Tweens::Tween& Tweens::make(Object& target, Node& node, Tweening how, Begin begin) {
    // Each tween has its own allocation, so a reference to it holds while a handler adds others
    // and the list moves in memory.
    auto tween = std::make_unique<Tween>();
    tween->target = target;
    tween->node = &node;
    // Has to come before how is moved away. The plain pointer inside how still tells "no scope"
    // from "scope gone", which the weak one alone cannot.
    tween->scope = how.scope;
    tween->how = std::move(how);
    tween->begin = std::move(begin);
    tween->madeInFrame = Engine::current().parts().frame;
    all_.push_back(std::move(tween));
    return *all_.back();
}

void Tweens::add(Object& target, Node& node, Tweening how, Begin begin) {
    make(target, node, std::move(how), std::move(begin));
}

void Tweens::punch(Node& node, Punch what, double seconds, Begin begin) {
    for (const auto& tween : all_) {
        if (tween->node != &node || tween->punch != what || !tween->isLive()) continue;
        // Puts the start value back before the new punch reads its own. Without this, a node of
        // scale 1 caught at 1.2 would take 1.2 as its resting size. A punch that has not begun has
        // changed nothing and needs no such step.
        if (tween->apply) tween->apply(1);
        tween->ended = true;
    }
    make(node, node, {.seconds = seconds, .ease = Ease::linear}, std::move(begin)).punch = what;
}

void Tweens::stop(const Node& node) {
    for (const auto& tween : all_) {
        // Tweens of the node's components carry the same node, so they end too, as do its punches.
        if (tween->node == &node) tween->ended = true;
    }
}

void Tweens::run(double seconds) {
    const std::uint64_t frame = Engine::current().parts().frame;
    // The count is taken beforehand, so tweens added by handlers wait for a later frame. An index
    // is used because adding may move the list and make iterators invalid.
    for (std::size_t i = 0, count = all_.size(); i < count; ++i) {
        Tween& tween = *all_[i];
        // Checked right before each step, as the handler of an earlier tween may have ended this
        // one or removed its target.
        if (tween.isLive() && tween.madeInFrame < frame) advance(tween, seconds);
    }
    std::erase_if(all_, [](const auto& tween) { return !tween->isLive(); });
}

void Tweens::advance(Tween& tween, double seconds) {
    const double length = tween.how.seconds;
    tween.elapsed += seconds;
    double moving = tween.elapsed - tween.how.delay;
    // Up to a millisecond early counts as due: with a delay of .5, an elapsed time of .4995
    // already begins. The time moved can then be slightly negative, which is why the part is cut
    // off at 0.
    if (moving < -earlyEnough) return;
    if (!tween.apply) tween.apply = tween.begin();
    const bool atEnd = moving >= length - earlyEnough;
    if (atEnd && !tween.how.forever) return finish(tween);
    if (atEnd && length > 0) {
        // The surplus carries over and the delay is not repeated: with a delay of .5 and a length
        // of 1, an elapsed 2.75 becomes .75, a quarter of the way through. An endless tween of
        // length 0 skips this and applies its end value every frame.
        moving = std::fmod(moving, length);
        tween.elapsed = tween.how.delay + moving;
    }
    const float part = length > 0 ? static_cast<float>(std::max(moving, 0.) / length) : 1;
    runHandler("tween", [&] { tween.apply(eased(tween.how.ease, part)); });
}

void Tweens::finish(Tween& tween) {
    // Marked first, so that a completion which counts tweens or starts a punch finds this one
    // over.
    tween.ended = true;
    // The 1 goes in without easing, so rounding in a sine or cosine cannot keep the value from
    // ending exactly.
    runHandler("tween", [&] { tween.apply(1); });
    if (tween.how.done) runHandler("tween completion", tween.how.done);
}

int Tweens::count() const {
    return static_cast<int>(
        std::count_if(all_.begin(), all_.end(), [](const auto& tween) { return tween->isLive(); }));
}

// ---- Properties

void tweenScale(Node& node, Vec2 to, Tweening how) {
    run(
        node, node, to, std::move(how), [](Node& n) { return n.scale(); },
        [](Node& n, Vec2 value) { n.setScale(value); });
}
void tweenLocalPosition(Node& node, Vec2 to, Tweening how) {
    run(
        node, node, to, std::move(how), [](Node& n) { return n.localPosition(); },
        [](Node& n, Vec2 value) { n.setLocalPosition(value); });
}
void tweenAnchored(Node& node, Vec2 to, Tweening how) {
    run(
        node, node, to, std::move(how), [](Node& n) { return n.anchoredPosition(); },
        [](Node& n, Vec2 value) { n.setAnchoredPosition(value); });
}
void tweenAnchoredX(Node& node, float to, Tweening how) {
    // The other coordinate is read afresh at every step, so a tween of x and one of y can run side
    // by side.
    run(
        node, node, to, std::move(how), [](Node& n) { return n.anchoredPosition().x; },
        [](Node& n, float value) { n.setAnchoredPosition({value, n.anchoredPosition().y}); });
}
void tweenAnchoredY(Node& node, float to, Tweening how) {
    run(
        node, node, to, std::move(how), [](Node& n) { return n.anchoredPosition().y; },
        [](Node& n, float value) { n.setAnchoredPosition({n.anchoredPosition().x, value}); });
}
void tweenWorldPosition(Node& node, Vec2 to, Tweening how) {
    run(
        node, node, to, std::move(how), [](Node& n) { return n.worldPosition(); },
        [](Node& n, Vec2 value) { n.setWorldPosition(value); });
}
void tweenRotation(Node& node, float to, Tweening how) {
    run(
        node, node, to, std::move(how), [](Node& n) { return n.rotation(); },
        [](Node& n, float value) { n.setRotation(value); });
}
void tweenRotationBy(Node& node, float degrees, Tweening how) {
    // Does not go through run, because the end depends on the rotation found at the beginning,
    // after the delay.
    tweens().add(node, node, std::move(how), [&node, degrees]() -> Tweens::Apply {
        return
            [&node, degrees, from = node.rotation()](float part) { node.setRotation(from + degrees * part); };
    });
}
void tweenFill(Image& image, float to, Tweening how) {
    run(
        image, image.node(), to, std::move(how), [](Image& i) { return i.fill; },
        [](Image& i, float value) { i.fill = value; });
}
void tweenAlpha(Graphic& graphic, float to, Tweening how) {
    run(
        graphic, graphic.node(), to, std::move(how), [](Graphic& g) { return g.colour.alpha; },
        [](Graphic& g, float value) { g.colour.alpha = value; });
}
void tweenGroupAlpha(GroupFader& fader, float to, Tweening how) {
    run(
        fader, fader.node(), to, std::move(how), [](GroupFader& f) { return f.alpha; },
        [](GroupFader& f, float value) { f.alpha = value; });
}
void tweenValue(Node& target, float from, float to, std::function<void(float)> set, Tweening how) {
    tweens().add(target, target, std::move(how), [from, to, set = std::move(set)]() -> Tweens::Apply {
        return [from, to, set](float part) { set(between(from, to, part)); };
    });
}
void stopTweens(Node& target) { tweens().stop(target); }

namespace {

float swingAt(float p, int swings) {
    // A sine that fades out evenly: with 2 swings and p at .125 it gives .875 x 1, so an amount of
    // .2 on a scale of 1 shows 1.175.
    return p == 1 ? 0 : (1 - p) * std::sin(2 * pi * static_cast<float>(swings) * p);
}

}  // namespace

void punchScale(Node& node, Vec2 amount, double seconds, int swings, float /*elasticity*/) {
    tweens().punch(node, Tweens::Punch::scale, seconds, [&node, amount, swings]() -> Tweens::Apply {
        return [&node, amount, swings, start = node.scale()](float p) {
            node.setScale(start + amount * swingAt(p, swings));
        };
    });
}
void punchPosition(Node& node, Vec2 amount, double seconds, int swings) {
    tweens().punch(node, Tweens::Punch::position, seconds, [&node, amount, swings]() -> Tweens::Apply {
        return [&node, amount, swings, start = node.anchoredPosition()](float p) {
            node.setAnchoredPosition(start + amount * swingAt(p, swings));
        };
    });
}

}  // namespace engine
