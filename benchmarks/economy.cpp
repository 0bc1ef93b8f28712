// How players fare. Guests of several habits begin with the first chips on any day of the month, sign in,
// take every gift, change the machine now and then and play the bet that the game offers them. Others have a
// million chips and one strategy each: they play it for 48 hours while experience counts most, without gifts.
//
//   ./bench economy [guests of each habit]
#include <numeric>
#include <set>
#include <thread>

#include "benchmarks/aims.h"
#include "benchmarks/live_month.h"
#include "benchmarks/measured_machines.h"
#include "benchmarks/opened_game_data.h"
#include "server/endpoints.h"
#include "server/jackpots.h"

namespace {

constexpr int days = 30, week = 7, spinsAtOneMachine = 60, spinsInAnHour = 1200;  // nobody spins faster
constexpr int strategists = 100, spinsOfAStrategy = 48 * spinsInAnHour;
constexpr double strategyChips = 1e6, strategyWalletToBet = 400;

constexpr Aim aims[] = {{"growthAfterAMonth", 2, 5},        {"daysWithoutChips", 0, .1},
                        {"daysWithoutChipsOfHeavy", 0, .1}, {"advancedInTheLastWeek", .9, 1},
                        {"bestStrategyGrowth", 0, 2},       {"usualBetsFromOneChip", 0, 200}};

// What a player has at one machine.
struct Visit {
    ClassicVisitor classic{};
    int spins = 0;
    bool hadBonus = false;
};

struct Win {
    double chips = 0, experience = 0;
};

struct Machine {
    std::string name;
    int level = 0;                                         // that unlocks it
    std::vector<double> bets;                              // classic machines: their usual one
    std::function<Win(double bet, Visit&, Random&)> play;  // a paid spin with all that follows
};

bool isClassic(const Machine& machine) { return machine.bets.size() == 1; }

struct Guest {
    double chips, experience = 0, nextLevelAt = 0;
    double experienceFactor = 1;  // of the day's event
    int level = 1, tokens = 0, turnsOfTheWheel = 0;
    std::map<const Machine*, Visit> visits{};
    int advances = 0;  // levels and stars
};

class Casino {
public:
    Casino() {
        for (const std::string& key : game().slotMachineKeys()) {
            const int index = game().slotMachineIndexFromKey(key);
            machines.push_back(game().isGen2SlotMachine(index) ? highRoller(index) : classic(index));
        }
        constexpr int turns = 20'000;  // drawn before, since guests play on all cores
        for (int isLarge = 0; isLarge < 2; ++isLarge) {
            const std::vector<double> wedges = bonuses().bonusWheelWedgeAmountsForSuperSpin(isLarge);
            for (int turn = 0; turn < turns; ++turn)
                wheel_[isLarge].push_back(wedges.at(
                    static_cast<std::size_t>(bonuses().randomBonusWheelWedgeIndexForSuperSpin(isLarge))));
        }
    }

    static const GameMachines& game() { return GameMachines::instance(); }
    static const GameBonuses& bonuses() { return GameBonuses::instance(); }
    static const GameEconomy& economy() { return GameEconomy::instance(); }

    // Its jackpot is always as old as it gets.
    Machine highRoller(int index, BonusChoice choice = BonusChoice::ByChance) const {
        const auto machine = std::make_shared<MeasuredHighRoller>(index, rows_);
        const int spinsUntilBonus = machine->givesNewPlayersBonus() ? bonuses().lifetimeSpinsUntilBonus() : 0;
        const auto play = [=, this, jackpot = machine->jackpot().oldest](double bet, Visit& visit,
                                                                         Random& random) -> Win {
            const bool isBonusDue = spinsUntilBonus > 0 && ++visit.spins >= spinsUntilBonus &&
                                    !visit.hadBonus && bet <= machine->bets()[1];
            const GameWin win =
                machine->play(random, choice, isBonusDue ? machine->sheet().findTest("nue_bonus") : nullptr);
            visit.hadBonus |= isBonusDue || win.freeSpins;
            return {bet * (win.totalBets + (win.jackpot ? jackpot : 0)) +
                        (machine->playsForSharedJackpots() ? sharedJackpots(bet, random) : 0),
                    bet * win.experience};
        };
        return {game().nameForSlotMachine(index), 0, machine->bets(), play};
    }

