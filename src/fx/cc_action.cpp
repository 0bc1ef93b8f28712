/*
 * Drives actions on a node and carries out those that take no time. Run puts an action on the
 * node's ActionRunner, which is added when needed; once a frame the runner starts what is new,
 * updates what goes on, and stops and drops what has ended. Instant actions get to DoAction
 * through LerpAction.
 */
#include "fx/cc_action.h"

#include <cmath>
#include <stdexcept>

#include "engine/errors.h"
#include "engine/graphics.h"

namespace CC {

namespace {

Graphic* looksOf(Node* node) { return node ? get<Graphic>(*node) : nullptr; }

void setShown(Node* node, bool on) {
    if (Graphic* looks = looksOf(node)) setEnabled(*looks, on);
}

// Only the flag decides, not the present sign: -2 and 2 both become -2 with it and 2 without, so
// doing it twice changes nothing more.
float mirrored(float scale, bool flip) { return flip ? -std::abs(scale) : std::abs(scale); }

}  // namespace

void Action::Run(Node& target, ActionPtr action) { ActionRunner::Setup(target, std::move(action)); }

void Action::StartWithTarget(Node& target) {
    target_ = target;
    // Stays set after Stop, which clears the target; by the two together HasEnded knows a stopped
    // action.
    isStarted_ = true;
}

ActionPtr Action::Reverse() const { throw std::logic_error("this action can't run backwards"); }

void ActionRunner::Setup(Node& target, ActionPtr action) {
    if (!action) throw std::invalid_argument("no action to run on " + target.name());
    auto* runner = get<ActionRunner>(target);
    if (!runner) runner = &add<ActionRunner>(target);
    runner->actionsToRun_.push_back(std::move(action));
}

bool ActionRunner::advance(const ActionPtr& action, float seconds) {
    bool goesOn = false;
    guarded("action",
            [&] {
                if (!action->IsStarted()) action->StartWithTarget(node());
                // Asked before the update, so an action that finishes in this one is stopped and
                // dropped a frame later.
                goesOn = !action->IsDone();
                if (goesOn) action->Update(seconds);
            }) ||
        (goesOn = false);
    if (!goesOn) action->Stop();
    return goesOn;
}

// Also reaches those that an action adds meanwhile.
void ActionRunner::update(double seconds) {
    for (std::size_t i = 0; i < actionsToRun_.size();) {
        // A copy, not a reference: an action may add others, which can move the vector's storage.
        const ActionPtr action = actionsToRun_[i];
        if (advance(action, static_cast<float>(seconds))) {
            ++i;
        } else {
            actionsToRun_.erase(actionsToRun_.begin() + static_cast<std::ptrdiff_t>(i));
        }
        if (isGone()) return;  // an action destroyed the node
    }
    if (actionsToRun_.empty()) remove(this);
}

void ActionInstant::StartWithTarget(Node& target) {
    Action::StartWithTarget(target);
    completed_ = false;
}

void ActionInstant::LerpAction(float) {
    // The flag is set before the act, so one that throws or leads back here doesn't act twice.
    if (!std::exchange(completed_, true)) DoAction();
}

void Show::DoAction() { setShown(target(), true); }
ActionPtr Show::Reverse() const { return Hide(); }
void Hide::DoAction() { setShown(target(), false); }
void ToggleVisiblilty::DoAction() {
    if (const Graphic* looks = looksOf(target())) setShown(target(), !looks->isEnabled());
}

void Place::DoAction() {
    if (target()) target()->setWorldPosition(targetPosition_);
}

void FlipX::DoAction() {
    if (Node* node = target()) node->setScale({mirrored(node->scale().x, flip_), node->scale().y});
}
void FlipY::DoAction() {
    if (Node* node = target()) node->setScale({node->scale().x, mirrored(node->scale().y, flip_)});
}

void Call::DoAction() {
    if (target() && function_) function_(*target());
}

}  // namespace CC
