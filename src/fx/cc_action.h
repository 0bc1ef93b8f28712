#pragma once
// Actions: small animations that are put together and then run on a node.
//
//     CC::Action::Run(node, CC::Sequence(CC::ScaleTo(.2f, {1.2f, 1.2f}), CC::Call([](Node&) { ... })));
//
// The runner on the node starts, advances and drops them, one after the other in the order in which they were
// given, once a frame. An action that was given to two nodes runs on one of them only. One whose node is gone
// ends silently; an error ends that action.
#include <concepts>
#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "engine/component.h"
#include "engine/names.h"

namespace CC {

class Action;

// Holds an action that may also be held elsewhere. Takes one by value, too, so that they nest as above.
template <class Kind>
class Held : public std::shared_ptr<Kind> {
public:
    Held() = default;
    template <std::derived_from<Kind> A>
    Held(A action) : std::shared_ptr<Kind>(std::make_shared<A>(std::move(action))) {}
    template <std::derived_from<Kind> A>
    Held(std::shared_ptr<A> action) : std::shared_ptr<Kind>(std::move(action)) {}
};
using ActionPtr = Held<Action>;

class Action {
public:
    static constexpr float epsilon = 1.1920929e-07f;

    // Begins with the node's next frame.
    static void Run(Node& target, ActionPtr action);

    virtual ~Action() = default;
    virtual void LerpAction(float progress) = 0;  // the state that belongs to 0..1; eases overshoot
    virtual void Update(float seconds) = 0;
    virtual void StartWithTarget(Node& target);
    // Again within one run, as when an ease swings back: what took no time doesn't act a second time.
    virtual void Resume(Node& target) { StartWithTarget(target); }
    virtual void Stop() { target_ = {}; }
    virtual bool IsDone() const { return true; }
    // New ones, not started. Some can't run backwards: an error.
    virtual ActionPtr Reverse() const;
    virtual ActionPtr Clone() const = 0;

    bool IsStarted() const { return isStarted_; }  // never started anew
    bool HasEnded() const { return IsDone() || (isStarted_ && !target_); }
    float GetDuration() const { return duration_; }
    Node* target() const { return target_.get(); }

protected:
    Action() = default;
    explicit Action(float duration) : duration_(duration) {}
    float duration_ = 0;  // seconds

private:
    Weak<Node> target_;
    bool isStarted_ = false;
};
using FiniteTimeAction = Action;

// On the node from its first action to the end of its last one.
class ActionRunner : public Component {
public:
    static void Setup(Node& target, ActionPtr action);

protected:
    void update(double seconds) override;

private:
    bool advance(const ActionPtr& action, float seconds);  // false: it has ended
    std::vector<ActionPtr> actionsToRun_;
};

// ---- Those that take no time. They act once a run.

class ActionInstant : public Action {
public:
    virtual void DoAction() = 0;
    void StartWithTarget(Node& target) override;
    void Resume(Node& target) override { Action::StartWithTarget(target); }
    void LerpAction(float) override;
    void Update(float) override { LerpAction(1); }
    bool IsDone() const override { return completed_; }

private:
    bool completed_ = false;
};

// What the node draws itself, without its children.
class Show : public ActionInstant {
public:
    void DoAction() override;
    ActionPtr Reverse() const override;
    ActionPtr Clone() const override { return Show(); }
};
class Hide : public ActionInstant {
public:
    void DoAction() override;
    ActionPtr Reverse() const override { return Show(); }
    ActionPtr Clone() const override { return Hide(); }
};
class ToggleVisiblilty : public ActionInstant {
public:
    void DoAction() override;
    ActionPtr Reverse() const override { return Clone(); }
    ActionPtr Clone() const override { return ToggleVisiblilty(); }
};

class RemoveSelf : public ActionInstant {
public:
    void DoAction() override { destroy(target()); }
    ActionPtr Reverse() const override { return Clone(); }
    ActionPtr Clone() const override { return RemoveSelf(); }
};

class Place : public ActionInstant {
public:
    explicit Place(Vec2 worldPosition) : targetPosition_(worldPosition) {}
    void DoAction() override;
    ActionPtr Reverse() const override { return Clone(); }
    ActionPtr Clone() const override { return Place(targetPosition_); }

private:
    Vec2 targetPosition_;
};

// Mirrored, with what is below.
class FlipX : public ActionInstant {
public:
    explicit FlipX(bool isFlip) : flip_(isFlip) {}
    void DoAction() override;
    ActionPtr Reverse() const override { return FlipX(!flip_); }
    ActionPtr Clone() const override { return FlipX(flip_); }

private:
    bool flip_;
};
class FlipY : public ActionInstant {
public:
    explicit FlipY(bool isFlip) : flip_(isFlip) {}
    void DoAction() override;
    ActionPtr Reverse() const override { return FlipY(!flip_); }
    ActionPtr Clone() const override { return FlipY(flip_); }

private:
    bool flip_;
};

// Any code; what it needs, it captures.
class Call : public ActionInstant {
public:
    explicit Call(std::function<void(Node&)> function) : function_(std::move(function)) {}
    explicit Call(std::function<void()> function)
        : function_([function = std::move(function)](Node&) { function(); }) {}
    void DoAction() override;
    ActionPtr Reverse() const override { return Clone(); }
    ActionPtr Clone() const override { return Call(function_); }

private:
    std::function<void(Node&)> function_;
};

}  // namespace CC
