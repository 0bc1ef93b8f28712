#include "reserve/connectivity_tester.h"

#include <arpa/inet.h>
#include <netinet/in.h>
#include <poll.h>
#include <sys/socket.h>
#include <unistd.h>

#include <cerrno>

#include "engine/clock.h"

namespace {

// One knock; whoever opens has answered. A refusal may come from a wall on the way. Echo requests would need
// rights that a game doesn't have.
class Ping {
public:
    Ping(const std::string& address, int port) {
        sockaddr_in peer{};
        peer.sin_family = AF_INET;
        peer.sin_port = htons(static_cast<std::uint16_t>(port));
        if (inet_pton(AF_INET, address.c_str(), &peer.sin_addr) != 1) return;
        socket_ = socket(AF_INET, SOCK_STREAM | SOCK_NONBLOCK | SOCK_CLOEXEC, 0);
        if (socket_ < 0) return;
        isAnswered_ = connect(socket_, reinterpret_cast<const sockaddr*>(&peer), sizeof peer) == 0;
        isRefused_ = !isAnswered_ && errno != EINPROGRESS;
    }
    ~Ping() {
        if (socket_ >= 0) close(socket_);
    }
    Ping(const Ping&) = delete;
    Ping& operator=(const Ping&) = delete;

    bool isDone() {
        pollfd asked{.fd = socket_, .events = POLLOUT, .revents = 0};
        if (isAnswered_ || isRefused_ || socket_ < 0 || poll(&asked, 1, 0) != 1) return isAnswered_;
        int problem = 0;
        socklen_t size = sizeof problem;
        getsockopt(socket_, SOL_SOCKET, SO_ERROR, &problem, &size);
        isRefused_ = problem != 0;  // said only once
        return isAnswered_ = !isRefused_;
    }

private:
    int socket_ = -1;
    bool isAnswered_ = false, isRefused_ = false;
};

}  // namespace

void ConnectivityTester::started() { start(*this, PingCheck()); }

Routine ConnectivityTester::PingCheck() {
    while (true) {
        {
            Ping ping(checkIP, checkPort);
            const double began = realTime();
            bool isDone = ping.isDone();
            while (!isDone && realTime() - began <= timeoutTime) {
                co_await frameEnd();
                isDone = ping.isDone();
            }
            internetReachable_ = isDone;
        }
        co_await wait(recheckTime);
    }
}

void ConnectivityTester::lateUpdate(double) {
    if (internetReachable_ == lastFrameNetworkReachable_) return;
    lastFrameNetworkReachable_ = internetReachable_;
    OnConnectivityChange.raise(internetReachable_);
}
