#pragma once
// Private to the engine: real requests over HTTPS, on a thread of their own. Replies are handed over by
// `deliver`.
#include <atomic>
#include <chrono>
#include <condition_variable>
#include <list>
#include <map>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

#include "engine/background.h"
#include "engine/web.h"

namespace engine {

class CurlTransport : public WebTransport {
public:
    // A request ends when next to nothing has come for so long; what follows it at once, after a tenth of
    // that.
    explicit CurlTransport(Owed& owed, int silentSeconds = 30);
    ~CurlTransport() override;  // what is under way is dropped

    WebRequest send(WebCall call) override;
    void finishPosts(double seconds) override;

private:
    struct Transfer;
    using Transfers = std::list<std::unique_ptr<Transfer>>;
    struct Host {
        std::chrono::steady_clock::time_point heard;    // its last words
        std::chrono::steady_clock::time_point givenUp;  // after too long a silence
        bool isGivenUp() const;
    };

    void serve();
    void takeNew();
    void startDue();
    void collectEnded();
    int pollMilliseconds() const;
    bool mayStart(const Transfer& transfer) const;
    void end(Transfers& list, Transfers::iterator place, int result);

    Owed& owed_;
    const int silentSeconds_;
    void* multi_;
    std::atomic<bool> closing_ = false;

    std::mutex mutex_;  // for the next three
    std::condition_variable posted_;
    Transfers arriving_;
    int openPosts_ = 0;

    Transfers waiting_, running_;  // the thread's own, like the next
    std::map<std::string, Host> hosts_;
    std::thread thread_;
};

}  // namespace engine
