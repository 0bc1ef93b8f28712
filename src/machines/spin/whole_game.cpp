#include "machines/spin/whole_game.h"

#include <fmt/format.h>

#include <algorithm>

namespace {

// Free spins and respins still owed.
class Series {
public:
    void award(int spins) { owed_ += spins; }

    bool startSpin() {
        if (owed_ == 0) return false;
        if (++played_ > longestSeries) throw EndlessSeries();
        --owed_;
        return true;
    }

private:
    std::int64_t owed_ = 0;
    int played_ = 0;
};

}  // namespace

EndlessSeries::EndlessSeries()
    : runtime_error(
          fmt::format("a series passed {} free spins: this sheet's free spins do not end", longestSeries)) {}

JackpotWorth jackpotWorth(const SpinSheet& sheet, double lowestBet) {
    const auto* wheel = std::get_if<WheelSheet>(&sheet.game);
    if (!wheel) return {};
    const TimedJackpot& jackpot = wheel->jackpot;
    return {jackpot.valueAfter(0) / lowestBet, jackpot.valueAfter(jackpot.longestResetSeconds) / lowestBet};
}

std::vector<BonusChoice> bonusChoicesOf(const SpinSheet& sheet) {
    const auto* ways = std::get_if<GeishaSheet>(&sheet.game);
    if (std::holds_alternative<DozivizSheet>(sheet.game) || (ways && ways->offersPresents))
        return {BonusChoice::First, BonusChoice::Second};
    return {BonusChoice::First};
}

const std::array<std::vector<int>, 3>& presentRounds() {
    static const std::array<std::vector<int>, 3> rounds{
        {{80, 110, 130, 145, 150}, {190, 240, 270, 290, 300}, {550, 680, 780, 860, 900}}};
    return rounds;
}

namespace {

double drawPresents(Random& random) {
    double won = 0;
    for (const std::vector<int>& round : presentRounds())
        won += round[random.randomInt(0, static_cast<int>(round.size()))] / presentUnit;
    return won;
}

ReelSet chooseReels(BonusChoice choice, Random& random) {
    const bool first =
        choice == BonusChoice::ByChance ? random.randomInt(0, 2) == 0 : choice == BonusChoice::First;
    return first ? ReelSet::Hades : ReelSet::Zeus;
}

}  // namespace

GameWin playWholeGame(const SpinSheet& sheet, double betBase, Random& random, SpinResult& result,
                      BonusChoice choice, const ForcedSpin* first) {
    const bool takesPresents = choice == BonusChoice::Second && sheet.family == SlotFamily::Geisha;
    const double totalBet = sheet.lineCount() > 0 ? sheet.lineCount() : betBase;
    GameWin win;
    Series series;
    SpinState state;
    state.reelSet = chooseNextReels(sheet, random);
    do {
        spinInto(result, sheet, state, random, state.free ? nullptr : first);
        win.totalBets += result.payout / totalBet;
        win.timedJackpot |= result.jackpot;
        if (takesPresents && result.freeSpins > 0) {
            win.totalBets += drawPresents(random);
            win.freeSpins = true;
            break;
        }
        series.award(result.freeSpins);
        win.freeSpins |= result.freeSpins > 0 && result.reelSet != ReelSet::Wild;
        if (!result.pickItems.empty()) {
            const PickPrize& prize = drawPickPrize(sheet, result.pickItems, random);
            series.award(prize.freeSpins);
            win.freeSpins |= prize.freeSpins > 0;
            if (prize.isFreeSpins)
                state.freeSpinMultiplier = static_cast<int>(prize.multiplier);
            else
                win.totalBets += prize.multiplier;
        }
        if (result.choosesFreeSpins) {
            state.reelSet = chooseReels(choice, random);
            series.award(chosenFreeSpins(std::get<DozivizSheet>(sheet.game), state.reelSet));
            win.freeSpins = true;
        }
        state.wilds = result.wilds;
        state.free = true;
    } while (series.startSpin());
    return win;
}

