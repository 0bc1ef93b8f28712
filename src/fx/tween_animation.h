#pragma once
// Steps that are played one after the other on a node: what motion files become. The same names exist among
// the actions (`CC`), which are put together otherwise.
#include <functional>
#include <vector>

#include "engine/component.h"
#include "engine/names.h"
#include "engine/tween.h"

namespace Tween {

enum class TweenStepKind { DELAY, MOVE_TO, SCALE_TO, ROTATE_BY, ROTATE_TO, FADE_TO, FUNCTION_CALLBACK };

struct TweenHolder {
    TweenStepKind animType = TweenStepKind::DELAY;
    double duration = 0;  // seconds
    Vec2 end;             // a number alone is its x
    std::function<void()> callback = {};
    Ease easeType = Ease::quadIn;
};
inline TweenHolder DelayTime(double seconds) { return {TweenStepKind::DELAY, seconds}; }
inline TweenHolder MoveTo(double seconds, Vec2 localPosition) {
    return {TweenStepKind::MOVE_TO, seconds, localPosition};
}
inline TweenHolder ScaleTo(double seconds, Vec2 scale) { return {TweenStepKind::SCALE_TO, seconds, scale}; }
inline TweenHolder RotateBy(double seconds, float degrees) {
    return {TweenStepKind::ROTATE_BY, seconds, {degrees, 0}};
}
inline TweenHolder RotateTo(double seconds, float degrees) {
    return {TweenStepKind::ROTATE_TO, seconds, {degrees, 0}};
}
// The alpha of the node's image, which jumps at the end of the time.
inline TweenHolder FadeTo(double seconds, float alpha) {
    return {TweenStepKind::FADE_TO, seconds, {alpha, 0}};
}
inline TweenHolder CallFunc(std::function<void()> callback) {
    return {TweenStepKind::FUNCTION_CALLBACK, 0, {}, std::move(callback)};
}

// Plays its steps from the next frame on. Time that a step leaves over goes to the next one, so a sequence
// takes as long at any frame rate. Ends with its node.
class TweenAnimation : public Component {
public:
    explicit TweenAnimation(std::vector<TweenHolder> steps, bool loop = false)
        : steps_(std::move(steps)), loop_(loop) {}
    bool hasEnded() const { return animationIndex_ >= steps_.size(); }

protected:
    void update(double seconds) override;

private:
    void begin(const TweenHolder& step);
    void apply(const TweenHolder& step, float progress);
    void finish(const TweenHolder& step);

    std::vector<TweenHolder> steps_;
    bool loop_, hasBegun_ = false;
    std::size_t animationIndex_ = 0;
    double elapsed_ = 0;  // of the running step
    Vec2 start_;
};

}  // namespace Tween
