// One spin of a high-roller machine, from the tap to the end of its show.
#include <algorithm>
#include <utility>

#include "core/common.h"
#include "core/sound_controller.h"
#include "data/game_data.h"
#include "data/live_ops.h"
#include "data/periodic_bonus.h"
#include "data/player_data.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/tween.h"
#include "machines/drivers/high_roller_machine.h"
#include "machines/parts/machine_level_up.h"
#include "machines/parts/test_menu.h"
#include "machines/parts/win_overlays.h"
#include "machines/spin/spin.h"
#include "net/reporting.h"

namespace {

constexpr double hurrySeconds = .18;  // a reel that is stopped early still rolls out
constexpr int paidSpinSounds = 5;

// A win of more than so many total bets gets an overlay; its name rises with the win.
constexpr double overlayFrom = 5, superWinFrom = 10, megaWinFrom = 20;

std::vector<CellSet> withoutRepeats(const std::vector<CellSet>& steps) {
    std::vector<CellSet> shown;
    for (const CellSet& step : steps)
        if (!step.empty() && std::ranges::find(shown, step) == shown.end()) shown.push_back(step);
    return shown;
}

}  // namespace

// ---- Asking for a spin

void HIghRollerMachineScript::onDebugButtonClicked() {
    if (!GameData::instance().debugFeaturesEnabled()) return;
    playSoundEffect("Sounds/generic_button");
    if (screen.debugMenu) destroy(*screen.debugMenu);
    std::vector<NamedTest> tests;
    for (const std::string& name : data().testNames()) tests.push_back({name, name});
    screen.debugMenu =
        addTestMenu(node(), tests, [this](const std::string& name) { clickedDebugButtonWithTestName(name); });
}

void HIghRollerMachineScript::clickedDebugButtonWithTestName(const std::string& testName) {
    if (!GameData::instance().debugFeaturesEnabled()) return;
    playSoundEffect("Sounds/generic_button");
    if (screen.debugMenu) setActive(*screen.debugMenu, false);
    queueTest(testName);
}

void HIghRollerMachineScript::queueTest(const std::string& testName) {
    queuedTest_ = testName;
    if (!spin_ && !isAutoSpinning() && series_.remaining == 0) startPaidSpin();
}

// The outcome, the payout and their time stay: only the reels rest earlier.
void HIghRollerMachineScript::hurryReels() {
    if (!spin_ || spin_->isCredited || isHurried_) return;
    isHurried_ = true;
    for (int reel = 0; reel < screen.reels->reelCount(); ++reel) {
        const double seconds = hurrySeconds + .04 * reel;
        ReelView& view = screen.reels->reel(reel);
        view.isOrdered() ? view.hurry(seconds) : view.stopOn(column(*spin_, reel), seconds);
    }
}

// ---- Drawing and charging it

SpinPaidBy HIghRollerMachineScript::nextPayment() const {
    if (series_.remaining > 0) {
        return series_.reelSetName == reelSetName(ReelSet::Wild) ? SpinPaidBy::Respin : SpinPaidBy::FreeSpin;
    }
    return PlayerData::instance().freeSpinTokens() > 0 ? SpinPaidBy::Token : SpinPaidBy::Bet;
}

// New players meet the machine's bonus once, after some spins at a low bet.
const ForcedSpin* HIghRollerMachineScript::newPlayerBonus() const {
    PlayerData& player = PlayerData::instance();
    const int index = slotMachineIndex(), spinsUntil = GameData::instance().lifetimeSpinsUntilBonus();
    const bool isDue = data().isNUEBonusEnabled() && !player.awardedBonusForSlotMachine(index) &&
                       series_.remaining == 0 && !LiveOps::instance().activeParsEventForSlotMachine(index) &&
                       currentBetAmountIndex_ <= 1 && spinsUntil > 0 &&
                       player.lifetimeSpinsForSlotMachine(index) >= spinsUntil;
    const ForcedSpin* bonus = isDue ? data().testForName("nue_bonus") : nullptr;
    if (bonus) player.setAwardedBonusForSlotMachine(index);
    return bonus;
}

