#pragma once
// The progressive jackpots: pots that grow with time and with every bet until somebody wins them.
#include <string>

#include "base/json.h"
#include "base/random.h"
#include "server/database.h"
#include "server/game_document.h"

struct JackpotPlayer {
    std::string name, machineKey;
};

class Jackpots {
public:
    static constexpr double share = 0.01;  // of each bet goes into its pot, and comes back in the long run
    static constexpr double largestSeeds = 10;  // a pot stops growing at this many seeds

    Jackpots(Database& database, const GameDocument& document, Random& random);

    // Values, growth a second, last drops and recent winners of all pots, as clients read them.
    Json snapshot(double now);

    // A bet that plays for a tier. Answers the chips won, nearly always 0.
    double playTier(double bet, const JackpotPlayer& player, double now);
    // A machine's own pot: fed by its spins, emptied when a device reports the winning line.
    void feedMachine(const std::string& machineKey, double spins, double now);
    double collectMachine(const JackpotPlayer& player, double now);

private:
    struct Pot {
        double value = 0, lastDrop = 0;
    };
    Pot pot(const JackpotRule& rule, double now);
    void store(const JackpotRule& rule, const Pot& pot, double now);
    double win(const JackpotRule& rule, double value, const JackpotPlayer& player, double now);
    Json winners(const std::string& key);

    Database& database_;
    const GameDocument& document_;
    Random& random_;
};
