// What a spin costs in the player's state, and what a save costs with as many machines as the game has.
#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <iostream>

#include "data/data_links.h"
#include "data/game_data.h"
#include "data/player_data.h"
#include "engine/engine.h"
#include "engine/errors.h"
#include "engine/names.h"
#include "engine/storage.h"

namespace {

constexpr int machines = 150;

Json documentWithMachines() {
    Json document = parseJson(R"({"gameDataVersion":1,"minPlayerLevel":1,"playerBets":[1,2,5,10,25,50],
        "initialChips":100000000,"deltaXPMultiplier":1,"deltaXPCap":0,"walletToBetRatio":100,
        "slotMachineConstants":{"bonusTTL":86400}})");
    for (int level = 0; level < 300; ++level) {
        document["playerLevels"].push_back({{"requiredXP", 1000.0 * level * level}, {"maxBetIndex", 6}});
    }
    for (int i = 0; i < machines; ++i) {
        document["slotMachines"][fmt::format("m.SlotMachine{}", i)] = {
            {"name", fmt::format("Machine {}", i)}, {"requiredPlayerLevel", i}, {"startingBonusPool", 1000}};
    }
    return document;
}

// The middle of many runs: others may be using the machine.
double medianSeconds(int runs, const std::function<void()>& work) {
    using Clock = std::chrono::steady_clock;
    std::vector<double> seconds;
    for (int i = 0; i < runs; ++i) {
        const auto start = Clock::now();
        work();
        seconds.push_back(std::chrono::duration<double>(Clock::now() - start).count());
    }
    std::nth_element(seconds.begin(), seconds.begin() + runs / 2, seconds.end());
    return seconds[static_cast<std::size_t>(runs / 2)];
}

// All that a machine screen changes for one spin with a small win.
void spin(PlayerData& player, int machine) {
    player.deductBet(400, machine);
    player.incrementSpins();
    player.incrementLifetimeSpinsForSlotMachine(machine);
    player.incrementSpinsSinceSessionStart();
    player.updateFavoriteMachinesSessionWithBet(400, machine);
    player.addPayout(350, false, machine);
    player.addXP(400, machine);
    player.addBonusPoolChips(4, machine);
}

}  // namespace

int main() {
    const std::string folder =
        std::filesystem::temp_directory_path() / fmt::format("bench-data-{}/", newGuid());
    double spinMicroseconds = 0, saveMilliseconds = 0, syncMilliseconds = 0;
    {
        Engine engine({.dataFolder = folder, .assetFolder = folder, .headless = true, .virtualClock = true});
        setLogOn(false);
        DataLinks& links = dataLinks();
        const auto user = std::make_shared<FacebookUserData>();
        user->extID = "fb:1";
        links.signedInUser = [=] { return user; };
        ServerReply answer;
        links.requests.getPlayerAndGameDataForIdent = [&](const auto&, const auto&, const auto&, bool, bool,
                                                          const ServerReply& reply) { answer = reply; };
        links.requests.syncDataForPlayerWithToken = [&](const auto&, const auto&, const auto&,
                                                        const ServerReply& reply) { answer = reply; };
        GameData::instance().useDocument(documentWithMachines());
        PlayerData& player = PlayerData::instance();
        player.loadRemotePlayerAndGameDataWithFBConnectBonus(false);
        answer(R"({"token":"fb:1"})");

        constexpr int spinsInARun = 100;
        spinMicroseconds = 1e6 / spinsInARun * medianSeconds(500, [&] {
                               for (int i = 0; i < spinsInARun; ++i) spin(player, i);
                           });
        saveMilliseconds = 1e3 * medianSeconds(200, [&] {
                               player.setAwardedBonusForSlotMachine(3);  // so that both files are written
                               spin(player, 3);
                               player.save();
                           });
        syncMilliseconds = 1e3 * medianSeconds(200, [&] {
                               spin(player, 3);
                               player.sync();
                               answer("{}");
                           });
        PlayerData::Reset();
        GameData::Reset();
    }
    std::filesystem::remove_all(folder);
    std::cout << fmt::format(
        "a spin's changes {:.2f} us; saving {:.2f} ms, synchronising {:.2f} ms with {} machines\n",
        spinMicroseconds, saveMilliseconds, syncMilliseconds, machines);
    std::cout << compactJson({{"spinMicroseconds", spinMicroseconds}, {"saveMilliseconds", saveMilliseconds}})
              << std::endl;
}
