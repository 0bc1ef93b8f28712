// Waits, their order and their ends.
#include "engine/routine.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/clock.h"
#include "engine/stage.h"
#include "probe.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Routines : public testing::Test {
protected:
    Notes notes, hooks;
    Stage stage;  // last to come, first to go: its objects still write notes
    Node& node = Node::create("host");
    Component& host = add<Probe>(node, hooks, "host");
    void frame(double seconds = 1. / 60) { stage.engine().step(seconds); }
};

Routine say(Notes& notes, std::string text, double delay = 0) {
    co_await wait(delay);
    notes.push_back(text);
}

Routine tick(int& count, double seconds) {
    for (;;) {
        co_await wait(seconds);
        ++count;
    }
}

TEST_F(Routines, ATickKeepsItsRateAtAnyFrameRate) {
    for (const int rate : {30, 60, 144}) {
        int count = 0;
        const RoutineHandle ticking = start(host, tick(count, 1. / 30));
        for (int i = 0; i < rate * 10; ++i) frame(1. / rate);
        EXPECT_NEAR(count, 300, 1) << rate << " frames a second";
        stop(ticking);
    }
}

TEST_F(Routines, ASlowFrameSlowsATickInsteadOfMakingItJump) {
    int count = 0;
    start(host, tick(count, 1. / 30));
    frame(1);
    EXPECT_EQ(count, 1);
    frame();
    frame();
    frame();
    EXPECT_LE(count, 3);
}

TEST_F(Routines, ChainsOfStepsTakeTheirStatedTime) {
    double ended = 0;
    start(host, [](double& end) -> Routine {
        for (int i = 0; i < 50; ++i) co_await wait(0.02);
        end = time();
    }(ended));
    for (int i = 0; i < 80; ++i) frame();
    EXPECT_NEAR(ended, 1, 1. / 60);
}

TEST_F(Routines, TheDueOnesOfAFrameRunInTheOrderOfTheirStart) {
    start(host, say(notes, "slow", 0.09));
    start(host, say(notes, "quick", 0.01));
    frame(0.1);
    EXPECT_THAT(notes, ElementsAre("slow", "quick"));
}

TEST_F(Routines, AWaitOfNothingEndsInALaterFrameAndAtMostOneEndsInEach) {
    start(host, [](Notes& to) -> Routine {
        to.push_back("in the call");
        co_await wait(0);
        to.push_back("1");
        co_await nextFrame();
        to.push_back("2");
    }(notes));
    EXPECT_THAT(take(notes), ElementsAre("in the call"));
    frame();
    EXPECT_THAT(take(notes), ElementsAre("1"));
    frame();
    EXPECT_THAT(take(notes), ElementsAre("2"));
}

TEST_F(Routines, OneThatStopsItselfRunsToTheEndOfItsStretch) {
    RoutineHandle handle;
    handle = start(host, [](Notes& to, RoutineHandle& self) -> Routine {
        co_await nextFrame();
        stop(self);
        to.push_back(self.isRunning() ? "running" : "stopped");
        co_await nextFrame();
        to.push_back("never");
    }(notes, handle));
    frame();
    frame();
    frame();
    EXPECT_THAT(notes, ElementsAre("stopped"));
    EXPECT_EQ(livingCounts().routines, 0);
    stop(handle);
    stop({});
}

TEST_F(Routines, OneThatDestroysItsHostRunsToTheEndOfItsStretch) {
    start(host, [](Notes& to, Node& own) -> Routine {
        const std::string kept = "kept";
        co_await nextFrame();
        destroy(own);
        to.push_back(kept);
        co_await nextFrame();
        to.push_back("never");
    }(notes, node));
    frame();
    frame();
    EXPECT_THAT(notes, ElementsAre("kept"));
}