// The machine's sheet can change between two spins, so only the name waits.
const ForcedSpin* HIghRollerMachineScript::getQueuedTest() {
    const std::string name = std::exchange(queuedTest_, {});
    return name.empty() ? nullptr : data().testForName(name);
}

void HIghRollerMachineScript::drawOutcome(SpinTicket& ticket, const ForcedSpin* test) {
    const bool continues = ticket.paidBy == SpinPaidBy::FreeSpin || ticket.paidBy == SpinPaidBy::Respin;
    SpinState state{.free = continues,
                    .reelSet = reelSetFromName(series_.reelSetName).value_or(ReelSet::Bonus),
                    .freeSpinMultiplier = series_.multiplier,
                    .wilds = series_.wilds,
                    .betBases = data().betBase() > 0 ? ticket.totalBet / data().betBase() : 1};
    if (!continues && !test) state.reelSet = chooseNextReels(*ticket.sheet, randomSource());
    ticket.result = spin(*ticket.sheet, state, randomSource(), test);
    const bool paysLines = ticket.sheet->lineCount() > 0;
    ticket.payout = ticket.result.payout * (paysLines ? data().lineBetForIndex(ticket.betIndex) : 1);
    if (ticket.result.pickItems.empty()) return;
    ticket.pick = drawPickPrize(*ticket.sheet, ticket.result.pickItems, randomSource());
    if (!ticket.pick->isFreeSpins) ticket.pickChips = ticket.totalBet * ticket.pick->multiplier;
}

FreeSpinSeries HIghRollerMachineScript::seriesAfter(const SpinTicket& ticket) const {
    const bool continues = ticket.paidBy == SpinPaidBy::FreeSpin || ticket.paidBy == SpinPaidBy::Respin;
    FreeSpinSeries series{.betIndex = ticket.betIndex};
    if (data().family() == SlotFamily::ZuraRuza) series.reelSetName = reelSetName(ticket.result.reelSet);
    series.remaining = (continues ? ticket.before.remaining - 1 : 0) + ticket.freeSpinsAwarded();
    if (series.remaining <= 0) return {.reelSetName = series.reelSetName};
    if (ticket.isFree()) series.winnings = ticket.seriesWinnings();
    series.multiplier = ticket.pick ? static_cast<int>(ticket.pick->multiplier) : ticket.before.multiplier;
    series.wilds = ticket.result.wilds;
    return series;
}

HIghRollerMachineScript::Ticket HIghRollerMachineScript::drawSpin(const ForcedSpin* test) {
    PlayerData& player = PlayerData::instance();
    player.incrementLifetimeSpinsForSlotMachine(slotMachineIndex());
    player.incrementSpinsSinceSessionStart();
    selectSheet();
    const auto ticket = std::make_shared<SpinTicket>();
    ticket->sheet = data().spinSheet();
    ticket->paidBy = nextPayment();
    ticket->betIndex = currentBetAmountIndex_;
    ticket->totalBet = currentTotalBet();
    ticket->before = series_;
    if (!test && series_.remaining == 0) test = getQueuedTest();
    drawOutcome(*ticket, test ? test : newPlayerBonus());
    ticket->after = seriesAfter(*ticket);
    return ticket;
}

// A sheet that cannot be played refuses the spin before it costs anything.
void HIghRollerMachineScript::spinWithTest(const ForcedSpin* test) {
    if (spin_) return;
    stop(next);
    disableEnableHudButtons(true);
    screen.reels->lightsOff();
    isHurried_ = false;
    Ticket ticket;
    if (!engine::guarded("outcome of a spin", [&] { ticket = drawSpin(test); })) {
        enableOrDisableAutoSpin(false);
        return disableEnableHudButtons(false);
    }
    pay(*ticket);
    spin_ = ticket;
    running_ = start(*this, play(ticket));
}

