#pragma once
// Timed routines: functions that wait and go on, all on the main thread.
//
//     Routine Wheel::turn() {
//         co_await wait(0.5);
//         co_await until([this] { return stopped_; });
//     }
//     turning_ = start(*this, turn());
//
// A routine ends with its host, when the host is hidden, when its scope closes, or by `stop`. Arguments are
// copied into it, so take them by value and never start one from a lambda that captures. After every wait ask
// weak references again: only the host is sure to live. An error ends the routine and is logged.
#include <coroutine>
#include <functional>
#include <memory>
#include <utility>

#include "engine/pending.h"
#include "engine/scope.h"

namespace engine {

class Component;
struct RoutineState;  // one started routine

class [[nodiscard]] Routine {
public:
    struct promise_type {
        Routine get_return_object();
        std::suspend_always initial_suspend() noexcept { return {}; }
        struct Final {
            bool await_ready() noexcept { return false; }
            std::coroutine_handle<> await_suspend(std::coroutine_handle<promise_type> done) noexcept;
            void await_resume() noexcept {}
        };
        Final final_suspend() noexcept { return {}; }
        void return_void() {}
        void unhandled_exception() { error = std::current_exception(); }

        std::coroutine_handle<> continuation;  // who awaits this one
        std::exception_ptr error;
    };

    Routine(Routine&& other) noexcept : handle_(std::exchange(other.handle_, {})) {}
    Routine& operator=(Routine&& other) noexcept {
        std::swap(handle_, other.handle_);
        return *this;
    }
    ~Routine() {
        if (handle_) handle_.destroy();
    }
    std::coroutine_handle<promise_type> release() { return std::exchange(handle_, {}); }

    // Awaited, it runs as part of the awaiting routine; its error goes on to there.
    bool await_ready() const { return !handle_ || handle_.done(); }
    std::coroutine_handle<> await_suspend(std::coroutine_handle<> caller);
    void await_resume() const {
        if (handle_ && handle_.promise().error) std::rethrow_exception(handle_.promise().error);
    }

private:
    explicit Routine(std::coroutine_handle<promise_type> handle) : handle_(handle) {}
    std::coroutine_handle<promise_type> handle_;
};

// What `start` answers. Empty, or of a routine that has ended: not running, and stopping it does nothing.
class RoutineHandle {
public:
    RoutineHandle() = default;
    explicit RoutineHandle(std::weak_ptr<RoutineState> state) : state_(std::move(state)) {}
    bool isRunning() const;
    std::weak_ptr<RoutineState> state() const { return state_; }

private:
    std::weak_ptr<RoutineState> state_;
};

// The first stretch runs inside the call.
RoutineHandle start(Component& host, Routine routine);
RoutineHandle start(Component& host, Routine routine, Scope& scope);
// At once, never resumed. A routine may stop itself: the running stretch goes on to its end.
void stop(const RoutineHandle& handle);
// One delayed call, by the same rules.
RoutineHandle after(Component& host, double seconds, std::function<void()> action);
RoutineHandle after(Component& host, double seconds, std::function<void()> action, Scope& scope);

namespace detail {
struct [[nodiscard]] Wait {
    enum class Kind { seconds, nextFrame, frameEnd, until, result } kind;
    double seconds = 0;
    std::function<bool()> test;
    bool await_ready() const { return false; }
    void await_suspend(std::coroutine_handle<> caller);
    void await_resume() const {}
};
template <class T>
struct [[nodiscard]] PendingWait {
    Pending<T> pending;
    Wait wait;
    bool await_ready() const { return pending.isDone(); }
    void await_suspend(std::coroutine_handle<> caller) { wait.await_suspend(caller); }
    T await_resume() const { return pending.result(); }
};
}  // namespace detail

// Resumes in the first frame at or after its time; `wait(0)` in a later frame. The time counts from when the
// running stretch was due, not from when it ran: a tick of 1/30 s keeps its rate, chains of steps do not
// drift.
inline detail::Wait wait(double seconds) { return {detail::Wait::Kind::seconds, seconds, {}}; }
inline detail::Wait nextFrame() { return {detail::Wait::Kind::nextFrame, 0, {}}; }
inline detail::Wait frameEnd() { return {detail::Wait::Kind::frameEnd, 0, {}}; }
// Tested once a frame from the next frame on.
inline detail::Wait until(std::function<bool()> test) {
    return {detail::Wait::Kind::until, 0, std::move(test)};
}
// Goes on when that routine has ended, was stopped or failed.
inline detail::Wait operator co_await(const RoutineHandle& handle) {
    return {detail::Wait::Kind::result, 0, [handle] { return !handle.isRunning(); }};
}
// Goes on in the frame in which the result arrived.
template <class T>
detail::PendingWait<T> operator co_await(const Pending<T>& pending) {
    return {pending, {detail::Wait::Kind::result, 0, [pending] { return pending.isDone(); }}};
}

}  // namespace engine