    SpinSheet sheetOf(int index) const { return MeasuredHighRoller(index, rows_).sheet(); }

    Machine classic(int index) const {
        const auto machine = std::make_shared<MeasuredClassic>(index);
        const auto play = [=, this](double bet, Visit& visit, Random& random) -> Win {
            const ClassicGameWin win = machine->play(bet, visit.classic, random);
            const double stars = win.gifts > 0 ? machine->redeemStars(visit.classic) : 0;
            return {bet * win.totalBets + win.gifts + stars +
                        (machine->playsForSharedJackpots() ? sharedJackpots(bet, random) : 0),
                    bet * win.experience};
        };
        return {game().nameForSlotMachine(index),
                game().requiredPlayerLevelForSlotMachine(index),
                {machine->usualBet()},
                play};
    }

    // Super wheels of an event don't count on the way to the next one.
    double turnWheel(bool isEvent, Guest& guest, Random& random) const {
        const bool isLarge = isEvent || guest.turnsOfTheWheel == bonuses().bonusWheelSuperInterval();
        if (!isEvent) guest.turnsOfTheWheel = isLarge ? 0 : guest.turnsOfTheWheel + 1;
        return wheel_[isLarge][static_cast<std::size_t>(
            random.randomInt(0, static_cast<int>(wheel_[isLarge].size())))];
    }

    static double periodicBonus(const char* key) {
        return readDouble(GameSettings::instance().periodicBonusConfiguration()->at(key), "amount");
    }

    // Daily and weekly bonus come from the device and once more by link, the gift from the inbox.
    static double giftsOf(int day) {
        const double weekly = day % week == 0 ? periodicBonus("Weekly_Bonus_Chips") : 0;
        return 2 * (periodicBonus("Daily_Bonus_Chips") + weekly) +
               economy().initialChips() * Endpoints::giftShare +
               (day == 0 ? economy().FBConnectBonusChips() : 0);
    }

    std::vector<Machine> machines;
    LiveMonth events;

private:
    // A pot is won as rarely as it is large.
    double sharedJackpots(double bet, Random& random) const {
        const JackpotRule* tier = served_.tierForBet(bet);
        return tier && random.randomFloat(0, 1) * tier->seed < bet * Jackpots::share ? tier->seed : 0;
    }

