#include "server/game_server.h"

#include <fmt/format.h>

#include <chrono>
#include <condition_variable>
#include <iostream>
#include <thread>

#include "base/number_text.h"
#include "server/certificate.h"
#include "server/content_host.h"
#include "server/endpoints.h"
#include "server/https_listener.h"

namespace {

constexpr std::size_t largestForm = 1u << 20, longestPath = 512;
constexpr char htmlPage[] = "<!DOCTYPE html><html><body><h1>Welcome to our network</h1></body></html>";

void setText(httplib::Response& response, const std::string& text) {
    response.status = 200;
    response.set_content(text, "application/json");
}

// What the response would have sent, taken out of it.
std::string takeBody(httplib::Response& response) {
    std::string body = std::exchange(response.body, "");
    httplib::DataSink sink;
    sink.write = [&](const char* data, std::size_t length) { return body.append(data, length), true; };
    while (response.content_provider_ && body.size() < response.content_length_) {
        if (!response.content_provider_(body.size(), response.content_length_ - body.size(), sink)) break;
    }
    response.content_provider_ = nullptr;
    response.content_length_ = 0;
    return body;
}

// Promises the whole body and cuts the connection after some of it.
void sendStart(const std::string& body, std::size_t bytes, const httplib::Request& request,
               httplib::Response& response) {
    const std::string type = response.get_header_value("Content-Type");
    response.headers.erase("Content-Type");
    const auto send = [body, bytes, &request](std::size_t offset, std::size_t, httplib::DataSink& sink) {
        const std::size_t end = std::min(bytes, body.size());
        if (offset < end) return sink.write(body.data() + offset, end - offset);
        HttpsListener::cut(request);
        return false;
    };
    response.set_content_provider(body.size(), type, send);
}

// The ways to fail without doing anything; false when the plan is none of them.
bool answerUnhandled(const Misbehaviour& plan, const httplib::Request& request, httplib::Response& response) {
    switch (plan.reply) {
        case Misbehaviour::Reply::NoAnswer:
            HttpsListener::cut(request);
            return true;
        case Misbehaviour::Reply::Error:
            response.status = 500;
            return true;
        case Misbehaviour::Reply::FailedText:
            setText(response, "FAILED_MSG");
            return true;
        case Misbehaviour::Reply::Excuse:
            setText(response, R"({"error":"busy"})");
            return true;
        case Misbehaviour::Reply::HtmlPage:
            response.set_content(htmlPage, "text/html");
            return true;
        default:
            return false;
    }
}

// Damages the answer to a request that was handled.
void spoil(const Misbehaviour& plan, const httplib::Request& request, httplib::Response& response) {
    if (plan.reply == Misbehaviour::Reply::AsItShould) return;
    const std::string body = takeBody(response);
    if (plan.reply == Misbehaviour::Reply::Twice) response.body = body + body;
    if (plan.reply == Misbehaviour::Reply::Half) response.body = body.substr(0, body.size() / 2);
    if (plan.reply == Misbehaviour::Reply::Lost) HttpsListener::cut(request);
    if (plan.reply == Misbehaviour::Reply::Cut) sendStart(body, plan.bytesBeforeCut, request, response);
}

}  // namespace

struct GameServer::Parts {
    explicit Parts(GameServerOptions given);
    ~Parts();

    void serve();
    void answerGet(const httplib::Request& request, httplib::Response& response);
    void answerPost(const httplib::Request& request, httplib::Response& response,
                    const httplib::ContentReader& readBody);
    std::optional<Form> readForm(const httplib::Request& request, httplib::Response& response,
                                 const httplib::ContentReader& readBody);
    void refuse(const httplib::Request& request, httplib::Response& response, int status, const char* reason);
    Misbehaviour misbehaviour(const httplib::Request& request);
    void log(const std::string& line) const;

    GameServerOptions options;
    CertificateFiles certificate;
    Database database;
    GameDocument document;
    Endpoints endpoints;
    HttpsListener listener;
    int port;
    ContentHost content;
    std::mutex mutex;
    std::condition_variable ending;
    bool isEnding = false;
    std::thread thread;  // last: it uses everything above
};

