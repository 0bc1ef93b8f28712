// A machine of each family, each with an outcome that shows something else.
#include <fmt/format.h>

#include <functional>
#include <set>

#include "data/player_data.h"
#include "data/spin_journal.h"
#include "game/tour_guide.h"
#include "machines/drivers/high_roller_machine.h"
#include "machines/drivers/machine_level_up.h"
#include "machines/spin/spin.h"

namespace {

// What the player has and is owed changes by what each spin's ticket says, and by nothing else.
class Books {
public:
    explicit Books(HIghRollerMachineScript& machine) : machine_(machine), expected_(worth()) {}

    void check() {
        if (const Ticket ticket = machine_ ? machine_->runningSpin() : Ticket{}; ticket != last_) {
            last_ = ticket;
            if (ticket) enter(*ticket);
        }
        const double now = worth();
        expect(std::abs(now - expected_) < 1e-3,
               fmt::format("the books say {}, the player has {}", expected_, now));
    }

private:
    using Ticket = decltype(std::declval<HIghRollerMachineScript>().runningSpin());

    static double worth() {
        double sum = chipsNow() + SpinJournal::owedRewards();
        const Json* owed = PlayerData::instance().owed();
        const Json* spin = owed ? findMember(*owed, "spin") : nullptr;
        return spin ? sum + readDouble(*spin, "chips") : sum;
    }
    void enter(const SpinTicket& ticket) {
        if (ticket.paidBy == SpinPaidBy::Bet) expected_ -= ticket.totalBet;
        expected_ += ticket.payout + ticket.pickChips + (ticket.levelledUp ? levelUpReward() : 0);
    }

    Weak<HIghRollerMachineScript> machine_;
    Ticket last_{};
    double expected_;
};

struct Outcome {
    const SpinResult& result;
    double inTotalBets;  // the payout
};
using Wish = std::function<bool(const Outcome&)>;

// An outcome that the machine could draw by itself and that shows what we want to see.
ForcedSpin findOutcome(const HIghRollerMachineScript& machine, const Wish& wish) {
    const BaseSlotMachineData& data = *machine.visit.slotMachineData;
    const auto sheet = data.spinSheet();
    const int bet = machine.currentBetAmountIndex();
    const double perBet =
        (sheet->lineCount() > 0 ? data.lineBetForIndex(bet) : 1) / machine.currentTotalBet();
    const SpinState state{.betBases = data.betBase() > 0 ? machine.currentTotalBet() / data.betBase() : 1};
    Random random(11);
    for (int tries = 0; tries < 2'000'000; ++tries) {
        const SpinResult result = spin(*sheet, state, random);
        if (wish({result, result.payout * perBet})) {
            return {result.stops, result.reelSet, result.mystery, result.feature};
        }
    }
    throw std::runtime_error("the machine never shows what the tour wants to see");
}

// Presents want to be opened, rewards to be collected; a tap on the reels hurries a long show.
void waitForTheEnd(Guide& guide, HIghRollerMachineScript& machine, const std::string& name) {
    auto& hand = guide.hand();
    std::set<std::string> seen;
    const auto look = [&](const char* part) {
        if (seen.insert(part).second) guide.stop(name + "-" + part);
    };
    const auto goesOn = [&] {
        return machine.runningSpin() || !machine.screen.info->isInteractable() ||
               guide.isThere("CollectReward");
    };
    for (double passed = 0; goesOn(); passed += .5) {
        expect(passed < 240, "a spin that does not end on " + name);
        hand.play(.5);
        if (guide.isThere("Pick 0")) {
            look("pick");
            for (int i = 4; i >= 0; --i) guide.tapIfThere("Pick " + std::to_string(i));
        } else if (guide.isThere("CollectReward")) {
            hand.play(.6);
            look("level-up");
            guide.tapIfThere("CollectReward");
        } else if (machine.isRunningFreeSpins()) {
            look("free-spins");
            hand.tapAt(screenCentre(machine.screen.frame->node()));
        }
    }
}

struct OnLeave {
    explicit OnLeave(std::function<void()> run) : run_(std::move(run)) {}
    OnLeave(const OnLeave&) = delete;
    ~OnLeave() { run_(); }

private:
    std::function<void()> run_;
};

struct Visit {
    int machine;
    const char* name;
    Wish wish;
    bool atHighBet = false;  // experience comes with the bet
};

// The lobby has many pages, and a tile beyond its edge takes no taps.
void tapMachine(Guide& guide, const std::string& tile) {
    const char* arrow = "NextPage";
    for (int page = 0; page < 80; ++page) try {
            return guide.hand().tap(tile);
        } catch (const std::exception&) {
            if (!guide.tapIfThere(arrow)) arrow = "PreviousPage";
            guide.hand().play(1);
        }
    guide.hand().tap(tile);
}

void playMachine(Guide& guide, const Visit& visit) {
    auto& hand = guide.hand();
    tapMachine(guide, "Machine " + std::to_string(visit.machine));
    hand.waitForNode("SpinButton", 60);
    hand.play(1.5);
    auto& machine = *findFirst<HIghRollerMachineScript>();
    Books books(machine);
    hand.eachFrame = [&books] { books.check(); };
    const OnLeave stopBooking([&hand] { hand.eachFrame = {}; });  // also when a fault ends the visit
    if (visit.atHighBet) guide.tapIfThere("MaxBetButton");  // a second tap would spin
    guide.tapWhenReady("SpinButton");  // whatever it brings
    hand.play(.5);
    guide.stop(std::string(visit.name) + "-spinning");
    waitForTheEnd(guide, machine, visit.name);
    const ForcedSpin outcome = findOutcome(machine, visit.wish);
    machine.spinWithTest(&outcome);
    hand.play(2.6);
    guide.stop(visit.name);
    waitForTheEnd(guide, machine, visit.name);
    guide.tapWhenReady("BackButton");
    hand.play(1);
    expect(!findFirst<HIghRollerMachineScript>(), std::string("no way back from ") + visit.name);
}

bool isLineWin(const Outcome& outcome) { return outcome.inTotalBets > .5 && outcome.inTotalBets < 5; }

}  // namespace

void visitMachines(Guide& guide) {
    guide.hand().tap("HighRollerTab");
    guide.hand().play(.6);
    const Visit visits[] = {
        {41, "line-win", isLineWin},
        {49, "big-win", [](const Outcome& outcome) { return outcome.inTotalBets > 12; }, true},
        {42, "free-spins", [](const Outcome& outcome) { return outcome.result.freeSpins > 0; }},
        {37, "pick", [](const Outcome& outcome) { return !outcome.result.pickItems.empty(); }},
        {40, "mystery", [](const Outcome& o) { return isLineWin(o) && o.result.mystery != noSymbol; }},
        {45, "walking-wilds", isLineWin},
        {58, "clones", [](const Outcome& o) { return o.inTotalBets > 1 && o.result.feature.has_value(); }},
        {48, "ways", isLineWin},
        {152, "machine-of-the-feed", [](const Outcome& o) { return o.result.freeSpins > 0; }},
    };
    for (const Visit& visit : visits) playMachine(guide, visit);
    guide.hand().tap("ClassicTab");
    guide.hand().play(1);
    guide.stop("lobby-classic");
}
