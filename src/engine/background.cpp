#include "engine/background.h"

#include <chrono>

#include "engine/errors.h"
#include "engine/pending.h"

namespace engine {

void Owed::begin() {
    const std::lock_guard lock(mutex_);
    ++open_;
}

void Owed::end() {
    const std::lock_guard lock(mutex_);
    --open_;
    changed_.notify_all();
}

void Owed::waitForAll(double seconds) {
    std::unique_lock lock(mutex_);
    changed_.wait_for(lock, std::chrono::duration<double>(seconds), [this] { return open_ == 0; });
}

Workers::Workers(Owed& owed, int threads) : owed_(owed) {
    for (int i = 0; i < threads; ++i) threads_.emplace_back([this] { serve(); });
}

Workers::~Workers() {
    {
        const std::lock_guard lock(mutex_);
        closing_ = true;
    }
    arrived_.notify_all();
    for (std::thread& thread : threads_) thread.join();
}

void Workers::run(Work work) {
    owed_.begin();
    if (threads_.empty()) return perform(std::move(work));
    {
        const std::lock_guard lock(mutex_);
        waiting_.push_back(std::move(work));
    }
    arrived_.notify_one();
}

void Workers::perform(Work work) {
    Result result;
    try {
        result = work();
    } catch (...) {  // reported where all others are
        result = [error = std::current_exception()] {
            reportError("background work", error, ErrorKind::escaped);
        };
    }
    work = nullptr;  // before the main thread gets the result: whatever both hold must go there
    if (result) deliver(std::move(result));
    owed_.end();
}

void Workers::serve() {
    while (true) {
        std::unique_lock lock(mutex_);
        arrived_.wait(lock, [this] { return closing_ || !waiting_.empty(); });
        if (closing_) return;
        Work work = std::move(waiting_.front());
        waiting_.pop_front();
        lock.unlock();
        perform(std::move(work));
    }
}

}  // namespace engine