GameServer::Parts::Parts(GameServerOptions given)
    : options(std::move(given)),
      certificate(certificateIn(options.dataFolder)),
      database(options.dataFolder / "players.sqlite"),
      endpoints(options, database, document),
      listener(certificate.server.string()),
      port(listener.bind(options.port)),
      content(options.contentFolder, fmt::format("https://127.0.0.1:{}", port)) {
    if (database.wasDamaged()) {
        log("the players' database was damaged; kept as " + database.keptAside().string());
    }
    endpoints.setAddress(fmt::format("127.0.0.1:{}", port));
    listener.set_pre_routing_handler([this](const httplib::Request& request, httplib::Response& response) {
        // Long paths never reach the library's patterns, which would walk them recursively.
        if (request.path.size() > longestPath) {
            refuse(request, response, 414, "a path that is too long");
        } else if (request.method == "GET" || request.method == "HEAD") {
            answerGet(request, response);
        } else {
            return httplib::Server::HandlerResponse::Unhandled;
        }
        return httplib::Server::HandlerResponse::Handled;
    });
    listener.Post(
        ".*", [this](const httplib::Request& request, httplib::Response& response,
                     const httplib::ContentReader& readBody) { answerPost(request, response, readBody); });
    thread = std::thread([this] { serve(); });
}

GameServer::Parts::~Parts() {
    {
        const std::lock_guard lock(mutex);
        isEnding = true;
    }
    ending.notify_all();
    listener.close();
    thread.join();
}

// The document is read here and not in the constructor: callers wait in the socket's queue, the game does
// not.
void GameServer::Parts::serve() {
    try {
        document = GameDocument(options.gameDataFile);
    } catch (const std::exception& error) {
        log(error.what());
    }
    listener.serve();
}

void GameServer::Parts::log(const std::string& line) const {
    if (options.log) return options.log("game server: " + line);
    std::cerr << onOneLine("game server: " + line) + "\n";  // a path may hold anything
}

void GameServer::Parts::refuse(const httplib::Request& request, httplib::Response& response, int status,
                               const char* reason) {
    response.status = status;
    log(fmt::format("{} {}: {}", status, request.path.substr(0, 80), reason));
}

void GameServer::Parts::answerGet(const httplib::Request& request, httplib::Response& response) {
    const Misbehaviour plan = misbehaviour(request);
    if (answerUnhandled(plan, request, response)) return;
    try {
        content.answer(request, response);
    } catch (const std::exception& error) {
        refuse(request, response, 500, error.what());
    }
    spoil(plan, request, response);
}

// The library itself refuses forms above 8 kB; a player's record is larger.
std::optional<Form> GameServer::Parts::readForm(const httplib::Request& request, httplib::Response& response,
                                                const httplib::ContentReader& readBody) {
    if (!request.get_header_value("Content-Type").starts_with("application/x-www-form-urlencoded")) {
        refuse(request, response, 415, "no form");
        return std::nullopt;
    }
    std::string body;
    const bool isWhole = readBody([&](const char* data, std::size_t length) {
        body.append(data, length);
        return body.size() <= largestForm;
    });
    if (!isWhole) {
        refuse(request, response, body.size() > largestForm ? 413 : 400, "a form too large or cut short");
        return std::nullopt;
    }
    return Form::parse(body);
}

void GameServer::Parts::answerPost(const httplib::Request& request, httplib::Response& response,
                                   const httplib::ContentReader& readBody) {
    try {
        if (!options.key.empty() && request.get_header_value("X-Server-Key") != options.key)
            return refuse(request, response, 403, "not from the game that runs this server");
        const std::optional<Form> form = readForm(request, response, readBody);
        if (!form) return;
        const Misbehaviour plan = misbehaviour(request);
        if (answerUnhandled(plan, request, response)) return;
        const std::string number = request.get_header_value("X-Request-Number");
        setText(response, endpoints.answer(request.path, *form, number));
        spoil(plan, request, response);
    } catch (const Refusal& refusal) {
        refuse(request, response, refusal.status, refusal.what());
    } catch (const std::invalid_argument& error) {
        refuse(request, response, 400, error.what());
    } catch (const std::exception& error) {
        refuse(request, response, 500, error.what());
    }
}

Misbehaviour GameServer::Parts::misbehaviour(const httplib::Request& request) {
    if (!options.misbehaviour) return {};
    const Misbehaviour plan = options.misbehaviour(request.path);
    std::unique_lock lock(mutex);
    ending.wait_for(lock, std::chrono::duration<double>(plan.delaySeconds), [this] { return isEnding; });
    return plan;
}

GameServer::GameServer(GameServerOptions options) : parts_(std::make_unique<Parts>(std::move(options))) {}
GameServer::~GameServer() = default;

int GameServer::port() const { return parts_->port; }
std::string GameServer::host() const { return fmt::format("127.0.0.1:{}", parts_->port); }
std::filesystem::path GameServer::caFile() const { return parts_->certificate.authority; }
Json GameServer::playerRecord(const std::string& player) const {
    return parts_->endpoints.playerRecord(player);
}
void GameServer::sendToInbox(const std::string& player, const Json& award, const Json& item) {
    parts_->endpoints.sendToInbox(player, award, item);
}
