#pragma once
// Actions that take time, and those that combine others. Only the one that was given to `Run` follows the
// frames; it drives those inside it by its own progress.
#include <array>

#include "fx/cc_action.h"

namespace CC {

class ActionInterval : public Action {
public:
    float GetCompletedTime() const { return completedTime_; }
    void Update(float seconds) override;  // the first one counts as no time
    void StartWithTarget(Node& target) override;
    bool IsDone() const override { return completedTime_ >= duration_; }

protected:
    ActionInterval() = default;
    explicit ActionInterval(float duration) : Action(duration == 0 ? epsilon : duration) {}

private:
    float completedTime_ = 0;
    bool isFirstTick_ = true;
};

class ExtraAction : public Action {  // fills a place
public:
    void LerpAction(float) override {}
    void Update(float) override {}
    ActionPtr Reverse() const override { return Clone(); }
    ActionPtr Clone() const override { return ExtraAction(); }
};

class DelayTime : public ActionInterval {
public:
    explicit DelayTime(float seconds) : ActionInterval(seconds) {}
    void LerpAction(float) override {}
    ActionPtr Reverse() const override { return Clone(); }
    ActionPtr Clone() const override { return DelayTime(duration_); }
};

// One after the other. One that takes no time at all is over before it begins: it needs a delay beside it.
class Sequence : public ActionInterval {
public:
    explicit Sequence(std::vector<ActionPtr> list);
    template <class... Rest>
    Sequence(ActionPtr first, ActionPtr second, Rest... rest)
        : Sequence(
              std::vector<ActionPtr>{std::move(first), std::move(second), ActionPtr(std::move(rest))...}) {}
    void LerpAction(float progress) override;
    void StartWithTarget(Node& target) override;
    void Resume(Node& target) override;
    void Stop() override;
    ActionPtr Reverse() const override;
    ActionPtr Clone() const override;

private:
    void begin(int index, Node& node);
    static constexpr int none = -1;
    ActionPtr actions_[2];
    std::array<bool, 2> hasBegun_{};
    float split_ = 0;  // where the second takes over
    int last_ = none;
};

// Side by side, as long as the longest.
class Spawn : public ActionInterval {
public:
    explicit Spawn(std::vector<ActionPtr> list);
    template <class... Rest>
    Spawn(ActionPtr first, ActionPtr second, Rest... rest)
        : Spawn(std::vector<ActionPtr>{std::move(first), std::move(second), ActionPtr(std::move(rest))...}) {}
    void LerpAction(float progress) override;
    void StartWithTarget(Node& target) override;
    void Resume(Node& target) override;
    void Stop() override;
    ActionPtr Reverse() const override;
    ActionPtr Clone() const override;

private:
    ActionPtr one_, two_;
};

class Repeat : public ActionInterval {
public:
    Repeat(ActionPtr action, int times);
    void LerpAction(float progress) override;
    void StartWithTarget(Node& target) override;
    void Resume(Node& target) override;
    void Stop() override;
    bool IsDone() const override { return total_ >= times_; }
    ActionPtr Reverse() const override { return Repeat(inner_->Reverse(), times_); }
    ActionPtr Clone() const override { return Repeat(inner_->Clone(), times_); }

private:
    ActionPtr inner_;
    int times_, total_ = 0;
};

// Until its node goes. Only for `Run`, never inside another one.
class RepeatForever : public ActionInterval {
public:
    explicit RepeatForever(Held<ActionInterval> action) : inner_(std::move(action)) {}
    void LerpAction(float progress) override;
    void Update(float seconds) override;
    void StartWithTarget(Node& target) override;
    void Stop() override;
    bool IsDone() const override { return false; }
    ActionPtr Reverse() const override;
    ActionPtr Clone() const override;

private:
    Held<ActionInterval> inner_;
};

// Error when it takes no time or is none.
Held<ActionInterval> asInterval(const ActionPtr& action);

}  // namespace CC
