#include "engine/parallel.h"

#include <algorithm>
#include <atomic>
#include <condition_variable>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

namespace engine {

namespace {

class Helpers {
public:
    Helpers() {
        const int helpers = std::clamp(int(std::thread::hardware_concurrency()) - 1, 0, 7);
        for (int i = 0; i < helpers; ++i) threads_.emplace_back([this] { work(); });
    }
    ~Helpers() {
        {
            std::lock_guard lock(mutex_);
            ending_ = true;
        }
        wake_.notify_all();
        for (auto& thread : threads_) thread.join();
    }

    void run(int count, const std::function<void(int)>& part) {
        auto job = std::make_shared<Job>(&part, count);
        {
            std::lock_guard lock(mutex_);
            job_ = job;
            ++jobNumber_;
        }
        wake_.notify_all();
        takeParts(*job);
        while (job->done.load(std::memory_order_acquire) < count) std::this_thread::yield();
    }

private:
    // Shared, so that a thread that wakes up late looks at counters that still exist.
    struct Job {
        const std::function<void(int)>* part;
        int count;
        std::atomic<int> next{0}, done{0};
        Job(const std::function<void(int)>* part, int count) : part(part), count(count) {}
    };

    static void takeParts(Job& job) {
        for (int i; (i = job.next.fetch_add(1)) < job.count;) {
            (*job.part)(i);
            job.done.fetch_add(1, std::memory_order_release);
        }
    }
    void work() {
        std::uint64_t seen = 0;
        for (;;) {
            std::shared_ptr<Job> job;
            {
                std::unique_lock lock(mutex_);
                wake_.wait(lock, [&] { return ending_ || jobNumber_ != seen; });
                if (ending_) return;
                seen = jobNumber_;
                job = job_;
            }
            takeParts(*job);
        }
    }

    std::vector<std::thread> threads_;
    std::mutex mutex_;
    std::condition_variable wake_;
    std::shared_ptr<Job> job_;
    std::uint64_t jobNumber_ = 0;
    bool ending_ = false;
};

std::atomic_flag busy;
constexpr double worthSharing = 3e6;

}  // namespace

void inParallel(int count, double work, const std::function<void(int)>& part) {
    if (count <= 1 || work < worthSharing || busy.test_and_set()) {
        for (int i = 0; i < count; ++i) part(i);
        return;
    }
    static Helpers helpers;
    helpers.run(count, part);
    busy.clear();
}

}  // namespace engine
