// The order of a spin, and what comes after it.
#include "machines/parts/spin_flow.h"

#include <algorithm>
#include <utility>

#include "core/machine_sounds.h"
#include "core/sound_controller.h"
#include "data/game_art.h"
#include "data/game_settings.h"
#include "data/player_state.h"
#include "engine/clock.h"
#include "machines/parts/machine_level_up.h"
#include "machines/parts/resting_life.h"
#include "machines/parts/win_overlays.h"

namespace {

constexpr double restSeconds = .4;  // until the machine spins by itself

void playFreeSpins(bool areRunning) {
    if (auto* controller = SoundController::instance()) controller->playFreeSpins(areRunning);
}

}  // namespace

// ---- The visit

void SpinFlow::started() {
    account.open(visit.slotMachineIndex);
    if (auto* controller = SoundController::instance())
        controller->enterMachine(GameArt::instance().musicForSlotMachine(visit.slotMachineIndex));
    pictures_.prepare();
    setUp();
    showWinNow(0);
    auto& life = add<RestingLife>(controls().reels->node());
    life.reels = controls().reels;
    life.title = controls().title;
    life.isAtRest = [this] { return !spin_; };
    disableEnableHudButtons(false);
    start(*this, performSync());
    next_ = start(*this, enter());
}

void SpinFlow::destroyed() {
    if (PlayerState::exists()) SpinJournal::settleAll();
}

// What an earlier visit left comes first, or a restart brought back; then news, and a bet may be suggested.
Routine SpinFlow::enter() {
    co_await attempt("what an earlier visit left", settleVisit());
    if (account.owesSpins()) {
        hasGivenBet_ = true;
        disableEnableHudButtons(true);
        isRunningFreeSpins_ = account.nextPayment() == SpinPaidBy::FreeSpin;
        playFreeSpins(isRunningFreeSpins_);
        co_await attempt("free spins of an earlier visit", resumeFreeSpins());
        co_return co_await endOrGoOn();
    }
    co_await tellNews();
    if (!GameSettings::instance().showChooseABetOnMachineEntry()) co_return;
    co_await wait(.5);
    co_await dialogsClosed();
    if (!spin_ && mayChangeBet() && offersBets()) OpenChooseBetDialog();
}

// ---- One spin

// An error in what a spin shows costs the player nothing, and leaves no dead buttons and no panel in the way.
Routine SpinFlow::attempt(std::string what, Routine part) {
    try {
        co_return co_await part;
    } catch (...) {
        reportError(what, std::current_exception());
    }
    hideFreeSpins();
}

// A sheet that cannot be played refuses the spin before it costs anything.
void SpinFlow::startSpin(const std::function<Ticket()>& draw) {
    if (spin_) return;
    stop(next_);
    disableEnableHudButtons(true);
    clearWins();
    if (!guarded("outcome of a spin", [&] { spin_ = draw(); })) {
        enableOrDisableAutoSpin(false);
        return disableEnableHudButtons(false);
    }
    account.charge(*spin_, [this] { book(); });
    if (!spin_->isFree()) showWinNow(0);
    controls().topHud->LoadValues();
    start(*this, play());
}

Routine SpinFlow::spinReels(std::vector<std::vector<int>> results, std::vector<double> landings) {
    controls().reels->spin(results, landings);
    prepareShow(results);
    const double due = time() + landings.back();
    co_await until([this, due] { return time() >= due || !controls().reels->isSpinning(); });
}

void SpinFlow::prepareShow(const std::vector<std::vector<int>>& columns) {
    ReelWindow& reels = *controls().reels;
    const bool isLarge = isCountedUp() || (spin_->isFree() && isLargeSeries(spin_->seriesWinnings()));
    if (pictures_.wakeFor(*spin_, isLarge, visit, reels.picturesOf(columns))) reels.prepareLights(columns);
}

