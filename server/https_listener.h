#pragma once
// The listening half of the server: TLS, threads and connections. It knows nothing of the game. What a reply
// leaves unread of its request is never taken for another one: the connection ends with that reply.
#include <httplib.h>

#include <atomic>
#include <mutex>
#include <set>

class HttpsListener : public httplib::SSLServer {
public:
    // One file holds the certificate and its key.
    explicit HttpsListener(const std::string& certificateFile);
    ~HttpsListener() override;

    // Port 0 takes any free one. Connections queue from here on until `serve` answers them. Throws
    // std::runtime_error when the port is taken.
    int bind(int port);
    void serve();  // returns after `close`
    // From another thread. Cuts the open connections too, which would else keep their threads for seconds.
    void close();

    // Ends the connection of a request that is being handled.
    static void cut(const httplib::Request& request);

private:
    static void onHandshake(const SSL* connection, int where, int result);
    static void onFreed(void* connection, void* listener, CRYPTO_EX_DATA*, int, long, void*);
    void add(SSL* connection);
    void cutAll();

    std::mutex mutex_;
    std::set<SSL*> connections_;
    bool closing_ = false;
    std::atomic<bool> serving_ = false;
};
