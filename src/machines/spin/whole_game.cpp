#include "machines/spin/whole_game.h"

#include <fmt/format.h>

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

GameWin playWholeGame(const SpinSheet& sheet, double betBase, Random& random, SpinResult& result) {
    const double totalBet = sheet.lineCount() > 0 ? sheet.lineCount() : betBase;
    GameWin win;
    Series series;
    SpinState state;
    state.reelSet = chooseNextReels(sheet, random);
    do {
        spinInto(result, sheet, state, random);
        win.totalBets += result.payout / totalBet;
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
            state.reelSet = random.randomInt(0, 2) == 0 ? ReelSet::Hades : ReelSet::Zeus;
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
        free = true;
    } while (series.startSpin());
    return win;
}

}  // namespace

GameWin playWholeGame(const ClassicSheet& sheet, Random& random) {
    ClassicSpinInput input{sheet.pars, sheet.lines, sheet.bogaProbabilityDenominator};
    input.freeSpins = sheet.freeSpins;
    input.mechanic = sheet.mechanic;
    return playClassicGame(sheet.lines.size(), [&](bool) { return spinClassic(input, random); });
}

GameWin playWholeGame(const TumbleSheet& sheet, Random& random) {
    return playClassicGame(sheet.landing.lines.size(),
                           [&](bool free) { return spinTumble(sheet, free, random); });
}
