// What follows a spin: free spins, respins, automatic spins, or the player's turn.
#include "core/common.h"
#include "core/sound_controller.h"
#include "data/player_data.h"
#include "engine/tween.h"
#include "machines/drivers/high_roller_machine.h"

namespace {

constexpr double overlayFrom = 5;  // total bets

}  // namespace

Routine HIghRollerMachineScript::populateFreeSpinsUIFlow(Ticket ticket) {
    const bool owesSpins = ticket->after.remaining > 0;
    isRunningWalkingWild_ = owesSpins && ticket->after.reelSetName == reelSetName(ReelSet::Wild);
    if (isRunningWalkingWild_) {
        co_await startOwedSpin(respinDelay);
    } else if (owesSpins) {
        co_await dialogsClosed();
        isRunningFreeSpins_ ? co_await continueFreeSpins(ticket) : co_await startFreeSpins(ticket);
    } else {
        if (isRunningFreeSpins_) {
            co_await dialogsClosed();
            co_await endFreeSpins(ticket);
        }
        spin_ = nullptr;
        goOn(*ticket);
    }
}

// ---- Free spins

Routine HIghRollerMachineScript::countFreeSpins(int total, int awarded, Sprite background,
                                                std::string heading) {
    const auto isCounted = std::make_shared<bool>(false);
    FreeSpinCounterAndRewards& panel = *screen.freeSpins;
    panel.updateBG(background, heading);
    panel.setPanelActive(true);
    panel.countToSpinsWithAnimation(total, awarded, visit.pictures(ArtRole::startDialogDigit),
                                    [isCounted](int) { *isCounted = true; });
    sounds.playMusic("free_spin_music", "free_spins");
    co_await until([isCounted] { return *isCounted; });
    screen.freeSpins->setPanelActive(false);
}

Routine HIghRollerMachineScript::startFreeSpins(Ticket ticket) {
    isRunningFreeSpins_ = true;
    enableOrDisableAutoSpin(false);
    disableEnableHudButtons(true);
    showFreeSpinsMode(true);
    const int total = ticket->after.remaining;
    co_await countFreeSpins(total, total, visit.picture(ArtRole::freeSpinsStartDialog), "FREE SPINS");
    co_await startOwedSpin();
}

Routine HIghRollerMachineScript::continueFreeSpins(Ticket ticket) {
    const int awarded = ticket->freeSpinsAwarded();
    if (awarded > 0) {
        const Sprite added = visit.picture(ArtRole::freeSpinsAddedDialog);
        co_await countFreeSpins(ticket->after.remaining, awarded,
                                added ? added : visit.picture(ArtRole::freeSpinsStartDialog), "EXTRA SPINS");
    }
    showSpinsLeft(ticket->after.remaining);
    co_await startOwedSpin(delayToStartFreeSpins);
}

// The total, and its celebration when it is a big one.
Routine HIghRollerMachineScript::endFreeSpins(Ticket ticket) {
    const double total = ticket->seriesWinnings();
    screen.freeSpinsRemaining->setPanelActive(false);
    co_await showTotalWon(total, visit.picture(ArtRole::freeSpinsEndDialog), "TOTAL WIN");
    showWin(0);
    if (total > overlayFrom * ticket->totalBet) {
        beginShow();
        showWinVFXForWinnings(total);
        co_await show.part(winOverlaySeconds);
        endShow();
    }
    isRunningFreeSpins_ = false;
    showFreeSpinsMode(false);
}

Routine HIghRollerMachineScript::showTotalWon(double total, Sprite background, std::string heading) {
    FreeSpinCounterAndRewards& panel = *screen.freeSpinsWonAmount;
    panel.updateBG(background, heading);
    panel.setDollarFont(visit.picture(ArtRole::startDialogDollar));
    panel.setTotalFreeSpinRewards(total, visit.pictures(ArtRole::startDialogDigit));
    panel.setPanelActive(true);
    co_await wait(delayToHideTheFreeSpinRewardsDialog);
    screen.freeSpinsWonAmount->setPanelActive(false);
}

void HIghRollerMachineScript::showSpinsLeft(int count) {
    FreeSpinCounterAndRewards& counter = *screen.freeSpinsRemaining;
    counter.updateBG(visit.picture(ArtRole::freeSpinsFrame), "SPINS LEFT");
    counter.setSpinsCountwithoutAnimation(count, visit.pictures(ArtRole::counterDigit));
    counter.setPanelActive(true);
}

void HIghRollerMachineScript::showFreeSpinsMode(bool on) {
    Node& scenery = *screen.freeSpinsScenery;
    setActive(scenery, on && visit.picture(ArtRole::freeSpinsBackground));
    if (!on) return;
    get<Image>(scenery)->colour.alpha = 0;
    tweenAlpha(*get<Image>(scenery), 1, {.seconds = .5});
}

// A series that an earlier visit left, or that a restart brought back.
void HIghRollerMachineScript::resumeSeries() {
    if (series_.remaining <= 0) return;
    disableEnableHudButtons(true);
    isRunningWalkingWild_ = nextPayment() == SpinPaidBy::Respin;
    isRunningFreeSpins_ = !isRunningWalkingWild_;
    if (isRunningFreeSpins_) {
        showFreeSpinsMode(true);
        showSpinsLeft(series_.remaining);
        showWin(series_.winnings);
    }
    next = start(*this, goOnWithSeries());
}

// The machine's sounds come a moment after the machine.
Routine HIghRollerMachineScript::goOnWithSeries() {
    co_await wait(delayToStartFreeSpins);
    if (isRunningFreeSpins_) sounds.playMusic("free_spin_music", "free_spins");
    co_await startOwedSpin();
}

// ---- The next spin

Routine HIghRollerMachineScript::startOwedSpin(double pause) {
    co_await wait(pause);
    co_await dialogsClosed();
    spin_ = nullptr;
    if (isRunningFreeSpins_) showSpinsLeft(series_.remaining - 1);
    playSoundEffect("Sounds/Spin_Button");
    spinWithTest(nullptr);
}

void HIghRollerMachineScript::recover(SpinTicket& ticket) {
    if (ticket.pick) settlePick(ticket);
    if (spin_.get() != &ticket) return;  // the next one runs already
    spin_ = nullptr;
    for (const auto& panel : {screen.freeSpins, screen.freeSpinsRemaining, screen.freeSpinsWonAmount}) {
        panel->setPanelActive(false);
    }
    screen.reels->lightsOff();
    isRunningFreeSpins_ = isRunningWalkingWild_ = false;
    showFreeSpinsMode(false);
    disableEnableHudButtons(false);
    resumeSeries();
}
