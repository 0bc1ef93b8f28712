// What a spin has won: the field that adds it up, its sounds, its celebration, and the total of a series.
#include <algorithm>

#include "core/common.h"
#include "core/count_up.h"
#include "core/machine_sounds.h"
#include "core/sound_controller.h"
#include "engine/tween.h"
#include "machines/parts/free_spin_panel.h"
#include "machines/parts/spin_flow.h"
#include "machines/parts/win_overlays.h"

bool SpinFlow::isLargeWin(double chips) const { return chips > spinStyle().bigWin * spin_->totalBet; }
double SpinFlow::betsWon() const { return spin_->totalBet > 0 ? spin_->payout / spin_->totalBet : 1; }

// ---- The field of the last win

double SpinFlow::lastWin() const {
    return spin_->wonBefore() + (spin_->isCredited ? spin_->payout : 0) +
           (spin_->owesPrize ? 0 : spin_->prize);
}

std::vector<Weak<Text>> SpinFlow::winFields() {
    std::vector<Weak<Text>> fields{controls().win};
    if (controls().seriesTotal && isRunningFreeSpins_) fields.push_back(controls().seriesTotal);
    return fields;
}

void SpinFlow::showWinNow(double chips) {
    for (const auto& field : winFields()) {
        stopTweens(field->node());  // a former win may still swell
        field->node().setScale(1);
        CountUp::on(*field, chipsText).show(chips);
    }
}

void SpinFlow::showWin(double chips, double seconds) {
    const CountUp& count = CountUp::on(*controls().win, chipsText);
    if (chips < count.shown()) showWinNow(0);
    if (chips <= count.shown()) return;
    for (const auto& field : winFields()) {
        CountUp::on(*field, chipsText).countTo(chips, seconds);
        punchScale(field->node(), {.12f, .12f}, .5, 2);
    }
}

// ---- Sounds of wins that are not large

// Three notes, higher for more chips and softer when the bet was more; five from three bets on.
void SpinFlow::callWin() {
    const double bets = betsWon();
    const int height = static_cast<int>(std::min(bets, 2.)) + static_cast<int>(winCalls_++ % 3);
    playSoundEffect("Sounds/" + (bets < 3 ? versionOf("small_win", height) : "special_win"),
                    bets < 1 ? .7f : 1);
}
void SpinFlow::callWindow(std::size_t window) {
    if (window == 0) ++winCalls_;
    const auto height = std::min<std::size_t>(window + winCalls_ % 2, 4);
    playSoundEffect("Sounds/" + versionOf("small_win", static_cast<int>(height)));
}

// ---- The show

void SpinFlow::beginShow() {
    show.begin();
    updateButtons();
}
// A press that was meant for the show bets nothing when it is let go.
void SpinFlow::endShow() {
    if (show.isOn()) controls().spin.press->pointerCancel();
    show.end();
    updateButtons();
}

bool SpinFlow::isPassing() const {
    return isAutoSpinning_ && !account.owesSpins() && !spin_->owesPrize && spin_->payout < spin_->totalBet;
}

// Shorter where something better is about to come.
double SpinFlow::secondsForLines() const {
    constexpr double usual = 10, beforeMore = 3, inPassing = .8;
    if (isPassing()) return inPassing;
    return spin_->isFree() || spin_->owesPrize ? beforeMore : usual;
}

double SpinFlow::secondsForWindow(std::size_t windows) const {
    constexpr double least = .3;
    return std::max(least, secondsForLines() / static_cast<double>(windows));
}

// The first tap on a ladder shows its end.
void SpinFlow::cutShow() {
    if (!show.isOn() || hurryCelebration(winOverlay)) return;
    show.cut();
    endCelebration(winOverlay);
}

Routine SpinFlow::celebrateWin(double chips) {
    const double bet = spin_->totalBet, before = std::max(0., lastWin() - chips);
    const double shownBefore = std::clamp(CountUp::on(*controls().win).shown() - before, 0., chips);
    endCelebration(winOverlay);
    winOverlay = celebrate(*controls().effects, {.won = chips,
                                                 .shownBefore = shownBefore,
                                                 .superFrom = spinStyle().superWin * bet,
                                                 .megaFrom = spinStyle().megaWin * bet});
    get<WinLadder>(*winOverlay)->counted.subscribe(*this, [this, chips, before](double shown) {
        if (before + shown > CountUp::on(*controls().win).shown()) showWinNow(before + shown);
        if (shown >= chips) countWallet(chips);
    });
    co_await until([this] { return !winOverlay; });
    if (!show.isCut()) show.begin();  // its other parts follow from now on
}

// ---- The end of a series

// The total, and its celebration when it is a large one.
Routine SpinFlow::showSeriesWon() {
    const double total = spin_->seriesWinnings();
    showWinNow(lastWin());  // whoever hurried the last spin still sees it count
    co_await showTotalWon(total, total > 0 ? visit.picture(ArtRole::freeSpinsEndDialog) : Sprite{},
                          "TOTAL WIN");
    if (!isLargeSeries(total)) co_return;
    beginShow();
    co_await celebrateWin(total);
    endShow();
}

Routine SpinFlow::showTotalWon(double total, Sprite background, std::string heading) {
    FreeSpinCounterAndRewards& panel = *controls().freeSpinsWonAmount;
    panel.updateBG(background, heading);
    panel.setDollarFont(visit.picture(ArtRole::startDialogDollar));
    panel.setTotalFreeSpinRewards(total, visit.pictures(ArtRole::startDialogDigit));
    panel.setPanelActive(true);
    co_await until([this] { return controls().freeSpinsWonAmount->isSeen(); });
    controls().freeSpinsWonAmount->setPanelActive(false);
}
