#pragma once
// Actions that move, turn, scale and fade their node. Each starts from what it finds when it starts. Places
// are world places, so a node moves the same way wherever it hangs.
#include <optional>

#include "fx/cc_interval.h"

namespace engine {
class Graphic;
class GroupFader;
class Image;
}  // namespace engine

namespace CC {

class MoveTo : public ActionInterval {
public:
    MoveTo(float seconds, Vec2 worldPosition) : ActionInterval(seconds), end_(worldPosition) {}
    void LerpAction(float progress) override;
    void StartWithTarget(Node& target) override;
    ActionPtr Clone() const override { return MoveTo(duration_, end_); }

private:
    Vec2 end_, start_;
};

// Whatever else moves the node meanwhile adds up: other such actions, too.
class MoveBy : public ActionInterval {
public:
    MoveBy(float seconds, Vec2 way) : ActionInterval(seconds), way_(way) {}
    void LerpAction(float progress) override;
    void StartWithTarget(Node& target) override;
    ActionPtr Reverse() const override { return MoveBy(duration_, way_ * -1); }
    ActionPtr Clone() const override { return MoveBy(duration_, way_); }

private:
    Vec2 way_, start_, previous_;
};

class JumpBy : public ActionInterval {
public:
    JumpBy(float seconds, Vec2 way, float height, int jumps)
        : ActionInterval(seconds), way_(way), height_(height), jumps_(jumps) {}
    void LerpAction(float progress) override;
    void StartWithTarget(Node& target) override;
    ActionPtr Reverse() const override { return JumpBy(duration_, way_ * -1, height_, jumps_); }
    ActionPtr Clone() const override { return JumpBy(duration_, way_, height_, jumps_); }

protected:
    Vec2 way_, start_;

private:
    float height_;
    int jumps_;
    Vec2 previous_;
};

class JumpTo : public JumpBy {
public:
    JumpTo(float seconds, Vec2 worldPosition, float height, int jumps)
        : JumpBy(seconds, worldPosition, height, jumps), end_(worldPosition) {}
    void StartWithTarget(Node& target) override;

private:
    Vec2 end_;
};

// Degrees, counter-clockwise, by the shorter way.
class RotateTo : public ActionInterval {
public:
    RotateTo(float seconds, float worldDegrees) : ActionInterval(seconds), end_(worldDegrees) {}
    void LerpAction(float progress) override;
    void StartWithTarget(Node& target) override;
    ActionPtr Clone() const override { return RotateTo(duration_, end_); }

private:
    float end_, start_ = 0, way_ = 0;
};
// All the way round, also more than once.
class RotateBy : public ActionInterval {
public:
    RotateBy(float seconds, float degrees) : ActionInterval(seconds), way_(degrees) {}
    void LerpAction(float progress) override;
    void StartWithTarget(Node& target) override;
    ActionPtr Reverse() const override { return RotateBy(duration_, -way_); }
    ActionPtr Clone() const override { return RotateBy(duration_, way_); }

private:
    float way_, start_ = 0;
};

class ScaleTo : public ActionInterval {
public:
    ScaleTo(float seconds, Vec2 scale) : ActionInterval(seconds), end_(scale) {}
    ScaleTo(float seconds, float scaleX, float scaleY) : ScaleTo(seconds, Vec2{scaleX, scaleY}) {}
    void LerpAction(float progress) override;
    void StartWithTarget(Node& target) override;
    ActionPtr Clone() const override { return ScaleTo(duration_, end_); }

private:
    Vec2 end_, start_;
};

// What the node draws itself, or, when it draws nothing, all below its fader.
class UIFadeTo : public ActionInterval {
public:
    explicit UIFadeTo(float seconds = 1, float alpha = .5f) : UIFadeTo(seconds, {}, alpha) {}
    void LerpAction(float progress) override;
    void StartWithTarget(Node& target) override;
    ActionPtr Clone() const override { return UIFadeTo(duration_, from_, to_); }

protected:
    UIFadeTo(float seconds, std::optional<float> from, float to)
        : ActionInterval(seconds), from_(from), to_(to) {}

private:
    void setAlpha(float alpha);
    std::optional<float> from_;  // none: from what it is
    float to_, start_ = 1;
    Weak<engine::Graphic> graphic_;
    Weak<engine::GroupFader> fader_;
};
class UIFadeIn : public UIFadeTo {
public:
    explicit UIFadeIn(float seconds = 1) : UIFadeTo(seconds, 0, 1) {}
    ActionPtr Reverse() const override;
};
class UIFadeOut : public UIFadeTo {
public:
    explicit UIFadeOut(float seconds = 1) : UIFadeTo(seconds, 1, 0) {}
    ActionPtr Reverse() const override { return UIFadeIn(duration_); }
};

// The alpha of an image's colour. Without an image nothing happens.
class UImageFadeTo : public ActionInterval {
public:
    UImageFadeTo(float seconds, float alpha) : end_(alpha) { duration_ = seconds; }
    void LerpAction(float progress) override;
    void StartWithTarget(Node& target) override;
    ActionPtr Clone() const override { return UImageFadeTo(duration_, end_); }

private:
    float end_, start_ = 1;
    Weak<engine::Image> image_;
};

}  // namespace CC
