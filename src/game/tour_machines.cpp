// A machine of each family, each with an outcome that shows something else.
#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <functional>
#include <set>

#include "data/game_feeds.h"
#include "data/game_machines.h"
#include "data/periodic_bonus.h"
#include "data/player_machines.h"
#include "data/player_wallet.h"
#include "data/spin_journal.h"
#include "engine/templates.h"
#include "game/tour_guide.h"
#include "machines/classic/spinning_machine.h"
#include "machines/classic/tumble_machine.h"
#include "machines/drivers/classic_cheats.h"
#include "machines/parts/machine_level_up.h"
#include "machines/parts/registry_screen.h"
#include "machines/spin/spin.h"
#include "scenes/base_lobby_scene.h"

namespace {

// What the player has and is owed changes by what each spin's ticket says, and by nothing else.
template <class Machine>
class Books {
public:
    // The sum starts from what the player is worth at this moment, so Books must be built after
    // the timed bonuses are taken and before the first spin. `eachFrame` holds one function, so
    // one pair of books can watch at a time.
    explicit Books(Guide& guide) : guide_(guide), expected_(worth()) {
        guide_.eachFrame = [this] { check(); };
    }
    // The check holds `this`, so it has to go when the books do; a frame played later would
    // otherwise reach into a dead object.
    ~Books() { guide_.eachFrame = {}; }
    Books(const Books&) = delete;

private:
    // Chips count from the moment they are owed, not from when they reach the wallet: a payout of
    // 500 that moves from the owed spin to the wallet leaves the sum as it was.
    static double worth() {
        double sum = chipsNow() + SpinJournal::owedRewards();
        const Json* owed = PlayerMachines::instance().owed();
        const Json* spin = owed ? findMember(*owed, "spin") : nullptr;
        return spin ? sum + readDouble(*spin, "chips") : sum;
    }
    void check() {
        const auto* machine = findFirst<Machine>();
        const auto ticket = machine ? machine->runningSpin() : nullptr;
        // A ticket stays the same for many frames and is booked whole in the first one that shows
        // it. With a bet of 100 and a payout of 250 the expected sum rises by 150 at once.
        if (ticket && ticket != last_) {
            // A spin that something else paid for takes no chips, so only its winnings are booked.
            if (ticket->paidBy == SpinPaidBy::Bet) expected_ -= ticket->totalBet;
            expected_ += ticket->payout + ticket->prize + (ticket->levelledUp ? levelUpReward() : 0);
            last_ = ticket;
        }
        const double now = worth();
        // Both sides are sums of doubles, so a tiny difference from rounding passes.
        expect(std::abs(now - expected_) < 1e-3,
               fmt::format("the books say {}, the player has {}", expected_, now));
    }

    Guide& guide_;
    // Taken from the machine, because the same books serve the high rollers' screen and the
    // classic ones.
    decltype(std::declval<Machine>().runningSpin()) last_;
    double expected_;
};

// What is due by now waits at the entrance of a machine.
void takeTimedBonuses(Guide& guide) {
    auto& hand = guide.hand();
    if (!guide.isThere("PeriodicBonusRow")) return;
    const double before = chipsNow();
    const int tokens = PlayerWallet::instance().freeSpinTokens();
    guide.stop("timed-bonuses");
    guide.tapWhenReady("CollectButton");
    hand.play(1);
    guide.stop("timed-bonuses-taken");
    // A bonus may be chips or free spin tokens, so a rise in either is enough.
    expect(chipsNow() > before || PlayerWallet::instance().freeSpinTokens() > tokens,
           "timed bonuses that bring nothing");
}

// Timed bonuses stand in no spin's ticket. They are taken here so that a visit that keeps Books
// can start them afterwards with a settled sum.
void waitForMachine(Guide& guide) {
    guide.hand().waitForNode("SpinButton", 60);
    guide.hand().play(1.5);
    takeTimedBonuses(guide);
}

void openMachine(Guide& guide, int machine) {
    auto& hand = guide.hand();
    guide.scrollToAndTap("Machine " + std::to_string(machine));
    hand.play(.2);
    // The two short waits catch the way in at two moments; one machine's pictures are enough for
    // all.
    if (machine == 0) guide.stop("machine-opening");
    hand.play(.25);
    if (machine == 0) guide.stop("machine-loading");
    waitForMachine(guide);
}

// They may open at a higher level than the tour's.
void openLocked(Guide& guide, int machine) {
    BaseLobbyScene::instance()->gotoSlotMachine(machine);
    waitForMachine(guide);
}

void leaveMachine(Guide& guide, const std::string& name) {
    guide.tapWhenReady("BackButton");
    guide.hand().play(1);
    // Any machine's screen that is still found counts as a failure, whichever family it belongs
    // to.
    expect(!findFirst<MachineScreen>(), "no way back from " + name);
}

// Answers whatever asks meanwhile, and looks at each kind of it once; a tap on the reels hurries a long
// series.
template <class Machine>
class Show {
public:
    Show(Guide& guide, std::string name) : guide_(guide), name_(std::move(name)) {}

