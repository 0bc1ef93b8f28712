/*
 * Hands an action to the node's runner and lets a routine wait for its end; action_ is held
 * meanwhile and marks the actor as busy.
 */
#include "fx/actor.h"

#include "engine/errors.h"
#include "fx/cc_transform.h"

Actor& Actor::GetActor(Node& node) {
    auto* actor = get<Actor>(node);
    return actor ? *actor : add<Actor>(node);
}

RoutineHandle Actor::PerformAction(CC::ActionPtr action) {
    return start(*this, YieldAction(std::move(action)));
}

Routine Actor::YieldAction(CC::ActionPtr action) {
    if (action_) {
        log(LogLevel::error, "An action is already running");
        co_return;
    }
    CC::Action::Run(node(), action);
    action_ = action;
    // The duration is only the shortest wait: the runner keeps its own time and counts the first
    // tick as zero, so the end itself is waited for too.
    co_await wait(action->GetDuration());
    while (!action->HasEnded()) co_await nextFrame();
    action_ = {};
}

RoutineHandle Actor::MoveBy(float seconds, Vec2 way) { return PerformAction(CC::MoveBy(seconds, way)); }
RoutineHandle Actor::MoveTo(float seconds, Vec2 worldPosition) {
    return PerformAction(CC::MoveTo(seconds, worldPosition));
}
