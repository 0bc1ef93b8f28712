// What a machine tells its player, at the entrance and after a spin: one thing after the other.
#include "core/common.h"
#include "core/game_controller.h"
#include "data/periodic_bonus.h"
#include "data/player_machines.h"
#include "data/player_progress.h"
#include "data/player_shows.h"
#include "machines/classic/star_machine.h"
#include "machines/drivers/classic_fixture.h"
#include "machines/parts/machine_level_up.h"

namespace {

using Symbols = PClassic_SymbolIDs_New;
using Names = std::vector<std::string>;

constexpr int newMachine = 7;
constexpr const char *treasure = "TreasureWin", *celebration = "WinAmount", *pool = "CollectBonusPool",
                     *share = "CollectBtn", *level = "CollectReward", *total = "FreeSpinsTotal",
                     *opened = "PlayNowButton", *bonuses = "PeriodicBonusRow", *chooser = "Row 0";

class SpinOrderTest : public MachineTest, public ::testing::WithParamInterface<std::string> {
protected:
    SpinOrderTest() : MachineTest({683, 384}) {
        document["periodicBonusFrameworkEnabled"] = true;
        document["showChooseABetOnMachineEntry"] = true;
        document["maxShareDialogShows"] = {{"FIVEKIND", 1}, {"BIG", 0}, {"SCATTER", 0}};
        document["slotMachines"]["m.SlotMachine7"] = {{"mechanic", "spinning"}, {"requiredPlayerLevel", 2}};
        useDocument();
    }
    void offer(const char* bonus) {
        PeriodicBonusManager::instance().registerPeriodicBonus(
            bonus, {{"currencyType", "chips"}, {"amount", bonusChips}, {"cooldown", 3600}});
    }
    void openSpinning() { spinning = openClassicMachine(player(), "SpinningMachine"); }
    bool isAtRest() { return !spinning->runningSpin() && spinning->screen.back->isInteractable(); }

    // What came, in its order, each answered after a while; all of it, or until `last`.
    Names tellAll(const std::string& last = "") {
        const std::map<std::string, const char*> answers{{pool, pool},
                                                         {share, share},
                                                         {level, level},
                                                         {opened, "CloseButton"},
                                                         {bonuses, "CollectButton"},
                                                         {chooser, "CloseButton"}};
        Names told;
        for (double quiet = 0; quiet < 1; quiet += .1) {
            play(.1);
            Names shown;
            for (const char* name :
                 {treasure, celebration, pool, share, level, total, opened, bonuses, chooser})
                if (player().find(name)) shown.emplace_back(name);
            if (shown == Names{celebration, total}) shown.pop_back();  // a large total is counted up
            EXPECT_LE(shown.size(), 1U) << "one at a time: " << ::testing::PrintToString(shown);
            if (!shown.empty() && (told.empty() || told.back() != shown.front()))
                told.push_back(shown.front());
            if (!told.empty() && told.back() == last) return told;
            if (!isAtRest() || !shown.empty()) quiet = -.1;
            if (shown.empty() || !answers.contains(shown.front())) continue;
            play(.6);
            EXPECT_FALSE(player().canTap("SpinButton")) << shown.front();
            player().tap(answers.at(shown.front()));
            play(.4);  // its picture fades
        }
        return told;
    }

    static void collectBonusSymbols(int reels) {
        for (int reel = 0; reel < reels; ++reel)
            PlayerMachines::instance().addBonusPoolSymbol("Symbol.Bonus" + std::to_string(reel),
                                                          classicMachine);
    }

    // A line of five, a chest, the last bonus symbol and three scatters, on the way to the next level.
    void spinForAll() {
        collectBonusSymbols(4);
        PlayerProgress::instance().addXP(4990, classicMachine);
        const int scatter = Symbols::SCATTER, wild = Symbols::WILD;
        const Window window = classicWindow({{0, {scatter, wild, 0}},
                                             {1, {1, wild, Symbols::TREASURE}},
                                             {2, {scatter, wild, 2}},
                                             {3, {3, wild, scatter}},
                                             {4, {4, wild, Symbols::BONUS}}});
        spinning->startSpin(&window);
    }