// Everything that it brought, one thing after the other.
Routine SpinFlow::play() {
    co_await attempt("turning reels", turnReels());
    credit();
    co_await attempt("treasure", showTreasure());
    if (!isCountedUp()) showCredit();
    co_await attempt("show of a spin", showWins());
    if (spin_->payout > 0) showWinNow(lastWin());  // also when its count was cut short
    if (isCountedUp()) controls().topHud->showWallet(2);
    endShow();
    clearWins();
    co_await attempt("prize", showPrize());
    creditPrize();  // one that could not be shown
    co_await tell("win to share", [this] { offerShare(); });
    if (spin_->levelledUp) co_await tell("new level", [this] { showMachineLevelUp(highestBet()); });
    co_await tell("jackpot", [this] { showJackpotWon(); });
    co_await goOn();
}

// The balance shows it with the field of the last win, at a moment of its own.
void SpinFlow::credit() {
    guarded("bet for a jackpot", [this] { reportBet(); });
    account.credit(*spin_);
    creditedAt_ = time();
    controls().topHud->holdChips();
}
// It counts for longer when it rises by more bets, and with more coins.
void SpinFlow::countWallet(double chips) {
    const double bet = spin_ ? spin_->totalBet : currentTotalBet();
    controls().topHud->showWallet(bet > 0 ? std::min(2., .7 + .3 * chips / bet) : 1);
}
void SpinFlow::showCredit() {
    showWin(lastWin(), secondsToCount());
    countWallet(spin_->payout);
}
void SpinFlow::creditPrize() {
    if (!account.creditPrize(*spin_)) return;
    if (spin_->prize > 0) showWin(lastWin());
    countWallet(spin_->prize);
}
void SpinFlow::creditAtOnce(double chips) {
    account.creditAtOnce(chips);
    showWin(chips);
    countWallet(chips);
}

// ---- What comes next

// What the machine owes goes before anything else.
Routine SpinFlow::goOn() {
    hasGivenBet_ = hasGivenBet_ || (spin_->paidBy == SpinPaidBy::Token && !account.holdsTokens());
    if (account.owesSpins()) {
        if (account.nextPayment() == SpinPaidBy::FreeSpin) playFreeSpins(true);
        co_await attempt("free spins", announceFreeSpins());
    } else if (isRunningFreeSpins_) {
        co_await attempt("total of free spins", showSeriesWon());
    }
    co_await endOrGoOn();
}

// Whoever was asked may have taken something else in place of free spins.
Routine SpinFlow::endOrGoOn() {
    if (account.owesSpins()) co_return co_await startOwedSpin();
    endSpin();
}

Routine SpinFlow::resumeFreeSpins() { co_await wait(1); }
// Nobody waits for one that has won nothing.
Routine SpinFlow::announceFreeSpins() {
    const double passed = spin_->payout > 0 ? 0 : time() - creditedAt_;
    co_await wait(std::max(0., restSeconds - passed));
}

Routine SpinFlow::startOwedSpin() {
    co_await dialogsClosed();
    spin_ = nullptr;
    isRunningFreeSpins_ = isRunningFreeSpins_ || account.nextPayment() == SpinPaidBy::FreeSpin;
    if (isRunningFreeSpins_) {
        showSpinsLeft(account.series().remaining - 1);
        showWinNow(account.series().winnings);
    }
    playSoundEffect("Sounds/Spin_Button");
    reportSpin();
    startSpin([this] { return drawSpin(); });
}

void SpinFlow::endSpin() {
    spin_ = nullptr;
    showJackpotWon();  // one that came with the total of a series
    if (std::exchange(isRunningFreeSpins_, false)) hideFreeSpins();
    playFreeSpins(false);
    if (std::exchange(hasGivenBet_, false) || account.holdsTokens()) chooseOpeningBet();
    next_ = start(*this, isAutoSpinning_ ? spinAutomatically() : rest());
}

Routine SpinFlow::rest() {
    co_await tellNews();
    disableEnableHudButtons(false);
}

Routine SpinFlow::spinAutomatically() {
    const double due = time() + restSeconds - 1e-6;
    co_await until([this, due] { return !isAutoSpinning_ || (time() >= due && !isCovered()); });
    if (!isAutoSpinning_) co_return co_await rest();
    startPaidSpin();
    if (!spin_) co_await tellNews();  // nothing pays for a further one
}
