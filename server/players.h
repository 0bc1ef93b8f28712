#pragma once
// The signed-in players: their records, inboxes and claims, kept in the database. A player is named "fb:" and
// a name of letters, digits, "_" and "-".
#include <optional>
#include <string>

#include "base/json.h"
#include "server/database.h"

class Players {
public:
    explicit Players(Database& database);

    static bool isName(std::string_view player);
    // A guest's device, "IDFA:" and its id: it has claims, and no record.
    static bool isDevice(std::string_view player);

    std::optional<Json> record(const std::string& player);
    void save(const std::string& player, const Json& record);

    // What a device's exchange has brought so far, see `newChanges`; null when it is new. The latest
    // 100,000 are remembered: a telephone may lie in a drawer before it repeats what got no reply.
    Json taken(const std::string& player, const std::string& exchange);
    void setTaken(const std::string& player, const std::string& exchange, const Json& changes);

    // When the player last claimed something of a kind; none for the first time. A clock that was wrong once
    // must not close a bonus for years: a claim of later than now becomes one of now.
    std::optional<double> lastClaim(const std::string& player, const std::string& kind, double now);
    void setClaim(const std::string& player, const std::string& kind, double now);

    struct InboxItem {
        std::string id, payload, payloadToken;
        Json item, award;
    };
    void addToInbox(const std::string& player, const Json& item, const Json& award);
    std::vector<InboxItem> inbox(const std::string& player);
    // Removes an entry and answers its award; none when there is no such entry or the payloads do not fit.
    std::optional<Json> takeFromInbox(const std::string& player, const InboxItem& named);

    // Another player of this server, none when there is none.
    std::optional<std::string> friendOf(const std::string& player);

private:
    Database& database_;
};
