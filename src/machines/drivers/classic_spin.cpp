// One spin of a classic machine, from the tap to what follows it.
#include <algorithm>

#include "core/common.h"
#include "core/sound_controller.h"
#include "data/game_data.h"
#include "data/live_ops.h"
#include "data/periodic_bonus.h"
#include "data/player_data.h"
#include "engine/engine.h"
#include "machines/drivers/classic_machine.h"
#include "machines/parts/machine_level_up.h"

// ---- Asking for a spin

Routine ClassicMachineScript::startFreeSpin(double pause) {
    co_await wait(pause);
    co_await dialogsClosed();
    isRunningFreeSpins_ = true;
    setActive(screen.freeSpins.get(), true);
    screen.freeSpinsCount->setText(std::to_string(series_.remaining - 1));
    screen.freeSpinsTotalWinnings->setText(
        Common::stringWithChips(series_.winnings, FractionMode::ALWAYS_SHOW_FRACTION));
    startSpin(nullptr);
}

void ClassicMachineScript::endFreeSpins() {
    isRunningFreeSpins_ = false;
    after(*this, freeSpinsUIShowDuration, [this] {
        if (!isRunningFreeSpins_) setActive(screen.freeSpins.get(), false);
    });
}

// Tables that cannot be read refuse the spin before it costs anything.
void ClassicMachineScript::startSpin(const Window* forced) {
    if (spin_) return;
    stop(next);
    disableEnableHudButtons(true);
    hideWins();
    Ticket ticket;
    if (!engine::guarded("outcome of a classic spin", [&] { ticket = drawSpin(forced); })) {
        enableOrDisableAutoSpin(false);
        return disableEnableHudButtons(false);
    }
    pay(*ticket);
    spin_ = ticket;
    running_ = start(*this, play(ticket));
}

// ---- Drawing it

// The odds follow the player's history or a live event, and are decided anew before every spin.
void ClassicMachineScript::choosePars() {
    const int index = visit.slotMachineIndex;
    const GameData& game = GameData::instance();
    const PlayerData& player = PlayerData::instance();
    const Json* event = LiveOps::instance().activeParsEventForSlotMachine(index);
    const Json* decisions = game.parsDecisionTableForSlotMachine(index);
    const std::string name = event ? readText(*event, "pars_name")
                                   : chooseParsName(decisions ? *decisions : Json::array(),
                                                    {player.totalSpins(), player.spinsSinceBonusWheel(),
                                                     player.spinsSinceChipPurchase()});
    if (pars_ && name == currentParsName_ && parsDocument_ == game.documentNumber()) return;
    const Json* choices = game.parsChoicesForSlotMachine(index);
    const Json* entry = choices ? findMember(*choices, name) : nullptr;
    if (!entry) throw DocumentError("machine " + std::to_string(index) + " has no pars \"" + name + "\"");
    pars_ = readClassicPars(*entry);
    currentParsName_ = name;
    parsDocument_ = game.documentNumber();
}

ClassicMachineScript::Ticket ClassicMachineScript::drawSpin(const Window* forced) {
    const int index = visit.slotMachineIndex;
    const GameData& game = GameData::instance();
    const int machineLevel = PlayerData::instance().levelForSlotMachine(index);
    choosePars();
    BonusPool::clearExpired(index);
    ClassicSpinInput input{.pars = *pars_,
                           .lines = std::span(payLines_).first(static_cast<std::size_t>(bet_.payLines)),
                           .bogaProbabilityDenominator = game.bogaProbabilityDenominator(),
                           .jackpotMultiplier = game.jackpotMultiplierForSlotMachine(index, machineLevel),
                           .bonusCollected = BonusPool::of(index).collected};
    for (int scatters = 3; scatters <= classicReels; ++scatters)
        input.freeSpins[scatters] = game.freeSpinsForSlotMachine(index, machineLevel, scatters);

    const auto ticket = std::make_shared<ClassicTicket>();
    ticket->bet = bet_;
    ticket->betIndex = bet_.index;
    ticket->totalBet = bet_.total();
    ticket->paidBy = nextPayment();
    ticket->before = series_;
    ticket->result = spinClassic(input, randomSource(), forced);
    ticket->payout = ticket->result.payout * bet_.perLine;
    if (ticket->hasTreasure()) drawTreasure(*ticket);
    ticket->after = seriesAfter(*ticket);
    return ticket;
}

