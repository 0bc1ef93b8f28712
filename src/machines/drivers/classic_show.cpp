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
#include "machines/parts/win_overlays.h"

namespace {

using WinType = ClassicSlotWinType;

constexpr float winTallyAnimationInitialY = -40, winTallyY = -6;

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
    if (spin().bonus) co_await showBonusPool();
}

std::vector<double> ClassicMachineScript::landings() const {
    return {classicSpins.landings.begin(), classicSpins.landings.end()};
}

// First the amount; then its celebration, or all winning lines together; then one line after the other.
Routine ClassicMachineScript::showWins() {
    const ClassicResult& result = spin().result;
    const double payout = spin().payout;
    const CellSet winners = winningCells(result);
    if (payout > 0) showWinTallyWithAmount(payout);
    if (spin().hasTreasure()) openTreasureChest(result.treasure, spin().treasures.front());
    co_await wait(ReelSpin::bounceSeconds);
    if (winners.empty()) co_return;
    playWinSound();
    beginShow();
    screen.reels->light(winners);
    const double headStart = spin().isFree() ? 1 : payoutTallyAndVFXShowDuration;
    co_await show.part(headStart - ReelSpin::bounceSeconds);
    if (hasLadder()) {
        co_await celebrateWin(payout);
    } else {
        if (!show.isCut() && !showSpecialWin()) drawBareLines(result.winLines);
        co_await show.part(2 * payoutTallyAndVFXShowDuration - headStart);
        endCelebration(winOverlay);
    }
    co_await highlightPayLines();
}

// A loss has none.
void ClassicMachineScript::playWinSound() {
    const ClassicResult& result = spin().result;
    if (result.winType == WinType::JACKPOT_WIN && spin().payout > 0)
        playSoundEffect("Sounds/jackpot_win");
    else if (spin().payout > 0 || result.scattersCount || !result.boga.empty())
        callWin();
}

// Three bogas on a line are shown in place of the single lines.
Routine ClassicMachineScript::highlightPayLines() {
    const ClassicResult& result = spin().result;
    if (result.winLines.empty()) co_return;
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

void ClassicMachineScript::showWinTallyWithAmount(double amount) {
    Node& panel = *screen.winTally->node().parent();
    setActive(panel, true);
    panel.setAnchoredPosition({0, winTallyAnimationInitialY});
    tweenAnchoredY(panel, winTallyY, {.seconds = payoutTallylerpDuration, .ease = Ease::linear});
    CountUp& tally = CountUp::on(*screen.winTally,
                                 [](double chips) { return "You Won " + Common::stringWithChips(chips); });
    tally.show(0);
    tally.countTo(amount, winTallyIncrementTime);
}

// The lid opens and the treasure's chips rise from it.
void ClassicMachineScript::openTreasureChest(const CellSet& cells, double won) {
    after(*this, .25, [this, cells, won] {
        for (int reel = 0; reel < classicReels; ++reel) {
            for (const int row : cells.rowsOn(reel)) {
                Image& chest = screen.reels->reel(reel).symbolAt(row);
                chest.setSprite(kitSprite("chest_open"));
                punchScale(chest.node(), {.35f, .35f}, .7, 2);
                Text& chips = addText(*screen.effects, "TreasureWin", Common::stringWithChips(won),
                                      fixed({260, 60}), {.font = "number", .size = 46, .fits = true});
                chips.node().setWorldPosition(chest.node().worldPosition());
                tweenAnchoredY(chips.node(), chips.node().anchoredPosition().y + 70,
                               {.seconds = 1.6, .done = [node = Weak(chips.node())] { destroy(node); }});
            }
        }
    });
}

// A treasure or a bonus symbol is celebration enough.
bool ClassicMachineScript::hasLadder() const {
    const ClassicTicket& ticket = spin();
    return !show.isCut() && !ticket.hasTreasure() && !ticket.hasBonus() &&
           (ticket.result.winType == WinType::BIG_WIN || isLargeWin(ticket.payout));
}

bool ClassicMachineScript::showSpecialWin() {
    const ClassicTicket& ticket = spin();
    const WinType type = ticket.result.winType;
    if (ticket.hasTreasure() || ticket.hasBonus()) return false;
    const auto open = [this](const std::string& name) -> Node& {
        Node& overlay = instantiate("Prefabs/VFX/" + name, screen.effects.get());
        winOverlay = overlay;
        return overlay;
    };
    if (type <= WinType::FOUR_OF_A_KIND_WIN) {
        auto& win = *get<OfAKindWinVFX>(open("OfAKindWinVFX"));
        win.Init({}, type == WinType::FOUR_OF_A_KIND_WIN);
        win.gather(longestLine());
    } else if (ticket.result.scattersCount) {
        get<ScatterWinVFX>(open("ScatterWinVFX"))->Init({}, ticket.result.freeSpins);
    } else {
        return false;
    }
    playSoundEffect("Sounds/Big_Win");
    return true;
}

std::vector<Weak<Image>> ClassicMachineScript::longestLine() const {
    std::vector<Weak<Image>> symbols;
    const auto& wins = spin().result.winLines;
    const auto longest =
        std::ranges::max_element(wins, {}, [](const WinLine& win) { return win.cells.count(); });
    if (longest == wins.end()) return symbols;
    for (int reel = 0; reel < classicReels; ++reel)
        for (const int row : longest->cells.rowsOn(reel))
            symbols.emplace_back(screen.reels->reel(reel).symbolAt(row));
    return symbols;
}

// Dim while there is nothing to show.
void ClassicMachineScript::showWin(double chips) {
    screen.lastWin->setText(chipsText(chips));
    screen.lastWin->renderAlpha = chips > 0 ? 1 : .4f;
}

// ---- Free spins

void ClassicMachineScript::showSpinsLeft(int count) {
    if (!screen.freeSpins->isActive()) riseIn(*screen.freeSpins);
    setActive(screen.freeSpins.get(), true);
    showAnew(*screen.freeSpinsCount, std::to_string(count));
    showAnew(*screen.freeSpinsTotalWinnings, chipsText(account.series().winnings));
}

// Coins spring from the total before its panel goes.
void ClassicMachineScript::hideFreeSpins() {
    Node& total = screen.freeSpinsTotalWinnings->node();
    if (screen.freeSpins->isActive() && screen.freeSpinsTotalWinnings->text() != chipsText(0)) {
        punchScale(total, {.35f, .35f}, 1, 3);
        playEffect("free_spins_paid", *screen.effects).holder().setWorldPosition(total.worldPosition());
    }
    after(*this, freeSpinsUIShowDuration, [this] {
        if (!isRunningFreeSpins()) setActive(screen.freeSpins.get(), false);
    });
}