// The charge and what the spin will bring are one write.
void HIghRollerMachineScript::pay(SpinTicket& ticket) {
    PlayerData& player = PlayerData::instance();
    if (ticket.paidBy == SpinPaidBy::Bet) player.deductBet(ticket.totalBet, slotMachineIndex());
    if (!ticket.isFree()) {
        player.updateFavoriteMachinesSessionWithBet(ticket.totalBet, slotMachineIndex());
        if (GameData::instance().periodicBonusFrameworkEnabled())
            PeriodicBonusManager::instance().incrementSpinCountForForegroundBonuses();
    }
    engine::guarded("experience of a spin", [&] { beginningSpin(ticket); });  // it costs no bet
    SpinJournal::owe({.slotMachineIndex = slotMachineIndex(),
                      .chips = ticket.payout + ticket.pickChips,
                      .series = ticket.after});
    if (ticket.paidBy == SpinPaidBy::Token) player.deductFreeSpinToken();
    player.save();
    if (!ticket.isFree()) showWin(0);
    updateChipsCount(0);
}

// Experience equals the bet; free spins give none.
void HIghRollerMachineScript::beginningSpin(SpinTicket& ticket) {
    if (ticket.isFree()) return;
    PlayerData& player = PlayerData::instance();
    const GameData& game = GameData::instance();
    ticket.levelledUp = player.addXP(ticket.totalBet, slotMachineIndex());
    if (ticket.levelledUp) SpinJournal::oweReward(levelUpReward());
    const int level = player.level();
    screen.topHud->levelText->setText(std::to_string(level));
    screen.topHud->setValue(std::trunc(player.XP()), game.requiredXPForPlayerLevel(level),
                            game.requiredXPForPlayerLevel(level + 1));
}

// ---- Playing it

// An error in the reels or the show costs the player nothing and leaves no dead buttons.
Routine HIghRollerMachineScript::play(Ticket ticket) {
    bool isWhole = true;
    try {
        co_await turnReels(ticket);
    } catch (...) {
        reportError("turning reels", std::current_exception());
    }
    credit(*ticket);
    try {
        co_await runPostSpinSequence(ticket);
        co_await populateFreeSpinsUIFlow(ticket);
    } catch (...) {
        reportError("show of a spin", std::current_exception());
        isWhole = false;
    }
    if (!isWhole) recover(*ticket);
}

std::vector<int> HIghRollerMachineScript::column(const SpinTicket& ticket, int reel) const {
    std::vector<int> symbols;
    for (int row = 0; row < data().rowCount(); ++row) {
        symbols.push_back(pictureOf(ticket, ticket.result.window.at(reel, row)));
    }
    return symbols;
}

// Each reel knows its result a little later than the one before, and lands so long after that.
Routine HIghRollerMachineScript::turnReels(Ticket ticket) {
    const int reels = data().reelCount();
    const double rollOut = reels * .1 + .2;
    constexpr std::string_view spinSounds[paidSpinSounds] = {"spin_a", "spin_b", "spin_c", "spin_d",
                                                             "spin_e"};
    sounds.play(spinSounds[spinCount_++ % paidSpinSounds]);
    if (const int held = heldPictureOf(ticket->before); held != noSymbol) {
        screen.reels->hold(ticket->before.wilds, symbolPicture(held));
        if (ticket->paidBy == SpinPaidBy::Respin) {
            screen.reels->walkHeld(.4);
            sounds.play("symbol_walking_wild");
        }
    }
    screen.reels->spin();
    for (int reel = 0; reel < reels; ++reel) {
        co_await wait((reel + 1) * .1);
        if (!isHurried_) screen.reels->reel(reel).stopOn(column(*ticket, reel), rollOut);
    }
    co_await wait(rollOut);
    screen.reels->release();
    if (ticket->isFree() && ticket->result.wilds.count() > ticket->before.wilds.count())
        sounds.play("symbol_sticky_wild");
}

void HIghRollerMachineScript::credit(SpinTicket& ticket) {
    if (std::exchange(ticket.isCredited, true)) return;
    const int machine = slotMachineIndex();
    if (ticket.pick) SpinJournal::owe({.slotMachineIndex = machine, .chips = ticket.payout});
    SpinJournal::settle();
    if (ticket.pick)
        SpinJournal::owe({.slotMachineIndex = machine, .chips = ticket.pickChips, .series = ticket.after});
    PlayerData::instance().save();
    if (!ticket.pick) useSeries(ticket.after);
    showLastWinWithCoins(ticket.payout);
    updateChipsCount(2);
}

void HIghRollerMachineScript::settlePick(SpinTicket& ticket) {
    if (!SpinJournal::settle()) return;
    PlayerData::instance().save();
    useSeries(ticket.after);
    updateChipsCount(2);
}

