#include "engine/routine.h"

#include <algorithm>

#include "engine/clock.h"
#include "engine/errors.h"
#include "engine/parts.h"

namespace engine {

namespace {

constexpr double earlyEnough = 0.001;

Routine delayed(double seconds, std::function<void()> action) {
    co_await wait(seconds);
    action();
}

Routines& routines() { return Engine::current().parts().routines; }

}  // namespace

// ---- Awaiting one routine in another

Routine Routine::promise_type::get_return_object() {
    return Routine(std::coroutine_handle<promise_type>::from_promise(*this));
}

std::coroutine_handle<> Routine::promise_type::Final::await_suspend(
    std::coroutine_handle<promise_type> done) noexcept {
    const auto next = done.promise().continuation;
    return next ? next : std::noop_coroutine();
}

std::coroutine_handle<> Routine::await_suspend(std::coroutine_handle<> caller) {
    handle_.promise().continuation = caller;
    return handle_;
}

// ---- What game code calls

bool RoutineHandle::isRunning() const {
    const auto routine = state_.lock();
    return routine && !routine->hasEnded();
}

RoutineHandle start(Component& host, Routine routine) {
    return RoutineHandle(routines().start(host, std::move(routine), nullptr));
}
RoutineHandle start(Component& host, Routine routine, Scope& scope) {
    return RoutineHandle(routines().start(host, std::move(routine), &scope));
}
void stop(const RoutineHandle& handle) {
    if (const auto routine = handle.state().lock()) Routines::end(*routine);
}
RoutineHandle after(Component& host, double seconds, std::function<void()> action) {
    return start(host, delayed(seconds, std::move(action)));
}
RoutineHandle after(Component& host, double seconds, std::function<void()> action, Scope& scope) {
    return start(host, delayed(seconds, std::move(action)), scope);
}

void detail::Wait::await_suspend(std::coroutine_handle<> caller) { routines().suspend(*this, caller); }

// ---- The scheduler

bool RoutineState::hasEnded() const {
    if (ended) return true;
    const Component* living = host.get();
    return !living || World::timesHidden(*living) != timesHidden || (hasScope && !scope);
}

Routines::~Routines() {
    for (const auto& routine : all_) end(*routine);
}

std::shared_ptr<RoutineState> Routines::start(Component& host, Routine routine, Scope* scope) {
    const auto state = std::make_shared<RoutineState>();
    state->whole = routine.release();
    state->next = state->whole;
    state->host = host;
    state->timesHidden = World::timesHidden(host);
    state->scope = scope;
    state->hasScope = scope != nullptr;
    state->due = running_ ? running_->due : time();
    all_.push_back(state);
    if (state->whole) run(*state);
    return state;
}

void Routines::suspend(const detail::Wait& wait, std::coroutine_handle<> next) {
    const std::uint64_t frame = Engine::current().parts().frame;
    RoutineState& routine = *running_;
    routine.next = next;
    routine.kind = wait.kind;
    routine.test = wait.test ? &wait.test : nullptr;
    routine.earliestFrame = frame + 1;
    if (wait.kind == detail::Wait::Kind::seconds) routine.due = std::max(routine.due + wait.seconds, time());
    // A result may still arrive in this frame, and its end may still come.
    if (wait.kind == detail::Wait::Kind::result) routine.earliestFrame = frame;
    if (wait.kind == detail::Wait::Kind::frameEnd && !frameEndsRun_) routine.earliestFrame = frame;
}

// One that is busy goes on to the end of its stretch; `run` frees it then.
void Routines::end(RoutineState& routine) {
    routine.ended = true;
    if (routine.busy) return;
    if (const auto whole = std::exchange(routine.whole, {})) whole.destroy();
}

void Routines::run(RoutineState& routine) {
    RoutineState* const outer = std::exchange(running_, &routine);
    routine.busy = true;
    routine.next.resume();
    routine.busy = false;
    running_ = outer;
    if (routine.whole.done()) {
        if (const auto& error = routine.whole.promise().error)
            reportError("routine", error, ErrorKind::escaped);
        routine.ended = true;
    }
    if (routine.hasEnded()) end(routine);
}

void Routines::visit(RoutineState& routine, bool atFrameEnd) {
    if (routine.hasEnded()) return end(routine);
    const bool waitsForEnd = routine.kind == RoutineState::Kind::frameEnd;
    if (waitsForEnd != atFrameEnd || routine.earliestFrame > Engine::current().parts().frame) return;
    if (routine.kind == RoutineState::Kind::seconds) {
        if (routine.due > time() + earlyEnough) return;
    } else {
        bool isDue = true;
        routine.busy = true;  // the test may stop its own routine
        if (routine.test && !runHandler("condition of a routine", [&] { isDue = (*routine.test)(); })) {
            routine.ended = true;
        }
        routine.busy = false;
        if (routine.hasEnded()) return end(routine);
        if (!isDue) return;
        routine.due = time();
    }
    run(routine);
}

// Those that are started meanwhile have had their first stretch, and wait for the next frame.
void Routines::pass(bool atFrameEnd) {
    for (std::size_t i = 0, count = all_.size(); i < count; ++i) visit(*all_[i], atFrameEnd);
    std::erase_if(all_, [](const auto& routine) { return routine->ended && !routine->busy; });
}

void Routines::runDue() { pass(false); }

void Routines::runFrameEnds() {
    frameEndsRun_ = true;
    pass(true);
}

void Routines::dropEnded() {
    for (std::size_t i = 0; i < all_.size(); ++i) {
        if (all_[i]->hasEnded()) end(*all_[i]);
    }
    std::erase_if(all_, [](const auto& routine) { return routine->ended && !routine->busy; });
}

int Routines::count() const {
    return static_cast<int>(
        std::count_if(all_.begin(), all_.end(), [](const auto& routine) { return !routine->hasEnded(); }));
}

}  // namespace engine
