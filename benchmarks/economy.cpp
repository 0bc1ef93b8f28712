// How players fare. Guests begin with the first chips, play an hour a day, take its gifts, change the machine
// now and then and play the bet that the game offers them. Others have a million chips and one strategy each:
// they play it for 48 hours, without gifts.
//
//   ./bench economy [guests]
#include <fmt/format.h>

#include <algorithm>
#include <future>
#include <iostream>
#include <set>

#include "base/files.h"
#include "machines/data/themes/machine_rows.h"
#include "machines/spin/odds.h"

namespace {

constexpr int spinsInAnHour = 600, spinsAtOneMachine = 60, days = 30;
constexpr int strategists = 100, spinsOfAStrategy = 48 * 1200;  // nobody spins faster
constexpr double strategyChips = 1e6, strategyWalletToBet = 400;

struct Star {
    int items;     // of each kind
    double chips;  // on reaching it
};

struct PlayedMachine {
    std::string name;
    int level = 0;             // that unlocks it
    std::vector<double> bets;  // classic machines: their usual one
    std::vector<Star> stars;
    // One paid spin with all that follows: chips won. Counts the chests that it opens.
    std::function<double(double bet, Random&, int& chests)> play;
};

struct Collection {
    std::array<int, 4> items{};
    std::size_t stars = 0;
};

struct Guest {
    double chips, experience = 0;
    int level = 1;
    std::map<const PlayedMachine*, Collection> collections;
};

class Casino {
public:
    explicit Casino(const Json& gameData)
        : gameData_(gameData), rows_(readObject(gameData, "gen2SlotMachines")) {
        for (const auto& [key, row] : gameData.at("slotMachines").items())
            machines.push_back(row.contains("gen2data") ? highRoller(row, sheetOf(key, row)) : classic(row));
        for (const Json& level : gameData.at("playerLevels")) {
            thresholds.push_back(readDouble(level, "requiredXP"));
            rewards.push_back(readDouble(level, "levelUpReward"));
        }
        for (const Json& box : gameData.at("treasureBoxChoices")) {
            boxWeights_.push_back(box.at(0));
            boxItems_.push_back(readInt(box.at(1), "CollectionTreasure"));
        }
    }
    double number(const char* key) const { return readDouble(gameData_, key); }

    // Of a day with an hour of play, on which the wheel is turned twice; every so many turns it is the large
    // one.
    double dailyGifts() const {
        const Json& bonuses = gameData_.at("periodicBonusConfiguration");
        const double ordinary = averageWedge("bonusWheelWedges"),
                     large = averageWedge("bonusWheelSuperWedges");
        const int interval = readInt(gameData_.at("slotMachineConstants"), "bonusWheelSuperInterval");
        const Json& tokens = bonuses.at("Bonus_FS_Tokens");
        const double tokenSpins = readDouble(tokens, "amount") * 3600 / readDouble(tokens, "cooldown");
        return readDouble(bonuses.at("Daily_Bonus_Chips"), "amount") +
               readDouble(bonuses.at("Weekly_Bonus_Chips"), "amount") / 7 +
               tokenSpins * number("dailyFreeSpinTokensBetAmount") * .94 +
               2 * (ordinary * interval + large) / (interval + 1);
    }

    // The items of a chest, and the chips of a star that they complete.
    double openChest(const PlayedMachine& machine, Collection& collection, Random& random) const {
        for (int left = boxItems_[pickWeighted(random, boxWeights_)]; left > 0; --left)
            ++collection.items[random.randomInt(0, static_cast<int>(collection.items.size()))];
        if (collection.stars == machine.stars.size()) return 0;
        const Star& next = machine.stars[collection.stars];
        if (std::ranges::min(collection.items) < next.items) return 0;
        for (int& items : collection.items) items -= next.items;
        ++collection.stars;
        return next.chips;
    }

