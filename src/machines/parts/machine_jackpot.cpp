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

}  // namespace

void feedMachineJackpot(int slotMachineIndex) {
    URLRequest::updateProgressiveJackpotForSlotMachine(slotMachineIndex, 1, playerToken())
        .then([](const std::string& reply) {
            if (reply == URLRequest::FAILED_MSG || !GameConfiguration::exists()) return;
            const Json answer = parseObject(reply);
            const Json* jackpots = findMember(answer, "pj_data");
            if (!jackpots) return;
            GameFeeds::instance().setProgressiveJackpotData(*jackpots);
            GameFeeds::progressiveJackpotDataUpdated.raise();
        });
}

void oweMachineJackpot(int slotMachineIndex) {
    PlayerWallet::instance().openClaim(fmt::format("{}{} {}", wonJackpot, slotMachineIndex, newGuid()));
}

// An answer that cannot be read is none: the jackpot stays owed.
void collectMachineJackpots(const ShowJackpot& show) {
    for (const auto& [claim, number] : PlayerWallet::instance().openClaims(wonJackpot)) {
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
