// How a classic machine draws a spin, and turns its reels.
#include "core/common.h"
#include "core/sound_controller.h"
#include "data/game_bonuses.h"
#include "data/game_machines.h"
#include "data/live_ops.h"
#include "data/player_collections.h"
#include "data/player_counters.h"
#include "data/player_machines.h"
#include "engine/engine.h"
#include "machines/data/themes/spin_style.h"
#include "machines/drivers/classic_machine.h"

// ---- Drawing it

void ClassicMachineScript::startSpin(const Window* forced) {
    SpinFlow::startSpin([this, forced] { return drawSpinWith(forced); });
}

// The odds follow the player's history or a live event, and are decided anew before every spin.
void ClassicMachineScript::choosePars() {
    const int index = visit.slotMachineIndex;
    const GameMachines& game = GameMachines::instance();
    const PlayerCounters& player = PlayerCounters::instance();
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

ClassicMachineScript::Ticket ClassicMachineScript::drawSpinWith(const Window* forced) {
    const int index = visit.slotMachineIndex;
    const GameBonuses& bonuses = GameBonuses::instance();
    const GameMachines& table = GameMachines::instance();
    const int machineLevel = PlayerCollections::instance().levelForSlotMachine(index);
    choosePars();
    BonusPool::clearExpired(index);
    ClassicSpinInput input{.pars = *pars_,
                           .lines = std::span(payLines_).first(static_cast<std::size_t>(bet_.payLines)),
                           .bogaProbabilityDenominator = bonuses.bogaProbabilityDenominator(),
                           .jackpotMultiplier = table.jackpotMultiplierForSlotMachine(index, machineLevel),
                           .bonusCollected = BonusPool::of(index).collected};
    for (int scatters = 3; scatters <= classicReels; ++scatters)
        input.freeSpins[scatters] = table.freeSpinsForSlotMachine(index, machineLevel, scatters);

    const auto ticket = std::make_shared<ClassicTicket>(ClassicTicket{nextCharge(), bet_});
    ticket->result = spinClassic(input, randomSource(), forced);
    ticket->payout = ticket->result.payout * bet_.perLine;
    if (ticket->hasTreasure()) drawTreasure(*ticket);
    ticket->after = ticket->seriesWith(ticket->result.freeSpins);
    ticket->after.payLines = bet_.payLines;
    if (ticket->isFree() && ticket->before.remaining == 1) ticket->experience = ticket->totalBet;
    return ticket;
}

void ClassicMachineScript::drawTreasure(ClassicTicket& ticket) const {
    const auto award = GameBonuses::instance().chooseTreasureBoxAwardForSlotMachine(visit.slotMachineIndex);
    ticket.treasureChips = award.chips * ticket.totalBet;
    ticket.payout += ticket.treasureChips;
    for (const std::string& id : award.resourceIDs) ++ticket.items[id];
}

// ---- What it changes with its charge

void ClassicMachineScript::book() {
    PlayerCounters& player = PlayerCounters::instance();
    player.incrementSpins();
    if (!spin().isFree() && !isAutoSpinning()) player.incrementSpinsSinceSessionStart();
    if (spin().hasBonus()) collectBonusSymbol(spin());
}

void ClassicMachineScript::collectBonusSymbol(ClassicTicket& ticket) const {
    const int index = visit.slotMachineIndex;
    for (int reel = 0; reel < classicReels; ++reel) {
        if (ticket.result.bonus.countOn(reel) == 0) continue;
        const std::string symbol = GameBonuses::instance().bonusPoolSymbolWithReelIndex(reel);
        if (!PlayerMachines::instance().addBonusPoolSymbol(symbol, index)) continue;
        ticket.bonus = BonusPoolStep{.reel = reel, .pool = BonusPool::of(index)};
        if (!ticket.bonus->pool.isFull()) continue;
        winBonusPool(*ticket.bonus, index);
        ticket.prize = ticket.bonus->won;
        ticket.owesPrize = true;
        return;
    }
}

// ---- Turning its reels

Routine ClassicMachineScript::turnReels() {
    std::vector<std::vector<int>> columns;
    for (int reel = 0; reel < classicReels; ++reel) columns.push_back(column(reel));
    screen.reels->spin(columns, classicSpins.landings);
    co_await wait(classicSpins.landings.back());
    if (spin().bonus) co_await showBonusPool();
}

// A pool that begins or is won holds up the payout until its dialog is closed, by the player or by the
// pool's end.
Routine ClassicMachineScript::showBonusPool() {
    const BonusPoolStep& step = *spin().bonus;
    ClassicBonusPoolsScript& panel = *screen.bonusPool;
    const int row = spin().result.bonus.rowsOn(step.reel).front();
    playSoundEffect("Sounds/special_win");
    if (!step.opens()) {
        panel.collectFrom(step.reel, screen.reels->reel(step.reel).symbolAt(row).node());
        co_await wait(.5);
        panel.showBonusPoolMeterUI(step.pool);
        if (!step.wins()) co_return;
        creditPrize();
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
