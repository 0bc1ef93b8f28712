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

double bestPresents() {
    double best = 0;
    for (const std::vector<int>& round : presentRounds()) best += std::ranges::max(round) / presentUnit;
    return best;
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
        win.jackpot |= result.jackpot;
        win.experience += state.free && result.reelSet == ReelSet::Wild;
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

// The last free spin of a series gives experience, too.
GameWin playClassicGame(std::size_t lines, const std::function<ClassicResult(bool isFree)>& spin) {
    GameWin win;
    Series series;
    bool isFree = false;
    do {
        const ClassicResult result = spin(isFree);
        win.totalBets += result.payout / static_cast<double>(lines);
        series.award(result.freeSpins);
        win.freeSpins |= result.freeSpins > 0;
        win.jackpot |= result.jackpot;
        isFree = true;
    } while (series.startSpin());
    win.experience += win.freeSpins;
    return win;
}

GameWin playWholeGame(const ClassicSheet& sheet, Random& random) {
    ClassicSpinInput input{sheet.pars, sheet.lines, sheet.bogaProbabilityDenominator};
    input.freeSpins = sheet.freeSpins;
    input.mechanic = sheet.mechanic;
    return playClassicGame(sheet.lines.size(), [&](bool) { return spinClassic(input, random); });
}

GameWin playWholeGame(const TumbleSheet& sheet, Random& random) {
    return playClassicGame(sheet.landing.lines.size(),
                           [&](bool isFree) { return spinTumble(sheet, isFree, random); });
}
