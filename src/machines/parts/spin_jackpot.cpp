// The spin flow of a machine whose bets play for the shared jackpot.
#include "core/game_handler.h"
#include "data/game_feeds.h"
#include "engine/templates.h"
#include "machines/parts/bet_chooser.h"
#include "machines/parts/spin_flow.h"
#include "ui/bet_pane.h"
#include "ui/mega_pj_display.h"

// ---- Bets and their tiers

bool SpinFlow::playsForJackpots() const { return reportsBets() && !jackpotTierMinimums().empty(); }
bool SpinFlow::hasJackpotBadge() const {
    return (reportsBets() || jackpotAnswer() != MEGA_PJ_TOOLTIP_INFO) && !jackpotTierMinimums().empty();
}

JackpotLevel SpinFlow::jackpotLevel() const {
    return reportsBets() ? jackpotLevelOf(currentTotalBet(), totalBets()) : NO_JACKPOT;
}

void SpinFlow::offerBets(double included) {
    if (!playsForJackpots()) {
        auto& chooser = *getBelow<ChooseBetDialogBox>(instantiate("ChooseBetDialog"));
        return chooser.setBetsInit(totalBets(), included, currentTotalBet());
    }
    const auto choose = [](double bet, JackpotLevel tier) { GameHandler::OnBetChoose().raise(tier, 0, bet); };
    MegaPJSelectionPane::paneWithBets(totalBets(), included, currentTotalBet(), choose);
}

// ---- What they win

// Free spins and features have their own luck.
void SpinFlow::reportBet() {
    const bool hasFeature = spin_->after.remaining > 0 || spin_->prize > 0;
    if (spin_->isOwed() || hasFeature || jackpotLevel() == NO_JACKPOT) return;
    playForJackpot(visit.slotMachineIndex, spin_->totalBet, [flow = Weak(*this)](const JackpotWin& win) {
        if (flow) flow->takeJackpot(win);
        return bool(flow);
    });
}

void SpinFlow::takeJackpot(const JackpotWin& win) {
    jackpotWon_ = {jackpotWon_.chips + win.chips, win.winner};
    const auto showAtRest = [this] {
        if (!spin_) showJackpotWon();
    };
    if (!spin_) start(*this, tell("jackpot", showAtRest));
}

// While the machine rests; automatic spins and those that are owed wait for its end.
void SpinFlow::showJackpotWon() {
    if (!(jackpotWon_.chips > 0)) return;
    celebrateJackpot(jackpotWon_.chips, [flow = Weak(*this), win = std::exchange(jackpotWon_, {})] {
        GameFeeds::progressiveJackpotDataUpdated.raise();
        if (!flow) return;
        flow->showWinNow(win.chips);
        flow->controls().topHud->showWallet(2);
        if (!win.winner.is_null()) flow->showJackpotWinner(win.winner);
    });
}

void SpinFlow::showJackpotWinner(const Json& winner) { controls().jackpot->showWinner(winner); }
