#include "core/common.h"

#include "base/json.h"
#include "core/game_controller.h"
#include "core/sound_controller.h"
#include "engine/stage.h"
#include "engine/storage.h"

using enum FractionMode;

TEST(Common, ChipsAndNumbersAsTexts) {
    EXPECT_EQ(Common::stringWithChips(1234567), "$1,234,567");
    EXPECT_EQ(Common::stringWithChips(12.5, SHOW_FRACTION_IF_PRESENT), "$12.50");
    EXPECT_EQ(Common::stringWithChips(12, SHOW_FRACTION_IF_PRESENT), "$12");
    EXPECT_EQ(Common::stringWithChips(16'777'217, SHOW_FRACTION_IF_PRESENT), "$16,777,217");
    EXPECT_EQ(Common::stringWithChips(12, ALWAYS_SHOW_FRACTION), "$12.00");
    EXPECT_EQ(Common::stringWithChips(-1500), "$-1,500");
    struct Case {
        double value;
        FractionMode mode;
        const char* text;
    };
    for (const Case& one :
         {Case{1500000, SHOW_FRACTION_IF_PRESENT, "1.50M"}, Case{2000000, SHOW_FRACTION_IF_PRESENT, "2M"},
          Case{999, NEVER_SHOW_FRACTION, "999"}, Case{1999, NEVER_SHOW_FRACTION, "2K"},
          Case{3e9, NEVER_SHOW_FRACTION, "3B"}}) {
        EXPECT_EQ(Common::stringWithDouble(one.value, one.mode, 2, "", true), one.text);
    }
    EXPECT_EQ(Common::stringWithDoublePrecise(1500000), "$1.50M");
    EXPECT_EQ(Common::stringWithDoublePrecise(999), "$999.00");
    EXPECT_EQ(Common::ToKMB(1234567.4), "1,234,567");
}

TEST(Common, TimesAsTexts) {
    EXPECT_EQ(Common::stringWithSecondsElapsed(3725, true, true, false), "01:02:05");
    EXPECT_EQ(Common::stringWithSecondsElapsed(7 * 86400 - 15, true, true, false), "6d 23:59:45");
    EXPECT_EQ(Common::stringWithSecondsElapsed(3725, true, true, true), "1h 2m 5s");
    EXPECT_EQ(Common::stringWithSecondsElapsed(3725, false, false, false), "02");
    EXPECT_EQ(Common::stringWithSecondsElapsed(-5, true, true, false), "00:00:00");
    EXPECT_EQ(Common::formattedStringForTimeInterval(90061, false), "1 day(s) 1 hour(s) 1 minute(s)");
    EXPECT_EQ(Common::formattedStringForTimeInterval(90061, true), "1 day(s)");
    EXPECT_EQ(Common::formattedStringForTimeInterval(3700, true), "1 hour(s)");
    EXPECT_EQ(Common::formattedStringForTimeInterval(59, false), "less than a minute");
}

TEST(Common, Colours) {
    EXPECT_EQ(Common::hexToColor("#FF8000"), Colour(1, 128 / 255.f, 0, 1));
    EXPECT_EQ(Common::hexToColor("0x80FF0000").alpha, 0);
    EXPECT_EQ(Common::convertIntToColor(0xff112233), Colour::hex(0x112233));
    EXPECT_EQ(Common::stringArrayToColor("[246, 163, 1]"), Colour(246 / 255.f, 163 / 255.f, 1 / 255.f));
    EXPECT_THROW(Common::hexToColor("#FF80"), DocumentError);
    EXPECT_THROW(Common::hexToColor("#FF80zz"), DocumentError);
    EXPECT_THROW(Common::stringArrayToColor("[1,2]"), DocumentError);
}

TEST(Common, AConfigurationWithoutMachinesLeavesTheLobbyAsItIs) {
    Stage stage;
    EXPECT_EQ(Common::GetMaxSlotMachinesCount(), 237);
    Common::SetMaxSlotMachinesCount(42);
    Common::SetMaxSlotMachinesCount(0);
    EXPECT_EQ(Common::GetMaxSlotMachinesCount(), 42);
}

TEST(Common, TheShippedHostTableNamesItsHosts) {
    for (const char* path :
         {"content/packaged/CommonURL_SwitchDC.json", "../content/packaged/CommonURL_SwitchDC.json"}) {
        if (!fileExists(path)) continue;
        Stage stage;
        copyFile(path, assetFolder() + "CommonURL_SwitchDC.json");
        Common::LoadURLSwitchDC();
        EXPECT_NE(Common::getHostByRole(HostRole::APIHostRole), "");
        EXPECT_EQ(Common::getHostByRole(static_cast<HostRole>(7)),
                  Common::getHostByRole(HostRole::APIHostRole));
        return;
    }
    FAIL() << "run the tests from the repository or its build folder";
}

TEST(Common, OldScreensPlaceTheirPiecesFromTheCorner) {
    Stage stage;
    Node& parent = Node::create("Parent", nullptr, fixed({200, 100}));
    const auto placed = [&](Vec2 at, Common::ReferencePoint point, Vec2 size = {40, 40},
                            Vec2 pivot = {.5f, .5f}) {
        Node& node = Node::create("Node", &parent, fixed(size, {}, {0, 1}, pivot));
        Common::setPositionParent(at, point, parent, node);
        return node.anchoredPosition();
    };
    EXPECT_EQ(placed({10, 20}, Common::TOP_LEFT, {40, 40}, {0, 1}), Vec2(10, -20));
    EXPECT_EQ(placed({10, 50}, Common::TOP_LEFT), Vec2(30, -30));
    EXPECT_EQ(placed({10, -50}, Common::TOP_LEFT), Vec2(30, -70));
    EXPECT_EQ(placed({0, 0}, Common::CENTER), Vec2(100, -50));
    EXPECT_EQ(placed({0, 10}, Common::BOTTOM_LEFT, {40, 20}, {0, 1}), Vec2(0, -70));
    EXPECT_EQ(placed({-5, 0}, Common::TOP_RIGHT, {40, 40}, {0, 1}), Vec2(155, 0));

    Node& first = Node::create("First", &parent, fixed({40, 20}, {50, -50}, {0, 1}, {0, 1}));
    const auto beside = [&](Common::ReferencePoint point) {
        Node& node = Node::create("Second", &parent, fixed({10, 10}, {}, {0, 1}, {0, 1}));
        Common::setPositionSibling({5, 0}, point, first, node);
        return node.anchoredPosition();
    };
    EXPECT_EQ(beside(Common::CENTER_RIGHT), Vec2(95, -50));
    EXPECT_EQ(beside(Common::BOTTOM_CENTER), Vec2(55, -70));
    EXPECT_EQ(beside(Common::TOP_LEFT), Vec2(45, -40));

    Node& box = Node::create("Box", nullptr, fixed({7, 7}, {}, {.5f, .5f}, {0, 1}));
    Common::setParentWidthAndHeight(box);
    EXPECT_EQ(box.size(), Vec2());
    Node::create("Child", &box, fixed({30, 20}, {10, 5}, {0, 1}, {0, 1}));
    Common::setParentWidthAndHeight(box);
    EXPECT_EQ(box.size(), Vec2(40, 25));
}
