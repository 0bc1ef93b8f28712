#include "machines/parts/registry_machine.h"

#include <algorithm>
#include <utility>

#include "base/number_text.h"
#include "core/game_handler.h"
#include "core/sound_controller.h"
#include "data/game_bonuses.h"
#include "data/game_economy.h"
#include "data/game_settings.h"
#include "data/live_ops.h"
#include "data/player_counters.h"
#include "data/player_machines.h"
#include "data/player_wallet.h"
#include "engine/engine.h"
#include "machines/spin/spin.h"

// ---- Bets

// Spins that are owed are played at the bet they were won at.
void RegistryMachine::chooseOpeningBet() {
    const PlayerWallet& player = PlayerWallet::instance();
    const GameEconomy& game = GameEconomy::instance();
    int index = data().defaultBetIndex;
    if (account.owesSpins()) {
        index = account.series().betIndex;
    } else if (account.holdsTokens()) {
        const bool isDaily = player.bonusKeyForFreeSpinTokens() == "Bonus_FS_Tokens";
        index = isDaily ? game.dailyFreeSpinTokensBetIndex() : game.adFreeSpinTokensBetIndex();
    }
    setBetIndex(std::clamp(index, 0, data().numberOfPossibleBets() - 1));
}

// The bet that the player chose comes back after spins that are played at their own.
void RegistryMachine::setBetIndex(int index) {
    betIndex_ = index;
    if (mayChangeBet()) data().defaultBetIndex = index;
    showBet(currentTotalBet());
    GameHandler::OnChangeIncreaseOrDecreaseBet().raise(jackpotLevel());
}

// Both go round the ends.
void RegistryMachine::onLowerBetButtonClicked() { stepBet(-1); }
void RegistryMachine::onRaiseBetButtonClicked() { stepBet(1); }

void RegistryMachine::stepBet(int step) {
    const int count = data().numberOfPossibleBets(), index = (betIndex_ + count + step) % count;
    const bool isLower = isThemed() ? index < betIndex_ : step < 0;
    playSoundEffect(isLower ? "Sounds/Bet_Minus" : "Sounds/Bet_Plus");
    if (mayChangeBet()) setBetIndex(index);
}

// Its bets follow the wallet as the machine opens; no level raises them.
std::string RegistryMachine::highestBet() const { return {}; }

// The highest bet, or the highest that the wallet can pay; a second tap there spins.
void RegistryMachine::onMaxBetButtonClicked() {
    playSoundEffect("Sounds/Max_Button");
    if (!mayChangeBet()) return;
    int index = data().numberOfPossibleBets() - 1;
    if (GameSettings::instance().chooseHighestBetForMaxBet()) {
        const double chips = PlayerWallet::instance().chips();
        while (index > 0 && chips < data().totalBetForIndex(index)) --index;
    }
    const bool wasThere = index == betIndex_;
    setBetIndex(index);
    if (wasThere) SpinReels();
}

void RegistryMachine::OpenChooseBetDialog() {
    playSoundEffect("Sounds/generic_button");
    if (areButtonsOn() && mayChangeBet()) offerBets(currentTotalBet());
}

// The chooser's rows are its own: only the bet itself says what was picked.
void RegistryMachine::changeBetValues(int, int, double bet) {
    if (charge() || !mayChangeBet()) return;
    const double before = currentTotalBet();
    setBetIndex(GameEconomy::closestIndexInBetAmounts(data().betAmounts(), bet));
    if (isThemed()) playSoundEffect(currentTotalBet() < before ? "Sounds/Bet_Minus" : "Sounds/Bet_Plus");
}

// ---- Drawing a spin

void RegistryMachine::spinWithTest(const ForcedSpin* test) {
    startSpin([this, test] { return drawSpinWith(test); });
}

void RegistryMachine::queueTest(const std::string& testName) {
    queuedTest_ = lastTest_ = testName;
    if (!charge() && !isAutoSpinning() && !account.owesSpins()) startPaidSpin();
}

// The machine's sheet can change between two spins, so only the name waits.
const ForcedSpin* RegistryMachine::getQueuedTest() {
    const std::string name = std::exchange(queuedTest_, {});
    return name.empty() ? nullptr : data().testForName(name);
}

RegistryMachine::Ticket RegistryMachine::drawSpinWith(const ForcedSpin* test) {
    data().updatePARSIfChanged();
    const auto ticket = std::make_shared<SpinTicket>(SpinTicket{nextCharge(), data().spinSheet()});
    if (!test && !account.owesSpins()) test = getQueuedTest();
    const ForcedSpin* gift = test ? nullptr : newPlayerBonus();
    drawOutcome(*ticket, test ? test : gift);
    if (gift) PlayerMachines::instance().setAwardedBonusForSlotMachine(visit.slotMachineIndex);
    ticket->after = seriesAfter(*ticket);
    return ticket;
}

void RegistryMachine::book() {
    PlayerCounters& counters = PlayerCounters::instance();
    PlayerMachines& machines = PlayerMachines::instance();
    counters.incrementSpinsSinceSessionStart();
    if (spin().after.remaining > 0) machines.setAwardedBonusForSlotMachine(visit.slotMachineIndex);
}