    MachineRows rows_{readObject(game().getGameData(), "gen2SlotMachines", Json::object())};
    GameDocument served_{OpenedGameData::file};
    std::array<std::vector<double>, 2> wheel_;
};

double offeredBet(const Machine& machine, double chips, double walletToBet) {
    return machine.bets[static_cast<std::size_t>(
        GameEconomy::closestIndexInBetAmounts(machine.bets, chips / walletToBet))];
}

// A spin that jumps several levels pays the last one's reward.
void gainExperience(double experience, Guest& guest) {
    const GameEconomy& economy = Casino::economy();
    guest.experience += experience * guest.experienceFactor * economy.deltaXPMultiplier();
    if (guest.experience < guest.nextLevelAt) return;
    const int level = economy.playerLevelForXP(guest.experience, guest.level);
    guest.nextLevelAt = economy.requiredXPForPlayerLevel(level + 1);
    if (level == guest.level) return;
    guest.level = level;
    guest.chips += economy.rewardForPlayerLevel(level);
    ++guest.advances;
}

void spinOnce(const Machine& machine, double bet, Guest& guest, Random& random) {
    Visit& visit = guest.visits[&machine];
    const int stars = visit.classic.stars;
    const Win win = machine.play(bet, visit, random);
    guest.chips += win.chips - bet;
    guest.advances += visit.classic.stars - stars;
    gainExperience(win.experience, guest);
}

// ---- Guests

struct Habit {
    const char* name;
    int sittings, spins;  // a day, each after a turn of the wheel; of a sitting
};
constexpr Habit habits[] = {
    {"twenty minutes a day", 1, 200}, {"an hour a day", 2, 300}, {"three hours at once", 1, 1800}};

// Tokens are played at the bet that the game gives them.
void playToken(const Machine& machine, Guest& guest, Random& random) {
    const GameEconomy& economy = Casino::economy();
    const double bet = isClassic(machine)
                           ? economy.dailyFreeSpinTokensBetAmount()
                           : machine.bets.at(static_cast<std::size_t>(economy.dailyFreeSpinTokensBetIndex()));
    guest.chips += bet;
    --guest.tokens;
    spinOnce(machine, bet, guest, random);
}

// False when it ended early, because no machine could be paid any more.
bool sit(const Casino& casino, int spinsWanted, Guest& guest, Random& random) {
    constexpr int spinsForTokens = 200;  // twenty minutes
    for (int spins = 0; spins < spinsWanted;) {
        const Machine& machine = casino.machines[static_cast<std::size_t>(
            random.randomInt(0, static_cast<int>(casino.machines.size())))];
        if (machine.level > guest.level) continue;
        const double bet = offeredBet(machine, guest.chips, Casino::economy().walletToBetRatio());
        for (int i = 0; i < spinsAtOneMachine && guest.chips >= bet; ++i) {
            spinOnce(machine, bet, guest, random);
            if (++spins % spinsForTokens == 0)
                guest.tokens += static_cast<int>(Casino::periodicBonus("Bonus_FS_Tokens"));
            while (guest.tokens > 0) playToken(machine, guest, random);
        }
        if (guest.chips < 100) return false;  // the lowest bet of most machines
    }
    return true;
}

struct Day {
    double chips, level, advances, ranOut;
};

std::vector<Day> liveAMonth(const Casino& casino, const Habit& habit, int number) {
    Random random(static_cast<std::uint64_t>(number) + 1);
    Guest guest{Casino::economy().initialChips()};
    std::vector<Day> month;
    for (int day = 0; day < days; ++day) {
        for (auto& [machine, visit] : guest.visits) visit.classic.pool = {};  // its time is over
        const int date = number + day;
        guest.experienceFactor = casino.events.experience(date);
        guest.chips += Casino::giftsOf(day);
        bool ranOut = false;
        for (int sitting = 0; sitting < habit.sittings; ++sitting) {
            guest.chips += casino.turnWheel(casino.events.turnsSuperWheels(date), guest, random);
            ranOut |= !sit(casino, habit.spins, guest, random);
        }
        month.push_back({guest.chips, double(guest.level), double(guest.advances), double(ranOut)});
    }
    return month;
}

double middle(std::vector<double> values, double share = .5) {
    const auto at =
        values.begin() + static_cast<std::ptrdiff_t>(share * static_cast<double>(values.size() - 1));
    std::nth_element(values.begin(), at, values.end());
    return *at;
}

// `job(i)` on all cores.
template <class Job>
auto onAllCores(int count, const Job& job) {
    std::vector<decltype(job(0))> results(static_cast<std::size_t>(count));
    std::atomic<int> next = 0;
    std::vector<std::jthread> workers;
    for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i)
        workers.emplace_back([&] {
            for (int number; (number = next++) < count;)
                results[static_cast<std::size_t>(number)] = job(number);
        });
    workers.clear();
    return results;
}

using Months = std::vector<std::vector<Day>>;

std::vector<double> allOn(int day, const Months& months, double Day::* figure) {
    std::vector<double> values;
    for (const auto& month : months) values.push_back(month[static_cast<std::size_t>(day)].*figure);
    return values;
}

double average(const std::vector<double>& values) {
    return std::accumulate(values.begin(), values.end(), 0.) / static_cast<double>(values.size());
}

double daysWithoutChips(const Months& months) {
    double sum = 0;
    for (int day = 0; day < days; ++day) sum += average(allOn(day, months, &Day::ranOut));
    return sum / days;
}

// Of those who reached a level or a star.
double advancedInTheLastWeek(const Months& months) {
    const auto advanced = std::ranges::count_if(
        months, [](const auto& month) { return month.back().advances > month[days - 1 - week].advances; });
    return static_cast<double>(advanced) / static_cast<double>(months.size());
}

