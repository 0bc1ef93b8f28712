// What every machine returns, measured by playing its sheet: machines with one sheet are played once, each
// choice of free spins by itself. A Wheel machine's jackpot is new in "return", and as old as it gets in
// "with all".
//
//   ./bench returns [million spins for each sheet]
#include <fmt/format.h>

#include <algorithm>
#include <iostream>

#include "base/files.h"
#include "machines/data/themes/machine_rows.h"
#include "machines/spin/odds.h"

namespace {

struct Returns {
    std::vector<Odds> choices;  // one, unless the player may choose
    double withTreasure = 0;    // of a new player: treasure and bonus pool, too
    double withAll = 0;         // the best choice, all stars, the oldest jackpot

    double lowest() const { return std::ranges::min(choices, {}, &Odds::returned).returned; }
    double highest() const { return std::ranges::max(choices, {}, &Odds::returned).returned; }
};

int starsOf(const Json& row) { return static_cast<int>(readList(row, "levels", Json::array()).size()); }

// With all that it gives at its usual bet. One thread, since the bonus pool is kept from game to game.
double measureGifts(const ClassicMachine& machine, std::int64_t spins) {
    const auto play = [&, pool = BonusSymbols{}](Random& random) mutable {
        return GameWin{machine.chipsOf(machine.play(random, pool), machine.usualBet) / machine.usualBet};
    };
    return measureOdds([&] { return play; }, spins, 1, 1).returned;
}

Returns measureClassic(const Json& gameData, const Json& row, std::int64_t spins) {
    const ClassicMachine machine(gameData, row), upgraded(gameData, row, starsOf(row));
    const auto lines = [&] {
        return [&, pool = BonusSymbols{}](Random& random) mutable { return machine.play(random, pool = {}); };
    };
    return {{measureOdds(lines, spins, 1)}, measureGifts(machine, spins), measureGifts(upgraded, spins)};
}

Odds measureChoice(const SpinSheet& sheet, double betBase, std::int64_t spins, BonusChoice choice) {
    const auto newPlayer = [&] {
        return [&, scratch = SpinResult{}](Random& random) mutable {
            return playWholeGame(sheet, betBase, random, scratch, choice);
        };
    };
    return measureOdds(newPlayer, spins, 1);
}

Returns measureHighRoller(SlotFamily family, const Json& gen2data, std::int64_t spins) {
    const SpinSheet sheet = readSpinSheet(family, gen2data.at("gen2pars"));
    const JackpotWorth jackpot = jackpotWorth(sheet, gen2data.at("bets").at(0));
    Returns returns;
    for (const BonusChoice choice : bonusChoicesOf(sheet)) {
        Odds odds = measureChoice(sheet, readDouble(gen2data, "betBase"), spins, choice);
        returns.withAll = std::max(returns.withAll, odds.returned + odds.jackpotRate * jackpot.oldest);
        odds.returned += odds.jackpotRate * jackpot.fresh;
        returns.choices.push_back(odds);
    }
    returns.withTreasure = returns.highest();
    return returns;
}

// What the rewards of all levels give back of the bets that reach them.
double returnOfLevels(const Json& gameData) {
    const Json& levels = gameData.at("playerLevels");
    double rewards = 0;
    for (const Json& level : levels) rewards += readDouble(level, "levelUpReward");
    return rewards * readDouble(gameData, "deltaXPMultiplier") / readDouble(levels.back(), "requiredXP");
}

std::string rarity(double rate) { return rate > 0 ? fmt::format("{:.0f}", 1 / rate) : "-"; }

void print(int index, const std::string& name, const std::string& family, const Returns& returns) {
    for (const Odds& odds : returns.choices)
        fmt::print("{:3} {:24} {:15} {:7.4f} {:7.4f} {:8.4f} {:10.2f} {:>13} {:11.0f}\n", index, name, family,
                   odds.returned, odds.standardError, returns.withAll, 1 / odds.hitRate,
                   rarity(odds.freeSpinRate), odds.largestWin);
    std::fflush(stdout);
}

double rounded(double value) { return std::round(value * 1e4) / 1e4; }

}  // namespace

int main(int count, char** arguments) try {
    const std::int64_t spins = (count > 1 ? std::stoll(arguments[1]) : 4) * 1'000'000;
    const Json gameData = parseObject(readFile("build/content/game_data.json"));
    const MachineRows rows(readObject(gameData, "gen2SlotMachines", Json::object()));
    std::map<std::string, Returns> known;
    double lowest = 9, highest = 0, choice = 0, withTreasure = 0, withAll = 0;
    fmt::print("{:>3} {:24} {:15} {:>7} {:>7} {:>8} {:>10} {:>11} {:>11}\n", "", "machine", "family",
               "return", "+-", "with all", "a hit in", "free spins in", "largest win");
    for (const auto& [key, row] : gameData.at("slotMachines").items()) {
        const int index = std::stoi(key.substr(key.find_last_not_of("0123456789") + 1));
        const Json* gen2data = findMember(row, "gen2data");
        const std::string family =
            gen2data ? std::string(familyName(themeOf(*rows.row(index))->family)) : "classic";
        const std::string sheet =
            family + compactJson(gen2data ? gen2data->at("gen2pars") : row.at("parsChoices"));
        if (!known.contains(sheet))
            known[sheet] = gen2data ? measureHighRoller(*familyFromName(family), *gen2data, spins)
                                    : measureClassic(gameData, row, spins);
        const Returns& returns = known[sheet];
        print(index, readText(row, "name"), family, returns);
        lowest = std::min(lowest, returns.lowest()), highest = std::max(highest, returns.highest());
        if (returns.choices.size() > 1) choice = std::max(choice, returns.highest());
        withTreasure = std::max(withTreasure, returns.withTreasure);
        withAll = std::max(withAll, returns.withAll);
    }
    std::cout << compactJson({{"machines", gameData.at("slotMachines").size()},
                              {"sheets", known.size()},
                              {"lowestReturn", rounded(lowest)},
                              {"highestReturn", rounded(highest)},
                              {"highestWithTreasureAndPool", rounded(withTreasure)},
                              {"highestChoice", rounded(choice)},
                              {"highestWithAll", rounded(withAll + returnOfLevels(gameData))}})
              << std::endl;
    return 0;
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
