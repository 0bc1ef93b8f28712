#include "server/jackpots.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double secondsToDouble = 86400;  // a pot grows by its seed in a day
constexpr double largestBetRatio = 100;    // no bet counts for more than this many times the tier's smallest

double growth(const JackpotRule& rule) { return rule.seed / secondsToDouble; }
double limit(const JackpotRule& rule) { return rule.seed * Jackpots::largestSeeds; }

}  // namespace

Jackpots::Jackpots(Database& database, const GameDocument& document, Random& random)
    : database_(database), document_(document), random_(random) {
    database.makeTable("jackpots", "key TEXT PRIMARY KEY, value REAL, time REAL, last_drop REAL");
    database.makeTable("winners", "key TEXT, time REAL, won REAL, name TEXT, machine TEXT");
}

Jackpots::Pot Jackpots::pot(const JackpotRule& rule, double now) {
    const auto rows = database_.run("SELECT value, time, last_drop FROM jackpots WHERE key=?", {rule.key});
    if (rows.empty()) {
        store(rule, {rule.seed, 0}, now);
        return {rule.seed, 0};
    }
    const double stored = rows[0][0], since = std::max(0.0, now - rows[0][1].get<double>());
    return {std::min(std::max(stored, limit(rule)), stored + growth(rule) * since), rows[0][2]};
}

void Jackpots::store(const JackpotRule& rule, const Pot& pot, double now) {
    database_.run("INSERT OR REPLACE INTO jackpots VALUES(?,?,?,?)",
                  {rule.key, pot.value, now, pot.lastDrop});
}

Json Jackpots::winners(const std::string& key) {
    Json list = Json::array();
    for (const auto& row : database_.run(
             "SELECT time, won, name, machine FROM winners WHERE key=? ORDER BY rowid DESC LIMIT 10",
             {key})) {
        list.push_back(
            {{"timestamp", row[0]}, {"won", row[1]}, {"playerName", row[2]}, {"machineID", row[3]}});
    }
    return list;
}

Json Jackpots::snapshot(double now) {
    Json values = Json::object(), rates = Json::object(), drops = Json::object(), boards = Json::object();
    for (const JackpotRule& rule : document_.jackpots()) {
        const Pot current = pot(rule, now);
        values[rule.key] = std::floor(current.value);
        rates[rule.key] = current.value < limit(rule) ? growth(rule) : 0;
        drops[rule.key] = current.lastDrop;
        boards[rule.key] = winners(rule.key);
    }
    return {{"values", values}, {"estRates", rates}, {"lastDecrements", drops}, {"leaderboards", boards}};
}

double Jackpots::playTier(double bet, const JackpotPlayer& player, double now) {
    const JackpotRule* rule = document_.tierForBet(bet);
    if (!rule) return 0;
    const double fed = std::min(bet, rule->minimumBet * largestBetRatio) * share;
    Pot current = pot(*rule, now);
    current.value += fed;
    if (random_.randomFloat(0, 1) * current.value < fed) return win(*rule, current.value, player, now);
    store(*rule, current, now);
    return 0;
}

void Jackpots::feedMachine(const std::string& machineKey, double spins, double now) {
    const JackpotRule* rule = document_.jackpotOfMachine(machineKey);
    if (!rule || spins <= 0) return;
    Pot current = pot(*rule, now);
    const double betsInSeed = 1000;
    current.value += std::min(spins, betsInSeed) * rule->seed / betsInSeed * share;
    store(*rule, current, now);
}

double Jackpots::collectMachine(const JackpotPlayer& player, double now) {
    const JackpotRule* rule = document_.jackpotOfMachine(player.machineKey);
    return rule ? win(*rule, pot(*rule, now).value, player, now) : 0;
}

double Jackpots::win(const JackpotRule& rule, double value, const JackpotPlayer& player, double now) {
    const double won = std::floor(value);
    store(rule, {rule.seed, std::max(0.0, won - rule.seed)}, now);
    database_.run("INSERT INTO winners VALUES(?,?,?,?,?)",
                  {rule.key, now, won, player.name, player.machineKey});
    return won;
}
