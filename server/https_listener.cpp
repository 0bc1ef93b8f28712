#include "server/https_listener.h"

#include <fmt/format.h>

#include <condition_variable>
#include <list>
#include <stdexcept>
#include <thread>
#include <vector>

namespace {

constexpr std::size_t mostConnections = 400;
constexpr int waitingConnections = 128;

// A thread for each open connection, so that those that say nothing hold up nobody else. What comes while all
// are taken waits in the socket's queue: the game in the same process needs files of its own.
class ConnectionThreads : public httplib::TaskQueue {
public:
    void enqueue(std::function<void()> connection) override {
        std::unique_lock lock(mutex_);
        changed_.wait(lock, [this] { return open_ < mostConnections; });
        arrived_.push_back(std::move(connection));
        if (++open_ > threads_.size()) threads_.emplace_back([this] { serve(); });
        changed_.notify_all();
    }
    void shutdown() override {
        {
            const std::lock_guard lock(mutex_);
            isEnding_ = true;
        }
        changed_.notify_all();
        for (std::thread& thread : threads_) thread.join();
    }

private:
    void serve() {
        std::unique_lock lock(mutex_);
        while (true) {
            changed_.wait(lock, [this] { return isEnding_ || !arrived_.empty(); });
            if (arrived_.empty()) return;
            const auto connection = std::move(arrived_.front());
            arrived_.pop_front();
            lock.unlock();
            connection();
            lock.lock();
            --open_;
            changed_.notify_all();
        }
    }

    std::mutex mutex_;
    std::condition_variable changed_;
    std::list<std::function<void()>> arrived_;
    std::vector<std::thread> threads_;
    std::size_t open_ = 0;
    bool isEnding_ = false;
};

// The library refuses some requests before it tells whose they are.
thread_local SSL* servedHere = nullptr;

// The body of a GET is never read, a form not always when its request is refused.
bool mayHaveRest(const httplib::Request& request, const httplib::Response& response) {
    if (request.method != "GET" && request.method != "HEAD") return response.status >= 400;
    return request.has_header("Content-Length") || request.has_header("Transfer-Encoding");
}

void shutDown(const SSL* connection) { ::shutdown(SSL_get_fd(connection), SHUT_RDWR); }

// Without SO_REUSEPORT, with which two servers would share a port and half of the players each.
void setSocketOptions(socket_t socket) {
    const int yes = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
}

}  // namespace

HttpsListener::HttpsListener(const std::string& certificateFile)
    : SSLServer(certificateFile.c_str(), certificateFile.c_str()) {
    if (!is_valid()) throw std::runtime_error("server certificate: cannot use " + certificateFile);
    SSL_CTX_set_min_proto_version(ssl_context(), TLS1_2_VERSION);
    SSL_CTX_set_app_data(ssl_context(), this);
    SSL_CTX_set_info_callback(ssl_context(), onHandshake);
    set_tcp_nodelay(true);
    set_socket_options(setSocketOptions);
    set_keep_alive_max_count(10000);
    set_post_routing_handler([](const httplib::Request& request, httplib::Response& response) {
        if (mayHaveRest(request, response)) response.set_header("Connection", "close");
    });
    set_logger([](const httplib::Request&, const httplib::Response& response) {  // the reply is out
        if (response.get_header_value("Connection") != "close") return;
        SSL_set_shutdown(servedHere, SSL_RECEIVED_SHUTDOWN);  // nothing more is read
        ::shutdown(SSL_get_fd(servedHere), SHUT_RD);          // nor waited for
    });
    new_task_queue = [] { return new ConnectionThreads; };
}

HttpsListener::~HttpsListener() {
    close();
    if (svr_sock_ != INVALID_SOCKET) ::close(svr_sock_);
}

int HttpsListener::bind(int port) {
    const int bound = port == 0 ? bind_to_any_port("127.0.0.1") : bind_to_port("127.0.0.1", port) ? port : -1;
    if (bound <= 0) throw std::runtime_error(fmt::format("port {} is not free", port));
    ::listen(svr_sock_, waitingConnections);  // the library's own queue holds five
    return bound;
}

void HttpsListener::serve() {
    {
        const std::lock_guard lock(mutex_);
        if (closing_) return;
        serving_ = true;
    }
    listen_after_bind();
    serving_ = false;
}

void HttpsListener::close() {
    {
        const std::lock_guard lock(mutex_);
        closing_ = true;
    }
    while (serving_) {
        if (is_running() && svr_sock_ != INVALID_SOCKET) stop();
        cutAll();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
}

void HttpsListener::cut(const httplib::Request& request) { shutDown(request.ssl); }

void HttpsListener::onHandshake(const SSL* connection, int where, int) {
    if (!(where & SSL_CB_HANDSHAKE_START)) return;
    servedHere = const_cast<SSL*>(connection);
    static_cast<HttpsListener*>(SSL_CTX_get_app_data(SSL_get_SSL_CTX(connection)))->add(servedHere);
}

// The library frees a connection before it closes its socket, so a number in the set is always the right one.
void HttpsListener::onFreed(void* connection, void* listener, CRYPTO_EX_DATA*, int, long, void*) {
    if (!listener) return;  // somebody else's connection in this process
    auto* self = static_cast<HttpsListener*>(listener);
    const std::lock_guard lock(self->mutex_);
    self->connections_.erase(static_cast<SSL*>(connection));
}

void HttpsListener::add(SSL* connection) {
    static const int slot = SSL_get_ex_new_index(0, nullptr, nullptr, nullptr, onFreed);
    const std::lock_guard lock(mutex_);
    SSL_set_ex_data(connection, slot, this);
    connections_.insert(connection);
    if (closing_) shutDown(connection);
}

void HttpsListener::cutAll() {
    const std::lock_guard lock(mutex_);
    for (const SSL* connection : connections_) shutDown(connection);
}
