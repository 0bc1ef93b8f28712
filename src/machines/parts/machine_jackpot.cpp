#include "machines/parts/machine_jackpot.h"

#include <fmt/format.h>

#include "base/random.h"
#include "data/game_feeds.h"
#include "data/game_machines.h"
#include "data/player_identity.h"
#include "data/player_wallet.h"
#include "net/url_request.h"

namespace {

// "won jackpot 16 <of which spin>"
constexpr std::string_view wonJackpot = "won jackpot ";

int machineOf(const std::string& claim) { return std::stoi(claim.substr(wonJackpot.size())); }

Json winnersOf(int slotMachineIndex) {
    const auto key = GameMachines::instance().progressiveJackpotKeyForSlotMachine(slotMachineIndex);
    return GameFeeds::instance().progressiveJackpotLeaderboardForKey(key.value_or(""));
}

std::string playerToken() { return PlayerIdentity::instance().remotePlayerToken(); }

void showPots(const std::string& reply) {
    if (reply == URLRequest::FAILED_MSG || !GameConfiguration::exists()) return;
    const Json answer = parseObject(reply);
    const Json* jackpots = findMember(answer, "pj_data");
    if (!jackpots) return;
    GameFeeds::instance().setProgressiveJackpotData(*jackpots);
    GameFeeds::progressiveJackpotDataUpdated.raise();
}

// Each under the number that it was won with, so asking often does no harm. An answer that cannot be read is
// none: the jackpot stays owed.
void collect(const std::map<std::string, std::string>& claims, const ShowJackpot& show) {
    for (const auto& [claim, number] : claims) {
        const int machine = machineOf(claim);
        URLRequest::collectProgressiveJackpotForSlotMachine(machine, playerToken(), number)
            .then([claim, number, machine, show](const std::string& reply) {
                if (reply == URLRequest::FAILED_MSG || !PlayerState::exists()) return;
                const Json answer = parseObject(reply);
                const JackpotClaim owed{claim, number, [machine] { return winnersOf(machine); }};
                tellOfJackpot(takeJackpot(answer, readDouble(answer, "pj_payout"), owed), show);
            });
    }
}

}  // namespace

void PotReports::report(int slotMachineIndex, const ShowJackpot& show) {
    if (!last_ || last_->isDone()) {
        last_ = URLRequest::updateProgressiveJackpotForSlotMachine(slotMachineIndex, 1, playerToken());
        last_->then(showPots);
    }
    // Noted now: what the next spin wins is not to be asked for while its reels turn. The server pays whoever
    // asks: when somebody else plays by then, the lobby does it once the winner is back.
    last_->then([won = PlayerWallet::instance().openClaims(wonJackpot), winner = playerToken(),
                 show](const std::string&) {
        if (!PlayerState::exists() || PlayerIdentity::instance().isSigningIn()) return;
        if (playerToken() == winner) collect(won, show);
    });
}

void oweMachineJackpot(int slotMachineIndex) {
    PlayerWallet::instance().openClaim(fmt::format("{}{} {}", wonJackpot, slotMachineIndex, newGuid()));
}

void collectMachineJackpots() {
    collect(PlayerWallet::instance().openClaims(wonJackpot), [](const JackpotWin&) { return false; });
}
