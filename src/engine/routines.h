#pragma once
// Private to the engine: the scheduler of all started routines.
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/component.h"
#include "engine/routine.h"

namespace engine {

struct RoutineState {
    using Kind = detail::Wait::Kind;

    std::coroutine_handle<Routine::promise_type> whole;  // owned
    std::coroutine_handle<> next;                        // where it goes on: the innermost awaited one
    Weak<Component> host;
    Weak<Scope> scope;
    std::uint32_t timesHidden = 0;  // the host's when this started
    bool hasScope = false, ended = false, busy = false;

    Kind kind = Kind::nextFrame;
    double due = 0;  // game time that the running or the next stretch counts from
    const std::function<bool()>* test = nullptr;  // lives in the coroutine
    std::uint64_t earliestFrame = 0;

    bool hasEnded() const;
};

class Routines {
public:
    ~Routines();
    std::shared_ptr<RoutineState> start(Component& host, Routine routine, Scope* scope);
    void suspend(const detail::Wait& wait, std::coroutine_handle<> next);
    static void end(RoutineState& routine);
    void runDue();        // step 4
    void runFrameEnds();  // step 7
    void beginFrame() { frameEndsRun_ = false; }
    void dropEnded();
    int count() const;

private:
    void visit(RoutineState& routine, bool atFrameEnd);
    void run(RoutineState& routine);
    void pass(bool atFrameEnd);

    std::vector<std::shared_ptr<RoutineState>> all_;  // in order of their start
    RoutineState* running_ = nullptr;
    bool frameEndsRun_ = false;
};

}  // namespace engine
