// How a classic machine draws a spin, and its bonus pool in play.
#include "machines/parts/classic_game.h"

#include <cmath>

#include "core/machine_sounds.h"
#include "core/sound_controller.h"
#include "data/game_bonuses.h"
#include "data/game_machines.h"
#include "data/live_ops.h"
#include "data/player_collections.h"
#include "data/player_counters.h"
#include "data/player_machines.h"
#include "engine/engine.h"

void ClassicGame::readTables() {
    const GameMachines& game = GameMachines::instance();
    const int index = visit.slotMachineIndex;
    rules_ = classicRules(game.mechanicForSlotMachine(index));
    account.takesTokens = !playsForPot();  // its one bet is always paid
    payLines_ = readClassicLines(*game.payLinesForSlotMachine(index));
}

// ---- Drawing a spin

void ClassicGame::startSpin(const Window* forced, const TumbleRefill& refill) {
    if (!charge()) return SpinFlow::startSpin([&] { return drawSpinWith({forced, refill}); });
    if (!forced) return;
    forcedNext_ = *forced;
    start(*this, spinForcedNext());
}

// Unless an automatic spin or one that is owed has taken it meanwhile.
Routine ClassicGame::spinForcedNext() {
    co_await until([this] { return !forcedNext_ || areButtonsOn(); });
    if (forcedNext_) SpinFlow::startSpin([this] { return drawSpin(); });
}

ClassicGame::Ticket ClassicGame::drawSpin() {
    const std::optional<Window> forced = std::exchange(forcedNext_, {});
    return drawSpinWith({forced ? &*forced : nullptr});
}

namespace {

const Json* parsIn(const Json* choices, const std::string& name) {
    return choices ? findMember(*choices, name) : nullptr;
}

// What a live event asks for, if the machine has it; else what suits the player's history.
std::string parsNameFor(int index, const Json* choices) {
    const Json* event = LiveOps::instance().activeParsEventForSlotMachine(index);
    const std::string wanted = event ? readText(*event, "pars_name", "") : "";
    if (parsIn(choices, wanted)) return wanted;
    const PlayerCounters& player = PlayerCounters::instance();
    const Json* decisions = GameMachines::instance().parsDecisionTableForSlotMachine(index);
    return chooseParsName(
        decisions ? *decisions : Json::array(),
        {player.totalSpins(), player.spinsSinceBonusWheel(), player.spinsSinceChipPurchase()});
}

}  // namespace

// The odds are decided anew before every spin.
void ClassicGame::choosePars() {
    const int index = visit.slotMachineIndex;
    const GameMachines& game = GameMachines::instance();
    const Json* choices = game.parsChoicesForSlotMachine(index);
    const std::string name = parsNameFor(index, choices);
    if (pars_ && name == currentParsName_ && parsDocument_ == game.documentNumber()) return;
    const Json* entry = parsIn(choices, name);
    if (!entry) throw DocumentError("machine " + std::to_string(index) + " has no pars \"" + name + "\"");
    const Json* tumbling = parsIn(choices, name + "_tumble");
    pars_ = readClassicPars(*entry, rules_.neverDrawn);
    tumblingPars_ = tumbling ? readClassicPars(*tumbling, rules_.neverDrawn) : pars_;
    currentParsName_ = name;
    parsDocument_ = game.documentNumber();
}

ClassicSpinInput ClassicGame::spinInput() const {
    const int index = visit.slotMachineIndex;
    const GameMachines& table = GameMachines::instance();
    const int machineLevel = PlayerCollections::instance().levelForSlotMachine(index);
    ClassicSpinInput input{.pars = *pars_,
                           .lines = std::span(payLines_).first(static_cast<std::size_t>(bet_.payLines)),
                           .bogaProbabilityDenominator = GameBonuses::instance().bogaProbabilityDenominator(),
                           .jackpotMultiplier = table.jackpotMultiplierForSlotMachine(index, machineLevel),
                           .bonusCollected = BonusPool::of(index).collected,
                           .mechanic = rules_.mechanic};
    for (int scatters = 3; scatters <= classicReels; ++scatters)
        input.freeSpins[scatters] = table.freeSpinsForSlotMachine(index, machineLevel, scatters);
    return input;
}

