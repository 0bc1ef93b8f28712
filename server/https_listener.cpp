#include "server/https_listener.h"

#include <fmt/format.h>

#include <stdexcept>

namespace {

constexpr int threadCount = 24, waitingConnections = 128;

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
    new_task_queue = [] { return new httplib::ThreadPool(threadCount); };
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

void HttpsListener::endAfterReply(const httplib::Request& request) {
    SSL_set_shutdown(const_cast<SSL*>(request.ssl), SSL_RECEIVED_SHUTDOWN);
}

void HttpsListener::onHandshake(const SSL* connection, int where, int) {
    if (!(where & SSL_CB_HANDSHAKE_START)) return;
    auto* listener = static_cast<HttpsListener*>(SSL_CTX_get_app_data(SSL_get_SSL_CTX(connection)));
    listener->add(const_cast<SSL*>(connection));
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
