#include "engine/display.h"
#include "engine/screen.h"

namespace engine {
namespace {

// Lower left corners of the children in the parent.
std::vector<Vec2> corners(const Node& parent) {
    std::vector<Vec2> found;
    for (const Node* child : parent.children()) {
        const Vec2 pivot = child->localPosition() + parent.place().pivot * parent.size();
        found.push_back(pivot - child->place().pivot * child->size());
    }
    return found;
}

struct LayoutTest : testing::Test {
    Screen screen;
    Node& list = screen.box("list", {0, 0}, {100, 50});
    void addChildren(std::initializer_list<Vec2> sizes) {
        for (const Vec2 size : sizes) Node::create("child", &list, fixed(size));
    }
};

TEST_F(LayoutTest, ARowPlacesItsActiveChildrenInOrder) {
    addChildren({{10, 10}, {30, 20}, {5, 50}});
    auto& row = add<RowLayout>(list);
    row.options = {.gap = 4, .left = 2, .top = 3};
    EXPECT_EQ(corners(list), (std::vector<Vec2>{{2, 37}, {16, 27}, {50, -3}}));

    setActive(list.child(0), false);
    EXPECT_EQ(corners(list)[1], (Vec2{2, 27}));
    setActive(list.child(0), true);
    row.options = {.align = Align::centre};
    placesChanged();
    EXPECT_EQ(corners(list), (std::vector<Vec2>{{27.5f, 20}, {37.5f, 15}, {67.5f, 0}}));
}

TEST_F(LayoutTest, AColumnMayStretchItsChildrenAcross) {
    addChildren({{10, 10}, {30, 20}});
    add<ColumnLayout>(list).options = {.gap = 5, .left = 10, .right = 10, .stretchesAcross = true};
    EXPECT_EQ(corners(list), (std::vector<Vec2>{{10, 40}, {10, 15}}));
    EXPECT_EQ(list.child(0)->size(), (Vec2{80, 10}));
}

TEST_F(LayoutTest, AGridFillsRowsOrColumns) {
    addChildren({{1, 1}, {1, 1}, {1, 1}});
    auto& grid = add<GridLayout>(list);
    grid.cell = {10, 10};
    grid.gap = {2, 4};
    grid.columns = 2;
    EXPECT_EQ(corners(list), (std::vector<Vec2>{{0, 40}, {12, 40}, {0, 26}}));
    EXPECT_EQ(list.child(2)->size(), (Vec2{10, 10}));
    grid.columns = 0;
    grid.rows = 2;
    placesChanged();
    EXPECT_EQ(corners(list), (std::vector<Vec2>{{0, 40}, {0, 26}, {12, 40}}));
}

TEST_F(LayoutTest, TwoThatFitTheSameNodeAgree) {
    addChildren({{10, 30}});
    add<FitContent>(list).height = false;
    add<FitContent>(list).width = false;
    EXPECT_EQ(list.size(), (Vec2{10, 30}));
}

TEST_F(LayoutTest, AWorldRotationHoldsUnderAMirroredParent) {
    addChildren({{10, 10}});
    for (const Vec2 scale : {Vec2{1, 1}, {-1, 1}, {1, -1}, {-1, -1}}) {
        list.setScale(scale);
        list.setRotation(15);
        list.child(0)->setWorldRotation(40);
        EXPECT_NEAR(list.child(0)->worldRotation(), 40, .01) << scale.x << " " << scale.y;
    }
}

TEST_F(LayoutTest, ANodeGrowsWithItsContentAndItsParentFollows) {
    addChildren({{10, 10}, {30, 20}});
    add<RowLayout>(list).options = {.gap = 10, .left = 1, .right = 2};
    add<FitContent>(list);
    EXPECT_EQ(list.size(), (Vec2{53, 20}));
    Node::create("late", &list, fixed({7, 70}));
    EXPECT_EQ(list.size(), (Vec2{70, 70}));

    Node& label = screen.box("label", {0, 0}, {1, 1});
    Text& text = add<Text>(label, "Chips", "", 20);
    add<FitContent>(label);
    EXPECT_EQ(label.size(), text.preferredSize());
    text.setText("Many more chips");
    EXPECT_EQ(label.size(), text.preferredSize());
}

// A list that grew while it was shown: its rows stand in the new height, not in the old one.
TEST_F(LayoutTest, RowsOfAGrowingListStartAtItsTop) {
    list.setPlace({{0, 1}, {0, 1}, {0, 1}, {0, 0}, {100, 0}});
    add<ColumnLayout>(list).options = {.gap = 10};
    add<FitContent>(list).width = false;
    EXPECT_EQ(list.size().y, 0);
    addChildren({{100, 50}, {100, 50}});
    EXPECT_EQ(list.size().y, 110);
    EXPECT_EQ(corners(list), (std::vector<Vec2>{{0, 60}, {0, 0}}));
}

}  // namespace
}  // namespace engine