// New players meet the machine's bonus once, after some spins at a low bet; this one counts.
const ForcedSpin* RegistryMachine::newPlayerBonus() const {
    const PlayerMachines& player = PlayerMachines::instance();
    const int index = visit.slotMachineIndex, spinsUntil = GameBonuses::instance().lifetimeSpinsUntilBonus();
    const bool isDue = data().isNUEBonusEnabled() && !player.awardedBonusForSlotMachine(index) &&
                       !account.owesSpins() && !LiveOps::instance().activeParsEventForSlotMachine(index) &&
                       betIndex_ <= 1 && spinsUntil > 0 &&
                       player.lifetimeSpinsForSlotMachine(index) + 1 >= spinsUntil;
    return isDue ? data().testForName("nue_bonus") : nullptr;
}

void RegistryMachine::drawOutcome(SpinTicket& ticket, const ForcedSpin* test) const {
    const FreeSpinSeries& series = ticket.before;
    SpinState state{.free = ticket.isOwed(),
                    .reelSet = reelSetFromName(series.reelSetName).value_or(ReelSet::Bonus),
                    .freeSpinMultiplier = series.multiplier,
                    .wilds = series.wilds,
                    .betBases = data().betBase() > 0 ? ticket.totalBet / data().betBase() : 1,
                    .longerWinsTie = !isThemed()};
    if (!state.free && !test) state.reelSet = chooseNextReels(*ticket.sheet, engine::randomSource());
    ticket.result = ::spin(*ticket.sheet, state, engine::randomSource(), test);
    const bool paysLines = ticket.sheet->lineCount() > 0;
    ticket.payout = ticket.result.payout * (paysLines ? data().lineBetForIndex(ticket.betIndex) : 1);
    drawPrize(ticket);
}

namespace {

// A test that speaks of coins leaves no free spins to pick, and the other way round; unless nothing is left.
std::vector<std::string> itemsFor(const std::string& test, const std::vector<std::string>& items) {
    const auto speaksOf = [](const std::string& name, std::string_view word) {
        return lowered(name).find(word) != std::string::npos;
    };
    const char* unwanted = speaksOf(test, "coins") ? "spins" : speaksOf(test, "spins") ? "coins" : nullptr;
    std::vector<std::string> wanted = items;
    if (unwanted) std::erase_if(wanted, [&](const auto& item) { return speaksOf(item, unwanted); });
    return wanted.empty() ? items : wanted;
}

}  // namespace

void RegistryMachine::drawPrize(SpinTicket& ticket) const {
    if (ticket.result.pickItems.empty()) return;
    const auto items = itemsFor(lastTest_, ticket.result.pickItems);
    ticket.pick = drawPickPrize(*ticket.sheet, items, engine::randomSource());
    ticket.owesPrize = true;
    if (!ticket.pick->isFreeSpins) ticket.prize = ticket.totalBet * ticket.pick->multiplier;
}

FreeSpinSeries RegistryMachine::seriesAfter(const SpinTicket& ticket) const {
    FreeSpinSeries series = ticket.seriesWith(ticket.freeSpinsAwarded());
    series.reelSetName =
        ticket.result.choosesFreeSpins ? FreeSpinSeries::undecided : reelSetName(ticket.result.reelSet);
    if (series.remaining <= 0) return series;
    series.multiplier = ticket.pick ? static_cast<int>(ticket.pick->multiplier) : ticket.before.multiplier;
    series.wilds = ticket.result.wilds;
    return series;
}

// ---- What its reels show

// Behind the second reel with a scatter they run longer: one more may come.
std::vector<double> landingsOf(const SpinStyle& style, int reels, const CellSet& scatters) {
    std::vector<double> seconds;
    for (int reel = 0, found = 0; reel < reels; ++reel) {
        seconds.push_back(style.landings[static_cast<std::size_t>(reel)] + (found < 2 ? 0 : style.suspense));
        found += scatters.countOn(reel) > 0;
    }
    return seconds;
}

std::vector<std::vector<int>> RegistryMachine::columnsOf(const Window& window) const {
    std::vector<std::vector<int>> columns(static_cast<std::size_t>(data().reelCount()));
    for (int reel = 0; reel < data().reelCount(); ++reel)
        for (int row = 0; row < data().rowCount(); ++row)
            columns[static_cast<std::size_t>(reel)].push_back(pictureOf(window.at(reel, row)));
    return columns;
}

int RegistryMachine::pictureOf(SymbolId symbol) const {
    return symbol == wildSymbol(data().family()) ? wildPicture() : symbol;
}

int RegistryMachine::wildPicture() const {
    const auto& [usual, inFreeSpins, inRespins] = data().spinStyle().wilds;
    if (usual.empty()) return wildSymbol(data().family());
    const std::string_view name = spin().result.reelSet == ReelSet::Wild ? inRespins
                                  : spin().isFree()                      ? inFreeSpins
                                                                         : usual;
    return getSymbolIndexFromName(data().family(), name);
}

Sprite RegistryMachine::heldWild() const {
    const int picture = wildPicture();
    return picture < 0 ? Sprite{} : visit.picture(ArtRole::symbol, static_cast<std::size_t>(picture));
}
