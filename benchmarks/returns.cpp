// What every machine returns, measured by playing it: machines with one sheet are played once, each choice of
// free spins by itself, and classic ones whose lines can be chosen on a single line, too. "return" is what
// the reels pay, a Wheel machine's jackpot included as it begins; "with all" adds the rest that a player can
// have there: all stars, chests, full pools, jackpots as old as they get, and the rewards of the levels in
// the long run, while an event makes them come sooner.
//
//   ./bench returns [million spins for each sheet]
#include "benchmarks/aims.h"
#include "benchmarks/live_month.h"
#include "benchmarks/measured_machines.h"
#include "benchmarks/opened_game_data.h"
#include "machines/spin/odds.h"
#include "server/jackpots.h"

namespace {

constexpr Aim aims[] = {{"lowestReturn", .9, 1},
                        {"lowestChoice", .92, .96},
                        {"highestChoice", .92, .96},
                        {"highestWithOldJackpot", 0, .978},
                        {"highestWithAll", 0, .9999}};

struct Returns {
    std::vector<Odds> choices;  // one, unless the player may choose
    std::optional<Odds> onOneLine;
    double withTreasure = 0;    // of a new player
    double withOldJackpot = 0;  // of a Wheel machine
    double withAll = 0;

    double lowest() const {
        const double least = std::ranges::min(choices, {}, &Odds::returned).returned;
        return onOneLine ? std::min(least, onOneLine->returned) : least;
    }
    double highest() const { return std::ranges::max(choices, {}, &Odds::returned).returned; }
};

class Measurement {
public:
    explicit Measurement(std::int64_t spins) : spins_(spins) {}

    Returns classic(int index) const {
        const MeasuredClassic machine(index);
        Returns returns{.choices = {play(machine, 0, false)},
                        .withTreasure = play(machine, 0, true).returned};
        if (machine.letsChooseLines())  // it wins rarely and much: fewer spins would prove little
            returns.onOneLine = play(MeasuredClassic(index, "normal", 1), 0, false, 4);
        for (const auto& [choice, sheet] : GameMachines::instance().parsChoicesForSlotMachine(index)->items())
            if (!choice.ends_with("_tumble"))  // all but the usual one come with events
                returns.withAll = std::max(returns.withAll, withAll(index, MeasuredClassic(index, choice)));
        return returns;
    }

    Returns highRoller(const MeasuredHighRoller& machine) const {
        const JackpotWorth jackpot = machine.jackpot();
        Returns returns;
        for (const BonusChoice choice : bonusChoicesOf(machine.sheet())) {
            const auto newPlayer = [&] {
                return [&](Random& random) { return machine.play(random, choice); };
            };
            Odds odds = measureOdds(newPlayer, spins_, 1);
            const double old = odds.returned + odds.jackpotRate * jackpot.oldest;
            if (jackpot.oldest > 0) returns.withOldJackpot = old;
            returns.withAll = std::max(returns.withAll, old + odds.experience * levels_);
            odds.returned += odds.jackpotRate * jackpot.fresh;
            returns.choices.push_back(odds);
        }
        if (machine.playsForSharedJackpots()) returns.withAll += Jackpots::share;
        returns.withTreasure = returns.highest();
        return returns;
    }

private:
    Odds play(const MeasuredClassic& machine, int stars, bool withGifts, int times = 1) const {
        const double bet = machine.usualBet();
        const auto newPlayer = [&] {
            return [&, visitor = ClassicVisitor{.stars = stars}](Random& random) mutable {
                ClassicGameWin win = machine.play(bet, visitor, random);
                if (withGifts) win.totalBets += win.gifts / bet;
                return win;
            };
        };
        return measureOdds(newPlayer, times * spins_, 1);
    }
    double withAll(int index, const MeasuredClassic& machine) const {
        const Odds best = play(machine, machine.mostStars(), true);
        return best.returned + best.jackpotRate * oldestPot(index) / machine.usualBet() +
               best.experience * levels_ + (machine.playsForSharedJackpots() ? Jackpots::share : 0);
    }
    // In chips, of a classic machine with a pot of its own.
    double oldestPot(int index) const {
        const JackpotRule* pot =
            served_.jackpotOfMachine(*GameMachines::instance().slotMachineKeyFromIndex(index));
        return pot ? pot->seed * Jackpots::largestSeeds : 0;
    }

