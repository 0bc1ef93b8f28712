// Events, the bus and replies: who is called while things come and go.
#include "engine/event.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "engine/pending.h"
#include "engine/stage.h"
#include "probe.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

class Events : public testing::Test {
protected:
    Notes notes, hooks;
    Stage stage;  // last to come, first to go: its objects still write notes
    Node &dialog = Node::create("dialog"), &button = Node::create("button");
    Component &inDialog = add<Probe>(dialog, hooks, ""), &inButton = add<Probe>(button, hooks, "");
    Event<int> event;
};

TEST_F(Events, AHandlerMayDestroyItsObjectAndRemoveOthersInTheMiddleOfARaise) {
    Subscription second = 0;
    event.subscribe(inDialog, [&](int) {
        notes.push_back("first");
        destroy(dialog);
        event.unsubscribe(second);
        event.subscribe(inButton, [&](int) { notes.push_back("added"); });
    });
    event.subscribe(inDialog, [&](int) { notes.push_back("its owner is gone"); });
    second = event.subscribe(inButton, [&](int) { notes.push_back("removed meanwhile"); });
    event.raise(1);
    EXPECT_THAT(take(notes), ElementsAre("first", "removed meanwhile"));
    event.raise(2);
    EXPECT_THAT(take(notes), ElementsAre("added"));
}

TEST_F(Events, AHandlerMayDestroyTheEventItself) {
    auto owned = std::make_unique<Event<>>();
    owned->subscribe(inButton, [&] { owned.reset(); });
    owned->subscribe(inButton, [&] { notes.push_back("still called"); });
    owned->raise();
    EXPECT_THAT(notes, ElementsAre("still called"));
}

TEST_F(Events, AnErrorReachesNeitherTheOthersNorTheRaiser) {
    event.subscribe(inButton, [](int) { throw std::runtime_error("bad number"); });
    event.subscribe(inButton, [&](int value) { notes.push_back(std::to_string(value)); });
    EXPECT_NO_THROW(event.raise(7));
    EXPECT_THAT(notes, ElementsAre("7"));
    EXPECT_THAT(stage.takeLog(), ElementsAre(HasSubstr("bad number")));
}

struct LevelUp {
    int level;
};

TEST_F(Events, TheBusForgetsWhoIsGone) {
    onMessage<LevelUp>(inDialog,
                       [&](const LevelUp& up) { notes.push_back("dialog " + std::to_string(up.level)); });
    onMessage<LevelUp>(inButton,
                       [&](const LevelUp& up) { notes.push_back("button " + std::to_string(up.level)); });
    publish(LevelUp{3});
    EXPECT_EQ(livingCounts().subscriptions, 2);
    destroy(dialog);
    EXPECT_EQ(livingCounts().subscriptions, 1);
    publish(LevelUp{4});
    EXPECT_THAT(notes, ElementsAre("dialog 3", "button 3", "button 4"));
}

TEST_F(Events, AReplyForAClosedDialogCallsNobodyButTheWalletIsCredited) {
    const Pending<int> purchase;
    double chips = 0;
    purchase.then(inDialog, [&](int) { notes.push_back("dialog"); });
    purchase.then([&](int amount) { chips += amount; });
    destroy(dialog);
    stage.player.frames(2);
    deliver([purchase] { purchase.finish(500); });
    EXPECT_EQ(chips, 0) << "never inside the call";
    stage.player.frames();
    purchase.finish(900);
    EXPECT_EQ(chips, 500);
    EXPECT_THAT(notes, IsEmpty());
}

TEST_F(Events, AResultThatIsThereComesInTheNextFrame) {
    const Pending<int> done;
    done.finish(5);
    done.then(inButton, [&](int value) { notes.push_back(std::to_string(value)); });
    EXPECT_THAT(notes, IsEmpty());
    stage.player.frames();
    EXPECT_THAT(notes, ElementsAre("5"));
}

}  // namespace
}  // namespace engine