ClassicGame::Ticket ClassicGame::drawSpinWith(const GivenTumble& given) {
    choosePars();
    BonusPool::clearExpired(visit.slotMachineIndex);
    highestBeforeSpin_ = highestBetPerLine();
    const auto ticket = std::make_shared<ClassicTicket>(ClassicTicket{nextCharge(), bet_});
    ClassicSpinInput input = spinInput();
    if (input.mechanic == ClassicMechanic::Tumble) {
        input.omitScatters = ticket->isFree();
        ticket->result = spinTumble(input, *tumblingPars_, randomSource(), given);
    } else {
        ticket->result = spinClassic(input, randomSource(), given.window);
    }
    ticket->payout = ticket->result.payout * bet_.perLine;
    drawTreasures(*ticket);
    ticket->after = ticket->seriesWith(ticket->result.freeSpins);
    ticket->after.payLines = bet_.payLines;
    if (ticket->isFree() && ticket->before.remaining == 1) ticket->experience = ticket->totalBet;
    ticket->experience *= experienceRate();
    return ticket;
}

void ClassicGame::drawTreasures(ClassicTicket& ticket) const {
    const int index = visit.slotMachineIndex;
    const Json owned = PlayerCollections::instance().resources();
    for (int left = ticket.result.chestCount(); left > 0; --left) {
        const auto award = GameBonuses::instance().chooseTreasureBoxAwardForSlotMachine(index);
        Treasure treasure{.chips = std::ceil(award.chips * ticket.totalBet), .items = award.resourceIDs};
        ticket.payout += treasure.chips;
        for (const std::string& id : award.resourceIDs)
            treasure.owned[id] = readInt(owned, id, 0) + ++ticket.items[id];
        ticket.treasures.push_back(std::move(treasure));
    }
}

// ---- What it changes with its charge

void ClassicGame::book() {
    PlayerCounters& player = PlayerCounters::instance();
    player.incrementSpins();
    if (!spin().isFree() && !isAutoSpinning()) player.incrementSpinsSinceSessionStart();
    if (spin().hasBonus()) collectBonusSymbol(spin());
}

// A treasure or a bonus symbol is luck enough.
void ClassicGame::reportBet() {
    if (!spin().hasTreasure() && !spin().hasBonus()) SpinFlow::reportBet();
}

void ClassicGame::collectBonusSymbol(ClassicTicket& ticket) const {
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

// ---- The bonus pool

// A pool that was never paid.
Routine ClassicGame::settleVisit() {
    BonusPool::clearExpired(visit.slotMachineIndex);
    const BonusPool pool = BonusPool::of(visit.slotMachineIndex);
    if (pool.isFull()) co_return co_await payFullPool();
    if (pool.isOpen()) controls().bonusPool->showBonusPoolMeterUI(pool);
}

Routine ClassicGame::payFullPool() {
    BonusPoolStep step{.pool = BonusPool::of(visit.slotMachineIndex)};
    winBonusPool(step, visit.slotMachineIndex);
    disableEnableHudButtons(true);
    creditAtOnce(step.won);
    co_await showFullPool(step);
    disableEnableHudButtons(false);
}

Routine ClassicGame::showFullPool(BonusPoolStep step) {
    controls().bonusPool->showBonusPoolWonDialog(step);
    co_await until([this] { return !controls().bonusPool->isDialogOpen(); });
    controls().bonusPool->hideBonusPoolMeterUI();
}

// The symbol flies into the meter. One that begins a pool holds up the payout until its dialog is closed, by
// the player or by the pool's end.
Routine ClassicGame::collectBonus() {
    if (!spin().bonus) co_return;
    const BonusPoolStep& step = *spin().bonus;
    const int row = spin().result.bonus.rowsOn(step.reel).front();
    playSoundEffect("Sounds/" + versionOf("scatter", step.wins() ? 2 : step.opens() ? 0 : 1));
    if (!step.opens())
        controls().bonusPool->collectFrom(step.reel, controls().reels->reel(step.reel).symbolAt(row).node());
    co_await wait(.5);
    if (step.opens()) {
        controls().bonusPool->showBonusPoolStartDialog(step.pool);
        co_await until([this] { return !controls().bonusPool->isDialogOpen(); });
        if (!step.pool.isOpen()) co_return;
    }
    controls().bonusPool->showBonusPoolMeterUI(step.pool);
}

// The last symbol has filled the pool.
Routine ClassicGame::showPrize() {
    if (!spin().bonus || !spin().bonus->wins()) co_return;
    creditPrize();
    co_await showFullPool(*spin().bonus);
}