    // What the rewards of all levels give back of the bets that reach them.
    static double returnOfLevels() {
        const GameEconomy& economy = GameEconomy::instance();
        const int first = economy.minPlayerLevel(),
                  last = first + static_cast<int>(economy.playerLevels()->size()) - 1;
        double rewards = 0;
        for (int level = first; level <= last; ++level) rewards += economy.rewardForPlayerLevel(level);
        return rewards * economy.deltaXPMultiplier() / economy.requiredXPForPlayerLevel(last);
    }

    std::int64_t spins_;
    GameDocument served_{OpenedGameData::file};
    double levels_ = returnOfLevels() * LiveMonth().mostExperience();
};

std::string rarity(double rate) { return rate > 0 ? fmt::format("{:.0f}", 1 / rate) : "-"; }

void print(int index, std::string_view family, const Returns& returns) {
    const auto printRow = [index](std::string_view kind, const Odds& odds, const std::string& withAll) {
        fmt::print("{:3} {:24} {:15} {:7.4f} {:7.4f} {:>8} {:10.2f} {:>13} {:11.0f}\n", index,
                   GameMachines::instance().nameForSlotMachine(index), kind, odds.returned,
                   odds.standardError, withAll, 1 / odds.hitRate, rarity(odds.freeSpinRate), odds.largestWin);
    };
    for (const Odds& odds : returns.choices) printRow(family, odds, fmt::format("{:.4f}", returns.withAll));
    if (returns.onOneLine) printRow("on one line", *returns.onOneLine, "-");
    std::fflush(stdout);
}

double rounded(double value) { return std::round(value * 1e4) / 1e4; }

}  // namespace

int main(int count, char** arguments) try {
    const OpenedGameData opened;
    const GameMachines& game = GameMachines::instance();
    const Measurement measurement((count > 1 ? std::stoll(arguments[1]) : 4) * 1'000'000);
    const MachineRows rows(readObject(game.getGameData(), "gen2SlotMachines", Json::object()));
    std::map<std::string, Returns> known;
    Returns best;
    double lowest = 9, highest = 0, lowestChoice = 9, highestChoice = 0;
    fmt::print("{:>3} {:24} {:15} {:>7} {:>7} {:>8} {:>10} {:>11} {:>11}\n", "", "machine", "family",
               "return", "+-", "with all", "a hit in", "free spins in", "largest win");
    for (const std::string& key : game.slotMachineKeys()) {
        const int index = game.slotMachineIndexFromKey(key);
        const Json* data = game.gen2SlotMachineDataForSlotMachine(index);
        const std::string_view family = data ? familyName(themeOf(*rows.row(index))->family) : "classic";
        const std::string sheet =
            std::string(family) +
            compactJson(data ? data->at("gen2pars") : *game.parsChoicesForSlotMachine(index));
        if (!known.contains(sheet))
            known[sheet] = data ? measurement.highRoller({index, rows}) : measurement.classic(index);
        const Returns& returns = known[sheet];
        print(index, family, returns);
        lowest = std::min(lowest, returns.lowest()), highest = std::max(highest, returns.highest());
        if (returns.choices.size() > 1) {
            lowestChoice = std::min(lowestChoice, returns.lowest());
            highestChoice = std::max(highestChoice, returns.highest());
        }
        best.withTreasure = std::max(best.withTreasure, returns.withTreasure);
        best.withOldJackpot = std::max(best.withOldJackpot, returns.withOldJackpot);
        best.withAll = std::max(best.withAll, returns.withAll);
    }
    return report({{"machines", game.slotMachineCount()},
                   {"sheets", known.size()},
                   {"lowestReturn", rounded(lowest)},
                   {"highestReturn", rounded(highest)},
                   {"highestWithTreasureAndPool", rounded(best.withTreasure)},
                   {"lowestChoice", rounded(lowestChoice)},
                   {"highestChoice", rounded(highestChoice)},
                   {"highestWithOldJackpot", rounded(best.withOldJackpot)},
                   {"highestWithAll", rounded(best.withAll)}},
                  aims);
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
