#include "reserve/game_initializer.h"

#include <gtest/gtest.h>

#include "core/core_templates.h"
#include "core/prefab_canvas.h"
#include "engine/stage.h"
#include "engine/storage.h"

namespace {

struct Step : BaseController {
    std::vector<bool> results;  // of each run
    std::size_t runs = 0;
    void init() override {
        const bool went = results[runs++];
        after(*this, .1, [this, went] { initializationCompleted(went); });
    }
};

class InitializerTest : public testing::Test {
protected:
    InitializerTest() {
        chain.sceneInitcompleted.subscribe(chain, [this] { ++completed; });
    }
    Step& step(std::vector<bool> results) {
        Step& one = add<Step>(Node::create("Step"));
        one.results = std::move(results);
        chain.initializeObjects.push_back(one);
        return one;
    }
    Stage stage;
    GameInitializer& chain = add<GameInitializer>(Node::create("Chain"));
    int completed = 0;
};

}  // namespace

TEST_F(InitializerTest, RunsItsStepsInOrderAndRepeatsWhatFailed) {
    Step& first = step({false, false, true});
    Step& second = step({true});
    stage.player.play(.25);
    EXPECT_EQ(second.runs, 0u);
    stage.player.play(1);
    EXPECT_EQ(first.runs, 3u);
    EXPECT_EQ(second.runs, 1u);
    EXPECT_EQ(completed, 1);
}

TEST_F(InitializerTest, WithoutStepsItIsDoneAtOnce) {
    stage.player.frames(1);
    EXPECT_EQ(completed, 1);
}

TEST_F(InitializerTest, WithoutNetworkItAsksAndTriesAgain) {
    registerCoreTemplates();
    chain.initializeObjects.push_back(add<InternetCheck>(Node::create("Online")));
    setNetworkAttached(false);
    stage.player.play(1);
    stage.player.tap("ErrorAction");
    stage.player.play(1);
    EXPECT_TRUE(findFirst<ErrorScript>()) << "still offline";
    setNetworkAttached(true);
    EXPECT_EQ(completed, 0);
    stage.player.tap("ErrorAction");
    stage.player.play(1);
    EXPECT_EQ(completed, 1);
    EXPECT_FALSE(findFirst<ErrorScript>());
}