    // Goes forward in half seconds and deals with at most one question in each round. It returns
    // at once if the machine is at rest, so the spin must have started before the call.
    void untilItIsOver() {
        for (double passed = 0; !isAtRest(); passed += .5) {
            // Only the half seconds of this loop count towards the limit, not the time spent
            // inside the answers.
            expect(passed < 240, "a spin that does not end on " + name_);
            guide_.hand().play(.5);
            // The order matters: the general answer prefers a dialog's close button, and would
            // dismiss an invitation before it could be followed.
            if (openPresents() || followInvitation() || answer()) continue;
            if (guide_.isThere("WinAmount")) look("celebration");
            if (guide_.isThere("Copies")) look("mirror");
            if (guide_.isThere("FreeSpinMultiplier")) look("multiplied");
            if (guide_.isThere("FreeSpinsTotal")) look("total");
            // The tap on the reels below is meant for a series of free spins only; other spins run
            // at their own pace.
            if (!guide_.isThere("FreeSpinsLeft") && !guide_.isThere("FreeSpinsPanel")) continue;
            look("free-spins");
            guide_.hand().tapAt(screenCentre(guide_.hand().waitForNode("ReelFrame")));
        }
    }

private:
    // No ticket alone is not enough: the back button must work again too, or leaving the machine
    // would fail. A screen that is missing for the moment counts as busy.
    static bool isAtRest() {
        const auto* machine = findFirst<Machine>();
        return machine && !machine->runningSpin() && machine->screen.back->isInteractable();
    }
    void look(const std::string& part) {
        // `insert` reports true only for a new part, so one Show takes one picture of each kind,
        // however many spins it watches.
        if (seen_.insert(part).second) guide_.stop(name_ + "-" + part);
    }
    static std::string dialogOf(const Node& button) {
        // Climbs past holders with general names to the first one with a name of its own: a button
        // in a BGImage in a Panel gives the name of the Panel's parent. Some such parent must
        // exist.
        const Node* part = button.parent();
        while (part->name() == "Panel" || part->name() == "BGImage") part = part->parent();
        return part->name();
    }
    bool answer() {
        if (!answerToDialog(guide_.hand())) return false;
        guide_.hand().play(.6);  // it may still be coming, or be about to go by itself
        // The button is looked up again, because the one found before the wait may be gone with
        // its dialog. Either way the round is used up, and the caller looks afresh.
        if (Node* button = answerToDialog(guide_.hand())) {
            look(dialogOf(*button));
            guide_.hand().tap(*button);
        }
        return true;
    }
    bool openPresents() {
        if (!guide_.hand().canTap("Pick 0")) return false;
        look("pick");
        // Presents that are not there are passed over, so fewer than five do no harm.
        for (int i = 4; i >= 0; --i) guide_.tapIfThere("Pick " + std::to_string(i));
        guide_.hand().play(.8);
        look("present");
        return true;
    }
    // To the machine that a new level has opened, and back; the others can wait.
    bool followInvitation() {
        // The mark is kept in the guide and not here, so one invitation is followed in the whole
        // tour. Later ones are left to `answer`.
        if (guide_.wasInvited || !guide_.hand().canTap("PlayNowButton")) return false;
        guide_.wasInvited = true;
        // Must be read before the tap, since the screen it comes from is replaced by the new
        // machine's.
        const int left = findFirst<MachineScreen>()->visit.slotMachineIndex;
        guide_.hand().play(.6);
        look("new-machine");
        guide_.tapWhenReady("PlayNowButton");
        waitForMachine(guide_);
        expect(findFirst<MachineScreen>()->visit.slotMachineIndex != left, "PLAY NOW leads nowhere");
        look("new-machine-opened");
        leaveMachine(guide_, "the new machine");
        // The machine comes back as a new screen. Whoever held a reference to the old one must
        // find it again after `untilItIsOver`.
        openLocked(guide_, left);
        return true;
    }
    Guide& guide_;
    std::string name_;
    std::set<std::string> seen_;
};

// ---- High rollers

struct Outcome {
    // Only a reference, so an outcome is good for the one call of the wish and must not be kept.
    const SpinResult& result;
    double inTotalBets;  // the payout
};
using Wish = std::function<bool(const Outcome&)>;

// An outcome that the machine could draw by itself and that shows what we want to see.
ForcedSpin findOutcome(const RegistryScreen& machine, const Wish& wish) {
    const BaseSlotMachineData& data = *machine.visit.slotMachineData;
    const auto sheet = data.spinSheet();
    const double total = machine.currentTotalBet();
    const double line = data.lineBetForIndex(machine.currentBetAmountIndex());
    const SpinState state{.betBases = data.betBase() > 0 ? total / data.betBase() : 1};
    // The fixed seed makes each search go through the same draws, so two tours find the same
    // outcome.
    Random random(11);
    for (int tries = 0; tries < 2'000'000; ++tries) {
        const SpinResult result = spin(*sheet, state, random);
        // With lines, the payout is counted in line bets, otherwise it is taken as it is. A payout
        // of 40 at a line bet of 5 and a total bet of 100 gives 2 total bets.
        if (wish({result, result.payout * (sheet->lineCount() > 0 ? line : 1) / total})) {
            // What is handed on is the draw and not its payout, so the machine still has to work
            // out the win by itself.
            return {result.stops, result.reelSet, result.mystery, result.feature, result.changedReels};
        }
    }
    // A wish that the machine's sheet cannot fulfil ends here after two million draws instead of
    // searching for ever.
    throw std::runtime_error("the machine never shows what the tour wants to see");
}

// Both bounds are exclusive: a win large enough to be noticed, yet below five total bets.
bool isLineWin(const Outcome& outcome) { return outcome.inTotalBets > .5 && outcome.inTotalBets < 5; }

// Two scatters on the first reels, and no third.
bool isNearMiss(const Outcome& outcome) {
    const CellSet& scatters = outcome.result.scatters;
    // One on each of the first two reels and two in all leaves none for the others.
    return scatters.countOn(0) && scatters.countOn(1) && scatters.count() == 2;
}

// `name` starts the names of the visit's pictures, so it must differ from visit to visit.
// `winsJackpot` adds the celebration after the wished spin.
struct Visit {
    int machine;
    const char* name;
    Wish wish;
    bool winsJackpot = false;
};

void lookAtJackpot(Guide& guide, const std::string& name) {
    guide.hand().play(3);
    guide.stop(name);
    for (int taps = 0; taps < 2; ++taps) guide.hand().tap("JackpotStage");
    guide.hand().play(1);
}

void winJackpot(Guide& guide) {
    bool isSeen = false;
    // Started by hand, without a spin behind it. The books are still open here, so chips that it
    // paid would be a fault.
    celebrateJackpot(2'500'000, [&isSeen] { isSeen = true; });
    lookAtJackpot(guide, "jackpot");
    expect(isSeen, "the celebration of a jackpot does not end");
}

// Two spins: one by the button with whatever chance brings, then one with the outcome that the
// visit is about. The books watch both, and the way out too.
void playHighRoller(Guide& guide, const Visit& visit) {
    auto& hand = guide.hand();
    openMachine(guide, visit.machine);
    const Books<RegistryScreen> books(guide);
    Show<RegistryScreen> show(guide, visit.name);
    guide.tapWhenReady("SpinButton");  // whatever it brings
    hand.play(.5);
    guide.stop(std::string(visit.name) + "-spinning");
    show.untilItIsOver();
    // Found only now, because an invitation during the first spin may have replaced the screen.
    auto& machine = *findFirst<RegistryScreen>();
    const ForcedSpin outcome = findOutcome(machine, visit.wish);
    // The outcome is a local that lives to the end of the visit, so the pointer holds for as long
    // as the spin runs.
    machine.spinWithTest(&outcome);
    hand.play(2.6);
    guide.stop(visit.name);
    show.untilItIsOver();
    if (visit.winsJackpot) winJackpot(guide);
    leaveMachine(guide, visit.name);
}

// Kyoto Nights offers presents in place of free spins.
void pickPresents(Guide& guide) {
    auto& hand = guide.hand();
    openMachine(guide, 48);
    auto& machine = *findFirst<RegistryScreen>();
    const ForcedSpin bonus =
        findOutcome(machine, [](const Outcome& outcome) { return outcome.result.freeSpins > 0; });
    machine.spinWithTest(&bonus);
    // The choice is looked for first, so it is never answered away as a dialog. Other dialogs are
    // answered on the way, and the comma makes that round count as not yet.
    const auto isAsked = [&] { return guide.isThere("miniSelectorGame") || (answerDialog(hand), false); };
    hand.waitFor("the choice of presents", isAsked);
    hand.play(.6);
    guide.stop("presents-or-spins");
    // Read at the choice, so that whatever changed the wallet before it does not count as a
    // present.
    const double before = chipsNow();
    guide.tapWhenReady("miniSelectorGame");
    for (const char* gift : {"Gift 0", "Gift 1", "Gift 2"}) {
        hand.play(1.8);
        guide.tapWhenReady(gift);
    }
    hand.play(.5);
    guide.stop("presents");
    Show<RegistryScreen>(guide, "presents").untilItIsOver();
    expect(chipsNow() > before, "presents that bring nothing");
    leaveMachine(guide, "the presents");
}

// ---- The classic ones

Window windowOf(const std::array<std::array<SymbolId, classicRows>, classicReels>& columns) {
    // Each inner array is a reel, not a row: in {{0, 5, 1}, {1, 5, 2}, ...} the two fives stand
    // side by side in the middle row.
    Window window{.reels = classicReels, .rows = classicRows};
    for (int reel = 0; reel < classicReels; ++reel)
        std::ranges::copy(columns[reel], window.cells[reel].begin());
    return window;
}

// Rows without a line win, and the reel's bonus symbol in the middle.
Window bonusOn(int bonusReel) {
    Window window{.reels = classicReels, .rows = classicRows};
    for (int reel = 0; reel < classicReels; ++reel) {
        for (int row = 0; row < classicRows; ++row) {
            // Even reels get 0, 1, 2 and odd ones 3, 4, 5, so neighbouring reels share no symbol
            // and no run can form from one to the next.
            window.cells[reel][row] = static_cast<SymbolId>((reel % 2 ? 3 : 0) + row);
        }
    }
    window.cells[bonusReel][1] = PClassic_SymbolIDs_New::BONUS;
    return window;
}

// A chest shows what it held, and a large win is celebrated after it; then free spins and their total.
void findTreasure(Guide& guide) {
    constexpr SymbolId treasure = PClassic_SymbolIDs_New::TREASURE;
    openMachine(guide, 7);
    const Books<ClassicMachineScript> books(guide);
    Show<ClassicMachineScript> show(guide, "treasure");
    // Symbol 8 fills the first two rows of four reels, which makes the large win, and the chest
    // stands in the third row of the fourth reel.
    const Window chest = windowOf({{{8, 8, 0}, {8, 8, 1}, {8, 8, 2}, {8, 8, treasure}, {1, 2, 3}}}),
                 scatters = cheatWindow("forceScatterWinButton", {}).value();
    findFirst<ClassicMachineScript>()->startSpin(&chest);
    guide.hand().waitForNode("TreasureWin");
    guide.hand().play(.9);
    guide.stop("treasure");
    guide.hand().play(1.9);
    guide.stop("treasure-collected");
    show.untilItIsOver();
    // The machine is looked up again, since the show may have gone to another one and back.
    findFirst<ClassicMachineScript>()->startSpin(&scatters);
    show.untilItIsOver();
    leaveMachine(guide, "the treasure");
}

// One spin by the button, then one for each reel with the bonus symbol on it. The same Show
// watches them all, so what an earlier spin has shown gets no second picture.
void playClassic(Guide& guide, int index, const std::string& name) {
    openMachine(guide, index);
    const Books<ClassicMachineScript> books(guide);
    Show<ClassicMachineScript> show(guide, name);
    guide.tapWhenReady("SpinButton");
    guide.hand().play(.5);
    guide.stop(name + "-spinning");
    show.untilItIsOver();
    for (int reel = 0; reel < classicReels; ++reel) {
        const Window window = bonusOn(reel);
        findFirst<ClassicMachineScript>()->startSpin(&window);
        show.untilItIsOver();
        if (reel == 2) guide.stop(name + "-pool");
    }
    leaveMachine(guide, "the classic machine");
}

// The same on the screen that keeps its player hoping.
void playHopefully(Guide& guide) {
    // The template must be replaced before the machine opens. `playClassic` still looks for a
    // ClassicMachineScript, so the other script has to be found as one.
    registerTemplate("ClassicMachine", [](Node& root, const Json& parameters) {
        buildClassicScreen(root, add<SpinningMachineScript>(root), parameters);
    });
    playClassic(guide, 1, "hopeful");
    // Puts the usual screen back for the classic machines that follow.
    registerClassicMachine();
}

// Three pictures and a treasure burst, then what fell in, and once more.
void playTumble(Guide& guide) {
    auto& hand = guide.hand();
    openLocked(guide, 21);
    auto& machine = *findFirst<TumbleMachineScript>();
    const Books<ClassicMachineScript> books(guide);
    Show<ClassicMachineScript> show(guide, "tumble");
    const Window window =
        windowOf({{{0, 5, 1}, {1, 5, 2}, {2, 5, PClassic_SymbolIDs_New::TREASURE}, {3, 4, 3}, {4, 1, 0}}});
    // What falls in, reel by reel. The fives burst on three reels, and the treasure with them on
    // the third, so that one needs four symbols where the first two need three. The sixes make the
    // next burst and the sevens the last.
    machine.startSpin(&window, {{{6, 7, 3}, {6, 7, 4}, {3, 6, 7, 0}, {}, {}}});
    for (int times = 2; times <= 4; ++times) {
        // The multiplier must be seen at exactly this number, so each window is waited for in turn
        // and none is skipped.
        hand.waitFor("the next window", [&] { return machine.multipliers->shown() == times; });
        hand.play(.1);
        guide.stop(fmt::format("tumble-times-{}", times));
    }
    show.untilItIsOver();
    leaveMachine(guide, "the tumbling machine");
}

// Keeps no Books: the amount won is read from the list of winners, and the whole spin is settled
// once at the end.
void winPot(Guide& guide) {
    constexpr int index = 16, sign = PClassic_SymbolIDs_New::JACKPOT;
    openLocked(guide, index);
    auto& machine = *findFirst<ClassicMachineScript>();
    guide.stop("pot");
    Show<ClassicMachineScript> show(guide, "pot");
    const double before = chipsNow();
    // The sign fills the middle row. Above and below it each reel repeats a symbol that no other
    // reel has, so nothing else lines up.
    const Window window = windowOf({{{0, sign, 0}, {1, sign, 1}, {2, sign, 2}, {3, sign, 3}, {4, sign, 4}}});
    machine.startSpin(&window);
    // Kept now, because the machine has no running spin any more once it is at rest, and the bet
    // and the level are needed below.
    const auto ticket = machine.runningSpin();
    guide.hand().waitForNode("JackpotWon", 60);
    lookAtJackpot(guide, "pot-won");
    show.untilItIsOver();
    guide.stop("pot-winner");
    const auto key = GameMachines::instance().progressiveJackpotKeyForSlotMachine(index);
    const auto winnersNow = [&] {
        return GameFeeds::instance().progressiveJackpotLeaderboardForKey(key.value());
    };
    // The entry may come later than the celebration, so the list is waited for before its first
    // row is read.
    guide.hand().waitFor("the list of winners", [&] { return !winnersNow().empty(); });
    const Json winners = winnersNow();
    const double won = readDouble(winners.at(0), "won"), reward = ticket->levelledUp ? levelUpReward() : 0;
    // With a bet of 100, a pot of 5000 and no new level, the wallet must have grown by exactly
    // 4900.
    expectChips(before, won + reward - ticket->totalBet, "the pot of a machine");
    leaveMachine(guide, "the jackpot machine");
}

// Fifty spins in one sitting bring free ones, which an arrow counts.
void playTokens(Guide& guide) {
    constexpr const char* bonus = PeriodicBonusManager::KVT_Bonus_FreeSpinTokens_Key;
    auto& hand = guide.hand();
    // Up to twenty minutes have to pass here; frames of half a second bring that down to 2400. The
    // old length is put back before anything is looked at.
    const double frameSeconds = std::exchange(hand.frameSeconds, .5);
    const auto isDue = [] { return PeriodicBonusManager::instance().isPeriodicBonusAvailable(bonus); };
    hand.waitFor("free spins for whoever stays", isDue, 1200);
    hand.frameSeconds = frameSeconds;
    // The tokens that have come due are collected on the way in, so chips and tokens are read only
    // after this.
    openMachine(guide, 41);
    const double before = chipsNow();
    const int tokens = PlayerWallet::instance().freeSpinTokens();
    guide.tapWhenReady("SpinButton");
    hand.play(.5);
    guide.stop("tokens");
    // Checked half a second into the spin, before the show lets it run to its end: the bet must
    // not have been charged.
    expectChips(before, 0, "a spin for a token");
    expect(PlayerWallet::instance().freeSpinTokens() == tokens - 1, "the spin took no token");
    Show<RegistryScreen>(guide, "tokens").untilItIsOver();
    leaveMachine(guide, "the tokens");
}

}  // namespace