TEST_F(Routines, TheyEndWithTheirHostItsVisibilityOrTheirScope) {
    Scope scope;
    Component& other = add<Probe>(Node::create("other"), hooks, "other");
    const RoutineHandle hidden = start(host, say(notes, "hidden", 1));
    const RoutineHandle scoped = start(other, say(notes, "scoped", 1), scope);
    const RoutineHandle living = start(other, say(notes, "living", 1));
    setActive(node, false);
    scope.close();
    EXPECT_FALSE(hidden.isRunning());
    EXPECT_FALSE(scoped.isRunning());
    EXPECT_TRUE(living.isRunning());
    start(host, say(notes, "begun while hidden", 1));
    setActive(node, true);
    frame(2);
    EXPECT_THAT(notes, ElementsAre("living", "begun while hidden"));
}

TEST_F(Routines, AnErrorInAStepEndsOnlyThatRoutineAndIsLogged) {
    const RoutineHandle failing = start(host, []() -> Routine {
        co_await nextFrame();
        throw std::runtime_error("no reel");
    }());
    start(host, [](Notes& to, RoutineHandle other) -> Routine {
        co_await other;
        to.push_back("went on");
    }(notes, failing));
    frame();
    frame();
    EXPECT_THAT(notes, ElementsAre("went on"));
    EXPECT_THAT(stage.takeLog(), ElementsAre(HasSubstr("no reel")));
}

TEST_F(Routines, AnAwaitedRoutineIsPartOfThisOneWithItsErrors) {
    start(host, [](Notes& to) -> Routine {
        co_await say(to, "first", 0.5);
        to.push_back("then");
        try {
            co_await []() -> Routine {
                co_await nextFrame();
                throw std::runtime_error("inner");
            }();
        } catch (const std::runtime_error& error) {
            to.push_back(error.what());
        }
    }(notes));
    EXPECT_EQ(livingCounts().routines, 1);
    frame(0.4);
    EXPECT_THAT(notes, IsEmpty());
    frame(0.2);
    frame();
    EXPECT_THAT(notes, ElementsAre("first", "then", "inner"));
    EXPECT_THAT(stage.takeLog(), IsEmpty());
}

TEST_F(Routines, AStoppedOneFreesWhatItsInnerRoutinesHold) {
    const auto held = std::make_shared<int>(0);
    const RoutineHandle handle = start(host, [](std::shared_ptr<int> outer) -> Routine {
        co_await [](std::shared_ptr<int>) -> Routine { co_await wait(100); }(outer);
    }(held));
    EXPECT_GT(held.use_count(), 1);
    stop(handle);
    EXPECT_EQ(held.use_count(), 1);
}

TEST_F(Routines, TheEndOfTheFrameComesAfterAllElse) {
    Probe& late = add<Probe>(node, notes, "host");
    frame();
    take(notes);
    late.on["lateUpdate"] = [] {};
    start(host, [](Notes& to) -> Routine {
        co_await nextFrame();
        to.push_back("due");
        co_await frameEnd();
        to.push_back("end");
        co_await frameEnd();
        to.push_back("next end");
    }(notes));
    frame();
    EXPECT_THAT(take(notes), ElementsAre("due", "host lateUpdate", "end"));
    frame();
    EXPECT_THAT(take(notes), ElementsAre("host lateUpdate", "next end"));
}

TEST_F(Routines, AResultContinuesInTheFrameInWhichItArrives) {
    const Pending<int> reply;
    start(host, [](Notes& to, Pending<int> answer) -> Routine {
        to.push_back(std::to_string(co_await answer));
    }(notes, reply));
    frame();
    deliver([reply] { reply.finish(41); });
    EXPECT_THAT(notes, IsEmpty());
    frame();
    EXPECT_THAT(notes, ElementsAre("41"));
}

TEST_F(Routines, GameTimeStandsStillAtScaleNothingAndInTheBackground) {
    after(host, 1, [this] { notes.push_back("later"); });
    setTimeScale(0);
    stage.player.play(5);
    setTimeScale(1);
    stage.player.pauseApp();
    stage.player.play(5);
    stage.player.resumeApp();
    EXPECT_THAT(notes, IsEmpty());
    EXPECT_NEAR(time(), 0, 1e-9);
    EXPECT_NEAR(realTime(), 10, 0.1);
    stage.player.play(1.1);
    EXPECT_THAT(notes, ElementsAre("later"));
}

}  // namespace
}  // namespace engine