void ClassicMachineScript::drawTreasure(ClassicTicket& ticket) const {
    const auto award = GameData::instance().chooseTreasureBoxAwardForSlotMachine(visit.slotMachineIndex);
    ticket.treasureChips = award.chips * ticket.totalBet;
    ticket.payout += ticket.treasureChips;
    for (const std::string& id : award.resourceIDs)
        ticket.treasureItems[id] = readInt(ticket.treasureItems, id, 0) + 1;
}

SpinPaidBy ClassicMachineScript::nextPayment() const {
    if (series_.remaining > 0) return SpinPaidBy::FreeSpin;
    return holdsTokens() ? SpinPaidBy::Token : SpinPaidBy::Bet;
}

FreeSpinSeries ClassicMachineScript::seriesAfter(const ClassicTicket& ticket) const {
    const int left = ticket.isFree() ? ticket.before.remaining - 1 : 0;
    FreeSpinSeries series{.remaining = left + ticket.result.freeSpins};
    if (series.remaining <= 0) return {};
    series.winnings = ticket.isFree() ? ticket.before.winnings + ticket.payout : 0;
    series.betIndex = ticket.bet.index;
    series.payLines = ticket.bet.payLines;
    return series;
}

// ---- Charging it

// The charge and what the spin will bring are one write.
void ClassicMachineScript::pay(ClassicTicket& ticket) {
    PlayerData& player = PlayerData::instance();
    chargePlayer(ticket);
    if (!ticket.isFree() && !isAutoSpinning()) player.incrementSpinsSinceSessionStart();
    player.incrementSpins();
    player.incrementLifetimeSpinsForSlotMachine(visit.slotMachineIndex);
    if (!ticket.isFree() && GameData::instance().periodicBonusFrameworkEnabled())
        PeriodicBonusManager::instance().incrementSpinCountForForegroundBonuses();
    // Game data that they cannot read must not cost the bet.
    engine::guarded("experience of a spin", [&] { beginningSpin(ticket); });
    if (ticket.hasBonus()) engine::guarded("bonus symbol", [&] { collectBonusSymbol(ticket); });
    owe(ticket, ticket.payout + ticket.poolWin());
    if (ticket.paidBy == SpinPaidBy::Token) player.deductFreeSpinToken();
    player.save();
    if (!ticket.isFree()) updateLastWin(0);
    updateChipsCount(0);
}

void ClassicMachineScript::chargePlayer(const ClassicTicket& ticket) const {
    PlayerData& player = PlayerData::instance();
    if (ticket.paidBy == SpinPaidBy::Bet) player.deductBet(ticket.totalBet, visit.slotMachineIndex);
    if (ticket.paidBy == SpinPaidBy::Token)
        player.updateFavoriteMachinesSessionWithBet(ticket.totalBet, visit.slotMachineIndex);
}

// Experience equals the bet. Of a series of free spins only the last one gives some.
void ClassicMachineScript::beginningSpin(ClassicTicket& ticket) {
    if (ticket.isFree() && ticket.before.remaining > 1) return;
    PlayerData& player = PlayerData::instance();
    ticket.levelledUp = player.addXP(ticket.totalBet, visit.slotMachineIndex);
    if (ticket.levelledUp) SpinJournal::oweReward(levelUpReward());
    const GameData& game = GameData::instance();
    const int level = player.level();
    screen.topHud->levelText->setText(std::to_string(level));
    screen.topHud->setValue(std::trunc(player.XP()), game.requiredXPForPlayerLevel(level),
                            game.requiredXPForPlayerLevel(level + 1));
}

void ClassicMachineScript::collectBonusSymbol(ClassicTicket& ticket) const {
    const int index = visit.slotMachineIndex;
    for (int reel = 0; reel < classicReels; ++reel) {
        if (ticket.result.bonus.countOn(reel) == 0) continue;
        const std::string symbol = GameData::instance().bonusPoolSymbolWithReelIndex(reel);
        if (!PlayerData::instance().addBonusPoolSymbol(symbol, index)) continue;
        ticket.bonus = BonusPoolStep{.reel = reel, .pool = BonusPool::of(index)};
        if (ticket.bonus->pool.isFull()) return winBonusPool(*ticket.bonus, index);
    }
}

