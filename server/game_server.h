#pragma once
// A small game server and content host on the loopback interface, over real HTTPS. The game starts one inside
// its own process when no other server is named, `game-server` runs it alone, and the tests talk to it.
#include <filesystem>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

#include "base/json.h"

// What a test wants a server to do wrong with one request. Never reachable over the wire.
struct Misbehaviour {
    enum class Reply {
        AsItShould,
        // The request is not handled.
        NoAnswer,    // the connection is cut
        Error,       // status 500
        FailedText,  // status 200 and the text "FAILED_MSG"
        Excuse,      // status 200 and a document that says only that the server is busy
        HtmlPage,    // status 200 and a page, as a hotel's network sends it
        // It is handled, and the answer suffers.
        Empty,  // no body
        Twice,  // the body two times in a row
        Half,   // a well-formed answer with half the body
        Lost,   // the connection is cut: the sender cannot know what happened
        Cut,    // the connection is cut after `bytesBeforeCut` of the body
    };
    Reply reply = Reply::AsItShould;
    double delaySeconds = 0;
    std::size_t bytesBeforeCut = 0;
};

struct GameServerOptions {
    std::filesystem::path dataFolder;     // certificate, players, jackpots; made when missing
    std::filesystem::path contentFolder;  // what GET requests find
    std::filesystem::path gameDataFile;   // the game data document, as JSON or in its packed form
    int port = 0;                         // 0: any free one
    std::string key;                      // each POST must bring it as X-Server-Key; empty: none needed

    std::filesystem::path calendarFile;                               // of the live events; empty: none
    std::map<std::string, double> promoCodes = {{"WELCOME", 25000}};  // chips, once for each player

    std::function<double()> secondsSinceEpoch;                        // empty: the system's clock
    std::optional<std::uint64_t> seed;                                // of the jackpots; empty: the system's
    std::function<Misbehaviour(std::string_view path)> misbehaviour;  // for tests; called on server threads
    std::function<void(const std::string& line)> log;                 // empty: standard error
};

// Listens from its construction to its destruction, on threads of its own. The constructor throws
// std::runtime_error when the port is taken or the data folder cannot be written; a missing or broken game
// data file is logged, and the requests that need it fail.
class GameServer {
public:
    explicit GameServer(GameServerOptions options);
    ~GameServer();
    GameServer(const GameServer&) = delete;
    GameServer& operator=(const GameServer&) = delete;

    int port() const;
    std::string host() const;              // "127.0.0.1:<port>"
    std::filesystem::path caFile() const;  // the certificate authority that clients have to trust

    // The server's own record of a signed-in player, null when there is none. `player` is "fb:" and the name.
    Json playerRecord(const std::string& player) const;
    // Puts an entry into a player's inbox; `award` maps resource ids to counts. `item` holds any of
    // "message", "cta", "action", "from" and "imageURL".
    void sendToInbox(const std::string& player, const Json& award, const Json& item = Json::object());

private:
    struct Parts;
    std::unique_ptr<Parts> parts_;
};
