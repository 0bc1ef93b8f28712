// How a classic machine turns its reels, and what it shows of a spin's wins.
#include <algorithm>
#include <cmath>

#include "core/common.h"
#include "core/count_up.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "engine/templates.h"
#include "engine/tween.h"
#include "fx/visual_effect_manager.h"
#include "machines/data/themes/spin_style.h"
#include "machines/drivers/classic_machine.h"
#include "machines/parts/treasure_chest.h"
#include "machines/parts/win_overlays.h"

namespace {

using WinType = ClassicSlotWinType;

constexpr float winTallyAnimationInitialY = -40;

CellSet winningCells(const ClassicResult& result) {
    CellSet cells = result.treasure;
    for (const WinLine& win : result.winLines) cells.add(win.cells);
    if (result.scattersCount) cells.add(result.scatters);
    return cells;
}

void riseIn(Node& panel) {
    const Vec2 place = panel.anchoredPosition();
    panel.setAnchoredPosition(place - Vec2{0, 110});
    tweenAnchoredY(panel, place.y, {.seconds = .3, .ease = Ease::backOut});
}

// What changes swells.
void showAnew(Text& number, const std::string& text) {
    if (number.text() != text) punchScale(number.node(), {.25f, .25f}, .4, 2);
    number.setText(text);
}

}  // namespace

Routine ClassicMachineScript::turnReels() {
    std::vector<std::vector<int>> columns;
    for (int reel = 0; reel < classicReels; ++reel) columns.push_back(column(spin().result.window, reel));
    co_await spinReels(columns, landings());
    co_await collectBonus();
}

std::vector<double> ClassicMachineScript::landings() const {
    return {classicSpins.landings.begin(), classicSpins.landings.end()};
}

Routine ClassicMachineScript::showTreasure() {
    if (spin().hasTreasure())
        co_await openTreasure(spin().result.treasure, spin().treasures.front(), spin().wonBefore());
}

// Until all is put away, or the player has seen enough.
Routine ClassicMachineScript::openTreasure(CellSet chest, Treasure treasure, double wonBefore) {
    int reel = 0;
    while (chest.countOn(reel) == 0) ++reel;
    Image& symbol = screen.reels->reel(reel).symbolAt(chest.rowsOn(reel).front());
    const double won = wonBefore + treasure.chips;
    const Weak<TreasureChest> shown =
        TreasureChest::open(*screen.treasures, symbol, std::move(treasure), visit.slotMachineIndex);
    shown->opened.subscribe(*this, [this, won] { showWin(won); });
    beginShow();
    co_await until([this, shown] { return shown->isOver() || show.isCut(); });
    destroy(shown->node());
    showWinNow(won);  // also when a tap has ended it before it was counted
    endShow();
}

// First the amount, with its celebration or all winning lines together; then one line after the other.
Routine ClassicMachineScript::showWins() {
    const ClassicResult& result = spin().result;
    const CellSet winners = winningCells(result);
    if (spin().payout > 0 && !isCountedUp()) showWinTally();
    co_await wait(ReelSpin::bounceSeconds);
    if (winners.empty()) co_return;
    playWinSound();
    beginShow();
    if (isPassing()) show.limit(secondsForLines());
    screen.reels->light(winners);
    const double headStart = spin().isFree() ? 1 : payoutTallyAndVFXShowDuration;
    co_await show.part(headStart - ReelSpin::bounceSeconds);
    if (show.isCut()) co_return;
    if (isCountedUp()) {
        co_await celebrateWin(spin().payout);
    } else {
        if (!showSpecialWin()) drawBareLines(result.winLines);
        co_await show.part(2 * payoutTallyAndVFXShowDuration - headStart);
        endCelebration(winOverlay);
    }
    co_await highlightPayLines();
}

// A loss has none.
void ClassicMachineScript::playWinSound() {
    if (spin().payout > 0 || spin().result.scattersCount) callWin();
}

// Three bogas on a line are shown in place of the single lines.
Routine ClassicMachineScript::highlightPayLines() {
    const ClassicResult& result = spin().result;
    if (result.winLines.empty()) co_return;
    show.limit(secondsForLines());
    if (result.bogaLine >= 0) {
        drawLine(result.bogaLine, result.bogaLineCells);
        co_return co_await show.part(bogaLineSeconds);
    }
    for (const WinLine& win : result.winLines) {
        if (show.isCut()) co_return;
        screen.winningPaylines->clear();
        drawLine(win.index, win.cells);
        co_await show.part(payLineSeconds);
    }
    co_await show.part(payoutTallyAndVFXShowDuration);
}

void ClassicMachineScript::drawLine(int payLineIndex, const CellSet& winners) {
    screen.winningPaylines->drawPayLine(payLineIndex, payLine(payLineIndex), winners);
    screen.reels->light(winners);
}