void ClassicMachineScript::owe(const ClassicTicket& ticket, double chips) const {
    SpinJournal::owe({.slotMachineIndex = visit.slotMachineIndex,
                      .chips = chips,
                      .resources = ticket.treasureItems,
                      .series = ticket.after});
}

// ---- Playing it

// An error in the reels or the show costs the player nothing and leaves no dead buttons.
Routine ClassicMachineScript::play(Ticket ticket) {
    try {
        co_await turnReels(ticket);
        co_await showBonusPool(ticket);
    } catch (...) {
        reportError("turning classic reels", std::current_exception());
    }
    credit(*ticket);
    try {
        co_await present(ticket);
    } catch (...) {
        reportError("show of a classic spin", std::current_exception());
    }
    finishSpin(*ticket);
}

// The reels land one after the other, the last with the payout.
Routine ClassicMachineScript::turnReels(Ticket ticket) {
    constexpr double runSeconds = .25;
    screen.reels->spin();
    co_await wait(runSeconds);
    for (int reel = 0; reel < classicReels; ++reel) {
        const double lands = animationDuration - reelStopInterval * (classicReels - 1 - reel);
        screen.reels->reel(reel).stopOn(column(*ticket, reel), lands - runSeconds);
    }
    co_await wait(animationDuration - runSeconds);
}

// A pool that begins or is won holds up the payout until its dialog is closed, by the player or by the
// pool's end.
Routine ClassicMachineScript::showBonusPool(Ticket ticket) {
    if (!ticket->bonus) co_return;
    const BonusPoolStep& step = *ticket->bonus;
    ClassicBonusPoolsScript& panel = *screen.bonusPool;
    const int row = ticket->result.bonus.rowsOn(step.reel).front();
    playSoundEffect("Sounds/special_win");
    if (!step.opens()) {
        panel.collectFrom(step.reel, screen.reels->reel(step.reel).symbolAt(row).node());
        co_await wait(.5);
        panel.showBonusPoolMeterUI(step.pool);
        if (!step.wins()) co_return;
        creditPool(*ticket);
        co_await wait(.7);
        panel.showBonusPoolWonDialog(step);
    } else {
        co_await wait(.5);
        panel.showBonusPoolStartDialog(step.pool);
    }
    co_await until([this] { return !screen.bonusPool->isDialogOpen(); });
    if (step.wins()) {
        screen.bonusPool->hideBonusPoolMeterUI();
    } else if (step.pool.isOpen()) {
        screen.bonusPool->showBonusPoolMeterUI(step.pool);
    }
}

void ClassicMachineScript::creditPool(const ClassicTicket& ticket) {
    SpinJournal::owe({.slotMachineIndex = visit.slotMachineIndex, .chips = ticket.poolWin()});
    SpinJournal::settle();
    owe(ticket, ticket.payout);
    PlayerData::instance().save();
    updateLastWin(ticket.poolWin());
    updateChipsCount(2);
}

void ClassicMachineScript::credit(ClassicTicket& ticket) {
    if (std::exchange(ticket.isCredited, true)) return;
    SpinJournal::settle();
    PlayerData::instance().save();
    series_ = ticket.after;
    if (ticket.payout > 0 || !ticket.poolWin()) updateLastWin(ticket.payout);
    updateChipsCount(2);
}

// ---- What comes next

void ClassicMachineScript::finishSpin(const ClassicTicket& ticket) {
    hideWins();
    resetBetAfterTokens(ticket);
    spin_ = nullptr;
    if (series_.remaining > 0) {
        next = start(*this, startFreeSpin(pauseAfter(ticket)));
        return;
    }
    if (isRunningFreeSpins_) endFreeSpins();
    goOn(ticket);
}

// The last token gives the bet back to the player, once, and not before the free spins that it won.
void ClassicMachineScript::resetBetAfterTokens(const ClassicTicket& ticket) {
    resetsBet_ = resetsBet_ || (ticket.paidBy == SpinPaidBy::Token && !holdsTokens());
    if (!resetsBet_ || series_.remaining > 0) return;
    resetsBet_ = false;
    setBet(payLineCount(), PlayerData::instance().defaultBetIndexForSlotMachine(visit.slotMachineIndex));
}
