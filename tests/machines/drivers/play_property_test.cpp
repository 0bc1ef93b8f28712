// Plays every family like an impatient player with a bad telephone, and keeps the books beside it.
#include <cmath>
#include <set>

#include "engine/widgets.h"
#include "machines/drivers/booked_play.h"
#include "machines/parts/bet_chooser.h"
#include "machines/parts/gift_bonus_game.h"
#include "machines/parts/machine_level_up.h"
#include "machines/spin/whole_game.h"

namespace {

class PlayTest : public BookedPlay, public ::testing::WithParamInterface<int> {
protected:
    PlayTest() { chance = Random(static_cast<std::uint64_t>(GetParam())); }

    void bookNewSpin() override {
        if (!machine) return;
        bookChoice();
        if (const auto ticket = machine->runningSpin(); ticket && seen.insert(ticket).second) book(*ticket);
        checkWhatIsTold(machine->screen, machine->runningSpin());
    }

    void book(const SpinTicket& ticket) {
        ++spins;
        owedSpinsPlayed += ticket.isOwed();
        if (ticket.paidBy == SpinPaidBy::Bet) expected -= ticket.totalBet;
        if (ticket.paidBy == SpinPaidBy::Token) --expected;
        expected += ticket.payout + ticket.prize;
        EXPECT_EQ(machine->screen.bet.value->text(), chipsText(ticket.totalBet));
        if (ticket.levelledUp) expected += levelUpReward();
        owedSpins += ticket.freeSpinsAwarded();
        if (ticket.isOwed()) --owedSpins;
        if (ticket.isOwed()) EXPECT_EQ(ticket.totalBet, wonAt) << "free spins are played at another bet";
        wonAt = ticket.totalBet;
        EXPECT_GE(owedSpins, 0) << "a free spin was played twice";
        EXPECT_EQ(ticket.after.remaining, owedSpins) << "a free spin was lost";
    }

    // Until the player has chosen their kind, free spins count as those of the first one. Presents come in
    // place of them, and are paid before they are opened.
    void bookChoice() {
        const FreeSpinSeries series = FreeSpinSeries::of(GetParam());
        const bool isChosen = std::exchange(awaitsChoice, series.awaitsChoice()) && !awaitsChoice;
        if (isChosen && series.reelSetName == "zeus") owedSpins = 5;
        if (!isChosen || series.remaining > 0) return;
        owedSpins = 0;
        ++presentsTaken;
        for (const SetGiftObjects& round : findFirst<CollectItemsBonusGame>()->rounds)
            expected += std::round(wonAt * round.possibleWinRatioMultiplier.front() / presentUnit);
    }

    // Dialogs stand in front of the machine; presents wait to be opened.
    void answerWhatIsAsked() override {
        for (const char* name : {"CollectReward", "ClosePayTable", "expandingWildsButton", "SpinBonusWheel",
                                 "startFreeSpin", "Gift 3", "StartFreeSpins", "CollectFreeSpins"})
            tapNamed(name);
        if (machine) tap(machine->screen.lowChips->findBelow("CloseButton"));
        for (int reel = 4; reel >= 0; --reel) tap(player().find("Pick " + std::to_string(reel)));
    }

    void reopen() override {
        if (!machine) open(GetParam());
    }

    void stopAutoSpin() override { machine->enableOrDisableAutoSpin(false); }
    bool isAtRest() override { return isReady(); }

    // Mostly the spin button.
    void act() override {
        RegistryControls& screen = machine->screen;
        const auto tapOn = [this](const auto& widget) { return [this, &widget] { tap(&widget->node()); }; };
        const std::vector<std::function<void()>> others{
            tapOn(screen.bet.plus),
            tapOn(screen.bet.minus),
            tapOn(screen.maxBet),
            tapOn(screen.frame),
            tapOn(screen.info),
            [&] { player().hold(screen.spin.button->node(), .7); },
            [this] { player().backKey(); },
            [this] { chooseBet(); },
            [this] { interrupt(); },
            [this] { killAndReturn(); },
            [this] { takeTokens(); },
            [this] { answerWhatIsAsked(); },
            [this] { tapNamed("multipliersButton"); },
            [this] { tapNamed("miniSelectorGame"); },
            [this] { spinForFeature(); },
        };
        const auto choice = static_cast<std::size_t>(chance.randomInt(0, 25));
        choice < others.size() ? others[choice]() : tap(&screen.spin.button->node());
    }

    bool hasFreeSpins() { return machine->screen.reels->reelCount() == 5 && GetParam() != deal; }

    // Features are rare; here they are not.
    void spinForFeature() {
        const bool hasOne = hasFreeSpins() || GetParam() == wheel;
        if (!hasOne || !isReady() || !machine->canSpin()) return;
        const ForcedSpin feature = findSpin(
            [](const SpinResult& result) {
                return result.freeSpins > 0 || !result.pickItems.empty() || result.choosesFreeSpins ||
                       result.wheelStop >= 0 || result.jackpot;
            },
            {.reelSet = chance.randomInt(0, 2) ? ReelSet::Bonus : ReelSet::Wild});
        machine->spinWithTest(&feature);
    }

    void chooseBet() {
        tap(&machine->screen.bet.choose->node());
        if (!findFirst<ChooseBetDialogBox>()) return;
        const int row = chance.randomInt(0, 5);
        tap(player().find("Row " + std::to_string(row)));
        if (auto* chooser = findFirst<ChooseBetDialogBox>()) chooser->OnClosePopup();
    }

    std::set<std::shared_ptr<const SpinTicket>> seen;
    double wonAt = 0;
    int owedSpinsPlayed = 0, presentsTaken = 0;
    bool awaitsChoice = false;
};

TEST_P(PlayTest, eachSpinIsChargedAndCreditedOnceAndTheButtonsAlwaysComeBack) {
    playAtRandom(spinsToPlay());
    EXPECT_GT(killsInSpin, 0);
    if (hasFreeSpins()) EXPECT_GT(owedSpinsPlayed, 0);
    if (GetParam() == geisha) EXPECT_GT(presentsTaken, 0);
}

INSTANTIATE_TEST_SUITE_P(Families, PlayTest, ::testing::Values(41, 49, 42, 37, 40, 45, 58, 48));
INSTANTIATE_TEST_SUITE_P(Themed, PlayTest, ::testing::Values(43, 33, 34, 44, 47, 31, 36, 46, 30, 55, 155));

}  // namespace
