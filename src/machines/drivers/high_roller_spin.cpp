// How a high-roller machine turns its reels, and what it shows of a spin's wins.
#include <algorithm>
#include <utility>

#include "core/sound_controller.h"
#include "engine/tween.h"
#include "machines/drivers/high_roller_machine.h"
#include "machines/parts/win_overlays.h"

namespace {

constexpr double hurrySeconds = .18;  // a reel that is stopped early still rolls out
constexpr int paidSpinSounds = 5;

// A win of more than so many total bets gets an overlay; its name rises with the win.
constexpr double overlayFrom = 5, superWinFrom = 10, megaWinFrom = 20;

std::vector<CellSet> withoutRepeats(const std::vector<CellSet>& steps) {
    std::vector<CellSet> shown;
    for (const CellSet& step : steps)
        if (!step.empty() && std::ranges::find(shown, step) == shown.end()) shown.push_back(step);
    return shown;
}

}  // namespace

// ---- Turning the reels

std::vector<int> HIghRollerMachineScript::column(int reel) const {
    std::vector<int> symbols;
    for (int row = 0; row < data().rowCount(); ++row) {
        symbols.push_back(pictureOf(spin().result.window.at(reel, row)));
    }
    return symbols;
}

// Each reel knows its result a little later than the one before, and lands so long after that.
Routine HIghRollerMachineScript::turnReels() {
    constexpr std::string_view spinSounds[paidSpinSounds] = {"spin_a", "spin_b", "spin_c", "spin_d",
                                                             "spin_e"};
    const int reels = data().reelCount();
    const double rollOut = reels * .1 + .2;
    isHurried_ = false;
    sounds.play(spinSounds[spinCount_++ % paidSpinSounds]);
    holdWilds();
    screen.reels->spin();
    for (int reel = 0; reel < reels; ++reel) {
        co_await wait((reel + 1) * .1);
        if (!isHurried_) screen.reels->reel(reel).stopOn(column(reel), rollOut);
    }
    co_await wait(rollOut);
    screen.reels->release();
    if (spin().isFree() && spin().result.wilds.count() > spin().before.wilds.count())
        sounds.play("symbol_sticky_wild");
}

void HIghRollerMachineScript::holdWilds() {
    const auto picture = static_cast<std::size_t>(heldPicture());
    const std::vector<Sprite>& pictures = visit.pictures(ArtRole::symbol);
    if (picture >= pictures.size()) return;
    screen.reels->hold(spin().before.wilds, pictures[picture]);
    if (spin().paidBy != SpinPaidBy::Respin) return;
    screen.reels->walkHeld(.4);
    sounds.play("symbol_walking_wild");
}

// The outcome, the payout and their time stay: only the reels rest earlier.
void HIghRollerMachineScript::hurryReels() {
    if (std::exchange(isHurried_, true)) return;
    for (int reel = 0; reel < screen.reels->reelCount(); ++reel) {
        const double seconds = hurrySeconds + .04 * reel;
        ReelView& view = screen.reels->reel(reel);
        view.isOrdered() ? view.hurry(seconds) : view.stopOn(column(reel), seconds);
    }
}

// ---- Showing its wins

void HIghRollerMachineScript::showWin(double coins) {
    stopTweens(screen.win->node());  // a former win may still be counted
    screen.win->node().setScale(1);
    screen.win->setText(winText(0));
    if (coins <= 0) return;
    tweenValue(screen.win->node(), 0, 1,
               [label = screen.win, coins](float part) {
                   if (label) label->setText(winText(part < 1 ? std::floor(coins * part) : coins));
               },
               {.seconds = .8});
    punchScale(screen.win->node(), {.12f, .12f}, .5, 2);
}

// All wins together first, then one after the other, but nothing twice.
std::vector<CellSet> HIghRollerMachineScript::highlightSteps() const {
    const SpinResult& result = spin().result;
    std::vector<CellSet> steps(1);
    const auto add = [&steps](const CellSet& cells) {
        steps.front().add(cells);
        steps.push_back(cells);
    };
    const auto scatter = scatterSymbol(data().family());
    const bool isAmongWins =
        std::ranges::any_of(result.winLines, [&](const WinLine& win) { return win.symbol == scatter; });
    if (result.scattersCount && !isAmongWins) add(result.scatters);
    for (const WinLine& win : result.winLines) add(win.cells);
    return withoutRepeats(steps);
}

Routine HIghRollerMachineScript::showWins() {
    co_await wait(ReelView::bounceSeconds);
    const std::vector<CellSet> steps = highlightSteps();
    if (!steps.empty()) beginShow();
    if (spin().payout > overlayFrom * spin().totalBet) {
        showWinVFXForWinnings(spin().payout);
        co_await show.part(winOverlayHeadStart);
    }
    if (!spin().pick) co_return co_await highlightWinLines(steps);
    endShow();
    co_await showPickOneBonus();
}

Routine HIghRollerMachineScript::highlightWinLines(std::vector<CellSet> steps) {
    if (steps.empty() || show.isCut()) co_return;
    playSoundEffect("Sounds/small_win");
    for (const CellSet& step : steps) {
        screen.reels->light(step);
        co_await show.part(highlightSeconds);
        if (show.isCut()) co_return;
    }
}

void HIghRollerMachineScript::showWinVFXForWinnings(double winnings) {
    const double bets = winnings / currentTotalBet();
    const ArtRole title = bets >= megaWinFrom    ? ArtRole::megaWin
                          : bets >= superWinFrom ? ArtRole::superWin
                                                 : ArtRole::bigWin;
    endCelebration(winOverlay);
    winOverlay = celebrate(*screen.effects, {.title = visit.picture(title),
                                             .words = "BIG WIN",
                                             .rays = visit.picture(ArtRole::winRays),
                                             .amount = winnings,
                                             .seconds = winOverlaySeconds,
                                             .coins = bets >= megaWinFrom ? 140 : 80});
    playSoundEffect(bets >= megaWinFrom ? "Sounds/Mega_Win" : "Sounds/Big_Win");
}

Routine HIghRollerMachineScript::showPickOneBonus() {
    creditPrize();  // only one family has picks, and a driver that shows them
    co_return;
}
