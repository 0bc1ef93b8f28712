/*
 * Turns elapsed seconds into progress and shares it out among combined actions. ActionInterval
 * keeps the time and calls LerpAction with 0..1; Sequence, Spawn and Repeat work out from it the
 * progress of what they hold, whose own clocks stand still. RepeatForever has no end to measure
 * progress by, so it passes seconds on to the Update of its inner action instead. Longer lists are
 * folded into nested pairs, which leaves Sequence and Spawn with two actions to handle. Each
 * combination also starts and stops what it holds.
 */
#include "fx/cc_interval.h"

#include <algorithm>
#include <cmath>
#include <stdexcept>

namespace CC {

namespace {

// a, b, c, d: a, then (b, then (c, then d)); what is missing is filled up.
template <class Pair>
std::pair<ActionPtr, ActionPtr> nested(std::vector<ActionPtr> list) {
    while (list.size() < 2) list.push_back(ExtraAction());
    // Checked before the pairs are built, as their constructors read the durations through these
    // pointers.
    for (const ActionPtr& action : list) {
        if (!action) throw std::invalid_argument("an action of the list is none");
    }
    while (list.size() > 2) {
        ActionPtr last = std::move(list.back());
        list.pop_back();
        list.back() = Pair(std::move(list.back()), std::move(last));
    }
    return {list[0], list[1]};
}

float durationOf(const ActionPtr& action) { return action->GetDuration(); }

}  // namespace

void ActionInterval::Update(float seconds) {
    // The first tick after a start counts as 0, whatever the frame took, and clears the time of an
    // earlier run. Ticks of 0.25 with a duration of 1 give 0, 0.25, 0.5.
    completedTime_ = std::exchange(isFirstTick_, false) ? 0 : completedTime_ + seconds;
    // epsilon keeps a duration of 0 from dividing by 0.
    LerpAction(std::clamp(completedTime_ / std::max(duration_, epsilon), 0.f, 1.f));
}

void ActionInterval::StartWithTarget(Node& target) {
    Action::StartWithTarget(target);
    isFirstTick_ = true;
}

Held<ActionInterval> asInterval(const ActionPtr& action) {
    // The cast gives none both for an empty pointer and for an action of another kind, so one test
    // covers both.
    const auto interval = std::dynamic_pointer_cast<ActionInterval>(std::shared_ptr<Action>(action));
    if (!interval) throw std::invalid_argument("an action that takes time is needed here");
    return interval;
}

Sequence::Sequence(std::vector<ActionPtr> list) {
    std::tie(actions_[0], actions_[1]) = nested<Sequence>(std::move(list));
    duration_ = durationOf(actions_[0]) + durationOf(actions_[1]);
}

void Sequence::StartWithTarget(Node& target) {
    ActionInterval::StartWithTarget(target);
    last_ = none;
    hasBegun_ = {};
    // The share of the first action: 1 second followed by 3 gives 0.25.
    split_ = duration_ > 0 ? durationOf(actions_[0]) / duration_ : 0;
}

void Sequence::Resume(Node& target) {
    // StartWithTarget clears these marks. They are put back so that begin() resumes what has
    // already begun in this run instead of starting it anew.
    const auto before = hasBegun_;
    StartWithTarget(target);
    hasBegun_ = before;
}

void Sequence::begin(int index, Node& node) {
    Action& action = *actions_[index];
    std::exchange(hasBegun_[static_cast<std::size_t>(index)], true) ? action.Resume(node)
                                                                    : action.StartWithTarget(node);
}

void Sequence::LerpAction(float progress) {
    Node* node = target();
    if (!node) return;
    Action &first = *actions_[0], &second = *actions_[1];
    // What takes no time is over for good: an ease that overshoots must not drive over it again.
    const bool isSecond = progress >= split_ || split_ <= 0 || (split_ >= 1 && last_ == 1);
    const int chosen = isSecond ? 1 : 0;
    if (chosen == 0) {
        // Stretched to the action's own 0..1: with a split of 0.25, a progress of 0.1 is 0.4 of
        // the first action, and 0.5 is a third of the second.
        progress = split_ == 0 ? 1 : progress / split_;
        if (last_ == 1) {  // driven backwards
            // Puts the second action back to its beginning before the first one takes over again.
            second.LerpAction(0);
            second.Stop();
        }
    } else {
        progress = split_ == 1 ? 1 : (progress - split_) / (1 - split_);
        // The first action was jumped over, by a long frame or because it takes no time. It is
        // still begun and brought to its end, so that its effect isn't lost.
        if (last_ == none) begin(0, *node);
        if (last_ != 1) {
            first.LerpAction(1);
            first.Stop();
        }
    }
    Action& action = *actions_[chosen];
    if (last_ == chosen && action.IsDone()) return;
    if (last_ != chosen) begin(chosen, *node);
    // Set before the call, so that Stop reaches this action even when it throws.
    last_ = chosen;
    action.LerpAction(progress);
}

void Sequence::Stop() {
    // The other one was stopped when the change was made.
    if (last_ != none) actions_[last_]->Stop();
    ActionInterval::Stop();
}

ActionPtr Sequence::Reverse() const { return Sequence(actions_[1]->Reverse(), actions_[0]->Reverse()); }
ActionPtr Sequence::Clone() const { return Sequence(actions_[0]->Clone(), actions_[1]->Clone()); }

Spawn::Spawn(std::vector<ActionPtr> list) {
    std::tie(one_, two_) = nested<Spawn>(std::move(list));
    const float first = durationOf(one_), second = durationOf(two_);
    duration_ = std::max(first, second);
    // The shorter one is filled up with a pause, so that both can share one progress: with 1 and 3
    // seconds the first gets a pause of 2 and is through at a third.
    if (first > second) two_ = Sequence(two_, DelayTime(first - second));
    if (first < second) one_ = Sequence(one_, DelayTime(second - first));
}

void Spawn::StartWithTarget(Node& target) {
    ActionInterval::StartWithTarget(target);
    one_->StartWithTarget(target);
    two_->StartWithTarget(target);
}

void Spawn::Resume(Node& target) {
    ActionInterval::StartWithTarget(target);
    one_->Resume(target);
    two_->Resume(target);
}

void Spawn::LerpAction(float progress) {
    one_->LerpAction(progress);
    two_->LerpAction(progress);
}

void Spawn::Stop() {
    one_->Stop();
    two_->Stop();
    ActionInterval::Stop();
}

ActionPtr Spawn::Reverse() const { return Spawn(one_->Reverse(), two_->Reverse()); }
ActionPtr Spawn::Clone() const { return Spawn(one_->Clone(), two_->Clone()); }

Repeat::Repeat(ActionPtr action, int times) : inner_(std::move(action)), times_(times) {
    if (!inner_) throw std::invalid_argument("no action to repeat");
    duration_ = durationOf(inner_) * static_cast<float>(std::max(times, 0));
}

void Repeat::StartWithTarget(Node& target) {
    // Not done in Resume, so that runs already counted aren't made again.
    total_ = 0;
    ActionInterval::StartWithTarget(target);
    inner_->StartWithTarget(target);
}

void Repeat::Resume(Node& target) {
    ActionInterval::StartWithTarget(target);
    inner_->Resume(target);
}

void Repeat::LerpAction(float progress) {
    if (!target()) return;
    const float runs = progress * static_cast<float>(times_);
    // Brings each run that was passed to its end, even several in one frame. With 3 times and a
    // progress of 0.75, runs is 2.25: two runs are completed and the third gets 0.25.
    while (runs > static_cast<float>(total_ + 1) && total_ < times_) {
        inner_->LerpAction(1);
        ++total_;
        inner_->Stop();
        inner_->StartWithTarget(*target());
    }
    // At exactly 1 the loop above leaves the last run uncounted, as runs is then not greater than
    // total_ + 1.
    if (progress >= 1) total_ = times_;
    // An ease may swing back behind the present run; it is then held at its beginning.
    if (total_ < times_) return inner_->LerpAction(std::max(0.f, runs - static_cast<float>(total_)));
    inner_->LerpAction(1);
    inner_->Stop();
}

void Repeat::Stop() {
    inner_->Stop();
    ActionInterval::Stop();
}

void RepeatForever::StartWithTarget(Node& target) {
    ActionInterval::StartWithTarget(target);
    inner_->StartWithTarget(target);
}

void RepeatForever::LerpAction(float) {
    throw std::logic_error("what repeats for ever can't be part of another action");
}

void RepeatForever::Update(float seconds) {
    inner_->Update(seconds);
    if (!inner_->IsDone() || !target()) return;
    const float length = durationOf(inner_);
    // What went beyond the end belongs to the next run: a length of 2 and a time of 5.5 leave 1.5.
    // It has to be read before the restart, whose first tick clears the time.
    const float over = length > 0 ? std::fmod(inner_->GetCompletedTime() - length, length) : 0;
    inner_->StartWithTarget(*target());
    // Uses up the first tick, which ignores its seconds; otherwise the rest would be lost and the
    // loop would fall behind.
    inner_->Update(0);
    inner_->Update(over);
}

void RepeatForever::Stop() {
    inner_->Stop();
    ActionInterval::Stop();
}

// Reverse gives a plain ActionPtr, which has to be turned back into one that takes time.
ActionPtr RepeatForever::Reverse() const { return RepeatForever(asInterval(inner_->Reverse())); }
ActionPtr RepeatForever::Clone() const { return RepeatForever(asInterval(inner_->Clone())); }

}  // namespace CC
