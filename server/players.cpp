#include "server/players.h"

#include <algorithm>

#include "base/random.h"

namespace {

// Most changes of an exchange are none.
Json withoutZeros(const Json& changes) {
    Json rest = Json::object();
    for (const auto& [key, value] : changes.items()) {
        Json kept = value.is_object() ? withoutZeros(value) : value;
        if (kept != 0 && kept != false && kept != Json::object()) rest[key] = std::move(kept);
    }
    return rest;
}

}  // namespace

Players::Players(Database& database) : database_(database) {
    database.makeTable("players", "player TEXT PRIMARY KEY, record TEXT");
    database.makeTable("exchanges",
                       "player TEXT, exchange TEXT, changes TEXT, PRIMARY KEY(player, exchange)");
    database.makeTable("claims", "player TEXT, kind TEXT, time REAL, PRIMARY KEY(player, kind)");
    database.makeTable("inbox",
                       "id INTEGER PRIMARY KEY AUTOINCREMENT, player TEXT, item TEXT, award TEXT, payload "
                       "TEXT, payload_token TEXT");
    // A bad spot within a text leaves the file whole. Who has such a record could never sign in again.
    database.run("DELETE FROM players WHERE NOT json_valid(record)");
    database.run("DELETE FROM inbox WHERE NOT json_valid(item) OR NOT json_valid(award)");
}

bool Players::isDevice(std::string_view player) {
    constexpr std::string_view mark = "IDFA:";
    return player.starts_with(mark) && isName("fb:" + std::string(player.substr(mark.size())));
}

bool Players::isName(std::string_view player) {
    constexpr std::size_t longest = 64;
    const std::string_view name = player.substr(std::min<std::size_t>(3, player.size()));
    return player.starts_with("fb:") && !name.empty() && name.size() <= longest &&
           std::all_of(name.begin(), name.end(), [](char letter) {
               return (letter >= 'a' && letter <= 'z') || (letter >= 'A' && letter <= 'Z') ||
                      (letter >= '0' && letter <= '9') || letter == '_' || letter == '-';
           });
}

std::optional<Json> Players::record(const std::string& player) {
    const auto rows = database_.run("SELECT record FROM players WHERE player=?", {player});
    if (rows.empty()) return std::nullopt;
    return parseObject(rows[0][0].get_ref<const std::string&>());
}

void Players::save(const std::string& player, const Json& record) {
    database_.run("INSERT OR REPLACE INTO players VALUES(?,?)", {player, compactJson(record)});
}

Json Players::taken(const std::string& player, const std::string& exchange) {
    const auto rows =
        database_.run("SELECT changes FROM exchanges WHERE player=? AND exchange=?", {player, exchange});
    return rows.empty() ? Json() : parseObject(rows[0][0].get_ref<const std::string&>());
}

void Players::setTaken(const std::string& player, const std::string& exchange, const Json& changes) {
    database_.run("INSERT OR REPLACE INTO exchanges(player,exchange,changes) VALUES(?,?,?)",
                  {player, exchange, compactJson(withoutZeros(changes))});
    // A file of earlier versions may hold far more than go at once: no bet waits for all of them.
    database_.run(
        "DELETE FROM exchanges WHERE rowid IN (SELECT rowid FROM exchanges"
        " WHERE rowid<=(SELECT max(rowid) FROM exchanges)-100000 LIMIT 1000)");
}

std::optional<double> Players::lastClaim(const std::string& player, const std::string& kind, double now) {
    const auto rows = database_.run(
        "UPDATE claims SET time=min(time, ?) WHERE player=? AND kind=? RETURNING time", {now, player, kind});
    if (rows.empty()) return std::nullopt;
    return rows[0][0].get<double>();
}

void Players::setClaim(const std::string& player, const std::string& kind, double now) {
    database_.run("INSERT OR REPLACE INTO claims VALUES(?,?,?)", {player, kind, now});
}

void Players::addToInbox(const std::string& player, const Json& item, const Json& award) {
    database_.run("INSERT INTO inbox(player,item,award,payload,payload_token) VALUES(?,?,?,?,?)",
                  {player, compactJson(item), compactJson(award), newGuid(), newGuid()});
}

std::vector<Players::InboxItem> Players::inbox(const std::string& player) {
    std::vector<InboxItem> items;
    for (const auto& row : database_.run(
             "SELECT CAST(id AS TEXT),payload,payload_token,item,award FROM inbox WHERE player=? ORDER BY id",
             {player})) {
        items.push_back({row[0], row[1], row[2], parseObject(row[3].get_ref<const std::string&>()),
                         parseObject(row[4].get_ref<const std::string&>())});
    }
    return items;
}

std::optional<Json> Players::takeFromInbox(const std::string& player, const InboxItem& named) {
    const auto rows = database_.run(
        "DELETE FROM inbox WHERE player=? AND CAST(id AS TEXT)=? AND payload=? AND payload_token=? RETURNING "
        "award",
        {player, named.id, named.payload, named.payloadToken});
    if (rows.empty()) return std::nullopt;
    return parseObject(rows[0][0].get_ref<const std::string&>());
}

std::optional<std::string> Players::friendOf(const std::string& player) {
    const auto rows =
        database_.run("SELECT player FROM players WHERE player<>? ORDER BY random() LIMIT 1", {player});
    if (rows.empty()) return std::nullopt;
    return rows[0][0].get<std::string>();
}
