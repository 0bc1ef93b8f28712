// Plays the classic machines at random; treasures, free spins and bonus symbols come often here.
#include <set>

#include "machines/drivers/booked_play.h"
#include "machines/drivers/classic_fixture.h"
#include "machines/parts/machine_level_up.h"

namespace {

struct Kind {
    const char *screen, *mechanic, *assetPrefix;
    friend void PrintTo(const Kind& kind, std::ostream* out) { *out << kind.mechanic << kind.assetPrefix; }
};

class ClassicPlay : public BookedPlay, public ::testing::WithParamInterface<Kind> {
protected:
    ClassicPlay() {
        Json& machine = document["slotMachines"]["m.SlotMachine0"];
        machine["mechanic"] = GetParam().mechanic;
        machine["assetPrefix"] = GetParam().assetPrefix;
        document["parsData"][GetParam().mechanic] = Json::object();
        if (hasPot()) machine["progressiveJackpot"] = {{"redisKey", "pot"}, {"lines", 20}, {"lineBet", 5}};
        Json& reels = machine["parsChoices"]["normal"]["reels"];
        machine["requiredResourceChoices"] = {{1, "Resource.A"}};
        machine["requiredResourceChoicesTotalWeight"] = 1;
        document["treasureBoxChoices"] = {{1, {{"CollectionTreasure", 1}, {"Resource.CasinoChips", 2}}}};
        reels["Symbol.Scatter0"] = {90, 90, 90, 90, 90};
        reels["Symbol.Treasure0"] = {40, 40, 40, 40, 40};
        for (int reel = 0; reel < classicReels; ++reel) {
            Json& counts = reels["Symbol.Bonus" + std::to_string(reel)];
            counts = Json::array({0, 0, 0, 0, 0});
            counts[static_cast<std::size_t>(reel)] = 150;
        }
        useDocument();
    }

    static bool hasPot() { return GetParam().screen == std::string("JackpotMachine"); }

    void reopen() override {
        if (!classic) classic = openClassicMachine(player(), GetParam().screen);
    }

    void bookNewSpin() override {
        if (!classic) return;
        if (const auto ticket = classic->runningSpin(); ticket && seen.insert(ticket).second) book(*ticket);
        checkWhatIsTold(classic->screen, classic->runningSpin(), classic->screen.winTally);
    }

    void book(const ClassicTicket& ticket) {
        ++spins;
        if (ticket.paidBy == SpinPaidBy::Bet) expected -= ticket.totalBet;
        if (ticket.paidBy == SpinPaidBy::Token) --expected, ++tokenSpins;
        expected += ticket.payout + ticket.prize;
        for (const auto& [id, count] : ticket.items) expected += count;
        EXPECT_EQ(classic->screen.totalBet->text(), chipsText(ticket.totalBet));
        if (ticket.levelledUp) expected += levelUpReward();
        if (ticket.isFree()) --owedSpins, ++freeSpinsPlayed;
        EXPECT_GE(owedSpins, 0) << "a free spin was played twice";
        owedSpins += ticket.result.freeSpins;
        EXPECT_EQ(ticket.after.remaining, owedSpins) << "a free spin was lost";
        if (ticket.isFree()) EXPECT_EQ(ticket.totalBet, wonAt) << "free spins are played at another bet";
        wonAt = ticket.totalBet;
        if (ticket.bonus) bookBonus(*ticket.bonus);
    }

    void bookBonus(const BonusPoolStep& step) {
        EXPECT_EQ(step.pool.count(), ++collected) << "the pool lost a symbol or kept an old one";
        EXPECT_EQ(step.wins(), collected == classicReels);
        if (!step.wins()) return;
        ++poolsWon;
        collected = 0;
    }

    bool isAtRest() override {
        return classic && !classic->runningSpin() && classic->screen.back->isInteractable() &&
               classic->screen.spin.button->isInteractable();
    }

    void answerWhatIsAsked() override {
        for (const char* name : {"CollectReward", "StartBonusPool", "CollectBonusPool"}) tapNamed(name);
        if (classic) tap(classic->screen.lowChips->findBelow("CloseButton"));
    }

    void chooseBet() {
        tap(&classic->screen.chooseBet->node());
        const std::string row = "Row " + std::to_string(chance.randomInt(0, 5));
        tapNamed(row.c_str());
        tapNamed("CloseButton");
    }

    void stopAutoSpin() override { classic->enableOrDisableAutoSpin(false); }

    // Mostly the spin button.
    void act() override {
        ClassicScreen& screen = classic->screen;
        const auto tapOn = [this](const auto& widget) { return [this, &widget] { tap(&widget->node()); }; };
        const std::vector<std::function<void()>> others{
            tapOn(screen.lines),
            tapOn(screen.coins),
            tapOn(screen.maxBet),
            tapOn(screen.collections),
            [&] { player().hold(screen.spin.button->node(), .7); },
            [this] { player().backKey(); },
            [this] { chooseBet(); },
            [this] { interrupt(); },
            [this] { killAndReturn(); },
            [this] { takeTokens(); },
            [this] { answerWhatIsAsked(); },
            [this] { answerWhatIsAsked(); },
        };
        const auto choice = static_cast<std::size_t>(chance.randomInt(0, 24));
        choice < others.size() ? others[choice]() : tap(&screen.spin.button->node());
    }

    Weak<ClassicMachineScript> classic;
    std::set<std::shared_ptr<const ClassicTicket>> seen;
    double wonAt = 0;
    int freeSpinsPlayed = 0, tokenSpins = 0, collected = 0, poolsWon = 0;
};

TEST_P(ClassicPlay, eachSpinIsChargedAndCreditedOnceAndTheButtonsAlwaysComeBack) {
    playAtRandom(2 * spinsToPlay());
    for (const int happened : {killsInSpin, freeSpinsPlayed}) EXPECT_GT(happened, 0);
    EXPECT_EQ(tokenSpins > 0, !hasPot());
    EXPECT_EQ(poolsWon > 0, GetParam().mechanic == std::string("spinning"));
}

INSTANTIATE_TEST_SUITE_P(Machines, ClassicPlay,
                         ::testing::Values(Kind{"ClassicMachine", "spinning", "slot-1"},
                                           Kind{"SpinningMachine", "spinning", "slot-2"},
                                           Kind{"TumbleMachine", "tumble", "slot-22"},
                                           Kind{"TumbleMachine", "tumbleBoga", "slot-23"},
                                           Kind{"TumbleMachine", "tumble", "slot-24"},
                                           Kind{"TumbleMachine", "tumbleBoga", "slot-26"},
                                           Kind{"JackpotMachine", "classicProgressiveJackpot", "slot-17"},
                                           Kind{"JackpotMachine", "classicProgressiveJackpot", "slot-30"}));

}  // namespace