void print(const Habit& habit, const Months& months) {
    fmt::print("{}: {:.1f} % of the days without chips\n", habit.name, 100 * daysWithoutChips(months));
    for (const int day : {0, 1, 2, 4, 9, 14, 19, 24, days - 1}) {
        const auto levels = allOn(day, months, &Day::level), chips = allOn(day, months, &Day::chips);
        fmt::print("  day {:2}: level {:2.0f} ({:.0f} to {:.0f}), chips {:7.0f} ({:.0f} to {:.0f})\n",
                   day + 1, middle(levels), middle(levels, .1), middle(levels, .9), middle(chips),
                   middle(chips, .1), middle(chips, .9));
    }
}

Months live(const Casino& casino, const Habit& habit, int guests) {
    Months months = onAllCores(guests, [&](int number) { return liveAMonth(casino, habit, number); });
    print(habit, months);
    return months;
}

// ---- Strategies

struct Strategy {
    std::string name;
    std::function<void(Guest&, Random&)> play;
};

// One machine all the time, at a small part of the wallet.
Strategy stayAt(std::string how, const Machine& machine, int stars = 0) {
    return {machine.name + std::move(how), [machine, stars](Guest& guest, Random& random) {
                guest.visits[&machine].classic.stars = stars;
                for (int spin = 0; spin < spinsOfAStrategy && guest.chips >= machine.bets[0]; ++spin)
                    spinOnce(machine, offeredBet(machine, guest.chips, strategyWalletToBet), guest, random);
            }};
}

// Respins give experience, too: nowhere do levels cost less. The first ones give most for it.
Strategy climbAt(const Machine& machine) {
    constexpr int goal = 30;
    constexpr double carefulWalletToBet = 2000;
    return {machine.name + ", levels", [machine](Guest& guest, Random& random) {
                for (int spin = 0; spin < spinsOfAStrategy && guest.level < goal; ++spin)
                    spinOnce(machine, offeredBet(machine, guest.chips, carefulWalletToBet), guest, random);
            }};
}

// What is paid in fixed chips, bonus pools and stars, costs one chip a spin; the last machines pay most.
void collectAtOneChip(const Casino& casino, Guest& guest, Random& random) {
    constexpr int spinsForAllStars = 5000;
    int spins = 0;
    for (auto machine = casino.machines.rbegin(); machine != casino.machines.rend(); ++machine) {
        if (!isClassic(*machine)) continue;
        const int& stars = guest.visits[&*machine].classic.stars;
        for (int left = spinsForAllStars; left > 0 && stars < Common::MAX_SLOT_MACHINE_LEVEL; --left)
            if (spins++ < spinsOfAStrategy) spinOnce(*machine, 1, guest, random);
    }
}

// The spins before it at the lowest bet, the gift at the highest that still gets it.
void meetNewPlayersBonus(const Casino& casino, Guest& guest, Random& random) {
    const int until = Casino::bonuses().lifetimeSpinsUntilBonus();
    for (const Machine& machine : casino.machines)
        for (int spin = 1; !isClassic(machine) && spin <= until; ++spin)
            spinOnce(machine, machine.bets[spin == until], guest, random);
}

