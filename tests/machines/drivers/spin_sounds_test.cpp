// What is heard of many spins, on one machine of each kind.
#include <algorithm>

#include "core/sound_controller.h"
#include "engine/clock.h"
#include "engine/storage.h"
#include "machines/drivers/classic_fixture.h"

namespace {

struct Kind {
    int index;
    const char *classicScreen = nullptr, *mechanic = nullptr;
    friend void PrintTo(const Kind& kind, std::ostream* out) {
        *out << (kind.mechanic ? kind.mechanic : std::to_string(kind.index));
    }
};

struct Sound {
    double at;
    std::string file, name;  // "small_win_b" is a "small_win"
    bool isWin() const {
        constexpr std::string_view wins[] = {"small_win", "special_win", "Big_Win",
                                             "Super_Win", "Mega_Win",    "jackpot_win"};
        return std::ranges::count(wins, name) > 0;
    }
};

struct Spin {
    std::shared_ptr<const SpinCharge> ticket;
    std::vector<Sound> sounds;

    bool bringsNothing() const {
        return ticket->payout == 0 && ticket->prize == 0 && ticket->items.empty() && !ticket->levelledUp &&
               !ticket->isOwed() && ticket->after.remaining == 0;
    }
    void add(double at, const std::string& file) {
        const std::size_t end = file.size() - 2;
        sounds.push_back({at, file, file[end] == '_' ? file.substr(0, end) : file});
    }
    std::vector<Sound> chosen(const std::function<bool(const Sound&)>& isWanted) const {
        std::vector<Sound> found;
        std::ranges::copy_if(sounds, std::back_inserter(found), isWanted);
        return found;
    }
    std::vector<Sound> named(const std::string& name) const {
        return chosen([&name](const Sound& sound) { return sound.name == name; });
    }
    bool soundsTwiceAtOnce() const {
        for (auto one = sounds.begin(); one != sounds.end(); ++one)
            if (std::any_of(one + 1, sounds.end(), [one](const Sound& next) {
                    return next.name == one->name && next.at - one->at < .03;
                }))
                return true;
        return false;
    }
    std::string melody() const {  // of its reels as they stop
        std::string steps;
        for (const Sound& stop : named("reel_stop")) steps += stop.file.back();
        return steps;
    }
    double betsWon() const { return ticket->payout / ticket->totalBet; }
    std::string heard() const {
        std::string files = std::to_string(betsWon()) + " bets:";
        for (const Sound& sound : sounds) files += " " + sound.file;
        return files;
    }
};

class SpinSounds : public MachineTest, public ::testing::WithParamInterface<Kind> {
protected:
    SpinSounds() : MachineTest({341, 192}) {
        add<SoundController>(Node::create("Sound"));
        if (GetParam().mechanic) {
            document["slotMachines"]["m.SlotMachine0"]["mechanic"] = GetParam().mechanic;
            document["parsData"][GetParam().mechanic] = Json::object();
            Json& reels = document["slotMachines"]["m.SlotMachine0"]["parsChoices"]["normal"]["reels"];
            for (std::size_t reel = 0; reel < classicReels; ++reel)  // letters are no win
                reels["Symbol.Bonus" + std::to_string(reel)][reel] = 60;
            useDocument();
        }
    }

    void SetUp() override {
        if (!engine::packagedSound("Sounds/special_win")) GTEST_SKIP() << "the content is not built";
        if (GetParam().classicScreen)
            classic = openClassicMachine(player(), GetParam().classicScreen);
        else
            open(GetParam().index);
        player().eachFrame = [this] { listen(); };
    }

    SpinFlow& flow() { return classic ? static_cast<SpinFlow&>(*classic) : *machine; }
    std::shared_ptr<const SpinCharge> running() const {
        if (classic) return classic->runningSpin();
        return machine->runningSpin();
    }
    void listen() {
        const auto ticket = running();
        if (ticket && (spins.empty() || spins.back().ticket != ticket)) spins.push_back({ticket, {}});
        for (const std::string& file : engine::takePlayedSounds())
            if (!spins.empty()) spins.back().add(time(), file);
    }

    // Dialogs stand in front of the machine.
    bool answerWhatIsAsked() {
        for (const char* name : {"CollectReward", "StartBonusPool", "CollectBonusPool",
                                 "expandingWildsButton", "StartFreeSpins", "CollectFreeSpins"}) {
            if (!player().canTap(name)) continue;
            player().tap(name);
            return true;
        }
        return false;
    }
    void waitUntilReady() {
        const auto isReady = [this] { return !answerWhatIsAsked() && !running() && flow().canSpin(); };
        player().waitFor("the end of a spin", isReady, 900);
    }
    void spinOnce() {
        waitUntilReady();
        flow().SpinReels();
        play(.1);
        if (spins.size() % 3 == 0) flow().onReelsTapped();  // the player can't wait
    }

    Weak<ClassicMachineScript> classic;
    std::vector<Spin> spins;
};

TEST_P(SpinSounds, aLossIsQuietAWinIsCalledAndNothingSoundsTwiceAtOnce) {
    wallet().addFreeChips(10'000'000, false);
    for (int i = 0; i < 60; ++i) spinOnce();
    waitUntilReady();
    int lost = 0, repeated = 0;
    std::string before;
    for (const Spin& spin : spins) {
        SCOPED_TRACE(spin.heard());
        const std::vector<Sound> calls = spin.chosen(&Sound::isWin), coins = spin.named("coins_increase");
        if (spin.bringsNothing()) {
            ++lost;
            EXPECT_TRUE(calls.empty() && coins.empty());
        }
        if (spin.betsWon() > 0 && spin.ticket->prize == 0 && !spin.ticket->levelledUp) {
            EXPECT_FALSE(calls.empty());
            ASSERT_EQ(coins.size(), 1U);
            if (spin.betsWon() < 1) EXPECT_EQ(coins[0].file, "coins_increase_a") << "a few";
            if (spin.betsWon() > 4) EXPECT_EQ(coins[0].file, "coins_increase_c") << "a shower";
        }
        for (std::size_t i = 1; i < calls.size(); ++i) EXPECT_GT(calls[i].at - calls[i - 1].at, .5);
        EXPECT_FALSE(spin.soundsTwiceAtOnce());
        const std::string melody = spin.melody();
        repeated += !melody.empty() && melody == std::exchange(before, melody);
    }
    EXPECT_GT(lost, 10);
    EXPECT_LE(repeated, std::ssize(spins) / 5);
}

INSTANTIATE_TEST_SUITE_P(Kinds, SpinSounds,
                         ::testing::Values(Kind{41}, Kind{33}, Kind{47},
                                           Kind{0, "SpinningMachine", "spinning"},
                                           Kind{0, "TumbleMachine", "tumble"}));

}  // namespace
