#include "machines/parts/spin_account.h"

#include <utility>

#include "data/game_settings.h"
#include "data/periodic_bonus.h"
#include "data/player_machines.h"
#include "data/player_progress.h"
#include "data/player_wallet.h"
#include "engine/errors.h"
#include "machines/parts/machine_level_up.h"

FreeSpinSeries SpinCharge::seriesWith(int awarded) const {
    const int left = (isOwed() ? before.remaining - 1 : 0) + awarded;
    if (left <= 0) return {};
    return {.remaining = left, .winnings = isFree() ? seriesWinnings() : 0, .betIndex = betIndex};
}

void SpinAccount::open(int slotMachineIndex) {
    slotMachineIndex_ = slotMachineIndex;
    series_ = FreeSpinSeries::of(slotMachineIndex);
}

// ---- What pays for the next spin

bool SpinAccount::holdsTokens() const { return takesTokens && PlayerWallet::instance().freeSpinTokens() > 0; }

bool SpinAccount::canPay(double totalBet) const {
    return owesSpins() || holdsTokens() || PlayerWallet::instance().chips() >= totalBet;
}

SpinPaidBy SpinAccount::nextPayment() const {
    const bool respins = series_.reelSetName == reelSetName(ReelSet::Wild);
    if (owesSpins()) return respins ? SpinPaidBy::Respin : SpinPaidBy::FreeSpin;
    return holdsTokens() ? SpinPaidBy::Token : SpinPaidBy::Bet;
}

// Experience equals the bet; free spins give none.
SpinCharge SpinAccount::nextCharge(int betIndex, double totalBet) const {
    SpinCharge spin{.paidBy = nextPayment(), .betIndex = betIndex, .totalBet = totalBet, .before = series_};
    spin.experience = spin.isFree() ? 0 : totalBet;
    return spin;
}

void SpinAccount::chooseFreeSpins(ReelSet kind, int count) {
    if (!series_.awaitsChoice()) return;
    series_.reelSetName = reelSetName(kind);
    series_.remaining = count;
    series_.store(slotMachineIndex_);
    PlayerState::instance().save();
}

void SpinAccount::chooseChips(double chips) {
    if (!series_.awaitsChoice()) return;
    series_ = {};
    series_.store(slotMachineIndex_);
    creditAtOnce(chips);
}

// ---- Its charge

void SpinAccount::charge(SpinCharge& spin, const std::function<void()>& book) {
    PlayerWallet& wallet = PlayerWallet::instance();
    PlayerMachines& machines = PlayerMachines::instance();
    if (spin.paidBy == SpinPaidBy::Bet) wallet.deductBet(spin.totalBet, slotMachineIndex_);
    machines.incrementLifetimeSpinsForSlotMachine(slotMachineIndex_);
    if (!spin.isFree()) {
        machines.updateFavoriteMachinesSessionWithBet(spin.totalBet, slotMachineIndex_);
        if (GameSettings::instance().periodicBonusFrameworkEnabled())
            PeriodicBonusManager::instance().incrementSpinCountForForegroundBonuses();
    }
    // Game data that these cannot read must not cost the bet.
    engine::guarded("experience of a spin", [&] { gainExperience(spin); });
    engine::guarded("what a spin collects", book);
    owe(spin);
    if (spin.paidBy == SpinPaidBy::Token) wallet.deductFreeSpinToken();
    wallet.save();
}

void SpinAccount::gainExperience(SpinCharge& spin) const {
    if (!(spin.experience > 0)) return;
    spin.levelledUp = PlayerProgress::instance().addXP(spin.experience, slotMachineIndex_);
    if (spin.levelledUp) SpinJournal::oweReward(levelUpReward());
}

void SpinAccount::owe(const SpinCharge& spin) const {
    SpinJournal::owe({.slotMachineIndex = slotMachineIndex_,
                      .chips = (spin.isCredited ? 0 : spin.payout) + (spin.owesPrize ? spin.prize : 0),
                      .resources = Json(spin.items),
                      .series = spin.after});
}

// ---- Its credit

bool SpinAccount::credit(SpinCharge& spin) {
    if (std::exchange(spin.isCredited, true)) return false;
    pay(spin, spin.payout);
    return true;
}
bool SpinAccount::creditPrize(SpinCharge& spin) {
    if (!std::exchange(spin.owesPrize, false)) return false;
    pay(spin, spin.prize);
    return true;
}

// One part of a debt is paid by itself, and the rest stays owed.
void SpinAccount::pay(const SpinCharge& spin, double chips) {
    const bool isLast = spin.isCredited && !spin.owesPrize;
    if (!isLast) SpinJournal::owe({.slotMachineIndex = slotMachineIndex_, .chips = chips});
    SpinJournal::settle();
    if (!isLast) owe(spin);
    PlayerState::instance().save();
    if (isLast) series_ = spin.after;
}

void SpinAccount::creditAtOnce(double chips) {
    PlayerWallet::instance().addPayout(chips, false, slotMachineIndex_);
    PlayerState::instance().save();
}