    // Its jackpot is always as old as it gets. `first`: the outcome of the paid spin.
    PlayedMachine highRoller(const Json& row, const std::shared_ptr<const SpinSheet>& sheet,
                             BonusChoice choice = BonusChoice::ByChance,
                             const ForcedSpin* first = nullptr) const {
        const Json& data = row.at("gen2data");
        const std::vector<double> bets = data.at("bets");
        return {readText(row, "name"),
                0,
                bets,
                {},
                [=, base = readDouble(data, "betBase"), jackpot = jackpotWorth(*sheet, bets[0]).oldest,
                 scratch = SpinResult{}](double bet, Random& random, int&) mutable {
                    const GameWin win = playWholeGame(*sheet, base, random, scratch, choice, first);
                    return bet * (win.totalBets + (win.timedJackpot ? jackpot : 0));
                }};
    }

    PlayedMachine classic(const Json& row, std::size_t stars = 0) const {
        const auto machine = std::make_shared<ClassicMachine>(gameData_, row, static_cast<int>(stars));
        PlayedMachine played{
            readText(row, "name"),
            readInt(row, "requiredPlayerLevel", 0),
            {machine->usualBet},
            {},
            [machine, pool = BonusSymbols{}](double bet, Random& random, int& chests) mutable {
                const GameWin win = machine->play(random, pool);
                chests = win.chests;
                return machine->chipsOf(win, bet);
            }};
        const Json levels = readList(row, "levels", Json::array());
        for (std::size_t next = stars; next < levels.size(); ++next)
            played.stars.push_back({levels[next].at("requiredResources").front(),
                                    readDouble(levels[next].at("resources"), "Resource.CasinoChips")});
        return played;
    }

    std::shared_ptr<const SpinSheet> sheetOf(const std::string& key, const Json& row) const {
        const int index = std::stoi(key.substr(key.find_last_not_of("0123456789") + 1));
        return std::make_shared<SpinSheet>(
            readSpinSheet(themeOf(*rows_.row(index))->family, row.at("gen2data").at("gen2pars")));
    }

    std::vector<PlayedMachine> machines;
    std::vector<double> thresholds, rewards;