    static constexpr double bonusChips = 70;
    Weak<ClassicMachineScript> spinning;
};

TEST_F(SpinOrderTest, theEntranceHasItsOrder) {
    collectBonusSymbols(classicReels);
    PlayerProgress::instance().unlockedSlotMachineIndex = newMachine;
    offer(PeriodicBonusManager::KVT_Daily_Bonus_Key);
    offer(PeriodicBonusManager::KVT_Incentivized_Ad_Chips_Key);
    openSpinning();
    EXPECT_EQ(tellAll(), (Names{pool, opened, bonuses, chooser}));
    EXPECT_EQ(spinning->screen.topHud->coinBalance->text(), Common::stringWithChips(wallet().chips()));
    EXPECT_EQ(PlayerProgress::instance().unlockedSlotMachineIndex, -1);
}

TEST_F(SpinOrderTest, nobodyIsSentToAMachineThatTheOperatorsHaveLocked) {
    PlayerProgress::instance().unlockedSlotMachineIndex = newMachine;
    GameController::instance()->SetMachinesToLock({.classicMachines = {{newMachine, ""}}});
    openSpinning();
    EXPECT_EQ(tellAll(), Names{chooser});
}

TEST_F(SpinOrderTest, aSpinTellsAllThatItBroughtAndTheNextOneWaits) {
    openSpinning();
    tellAll();
    offer(PeriodicBonusManager::KVT_Daily_Bonus_Key);  // which only an entrance offers
    spinForAll();
    EXPECT_EQ(tellAll(level), (Names{treasure, celebration, pool, share, level}));
    EXPECT_EQ(PlayerProgress::instance().unlockedSlotMachineIndex, newMachine);
    EXPECT_FALSE(PlayerShows::instance().canShowShareDialogForWinTypeName("FIVEKIND")) << "it was counted";
    player().tap(level);
    play(.4);
    offer(PeriodicBonusManager::KVT_Incentivized_Ad_Chips_Key);
    const Names rest = tellAll();
    const auto end = std::ranges::find(rest, total);
    EXPECT_EQ(std::count(rest.begin(), end, opened) + std::count(rest.begin(), end, bonuses), 0)
        << "free spins go first";
    ASSERT_GE(rest.end() - end, 3);
    EXPECT_EQ(Names(rest.end() - 2, rest.end()), (Names{opened, bonuses}));
}

// Whatever stands before the player when the game ends.
TEST_P(SpinOrderTest, aKillLosesNothingAndPaysNothingTwice) {
    openSpinning();
    tellAll();
    const double before = wallet().chips();
    spinForAll();
    const auto ticket = spinning->runningSpin();
    ASSERT_TRUE(ticket->levelledUp && ticket->prize > 0);
    const double after = before - ticket->totalBet + ticket->payout + ticket->prize + levelUpReward();
    ASSERT_EQ(tellAll(GetParam()).back(), GetParam());
    for (int times = 0; times < 2; ++times) {
        kill();
        EXPECT_NEAR(wallet().chips(), after, 1e-3);
        EXPECT_EQ(PlayerMachines::instance().freeSpins(classicMachine), ticket->after.remaining);
    }
}
INSTANTIATE_TEST_SUITE_P(Stages, SpinOrderTest, ::testing::Values(treasure, celebration, pool, share, level));

TEST_F(SpinOrderTest, automaticSpinsAreNotAskedAboutMachines) {
    openSpinning();
    tellAll();
    PlayerProgress::instance().unlockedSlotMachineIndex = newMachine;
    spinning->onAutoSpinClick();
    const auto first = spinning->runningSpin();
    player().waitFor(
        "the second spin", [&] { return spinning->runningSpin() && spinning->runningSpin() != first; }, 90);
    EXPECT_EQ(PlayerProgress::instance().unlockedSlotMachineIndex, newMachine);
    spinning->enableOrDisableAutoSpin(false);
    EXPECT_EQ(tellAll(opened).back(), opened);
    play(.6);
    player().tap(opened);
    play(.2);
    EXPECT_FALSE(spinning) << "PLAY NOW leaves for the other machine";
}

TEST_F(SpinOrderTest, automaticSpinsThatRunOutOfChipsLeaveNothingUntold) {
    openSpinning();
    tellAll();
    PlayerProgress::instance().unlockedSlotMachineIndex = newMachine;
    spinning->onAutoSpinClick();
    const auto isAsked = [this] {
        wallet().addChips(-wallet().chips());
        return spinning->screen.lowChips->isActive();
    };
    player().waitFor("the offer of chips", isAsked, 90);
    play(1);
    EXPECT_FALSE(player().find(opened));
    player().tap("LowChips/CloseButton");
    EXPECT_EQ(tellAll(opened), Names{opened});
}

// They come while the machine is played, and the arrow goes with the last one.
TEST_F(SpinOrderTest, anArrowCountsTheTokensWhereTheyCanBePlayed) {
    const auto arrow = [this] { return player().find("FreeSpinTokenIndicatorArrow"); };
    for (const char* mechanic : {"spinning", "classicProgressiveJackpot"}) {
        document["slotMachines"]["m.SlotMachine0"]["mechanic"] = mechanic;
        document["parsData"][mechanic] = Json::object();
        useDocument();
        openSpinning();
        tellAll();
        EXPECT_FALSE(arrow());
        wallet().grantFreeSpinTokens(2, "Bonus_FS_Tokens");
        EXPECT_EQ(arrow() != nullptr, mechanic == std::string("spinning")) << mechanic;
        if (arrow()) EXPECT_EQ(getBelow<Text>(*arrow())->text(), "2");
        for (int left = 2; left > 0; --left) wallet().deductFreeSpinToken();
        play(.1);
        EXPECT_FALSE(arrow());
        kill();
    }
}

// ---- What these machines alone have

TEST_F(SpinOrderTest, theButtonOfTheCollectionBecomesAnUpgradeWithItsLastItem) {
    giveCollection(document, 2, 2);
    useDocument();
    openSpinning();
    tellAll();
    EXPECT_TRUE(player().find("LevelIndicator"));
    EXPECT_TRUE(player().canTap("CollectionsButton"));
    EXPECT_FALSE(player().find("UpgradeButton"));
    collectBonusSymbols(4);  // what a chest held comes with the pool then
    const Window chest = classicWindow({{2, {2, Symbols::TREASURE, 2}}, {4, {4, 4, Symbols::BONUS}}});
    spinning->startSpin(&chest);
    player().waitForNode("CollectionPopup", 20);
    EXPECT_TRUE(player().find("ResourceImage_Resource.A"));
    tellAll();
    EXPECT_FALSE(player().find("CollectionsButton"));
    EXPECT_TRUE(player().canTap("UpgradeButton"));
}

TEST_F(SpinOrderTest, theBadgeOfTheJackpotSaysWhoMayPlay) {
    document["megaPJDefs"] = {{{"min_bet", 1}, {"key", "bronze"}}};
    for (int next = 2; next < 12; ++next)
        document["playerLevels"].push_back(
            {{"requiredXP", next * 20000}, {"maxBetIndex", 5}, {"levelUpReward", 1000}});
    const std::tuple<const char*, int, const char*> cases[] = {
        {"TumbleMachine", 1, "only eligible for the Global Jackpot after level 9"},
        {"TumbleMachine", 10, ""},
        {"JackpotMachine", 10, "Progressive Jackpot machines"},
    };
    for (const auto& [screen, playerLevel, answer] : cases) {
        const std::string mechanic = screen[0] == 'T' ? "tumble" : "classicProgressiveJackpot";
        document["slotMachines"]["m.SlotMachine0"]["mechanic"] = mechanic;
        document["parsData"][mechanic] = Json::object();
        useDocument();
        if (playerLevel > 1) PlayerProgress::instance().addXP(200000, classicMachine);
        PlayerProgress::instance().unlockedSlotMachineIndex = -1;
        spinning = openClassicMachine(player(), screen);
        EXPECT_EQ(tellAll(), *answer ? Names{} : Names{chooser}) << screen << playerLevel;
        spinning->OpenChooseBetDialog();
        play(.5);
        ASSERT_EQ(player().find(chooser) != nullptr, !*answer) << screen << playerLevel;
        if (!*answer) {
            player().tap("CloseButton");
            play(.5);
            player().tap("Frame");
            play(.2);
        }
        const Node* bubble = player().find("megaPJTooltipWithType");
        ASSERT_TRUE(bubble) << screen;
        EXPECT_NE(getBelow<Text>(*bubble)->text().find(answer), std::string::npos) << screen << playerLevel;
        kill();
    }
}

}  // namespace