void ClassicMachineScript::drawBareLines(std::span<const WinLine> wins) {
    for (const WinLine& win : wins)
        screen.winningPaylines->drawPayLine(win.index, payLine(win.index), win.cells, PayLineLook::bare);
}

void ClassicMachineScript::clearWins() {
    screen.winningPaylines->clear();
    screen.reels->lightsOff();
    hideWindow(*screen.winTally->node().parent());
    endCelebration(winOverlay);
    winOverlay = {};
}

// Counts in step with the field of the last win, from where that stands.
void ClassicMachineScript::showWinTally() {
    Node& panel = *screen.winTally->node().parent();
    setActive(panel, true);
    panel.setAnchoredPosition({panel.anchoredPosition().x, winTallyAnimationInitialY});
    tweenAnchoredY(panel, overWinWell, {.seconds = payoutTallylerpDuration, .ease = Ease::linear});
    CountUp& tally = CountUp::on(*screen.winTally,
                                 [](double chips) { return "You Won " + Common::stringWithChips(chips); });
    tally.show(CountUp::on(*screen.win).shown() - spin().wonBefore());
    tally.countTo(spin().payout, secondsToCount());
}

double ClassicMachineScript::secondsToCount() const {
    return isPassing() ? secondsForLines() : winTallyIncrementTime;
}

bool ClassicMachineScript::isCountedUp() const {
    return spin().result.winType == WinType::BIG_WIN || isLargeWin(spin().payout);
}

// Of four or five of a kind.
bool ClassicMachineScript::showSpecialWin() {
    const WinType type = spin().result.winType;
    if (type > WinType::FOUR_OF_A_KIND_WIN) return false;
    auto& win = openOverlay<OfAKindWinVFX>("OfAKindWinVFX");
    win.Init({}, type == WinType::FOUR_OF_A_KIND_WIN);
    win.gather(longestLine());
    return true;
}

template <class Overlay>
Overlay& ClassicMachineScript::openOverlay(const char* name) {
    playSoundEffect("Sounds/Big_Win");
    winOverlay = instantiate("Prefabs/VFX/" + std::string(name), screen.effects.get());
    return *get<Overlay>(*winOverlay);
}

// On tumbling reels others stand in its cells by now.
std::vector<OfAKindWinVFX::Symbol> ClassicMachineScript::longestLine() const {
    std::vector<OfAKindWinVFX::Symbol> symbols;
    const ClassicResult& result = spin().result;
    const auto longest =
        std::ranges::max_element(result.winLines, {}, [](const WinLine& win) { return win.cells.count(); });
    if (longest == result.winLines.end()) return symbols;
    const Window* window = &result.window;
    for (std::size_t step = 0; step < result.steps.size(); ++step)
        for (const WinLine& win : result.winLinesOf(step))
            if (&win == &*longest) window = &result.steps[step].window;
    for (int reel = 0; reel < classicReels; ++reel) {
        const ReelColumn& shown = screen.reels->reel(reel);
        for (const int row : longest->cells.rowsOn(reel))
            symbols.push_back(
                {shown.symbolAt(row).node(),
                 (*shown.shape().symbols)[column(*window, reel)[static_cast<std::size_t>(row)]].sharp});
    }
    return symbols;
}

// ---- Free spins

void ClassicMachineScript::showSpinsLeft(int count) {
    if (!screen.freeSpins->isActive()) {
        riseIn(*screen.freeSpins);
        showEvening(*screen.evening);
    }
    setActive(screen.freeSpins.get(), true);
    showAnew(*screen.freeSpinsCount, std::to_string(count));
}

Routine ClassicMachineScript::announceFreeSpins() {
    if (const int won = spin().result.freeSpins; won > 0) {
        beginShow();
        openOverlay<ScatterWinVFX>("ScatterWinVFX").Init({}, won);
        co_await show.part(freeSpinsWonSeconds);
        endCelebration(winOverlay);
        endShow();
    }
    co_await ClassicGame::announceFreeSpins();
}

// Coins spring from the total before its panel goes.
void ClassicMachineScript::hideFreeSpins() {
    Node& total = screen.seriesTotal->node();
    if (screen.freeSpins->isActive() && screen.seriesTotal->text() != chipsText(0)) {
        punchScale(total, {.35f, .35f}, 1, 3);
        VQ_VisualEffect& coins = playEffect("free_spins_paid", *screen.effects);
        coins.holder().setWorldPosition(total.worldPosition());
        coins.startAnimatingWithAutoRemove();
    }
    after(*this, freeSpinsUIShowDuration, [this] {
        if (isRunningFreeSpins()) return;
        setActive(screen.freeSpins.get(), false);
        setActive(screen.evening->node(), false);
    });
}