namespace {

// `play(free)` answers the result of one spin.
template <class Play>
GameWin playClassicGame(std::size_t lines, const Play& play) {
    GameWin win;
    Series series;
    bool free = false;
    do {
        const ClassicResult result = play(free);
        win.totalBets += result.payout / static_cast<double>(lines);
        series.award(result.freeSpins);
        win.freeSpins |= result.freeSpins > 0;
        win.chests += result.chestCount();
        free = true;
    } while (series.startSpin());
    return win;
}

// Whether the pool is full now; then it begins anew.
bool collectBonus(const ClassicResult& result, BonusSymbols& pool) {
    for (int reel = 0; reel < classicReels; ++reel) pool[reel] |= result.bonus.countOn(reel) > 0;
    if (std::ranges::count(pool, true) < classicReels) return false;
    pool = {};
    return true;
}

}  // namespace

GameWin playWholeGame(const ClassicSheet& sheet, Random& random, BonusSymbols* pool) {
    ClassicSpinInput input{sheet.pars, sheet.lines, sheet.bogaProbabilityDenominator};
    input.freeSpins = sheet.freeSpins;
    input.mechanic = sheet.mechanic;
    int fullPools = 0;
    GameWin win = playClassicGame(sheet.lines.size(), [&](bool) {
        if (pool) input.bonusCollected = *pool;
        const ClassicResult result = spinClassic(input, random);
        if (pool) fullPools += collectBonus(result, *pool);
        return result;
    });
    win.fullPools = fullPools;
    return win;
}

GameWin playWholeGame(const TumbleSheet& sheet, Random& random) {
    return playClassicGame(sheet.landing.lines.size(),
                           [&](bool free) { return spinTumble(sheet, free, random); });
}

namespace {

// `weightAt`: whether the weight stands before its value or behind it.
template <class Value>
double average(const Json& rows, int weightAt, const Value& value) {
    double sum = 0, weights = 0;
    for (const Json& row : rows) {
        sum += row.at(weightAt).get<double>() * value(row.at(1 - weightAt));
        weights += row.at(weightAt).get<double>();
    }
    return sum / weights;
}

// What the stars make better: free spins, five wilds and the bonus pool.
void upgrade(Json& document, int stars) {
    if (stars == 0) return;
    const Json upgrades = document.at("levels").at(stars - 1).at("upgrades");
    for (auto& [scatters, spins] : document["slotMachineConstants"]["scatterTable"].items())
        spins = toInt(spins, scatters) + readInt(upgrades, "Upgrade.FreeSpinsUpgrade", 0);
    for (Json& pars : document["parsChoices"]) {
        Json& wilds = pars["payTable"]["Symbol.Wild0"];
        if (wilds.contains("5"))
            wilds["5"] = readDouble(wilds, "5") * (1 + readDouble(upgrades, "Upgrade.JackpotUpgrade", 0));
    }
    document["startingBonusPool"] =
        readDouble(document, "startingBonusPool") + readDouble(upgrades, "Upgrade.BonusPoolUpgrade", 0);
}

}  // namespace

ClassicMachine::ClassicMachine(const Json& gameData, Json row, int stars) {
    row["payLines"] = gameData.at("payLines");
    row["slotMachineConstants"] = gameData.at("slotMachineConstants");
    upgrade(row, stars);
    sheet_ = readClassicSheet(row);
    if (sheet_.mechanic == ClassicMechanic::Tumble) tumbling_ = readTumbleSheet(row, "normal");
    usualBet = readDouble(row, "defaultBet") * static_cast<double>(sheet_.lines.size());
    chest_ = average(gameData.at("treasureBoxChoices"), 0,
                     [](const Json& box) { return readDouble(box, "Resource.CasinoChips"); });
    pool_ = readDouble(row, "startingBonusPool") *
            average(gameData.at("slotMachineConstants").at("bonusMultipliers"), 1,
                    [](const Json& multiplier) { return multiplier.get<double>(); });
}

GameWin ClassicMachine::play(Random& random, BonusSymbols& pool) const {
    return tumbling_ ? playWholeGame(*tumbling_, random) : playWholeGame(sheet_, random, &pool);
}

double ClassicMachine::chipsOf(const GameWin& win, double totalBet) const {
    return (win.totalBets + win.chests * chest_) * totalBet + win.fullPools * pool_;
}
