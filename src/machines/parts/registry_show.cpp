// How a registry machine turns its reels, and what it shows of a spin's wins.
#include <algorithm>
#include <cmath>

#include "core/common.h"
#include "core/machine_sounds.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "engine/tween.h"
#include "machines/parts/registry_screen.h"

namespace {

constexpr double winnersAloneSeconds = .8;
constexpr int scattersNeeded = 3;

}  // namespace

// ---- Turning the reels

Routine RegistryScreen::turnReels() {
    const std::vector<double> landings = landingsOf(data().spinStyle(), data().reelCount(), signs());
    holdWilds();
    shineOnChangedReels();
    co_await spinReels(columnsOf(landingWindow()), landings);
    screen.reels->release();
    if (spin().isFree() && spin().result.wilds.count() > spin().before.wilds.count())
        playSoundEffect("Sounds/symbol_sticky_wild");
}

void RegistryScreen::holdWilds() {
    screen.reels->hold(spin().before.wilds, heldWild());
    if (spin().paidBy != SpinPaidBy::Respin) return;
    screen.reels->walkHeld(.4);
    playSoundEffect("Sounds/symbol_walking_wild");
}

// Reels that show the same picture in all their rows, or play other strips than usual.
void RegistryScreen::shineOnChangedReels() {
    const SpinResult& result = spin().result;
    const ReelMask& changed = result.feature ? result.feature->reels : result.changedReels;
    destroy(changedReels_);
    if (std::ranges::count(changed, true) == 0) return;
    changedReels_ = Node::create("ChangedReels", &screen.reels->node(), filling());
    for (int reel = 0; reel < data().reelCount(); ++reel)
        if (changed[static_cast<std::size_t>(reel)]) addGlow(*changedReels_, reel);
    playSoundEffect("Sounds/symbol_walking_wild");
}

// ---- Scatters as they land

// Each one sounds a step higher than the last, unless too few reels are left for a series.
void RegistryScreen::onReelLanded(int reel) {
    glow(-1);
    if (!charge()) return;
    const CellSet scatters = signs();
    const int left = data().reelCount() - 1 - reel;
    int found = 0;
    for (int i = 0; i <= reel; ++i) found += scatters.countOn(i) > 0;
    if (found + left < scattersNeeded) return soundSuspense(0);
    if (scatters.countOn(reel) > 0) {
        playSoundEffect("Sounds/" + versionOf("scatter", std::min(found, scattersNeeded) - 1));
        // The one that completes them makes all of them leap.
        for (int i = found == scattersNeeded ? 0 : reel; i <= reel; ++i) screen.reels->jump(i, scatters);
    }
    const bool mayComeMore = found + 1 >= scattersNeeded && left > 0 && spinStyle().suspense > 0;
    if (mayComeMore) glow(reel + 1);
    soundSuspense(mayComeMore ? found : 0);
}

// It rises with each scatter.
void RegistryScreen::soundSuspense(int scatters) {
    if (std::exchange(suspenseFor_, scatters) == scatters) return;
    stop(std::exchange(suspense_, {}), .1);
    auto* sounds = SoundController::instance();
    if (!sounds || scatters == 0) return;
    suspense_ = sounds->playSound("Sounds/" + versionOf("suspense", std::min(scatters - 2, 2)), true);
}

// The scatters before it shine, and nothing else does.
void RegistryScreen::glow(int reel) {
    if (glow_) screen.reels->lightsOff();
    destroy(glow_);
    if (reel < 0) return;
    const CellSet scatters = signs();
    for (int i = 0; i < reel; ++i) screen.reels->reel(i).light(scatters.reels[i], false);
    glow_ = addGlow(screen.reels->node(), reel);
}

Node& RegistryScreen::addGlow(Node& parent, int reel) {
    const ReelWindow& reels = *screen.reels;
    const Vec2 size{reels.cellSize().x, reels.cellSize().y * static_cast<float>(data().rowCount())};
    Node& place = Node::create("Glow", &parent, fixed(size, {reels.cellCentre(reel, 0).x, 0}));
    tweenAlpha(add<Image>(place, visit.picture(ArtRole::highlightActive)), .3f,
               {.seconds = .5, .forever = true});
    return place;
}

// ---- Showing its wins

std::vector<CellSet> RegistryScreen::withoutRepeats(const std::vector<CellSet>& steps) {
    std::vector<CellSet> shown;
    for (const CellSet& step : steps)
        if (!step.empty() && std::ranges::find(shown, step) == shown.end()) shown.push_back(step);
    return shown;
}

// All wins together first, then one after the other, but nothing twice.
std::vector<CellSet> RegistryScreen::highlightSteps() const {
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

void RegistryScreen::lightWin(const CellSet& cells) {
    screen.reels->light(cells);
    playSymbols(spin().result.window, cells);
}
void RegistryScreen::playSymbols(const Window& window, const CellSet& cells) {
    symbolShow_->play(*screen.reels, window, cells);
}
void RegistryScreen::clearWins() {
    screen.reels->lightsOff();
    symbolShow_->clear();
}

Routine RegistryScreen::showWins() {
    co_await wait(ReelSpin::bounceSeconds);
    destroy(changedReels_);
    const std::vector<CellSet> steps = highlightSteps();
    if (!steps.empty()) beginShow();
    if (isLargeWin(spin().payout)) {
        if (!steps.empty()) screen.reels->light(steps.front());
        co_await show.part(winnersAloneSeconds);
        co_await celebrateWin(spin().payout);
    }
    if (!spin().pick) co_return co_await highlightWinLines(steps);
    endShow();
    co_await showPickOneBonus();
}

Routine RegistryScreen::highlightWinLines(std::vector<CellSet> steps) {
    if (steps.empty() || show.isCut()) co_return;
    show.limit(secondsForLines());
    if (!spin().result.jackpot && !isLargeWin(spin().payout)) callWin();  // these had their fanfare
    constexpr double together = 10;                                       // so that automatic spins go on
    const double forEach =
        std::min(spinStyle().highlightSeconds, together / static_cast<double>(steps.size()));
    for (const CellSet& step : steps) {
        lightWin(step);
        co_await show.part(forEach);
        if (show.isCut()) co_return;
    }
}

// ---- Presents to open

Routine RegistryScreen::showPickOneBonus() {
    enableOrDisableAutoSpin(false);
    disableEnableHudButtons(true);
    const RoutineHandle wins = start(*this, highlightWinLines(highlightSteps()));
    playSoundEffect("Sounds/symbol_bonus");
    co_await wait(data().spinStyle().highlightSeconds);
    const Weak<PickBonus> pick = add<PickBonus>(Node::create("Picks", &screen.reels->node(), filling()));
    pick->offer(*screen.reels, spin().result.scatters, pickedPrize());
    co_await until([pick] { return !pick || pick->isOpened(); });
    playSoundEffect("Sounds/symbol_bonus");
    stop(wins);
    co_await wait(1);
    creditPrize();
    co_await wait(1);
    if (spin().prize > 0) co_await showTotalWon(std::nearbyint(spin().prize), {}, "YOU WON");
    if (pick) closeWindow(pick->node());
}

PickBonus::Prize RegistryScreen::pickedPrize() const {
    const PickPrize& pick = *spin().pick;
    if (!pick.isFreeSpins) return {chipsText(spin().prize)};
    const auto multiplier = static_cast<int>(pick.multiplier);
    return {std::to_string(pick.freeSpins),
            multiplier < 2 ? "" : std::to_string(multiplier) + "x Multiplier"};
}
