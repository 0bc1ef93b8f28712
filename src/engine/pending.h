#pragma once
// A result that arrives later: a reply, a picture, a file. Cheap to copy; all copies see the one result. It
// completes once, on the main thread, and never inside the call that began it.
#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "engine/errors.h"
#include "engine/scope.h"

namespace engine {

template <class T>
class Pending {
public:
    Pending() : state_(std::make_shared<State>()) {}

    bool isDone() const { return state_->result.has_value(); }
    const T& result() const { return *state_->result; }  // only when done

    // Called when the result arrives, unless the owner is gone by then. Already there: in the next frame.
    void then(Owner owner, std::function<void(const T&)> handler) const {
        then([scope = owner.scope(), handler = std::move(handler)](const T& result) {
            if (scope) handler(result);
        });
    }
    // For what must happen whoever still lives, such as crediting goods.
    void then(std::function<void(const T&)> handler) const;

    // For the side that makes the result. A second result is ignored.
    void finish(T result) const {
        if (isDone()) return;
        state_->result = std::move(result);
        const auto keep = state_;
        for (auto& waiting : std::exchange(keep->waiting, {})) {
            runHandler("reply", [&] { waiting(*keep->result); });
        }
    }

private:
    struct State {
        std::optional<T> result;
        std::vector<std::function<void(const T&)>> waiting;
    };
    std::shared_ptr<State> state_;
};

// Runs the call on the main thread in step 1 of the next frame, in order of arrival. From any thread.
void deliver(std::function<void()> call);

template <class T>
void Pending<T>::then(std::function<void(const T&)> handler) const {
    if (!isDone()) {
        state_->waiting.push_back(std::move(handler));
    } else {
        deliver([state = state_, handler = std::move(handler)] { handler(*state->result); });
    }
}

}  // namespace engine
