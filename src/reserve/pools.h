#pragma once
// Objects that are used again instead of being made anew.
#include <algorithm>
#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/errors.h"
#include "engine/names.h"

// Knows what it has handed out; keeps at most `maxPoolSize` objects, those included, when one comes back.
template <class T>
class ObjectPool {
public:
    ObjectPool(std::function<T()> create, std::function<void(T&)> cleanup, int initialPoolSize,
               int maxPoolSize)
        : create_(std::move(create)),
          cleanup_(std::move(cleanup)),
          maxPoolSize_(static_cast<std::size_t>(std::max(maxPoolSize, 0))) {
        for (; initialPoolSize > 0; --initialPoolSize) free_.push_back(create_());
    }

    T RequestObject() {
        if (free_.empty()) free_.push_back(create_());
        active_.push_back(std::move(free_.front()));
        free_.pop_front();
        return active_.back();
    }
    // False when it was not handed out, or is not kept.
    bool Release(T object) {
        const auto found = std::ranges::find(active_, object);
        if (found == active_.end()) return false;
        active_.erase(found);
        return keep(std::move(object));
    }
    bool Exist(const T& object) const { return std::ranges::find(active_, object) != active_.end(); }
    bool AddFreeObject(T object) {
        return Exist(object) ? Release(object) : object && keep(std::move(object));
    }

    std::size_t ObjectCount() const { return free_.size() + active_.size(); }
    const std::vector<T>& ActiveObjects() const { return active_; }

private:
    bool keep(T object) {
        cleanup_(object);
        if (ObjectCount() >= maxPoolSize_) return false;
        free_.push_back(std::move(object));
        return true;
    }
    std::function<T()> create_;
    std::function<void(T&)> cleanup_;
    std::deque<T> free_;
    std::vector<T> active_;
    std::size_t maxPoolSize_;
};

// The last one that came back goes out first. The pool owns its objects; giving one back twice is logged and
// changes nothing.
template <class T>
class EffectsPool {
public:
    using Action = std::function<void(T&)>;
    explicit EffectsPool(Action onGet = {}, Action onRelease = {})
        : onGet_(std::move(onGet)), onRelease_(std::move(onRelease)) {}

    T& Get() {
        if (free_.empty()) {
            all_.push_back(std::make_unique<T>());
            free_.push_back(all_.back().get());
        }
        T& object = *free_.back();
        free_.pop_back();
        if (onGet_) onGet_(object);
        return object;
    }
    void Release(T& object) {
        if (std::ranges::find(free_, &object) != free_.end())
            return log(LogLevel::error,
                       "Internal error. Trying to destroy object that is already released to pool.");
        if (onRelease_) onRelease_(object);
        free_.push_back(&object);
    }
    std::size_t countAll() const { return all_.size(); }
    std::size_t countInactive() const { return free_.size(); }
    std::size_t countActive() const { return countAll() - countInactive(); }

private:
    Action onGet_, onRelease_;
    std::vector<std::unique_ptr<T>> all_;
    std::vector<T*> free_;
};

// Lists come out empty and keep their capacity.
template <class T>
struct ListPool {
    static std::vector<T>& Get() { return pool().Get(); }
    static void Release(std::vector<T>& list) { pool().Release(list); }

private:
    static EffectsPool<std::vector<T>>& pool() {
        static EffectsPool<std::vector<T>> lists({}, [](std::vector<T>& list) { list.clear(); });
        return lists;
    }
};
