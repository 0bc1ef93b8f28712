#pragma once
// Private to the engine: work on other threads whose results come back to the main one.
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace engine {

// Counts what other threads still owe to the main one, so that a test's frame can wait for them.
class Owed {
public:
    void begin();
    void end();                       // after the result was handed over
    void waitForAll(double seconds);  // at most so long

private:
    std::mutex mutex_;
    std::condition_variable changed_;
    int open_ = 0;
};

// Reading, checking and decoding of files. The work runs on one of a few threads and answers a call that then
// runs on the main thread, through `deliver`. The work must not touch what the main thread owns, but may
// carry it along for the answer.
class Workers {
public:
    using Result = std::function<void()>;
    using Work = std::function<Result()>;

    // Without threads the work is done inside `run`; the result comes as late as ever. Tests run the same way
    // twice like that.
    Workers(Owed& owed, int threads);
    ~Workers();  // what has not begun is dropped
    void run(Work work);

private:
    void serve();
    void perform(Work work);

    Owed& owed_;
    std::mutex mutex_;
    std::condition_variable arrived_;
    std::deque<Work> waiting_;
    bool closing_ = false;
    std::vector<std::thread> threads_;
};
Workers& workers();  // the engine's

}  // namespace engine
