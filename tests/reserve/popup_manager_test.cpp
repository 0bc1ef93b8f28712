#include "reserve/popup_manager.h"

#include <gtest/gtest.h>

#include "engine/stage.h"
#include "engine/templates.h"

namespace {

struct Popup : UIBasePopup {
    static inline std::string told;
    void init(const ArgBundle& bundle) override {
        told += "init " + bundle.GetString("title", "") + " at " + bundle.GetString("address", "") + ";";
    }
    void onAnimCompleted() override { told += "shown;"; }
};

class PopupManagerTest : public testing::Test {
protected:
    PopupManagerTest() {
        Popup::told.clear();
        for (const char* name : {"Popups/a", "Popups/b"})
            registerTemplate(name, [](Node& root, const Json&) { add<Popup>(root); });
        manager.blocker = Node::create("Blocker", &manager.node());
        setActive(manager.blocker.get(), false);
    }
    int open() const { return manager.node().childCount() - 1; }
    Stage stage;
    UIPopupManager& manager = add<UIPopupManager>(Node::create("Manager"));
};

}  // namespace

TEST(ArgBundle, EachNameOnceAndEachKindForItself) {
    ArgBundle bundle;
    bundle.PutString("title", "a");
    EXPECT_THROW(bundle.PutString("title", "b"), std::invalid_argument);
    EXPECT_EQ(bundle.GetString("title", ""), "a");
    EXPECT_THROW(bundle.GetInt("title", 7), std::invalid_argument);
    EXPECT_EQ(bundle.GetInt("other", 7), 7);
    bundle.PutObject("none", {});
    EXPECT_EQ(bundle.GetString("none", "x"), "x");
    bundle.PutInt("int", 5);
    EXPECT_THROW(bundle.GetLong("int", 0), std::invalid_argument);
}

TEST_F(PopupManagerTest, OpensEachOnceWithItsArgumentsOverABlocker) {
    ArgBundle bundle;
    bundle.PutString("title", "Hello");
    manager.loadAndAddPopup("a", bundle);
    manager.loadAndAddPopup("a");
    EXPECT_EQ(open(), 1);
    stage.player.play(1);
    EXPECT_EQ(Popup::told, "init Hello at a;shown;");
    EXPECT_TRUE(manager.blocker->isActive());
    manager.loadAndAddPopup("b");
    manager.destroyPopup("a");
    EXPECT_TRUE(manager.blocker->isActive());
    stage.player.frames(1);
    manager.destroyPopup("b");
    manager.destroyPopup("never");
    EXPECT_FALSE(manager.blocker->isActive());
    EXPECT_EQ(open(), 0);
}

TEST_F(PopupManagerTest, TheBackKeyReachesNothingBelow) {
    int below = 0, dismissed = 0;
    onBackKey(manager, [&] { return ++below, true; });
    ArgBundle bundle;
    bundle.PutListner(UIBasePopup::ONDISMISS_LISTNER_KEY, [&](const ArgBundle*) { ++dismissed; });
    manager.loadAndAddPopup("a", bundle);
    stage.player.play(1);
    stage.player.backKey();
    EXPECT_EQ(dismissed, 1);
    EXPECT_EQ(below, 0);
}

TEST_F(PopupManagerTest, HiddenOnesComeBackLastFirst) {
    ArgBundle a, b;
    a.PutString("address", "a");
    b.PutString("address", "b");
    manager.hideTopMostPopup(a, "A");
    manager.hideTopMostPopup(b, "B");
    EXPECT_THROW(manager.hideTopMostPopup(b, "B"), std::invalid_argument);
    manager.showTopHiddenPopup();
    stage.player.frames(1);
    EXPECT_EQ(Popup::told, "init  at b;");
    manager.showTopHiddenPopup();
    manager.showTopHiddenPopup();
    EXPECT_EQ(open(), 2);
}
