// What measurements play is what players play: with the same luck both win the same.
#include "benchmarks/measured_machines.h"

#include <set>

#include "data/player_collections.h"
#include "data/player_progress.h"
#include "machines/drivers/classic_fixture.h"
#include "ui/collection_items.h"

namespace {

// Plays a machine's screen and the measured machine from the same seeds, until enough games had something.
class MeasuredMachinesTest : public MachineTest {
protected:
    MeasuredMachinesTest() : MachineTest({341, 192}) {
        player().frameSeconds = .05;
        document["playerLevels"] = {{{"requiredXP", 0}, {"maxBetIndex", 5}},
                                    {{"requiredXP", 1e12}, {"maxBetIndex", 5}},
                                    {{"requiredXP", 2e12}, {"maxBetIndex", 5}}};
        useDocument();
        wallet().addFreeChips(1e9, false);
    }

    struct Gain {
        double chips, experience;
    };
    Gain gainOf(const std::function<void()>& play) {
        const double chips = wallet().chips(), experience = PlayerProgress::instance().XP();
        play();
        return {wallet().chips() - chips, PlayerProgress::instance().XP() - experience};
    }

    void tapAll(std::initializer_list<const char*> names) {
        for (const char* name : names)
            if (player().canTap(name)) player().tap(name);
    }
};

class MeasuredHighRollerTest : public MeasuredMachinesTest, public ::testing::WithParamInterface<int> {
protected:
    // Answers how many games had more than one spin.
    int compare(const MeasuredHighRoller& measured, BonusChoice choice) {
        constexpr std::uint64_t plainSeeds = 3, mostSeeds = 2000;
        constexpr int wantedFeatures = 4;
        int features = 0;
        for (std::uint64_t seed = 1; features < wantedFeatures && seed < mostSeeds; ++seed) {
            Random luck(seed);
            const GameWin win = measured.play(luck, choice);
            const bool hasFeature = win.freeSpins || win.experience > 1;
            if ((!hasFeature && seed > plainSeeds) || win.jackpot) continue;
            SCOPED_TRACE(seed);
            features += hasFeature;
            randomSource() = Random(seed);
            const Gain gain = gainOf([&] { playOnScreen(choice); });
            const double bet = machine->currentTotalBet();
            EXPECT_NEAR(gain.chips, bet * (win.totalBets - 1), .01);
            EXPECT_NEAR(gain.experience, bet * win.experience, .01);
        }
        return features;
    }

    void playOnScreen(BonusChoice choice) {
        const char* card = choice == BonusChoice::First ? "multipliersButton" : "expandingWildsButton";
        machine->SpinReels();
        player().waitFor(
            "the end of the game",
            [&] {
                tapAll({card, "startFreeSpin", "SpinBonusWheel", "Pick 0", "Pick 1", "StartFreeSpins",
                        "CollectFreeSpins"});
                return isReady() && FreeSpinSeries::of(GetParam()).remaining == 0;
            },
            900);
    }
};

TEST_P(MeasuredHighRollerTest, WinsWhatTheScreenWins) {
    const MeasuredHighRoller measured(GetParam(), MachineRows(document.at("gen2SlotMachines")));
    open(GetParam());
    EXPECT_EQ(machine->reportsBets(), measured.playsForSharedJackpots());
    const std::set<int> withoutFreeSpins{diamonds, darada, deal, wheel};
    for (const BonusChoice choice : bonusChoicesOf(measured.sheet()))
        EXPECT_EQ(compare(measured, choice) > 0, !withoutFreeSpins.contains(GetParam()));
}

INSTANTIATE_TEST_SUITE_P(Families, MeasuredHighRollerTest,
                         ::testing::Values(41, 49, 42, 37, 40, 45, 58, 48, 43, 33, 34, 44, 47, 31, 36, 46, 30,
                                           55, 155));

struct ClassicKind {
    const char *screen, *mechanic;
    bool onOneLine = false;
    friend void PrintTo(const ClassicKind& kind, std::ostream* out) { *out << kind.mechanic; }
};

// With two stars, each of which makes everything better.
class MeasuredClassicTest : public MeasuredMachinesTest, public ::testing::WithParamInterface<ClassicKind> {
protected:
    MeasuredClassicTest() {
        Json& machine = document["slotMachines"]["m.SlotMachine0"];
        machine["mechanic"] = GetParam().mechanic;
        document["parsData"][GetParam().mechanic] = Json::object();
        machine.erase("noCollection");
        machine["defaultBet"] = 10;
        machine["requiredResourceChoices"] = {{1, "Resource.A"}, {2, "Resource.B"}};
        machine["requiredResourceChoicesTotalWeight"] = 3;
        for (int level = 1; level <= 5; ++level)
            machine["levels"].push_back({{"requiredResources", {{"Resource.A", level}, {"Resource.B", 2}}},
                                         {"resources", {{"Resource.CasinoChips", 1000 * level}}},
                                         {"upgrades",
                                          {{"Upgrade.JackpotUpgrade", level},
                                           {"Upgrade.FreeSpinsUpgrade", level},
                                           {"Upgrade.BonusPoolUpgrade", 100 * level}}}});
        document["treasureBoxChoices"] = {{3, {{"CollectionTreasure", 1}, {"Resource.CasinoChips", .5}}},
                                          {1, {{"CollectionTreasure", 2}, {"Resource.CasinoChips", 2}}}};
        document["treasureBoxChoicesTotalWeight"] = 4;
        makeGiftsCommon(machine["parsChoices"]["normal"]["reels"]);
        machine["parsChoices"]["normal_tumble"] = machine["parsChoices"]["normal"];
        useDocument();
        PlayerCollections::instance().setLevel(2, classicMachine);
    }

