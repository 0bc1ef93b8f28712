#include "dialogs/dialog_box.h"

#include <gtest/gtest.h>

#include "core/screen_parts.h"
#include "dialogs/dialog_box_queue.h"
#include "engine/stage.h"

namespace {

struct Plain : DialogBox {
    using DialogBox::DialogBox;
    void createDialogBox() override {
        if (isBroken) throw std::runtime_error("no such picture");
        DialogBox::createDialogBox();
    }
    bool isBroken = false;
};

class DialogQueue : public testing::Test {
protected:
    DialogQueue() { queue.setParentLayer(newLayer()); }

    Node& newLayer() {
        Node& root = Node::create("Screen");
        makeCanvas(root, 1);
        return root;
    }
    std::shared_ptr<Plain> dialog(const std::string& name, int delaySeconds = 0) {
        auto made = std::make_shared<Plain>(name);
        made->initWithBgImage("panel", delaySeconds, [this, name] { closed += name; });
        return made;
    }
    // The built dialogs on screen, the lowest first. What has closed is seen leaving for a moment.
    std::string shown() {
        stage.player.play(.2);
        std::string names;
        for (const char* name : {"A", "B", "C", "D"}) {
            if (stage.player.find(std::string(name) + "/CloseButton")) names += name;
        }
        return names;
    }

    Stage stage;
    DialogBoxQueue& queue = DialogBoxQueue::instance();
    std::string closed;
};

}  // namespace

TEST_F(DialogQueue, PushedOnesCoverAndTheLineWaitsForThemAll) {
    const auto a = dialog("A"), b = dialog("B"), c = dialog("C"), d = dialog("D");
    queue.showOrQueueDialogBox(a);
    queue.pushDialogBox(b);
    queue.showOrQueueDialogBox(d);
    queue.pushDialogBox(c);
    EXPECT_EQ(shown(), "ABC");
    c->closeDialogBox();
    EXPECT_EQ(queue.visible(), b.get());
    stage.player.backKey();
    EXPECT_EQ(shown(), "A");
    stage.player.tap("CloseButton");
    EXPECT_EQ(shown(), "D");
    EXPECT_FALSE(queue.empty());
    d->closeDialogBox();
    EXPECT_TRUE(queue.empty());
    EXPECT_EQ(closed, "CBAD");
}

// A busy dialog whose work ends under another one goes; the one on top stays.
TEST_F(DialogQueue, ACoveredOrWaitingDialogClosesOnlyItself) {
    const auto busy = dialog("A"), top = dialog("B"), waiting = dialog("C");
    queue.showOrQueueDialogBox(busy);
    queue.pushDialogBox(top);
    queue.showOrQueueDialogBox(waiting);
    busy->closeDialogBox();
    waiting->closeDialogBox();
    EXPECT_EQ(shown(), "B");
    top->closeDialogBox();
    top->closeDialogBox();
    EXPECT_EQ(shown(), "");
    EXPECT_EQ(closed, "ACB");
}

TEST_F(DialogQueue, ADialogThatCannotBeBuiltLetsTheNextOneIn) {
    const auto broken = dialog("A");
    broken->isBroken = true;
    queue.showOrQueueDialogBox(broken);
    queue.showOrQueueDialogBox(dialog("B"));
    EXPECT_EQ(shown(), "B");
    EXPECT_EQ(closed, "A");
}

TEST_F(DialogQueue, AnotherScreenDropsAllWithoutAWord) {
    queue.showOrQueueDialogBox(dialog("A"));
    queue.pushDialogBox(dialog("B", 2));
    queue.showOrQueueDialogBox(dialog("C"));
    Node& machine = newLayer();
    queue.setParentLMLayer(machine);
    stage.player.play(3);
    EXPECT_EQ(shown() + closed, "");
    EXPECT_TRUE(queue.empty());
    // A machine takes its dialogs with it, and the lobby's layer serves again.
    queue.showOrQueueDialogBox(dialog("A"));
    EXPECT_EQ(shown(), "A");
    destroy(machine);
    queue.showOrQueueDialogBox(dialog("D"));
    EXPECT_EQ(shown(), "D");
}

TEST_F(DialogQueue, ADialogLiesOverPanesAndPanesOverMachines) {
    const auto cover = [](int order) -> Node& {
        Node& node = Node::create("Cover");
        makeCanvas(node, order);
        addShade(node);
        return node;
    };
    queue.showOrQueueDialogBox(dialog("A"));
    const Node &pane = cover(CanvasOrder::pane), &machine = cover(CanvasOrder::machine);
    shown();
    EXPECT_EQ(&hitTest({10, 10})->root(), &queue.visible()->holder()->root());
    queue.visible()->closeDialogBox();
    EXPECT_EQ(&hitTest({10, 10})->root(), &pane);
    EXPECT_NE(&pane, &machine);
}

// What is seen leaving is in nobody's way.
TEST_F(DialogQueue, WhatLiesBeneathIsTappedAtOnce) {
    int taps = 0;
    Node& screen = Node::create("Screen");
    makeCanvas(screen, CanvasOrder::screen);
    Button& spin = addButton(screen, "Spin", "green", "SPIN", fixed({200, 80}));
    spin.clicked.subscribe(spin, [&taps] { ++taps; });
    queue.showOrQueueDialogBox(dialog("A"));
    EXPECT_EQ(shown(), "A");
    EXPECT_FALSE(stage.player.canTap("Spin"));
    queue.visible()->closeDialogBox();
    stage.player.tap("Spin");
    EXPECT_EQ(taps, 1);
    EXPECT_TRUE(stage.player.find("Leaving"));
    stage.player.play(.2);
    EXPECT_FALSE(stage.player.find("Leaving"));
}

TEST_F(DialogQueue, TheBackKeyClosesWhatOpenedLast) {
    queue.showOrQueueDialogBox(dialog("A"));
    shown();
    Node& popup = Node::create("Popup");
    closeOnBackKey(popup);
    const Weak<Node> open = popup;
    stage.player.backKey();
    EXPECT_EQ(shown(), "A");
    EXPECT_FALSE(open);
    stage.player.backKey();
    EXPECT_EQ(shown(), "");
}

TEST_F(DialogQueue, WhatAClosingDialogQueuesComesNext) {
    auto first = std::make_shared<Plain>("A");
    first->initWithBgImage("panel", 0, [this] { queue.showOrQueueDialogBox(dialog("B")); });
    queue.showOrQueueDialogBox(first);
    EXPECT_EQ(shown(), "A");
    first->closeDialogBox();
    EXPECT_EQ(shown(), "B");
}