// Whatever is better than usual: each choice of free spins, old jackpots, all stars, cheap levels, and what
// is paid once.
std::vector<Strategy> strategiesOf(const Casino& casino) {
    const auto with = [&](auto play) {
        return [&casino, play](Guest& guest, Random& random) { play(casino, guest, random); };
    };
    std::vector<Strategy> strategies{{"one chip a spin until all stars are there", with(collectAtOneChip)},
                                     {"new players' bonuses", with(meetNewPlayersBonus)}};
    std::set<std::string> known;
    for (const std::string& key : Casino::game().slotMachineKeys()) {
        const int index = Casino::game().slotMachineIndexFromKey(key);
        const Json* data = Casino::game().gen2SlotMachineDataForSlotMachine(index);
        const Json& sheet = data ? data->at("gen2pars") : *Casino::game().parsChoicesForSlotMachine(index);
        if (!known.insert(compactJson(sheet)).second) continue;
        if (!data) {
            Machine machine = casino.classic(index);
            const int lines = static_cast<int>(Casino::game().payLinesForSlotMachine(index)->size());
            if (!Casino::game().progressiveJackpotDefForSlotMachine(index))
                machine.bets = Casino::economy().totalBetsForPlayerLevel(1'000, lines);
            strategies.push_back(stayAt(", all stars", machine, MeasuredClassic(index).mostStars()));
            continue;
        }
        const SpinSheet spins = casino.sheetOf(index);
        if (spins.family == SlotFamily::ZuraRuza) strategies.push_back(climbAt(casino.highRoller(index)));
        const std::vector<BonusChoice> choices = bonusChoicesOf(spins);
        if (choices.size() == 1 && spins.family != SlotFamily::Wheel) continue;
        for (const BonusChoice choice : choices)
            strategies.push_back(stayAt(choice == BonusChoice::First ? ", first choice" : ", second choice",
                                        casino.highRoller(index, choice)));
    }
    return strategies;
}

// Of the middle player's chips.
double growthOf(const Strategy& strategy, double experienceFactor) {
    std::vector<double> chips;
    for (int player = 0; player < strategists; ++player) {
        Random random(static_cast<std::uint64_t>(player) + 1);
        Guest guest{.chips = strategyChips, .experienceFactor = experienceFactor};
        strategy.play(guest, random);
        chips.push_back(guest.chips);
    }
    return middle(chips) / strategyChips;
}

double bestGrowth(const std::vector<Strategy>& strategies, double experienceFactor) {
    const auto growths = onAllCores(static_cast<int>(strategies.size()), [&](int i) {
        return growthOf(strategies[static_cast<std::size_t>(i)], experienceFactor);
    });
    for (std::size_t i = 0; i < strategies.size(); ++i)
        fmt::print("{:45} {:.2f} times the chips\n", strategies[i].name, growths[i]);
    return std::ranges::max(growths);
}

// Three hours at one chip a spin: what the best classic machine gives, in its usual bets.
double usualBetsFromOneChip(const Casino& casino) {
    constexpr int players = 20, spins = 3 * spinsInAnHour;
    const auto gains = onAllCores(static_cast<int>(casino.machines.size()), [&](int number) {
        const Machine& machine = casino.machines[static_cast<std::size_t>(number)];
        if (!isClassic(machine)) return 0.;
        double won = 0;
        for (int player = 0; player < players; ++player) {
            Random random(static_cast<std::uint64_t>(player) + 1);
            Visit visit;
            for (int spin = 0; spin < spins; ++spin) won += machine.play(1, visit, random).chips - 1;
        }
        return won / players / machine.bets[0];
    });
    return std::ranges::max(gains);
}

double rounded(double value) { return std::round(value * 1000) / 1000; }

}  // namespace

int main(int count, char** arguments) try {
    const OpenedGameData opened;
    const Casino casino;
    const int guests = count > 1 ? std::stoi(arguments[1]) : 1000;
    const Months rare = live(casino, habits[0], guests), usual = live(casino, habits[1], guests),
                 heavy = live(casino, habits[2], guests);
    const double chips = middle(allOn(days - 1, usual, &Day::chips));
    return report(
        {{"players", guests},
         {"brokeInTheFirstHour", average(allOn(0, usual, &Day::ranOut))},
         {"levelAfterAnHour", middle(allOn(0, usual, &Day::level))},
         {"chipsAfterAnHour", std::round(middle(allOn(0, usual, &Day::chips)))},
         {"chipsAfterAMonth", std::round(chips)},
         {"growthAfterAMonth", rounded(chips / Casino::economy().initialChips())},
         {"daysWithoutChips", rounded(std::max(daysWithoutChips(rare), daysWithoutChips(usual)))},
         {"daysWithoutChipsOfHeavy", rounded(daysWithoutChips(heavy))},
         {"advancedInTheLastWeek", rounded(advancedInTheLastWeek(usual))},
         {"usualBetsFromOneChip", rounded(usualBetsFromOneChip(casino))},
         {"bestStrategyGrowth", rounded(bestGrowth(strategiesOf(casino), casino.events.mostExperience()))}},
        aims);
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
