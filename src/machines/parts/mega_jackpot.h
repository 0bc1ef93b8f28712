#pragma once
// Bets that play for the shared jackpot: how the server hears of them, and how a win is celebrated.
#include <functional>
#include <string>

#include "base/json.h"

struct JackpotWin {
    double chips = 0;
    Json winner;  // as the jackpot's list of winners has the player; null: it came without one
};

using ShowJackpot = std::function<bool(const JackpotWin&)>;  // false: nobody is there any more

// Tells the server of a bet whose spin is about to be credited. What it wins is credited and shown when the
// answer comes, whoever still lives. An answer that gets lost comes with a later bet.
void playForJackpot(int slotMachineIndex, double bet, ShowJackpot show);
// Asks for what the lost answers have won: whoever has nothing left to bet would never hear of it.
void collectTierJackpots();

// Credits the chips of an answer and keeps the jackpots in it; nothing when the claim that it was asked for
// under is closed already, or cannot be closed yet.
struct JackpotClaim {
    std::string name, number;       // see PlayerWallet::openClaim
    std::function<Json()> winners;  // of this jackpot, the newest first
};
JackpotWin takeJackpot(const Json& answer, double chips, const JackpotClaim& claim);

// Over the whole machine, until it has been seen or tapped away; then `seen`.
void celebrateJackpot(double chips, std::function<void()> seen);
// By `show`, else over whatever screen stands.
void tellOfJackpot(const JackpotWin& win, const ShowJackpot& show);
