// The blows of a large win, over the music of the game.
#include "machines/parts/win_ladder.h"

#include "core/sound_controller.h"
#include "engine/storage.h"
#include "machines/drivers/machine_fixture.h"
#include "machines/parts/win_overlays.h"

namespace {

// Compares two records for one run of the ladder, the sounds that the engine reports and the
// lights found among the ladder's nodes, so that a blow passes only if both agree.
class WinLadderTest : public MachineTest {
protected:
    // The two lists run in step: entries at the same index belong to one blow, and the last pair
    // is what a tap must bring.
    struct Case {
        WinAmounts amounts;
        std::vector<std::string> sounds, lights;
    };
    // The thresholds stay fixed, so the win alone decides how far it climbs: 60 stays below both,
    // 120 passes 100, and 300 passes 200 as well.
    static WinAmounts worth(double chips) { return {.won = chips, .superFrom = 100, .megaFrom = 200}; }
    static std::vector<Case> cases() {
        return {{worth(60), {"Big_Win"}, {"win_big_light"}},
                {worth(120), {"Big_Win", "Super_Win"}, {"win_big_light", "win_super_light"}},
                {worth(300),
                 {"Big_Win", "Super_Win", "Mega_Win"},
                 {"win_big_light", "win_super_light", "win_mega_light"}},
                {{.won = 9, .isJackpot = true}, {"jackpot_win"}, {"win_jackpot_light"}}};
    }

    WinLadderTest() : MachineTest({683, 384}) { add<SoundController>(Node::create("Sound")); }
    void SetUp() override {
        if (!engine::packagedSound("Sounds/Mega_Win")) GTEST_SKIP() << "the content is not built";
        SoundController::instance()->playBackgroundMusic("Sounds/bg-music");
    }

    Weak<WinLadder> start(const WinAmounts& amounts) {
        // Empties the record, or the music of SetUp() and the blows of the case before would count
        // for this ladder.
        engine::takePlayedSounds();
        return get<WinLadder>(celebrate(Node::create("Effects"), amounts));
    }
    static std::string lightOf(const WinLadder& ladder) {
        // The newest light is the last child, so an earlier one that is still there does not
        // matter.
        const Node& place = *ladder.node().findBelow("Light");
        return place.childCount() == 0 ? "" : nameOf(*place.child(place.childCount() - 1));
    }
    static std::string nameOf(Node& effect) {
        return get<VQ_VisualEffect>(effect)->visualEffectNodeData->compositionName;
    }
};

TEST_F(WinLadderTest, eachBlowIsHeardAndSeenInTheSameFrame) {
    for (const Case& one : cases()) {
        const Weak<WinLadder> ladder = start(one.amounts);
        std::vector<std::string> sounds, lights;
        for (int frame = 0; frame < 60 * 10; ++frame) {
            play(1. / 60);
            if (!ladder) break;
            const std::string light = lightOf(*ladder);
            // A light that stays for many frames is recorded once, since only a change of name
            // counts.
            const bool isNew = !light.empty() && (lights.empty() || lights.back() != light);
            if (isNew) lights.push_back(light);
            const std::vector<std::string> heard = engine::takePlayedSounds();
            ASSERT_EQ(heard.size(), isNew ? 1U : 0U) << light << " in frame " << frame;
            sounds.insert(sounds.end(), heard.begin(), heard.end());
        }
        EXPECT_EQ(sounds, one.sounds);
        EXPECT_EQ(lights, one.lights);
        if (ladder) destroy(ladder->node());
    }
}

TEST_F(WinLadderTest, aTapBringsTheLastBlowAtOnce) {
    for (const Case& one : cases()) {
        const Weak<WinLadder> ladder = start(one.amounts);
        play(.05);
        ladder->jumpToEnd();
        // Nothing was taken from the record since the start, so the steps jumped over must be
        // silent: a win of 300 may give Mega_Win here, but neither Big_Win nor Super_Win.
        EXPECT_EQ(engine::takePlayedSounds(), std::vector{one.sounds.back()});
        EXPECT_EQ(lightOf(*ladder), one.lights.back());
        destroy(ladder->node());
    }
}

TEST_F(WinLadderTest, eachStepHasSomethingLeftToCount) {
    // Both wins lie exactly on a threshold, which must already be enough for its blow.
    for (const auto& [won, last] : {std::pair{100., "Super_Win"}, {200., "Mega_Win"}}) {
        const Weak<WinLadder> ladder = start(worth(won));
        double shown = 0;
        ladder->counted.subscribe(*ladder, [&shown](double chips) { shown = chips; });
        for (std::vector<std::string> heard; heard != std::vector<std::string>{last};) {
            play(1. / 60);
            ASSERT_TRUE(ladder) << last;
            heard = engine::takePlayedSounds();
        }
        // At the last blow the counter has begun but is still short of the win.
        EXPECT_GT(shown, 0);
        EXPECT_LT(shown, won);
        destroy(ladder->node());
    }
}

}  // namespace
