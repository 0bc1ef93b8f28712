// How guests fare: simulated players with the first chips, who play an hour a day, take its gifts, change the
// machine now and then and play the bet that the game offers them.
//
//   ./bench economy [players]
#include <fmt/format.h>

#include <algorithm>
#include <iostream>

#include "base/files.h"
#include "machines/data/themes/machine_rows.h"
#include "machines/spin/odds.h"

namespace {

constexpr int spinsInAnHour = 600, spinsAtOneMachine = 60, days = 30;

struct PlayedMachine {
    int level = 0;                                   // that unlocks it
    std::vector<double> bets;                        // classic machines: up to their usual one
    std::function<double(Random&)> playInTotalBets;  // one paid spin with all that follows
};

class Casino {
public:
    explicit Casino(const Json& gameData)
        : gameData_(gameData), rows_(readObject(gameData, "gen2SlotMachines")) {
        for (const auto& [key, row] : gameData.at("slotMachines").items()) {
            const int index = std::stoi(key.substr(key.find_last_not_of("0123456789") + 1));
            machines.push_back(row.contains("gen2data") ? highRoller(index, row) : classic(row));
        }
        for (const Json& level : gameData.at("playerLevels")) {
            thresholds.push_back(readDouble(level, "requiredXP"));
            rewards.push_back(readDouble(level, "levelUpReward"));
        }
    }
    double number(const char* key) const { return readDouble(gameData_, key); }

    // Of a day on which the wheel is turned twice; every so many turns it is the large one.
    double dailyGifts() const {
        const Json& bonuses = gameData_.at("periodicBonusConfiguration");
        const double ordinary = averageWedge("bonusWheelWedges"),
                     large = averageWedge("bonusWheelSuperWedges");
        const int interval = readInt(gameData_.at("slotMachineConstants"), "bonusWheelSuperInterval");
        return readDouble(bonuses.at("Daily_Bonus_Chips"), "amount") +
               readDouble(bonuses.at("Weekly_Bonus_Chips"), "amount") / 7 +
               2 * (ordinary * interval + large) / (interval + 1);
    }

    std::vector<PlayedMachine> machines;
    std::vector<double> thresholds, rewards;

private:
    PlayedMachine highRoller(int index, const Json& row) {
        const Json& data = row.at("gen2data");
        auto sheet = std::make_shared<SpinSheet>(
            readSpinSheet(themeOf(*rows_.row(index))->family, data.at("gen2pars")));
        return {0, data.at("bets"), [sheet, betBase = readDouble(data, "betBase")](Random& random) {
                    SpinResult scratch;
                    return playWholeGame(*sheet, betBase, random, scratch).totalBets;
                }};
    }
    PlayedMachine classic(const Json& row) {
        Json document = row;
        document["payLines"] = gameData_.at("payLines");
        document["slotMachineConstants"] = gameData_.at("slotMachineConstants");
        auto sheet = std::make_shared<ClassicSheet>(readClassicSheet(document));
        const double lines = static_cast<double>(sheet->lines.size());
        return {readInt(row, "requiredPlayerLevel", 0),
                {readDouble(row, "defaultBet") * lines},
                [sheet](Random& random) { return playWholeGame(*sheet, random).totalBets; }};
    }

    double averageWedge(const char* key) const {
        double chips = 0, weight = 0;
        for (const Json& wedge : gameData_.at(key)) {
            chips += wedge.at(0).get<double>() * wedge.at(1).get<double>();
            weight += wedge.at(0).get<double>();
        }
        return chips / weight;
    }

    const Json& gameData_;
    MachineRows rows_;
};

struct Guest {
    double chips, experience = 0;
    int level = 1;
};

// The bet nearest to the part of the wallet that the game suggests, or a lower one that can be paid.
double offeredBet(const PlayedMachine& machine, double chips, double walletToBetRatio) {
    const double wished = chips / walletToBetRatio;
    double best = machine.bets[0];
    for (const double bet : machine.bets)
        if (bet <= chips && std::abs(bet - wished) < std::abs(best - wished)) best = bet;
    return best;
}

void spinOnce(const Casino& casino, const PlayedMachine& machine, double bet, Guest& guest, Random& random) {
    guest.chips += bet * (machine.playInTotalBets(random) - 1);
    guest.experience += bet;
    while (guest.level + 1 < static_cast<int>(casino.thresholds.size()) &&
           guest.experience >= casino.thresholds[guest.level])
        guest.chips += casino.rewards[guest.level++];
}

// False when it ended early, because no machine could be paid any more.
bool playAnHour(const Casino& casino, Guest& guest, Random& random) {
    for (int spins = 0; spins < spinsInAnHour;) {
        const auto& machine = casino.machines[random.randomInt(0, static_cast<int>(casino.machines.size()))];
        if (machine.level > guest.level) continue;
        const double bet = offeredBet(machine, guest.chips, casino.number("walletToBetRatio"));
        for (int i = 0; i < spinsAtOneMachine && guest.chips >= bet; ++i, ++spins)
            spinOnce(casino, machine, bet, guest, random);
        if (guest.chips < 100) return false;  // the lowest bet of most machines
    }
    return true;
}

double middle(std::vector<double> values, double share = .5) {
    const auto at =
        values.begin() + static_cast<std::ptrdiff_t>(share * static_cast<double>(values.size() - 1));
    std::nth_element(values.begin(), at, values.end());
    return *at;
}

}  // namespace

int main(int count, char** arguments) try {
    const int players = count > 1 ? std::stoi(arguments[1]) : 2000;
    const Json gameData = parseObject(readFile("build/content/game_data.json"));
    const Casino casino(gameData);
    std::vector<Guest> guests(players, {casino.number("initialChips")});
    Json figures{{"players", players}};
    for (int day = 1; day <= days; ++day) {
        std::vector<double> levels, chips;
        int early = 0;
        for (int i = 0; i < players; ++i) {
            Random random(day * 1'000'000 + i);
            if (day > 1) guests[i].chips += casino.dailyGifts();
            early += !playAnHour(casino, guests[i], random);
            levels.push_back(guests[i].level), chips.push_back(guests[i].chips);
        }
        if (day == 1)
            figures.update({{"brokeInTheFirstHour", double(early) / players},
                            {"levelAfterAnHour", middle(levels)},
                            {"chipsAfterAnHour", std::round(middle(chips))}});
        if (day > 5 && day % 5) continue;
        fmt::print(
            "day {:2}: level {:2.0f} ({:.0f} to {:.0f}), chips {:7.0f} ({:.0f} to {:.0f}), {:4.1f} % ran "
            "out\n",
            day, middle(levels), middle(levels, .1), middle(levels, .9), middle(chips), middle(chips, .1),
            middle(chips, .9), 100. * early / players);
    }
    std::cout << compactJson(figures) << std::endl;
    return 0;
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
