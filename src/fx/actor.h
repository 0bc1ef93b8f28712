#pragma once
// Runs one action at a time on its node, for routines that go on when it has ended:
// `co_await Actor::GetActor(node).PerformAction(...)`.
#include "engine/routine.h"
#include "fx/cc_action.h"

class Actor : public Component {
public:
    static Actor& GetActor(Node& node);  // adds one when there is none

    // While another one runs: logged, and the handle has ended.
    RoutineHandle PerformAction(CC::ActionPtr action);
    RoutineHandle MoveBy(float seconds, Vec2 way);
    RoutineHandle MoveTo(float seconds, Vec2 worldPosition);
    Routine YieldAction(CC::ActionPtr action);  // not started yet

private:
    CC::ActionPtr action_;
};

inline RoutineHandle RunAction(Component& component, CC::ActionPtr action) {
    return Actor::GetActor(component.node()).PerformAction(std::move(action));
}