void HIghRollerMachineScript::useSeries(const FreeSpinSeries& series) {
    series_ = series;
    data().freeSpinsRemaining = series.remaining;
    data().freeSpinWinnings = series.winnings;
    data().freeSpinsBetAmountIndex = series.betIndex;
    data().freeSpinMultiplier = series.multiplier;
    data().reelSetName = series.reelSetName;
    data().wilds = series.wilds;
    if (series.remaining > 0) PlayerData::instance().setAwardedBonusForSlotMachine(slotMachineIndex());
}

void HIghRollerMachineScript::showWin(double coins) {
    stopTweens(screen.win->node());  // a former win may still be counted
    screen.win->node().setScale(1);
    screen.win->setText(winText(coins));
}

void HIghRollerMachineScript::showLastWinWithCoins(double coins) {
    showWin(0);
    if (coins <= 0) return;
    tweenValue(screen.win->node(), 0, 1,
               [label = screen.win, coins](float part) {
                   if (label) label->setText(winText(part < 1 ? std::floor(coins * part) : coins));
               },
               {.seconds = .8});
    punchScale(screen.win->node(), {.12f, .12f}, .5, 2);
}

// ---- Showing its wins

// All wins together first, then one after the other, but nothing twice.
std::vector<CellSet> HIghRollerMachineScript::highlightSteps(const SpinTicket& ticket) const {
    const SpinResult& result = ticket.result;
    std::vector<CellSet> steps(1);
    const auto add = [&steps](const CellSet& cells) {
        steps.front().add(cells);
        steps.push_back(cells);
    };
    const auto scatter = scatterSymbol(data().family());
    const bool isAmongWins =
        std::ranges::any_of(result.winLines, [&](const WinLine& win) { return win.symbol == scatter; });
    if (result.scattersCount && !isAmongWins) add(result.scatters);
    for (const WinLine& win : result.winLines) add(win.cells);
    return withoutRepeats(steps);
}

Routine HIghRollerMachineScript::runPostSpinSequence(Ticket ticket) {
    co_await wait(ReelView::bounceSeconds);
    const std::vector<CellSet> steps = highlightSteps(*ticket);
    if (!steps.empty()) beginShow();
    if (ticket->payout > overlayFrom * ticket->totalBet) {
        showWinVFXForWinnings(ticket->payout);
        co_await show.part(winOverlayHeadStart);
    }
    if (!ticket->pick) co_await highlightWinLines(steps);
    endShow();
    if (ticket->pick) co_await showPickOneBonus(ticket);
    HideWinLines();
    if (ticket->levelledUp) showMachineLevelUp(data().betAmounts().back());
}

Routine HIghRollerMachineScript::highlightWinLines(std::vector<CellSet> steps) {
    if (steps.empty() || show.isCut()) co_return;
    playSoundEffect("Sounds/small_win");
    for (const CellSet& step : steps) {
        screen.reels->light(step);
        co_await show.part(highlightSeconds);
        if (show.isCut()) co_return;
    }
}

void HIghRollerMachineScript::HideWinLines() {
    screen.reels->lightsOff();
    PlayerData::instance().save();
}

void HIghRollerMachineScript::showWinVFXForWinnings(double winnings) {
    const double bets = winnings / currentTotalBet();
    const ArtRole title = bets >= megaWinFrom    ? ArtRole::megaWin
                          : bets >= superWinFrom ? ArtRole::superWin
                                                 : ArtRole::bigWin;
    endCelebration(winOverlay);
    winOverlay = celebrate(*screen.effects, {.title = visit.picture(title),
                                             .words = "BIG WIN",
                                             .rays = visit.picture(ArtRole::winRays),
                                             .amount = winnings,
                                             .seconds = winOverlaySeconds,
                                             .coins = bets >= megaWinFrom ? 140 : 80});
    playSoundEffect(bets >= megaWinFrom ? "Sounds/Mega_Win" : "Sounds/Big_Win");
}

Routine HIghRollerMachineScript::showPickOneBonus(Ticket ticket) {
    settlePick(*ticket);  // only one family has picks, and a driver that shows them
    co_return;
}