// Every visit starts in the lobby and leaves its machine again, so the next can open its own from
// the list. The tab must fit the machines that follow.
void visitMachines(Guide& guide) {
    const auto openRoom = [&](const char* tab) {
        guide.tapWhenReady(tab);
        guide.hand().play(.8);
    };
    openRoom("ClassicTab");
    guide.stop("lobby-classic");
    playClassic(guide, 0, "classic");
    playHopefully(guide);
    findTreasure(guide);
    playTumble(guide);
    winPot(guide);
    openRoom("HighRollerTab");
    // The wish is tried on the machine's own sheet, so a number can only be changed for a machine
    // that is able to show the same thing.
    const Visit visits[] = {
        {41, "line-win", isLineWin},
        {35, "alpine-express", isLineWin},
        {49, "big-win", [](const Outcome& outcome) { return outcome.inTotalBets > 12; }},
        {42, "free-spins", [](const Outcome& outcome) { return outcome.result.freeSpins > 0; }},
        {37, "pick", [](const Outcome& outcome) { return !outcome.result.pickItems.empty(); }},
        {40, "mystery", [](const Outcome& o) { return isLineWin(o) && o.result.mystery != noSymbol; }},
        {45, "walking-wilds", isLineWin},
        {58, "clones", [](const Outcome& o) { return o.inTotalBets > 1 && o.result.feature.has_value(); }},
        {48, "ways", isLineWin},
        {43, "themed", [](const Outcome& o) { return o.result.freeSpins > 0; }, true},
        {57, "anticipation", isNearMiss},
        {31, "mustangs", [](const Outcome& o) { return o.result.freeSpins > 0; }},
        {46, "towers", isLineWin},
        {36, "moonlit-tomb", isLineWin},
        {30, "thunder-plains", isLineWin},
        {55, "house-of-cards", isLineWin},
        {155, "masked-ball", [](const Outcome& o) { return isLineWin(o) && o.result.changedReels[1]; }},
        {34, "storm-and-ember", [](const Outcome& o) { return o.result.choosesFreeSpins; }},
        {44, "county-fair", [](const Outcome& o) { return o.result.wheelStop >= 0; }},
        {47, "cascades", [](const Outcome& o) { return o.result.steps.size() == 4; }},
        {152, "machine-of-the-feed", [](const Outcome& o) { return o.result.freeSpins > 0; }},
    };
    for (const Visit& visit : visits) playHighRoller(guide, visit);
    pickPresents(guide);
    playTokens(guide);
}