    std::vector<double> classicBets() const {  // on all lines
        std::vector<double> bets = gameData_.at("playerBets");
        for (double& bet : bets) bet *= static_cast<double>(gameData_.at("payLines").size());
        return bets;
    }

private:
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
    std::vector<int> boxWeights_, boxItems_;
};

// The bet nearest to this part of the wallet, or a lower one that can be paid.
double offeredBet(const PlayedMachine& machine, double chips, double walletToBetRatio) {
    const double wished = chips / walletToBetRatio;
    double best = machine.bets[0];
    for (const double bet : machine.bets)
        if (bet <= chips && std::abs(bet - wished) < std::abs(best - wished)) best = bet;
    return best;
}

// A spin that jumps several levels pays the last one's reward.
void gainExperience(const Casino& casino, double experience, Guest& guest) {
    const int before = guest.level;
    guest.experience += experience;
    while (guest.level + 1 < static_cast<int>(casino.thresholds.size()) &&
           guest.experience >= casino.thresholds[guest.level])
        ++guest.level;
    if (guest.level > before) guest.chips += casino.rewards[guest.level - 1];
}

void spinOnce(const Casino& casino, const PlayedMachine& machine, double bet, Guest& guest, Random& random) {
    int chests = 0;
    guest.chips += machine.play(bet, random, chests) - bet;
    for (; chests > 0; --chests)
        guest.chips += casino.openChest(machine, guest.collections[&machine], random);
    gainExperience(casino, bet * casino.number("deltaXPMultiplier"), guest);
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

// ---- Strategies

struct Strategy {
    std::string name;
    std::function<void(Guest&, Random&)> play;
};

// One machine all the time, at a small part of the wallet.
Strategy stayAt(const Casino& casino, const std::string& how, const PlayedMachine& machine) {
    return {machine.name + how, [&casino, machine](Guest& guest, Random& random) {
                for (int spin = 0; spin < spinsOfAStrategy && guest.chips >= machine.bets[0]; ++spin)
                    spinOnce(casino, machine, offeredBet(machine, guest.chips, strategyWalletToBet), guest,
                             random);
            }};
}

// What is paid in fixed chips, bonus pools and stars, costs one chip a spin; the last machines pay most.
void collectAtOneChip(const Casino& casino, Guest& guest, Random& random) {
    constexpr int spinsForAllStars = 5000;
    int spins = 0;
    for (auto machine = casino.machines.rbegin(); machine != casino.machines.rend(); ++machine)
        for (int left = spinsForAllStars; left > 0 && spins < spinsOfAStrategy; --left, ++spins) {
            if (guest.collections[&*machine].stars == machine->stars.size()) break;
            spinOnce(casino, *machine, 1, guest, random);
        }
}

// Eleven spins at the lowest bet, and the gift of the twelfth at the highest that still gets it.
Strategy meetNewPlayersBonus(const Casino& casino, const std::vector<PlayedMachine>& machines) {
    return {"new players' bonuses", [&casino, machines](Guest& guest, Random& random) {
                constexpr int spinsBefore = 11;
                for (const PlayedMachine& machine : machines) {
                    guest.chips -= spinsBefore * machine.bets[0];  // at worst
                    spinOnce(casino, machine, machine.bets[1], guest, random);
                }
            }};
}

// Whatever is better than usual: each choice of free spins, old jackpots, all stars, and what is paid once.
std::vector<Strategy> strategiesOf(const Casino& casino, const Json& gameData) {
    std::vector<Strategy> strategies{
        {"one chip a spin until all stars are there",
         [&](Guest& guest, Random& random) { collectAtOneChip(casino, guest, random); }}};
    std::vector<PlayedMachine> withBonus;
    std::set<std::string> known;
    for (const auto& [key, row] : gameData.at("slotMachines").items()) {
        const Json* data = findMember(row, "gen2data");
        const bool isNew =
            known.insert(compactJson(data ? data->at("gen2pars") : row.at("parsChoices"))).second;
        if (!data) {
            if (!isNew) continue;
            PlayedMachine machine = casino.classic(row, readList(row, "levels", Json::array()).size());
            machine.bets = casino.classicBets();
            strategies.push_back(stayAt(casino, ", all stars", machine));
            continue;
        }
        const auto sheet = casino.sheetOf(key, row);
        if (readBool(*data, "enabledNUEBonus", false))
            withBonus.push_back(
                casino.highRoller(row, sheet, BonusChoice::ByChance, sheet->findTest("nue_bonus")));
        const std::vector<BonusChoice> choices = bonusChoicesOf(*sheet);
        if (!isNew || (choices.size() == 1 && sheet->family != SlotFamily::Wheel)) continue;
        for (const BonusChoice choice : choices)
            strategies.push_back(stayAt(casino,
                                        choice == BonusChoice::First ? ", first choice" : ", second choice",
                                        casino.highRoller(row, sheet, choice)));
    }
    strategies.push_back(meetNewPlayersBonus(casino, withBonus));
    return strategies;
}

// Of the middle player's chips.
double growthOf(const Strategy& strategy) {
    std::vector<double> chips;
    for (int player = 0; player < strategists; ++player) {
        Random random(player + 1);
        Guest guest{strategyChips};
        strategy.play(guest, random);
        chips.push_back(guest.chips);
    }
    return middle(chips) / strategyChips;
}

double bestGrowth(const std::vector<Strategy>& strategies) {
    std::vector<std::future<double>> growths;
    for (const Strategy& strategy : strategies)
        growths.push_back(std::async(std::launch::async, growthOf, std::cref(strategy)));
    double best = 0;
    for (std::size_t i = 0; i < strategies.size(); ++i) {
        const double growth = growths[i].get();
        fmt::print("{:45} {:.2f} times the chips\n", strategies[i].name, growth);
        best = std::max(best, growth);
    }
    return best;
}

// Day by day; answers how the first one and the last one ended.
Json playDays(const Casino& casino, int players) {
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
    std::vector<double> chips;
    for (const Guest& guest : guests) chips.push_back(guest.chips);
    figures["chipsAfterAMonth"] = std::round(middle(chips));
    return figures;
}

}  // namespace

int main(int count, char** arguments) try {
    const Json gameData = parseObject(readFile("build/content/game_data.json"));
    const Casino casino(gameData);
    Json figures = playDays(casino, count > 1 ? std::stoi(arguments[1]) : 2000);
    figures["bestStrategyGrowth"] = std::round(bestGrowth(strategiesOf(casino, gameData)) * 100) / 100;
    std::cout << compactJson(figures) << std::endl;
    return 0;
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