    static void makeGiftsCommon(Json& reels) {
        for (const char* symbol : {"Symbol.Scatter0", "Symbol.Treasure0", "Symbol.Wild0"})
            reels[symbol] = {90, 90, 90, 90, 90};
        for (std::size_t reel = 0; reel < classicReels; ++reel)
            reels["Symbol.Bonus" + std::to_string(reel)].at(reel) = 90;
    }
};

TEST_P(MeasuredClassicTest, WinsWhatTheScreenWins) {
    const MeasuredClassic measured(classicMachine, "normal", GetParam().onOneLine ? 1 : SIZE_MAX);
    const auto classic = openClassicMachine(player(), GetParam().screen);
    if (GetParam().onOneLine) classic->onLinesClick();  // all were chosen
    EXPECT_EQ(classic->reportsBets(), measured.playsForSharedJackpots());
    EXPECT_EQ(classic->currentTotalBet(), measured.usualBet());
    const double bet = measured.usualBet();
    ClassicVisitor visitor{.stars = 2};
    double gifts = 0;
    for (std::uint64_t seed = 1; seed <= 25; ++seed) {
        SCOPED_TRACE(seed);
        Random luck(seed);
        randomSource() = Random(seed);
        const ClassicGameWin win = measured.play(bet, visitor, luck);
        gifts += win.gifts;
        const Gain gain = gainOf([&] {
            classic->SpinReels();
            player().waitFor(
                "the end of the game",
                [&] {
                    tapAll({"StartBonusPool", "CollectBonusPool"});
                    return !classic->runningSpin() && classic->screen.spin.button->isInteractable() &&
                           FreeSpinSeries::of(classicMachine).remaining == 0;
                },
                900);
        });
        EXPECT_NEAR(gain.chips, bet * (win.totalBets - 1) + win.gifts, .01);
        EXPECT_NEAR(gain.experience, bet * win.experience, .01);
        EXPECT_EQ(BonusPool::of(classicMachine).collected, visitor.pool.collected);
    }
    EXPECT_GT(gifts, 0);
    const Gain stars = gainOf([] {
        while (redeemCollection(classicMachine)) {
        }
    });
    EXPECT_GT(stars.chips, 0);
    EXPECT_EQ(stars.chips, measured.redeemStars(visitor));
    EXPECT_EQ(PlayerCollections::instance().levelForSlotMachine(classicMachine), visitor.stars);
}

INSTANTIATE_TEST_SUITE_P(Mechanics, MeasuredClassicTest,
                         ::testing::Values(ClassicKind{"ClassicMachine", "spinning"},
                                           ClassicKind{"ClassicMachine", "spinning", true},
                                           ClassicKind{"TumbleMachine", "tumble"}));

}  // namespace
