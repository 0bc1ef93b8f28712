#include "engine/outline.h"

#include "screen.h"

using namespace engine;

TEST(Outline, EdgesAndShadowsLieBeneathTheirPicture) {
    Screen screen;
    Node& node = screen.box("Framed", {40, 40}, {20, 20});
    auto& outline = add<UIOutline>(node);
    outline.colour = blue;
    outline.size = {3, 3};
    Image& image = add<Image>(node);
    image.colour = red;
    screen.frame();
    EXPECT_EQ(screen.at(50, 50), "#ff0000");
    for (const auto [x, y] : {std::pair{38, 50}, {61, 50}, {50, 38}, {50, 61}, {38, 38}, {61, 61}})
        EXPECT_EQ(screen.at(x, y), "#0000ff") << x << " " << y;
    const std::string background = screen.at(10, 10);
    EXPECT_EQ(screen.at(35, 50), background);

    image.colour.alpha = 0;  // and the edge with it
    screen.frame();
    EXPECT_EQ(screen.at(38, 50), background);
    outline.useGraphicAlpha = false;
    screen.frame();
    EXPECT_EQ(screen.at(38, 50), "#0000ff");

    Node& other = screen.box("Shaded", {100, 40}, {20, 20});
    add<Image>(other).colour = red;  // whatever their order
    add<UIShadow>(other).colour = green;
    get<UIShadow>(other)->distance = {10, -10};
    screen.frame();
    EXPECT_EQ(screen.at(110, 50), "#ff0000");
    EXPECT_EQ(screen.at(125, 35), "#00ff00");
    EXPECT_EQ(screen.at(105, 35), background);
}

TEST(Outline, LettersGetThemToo) {
    Screen screen;
    Node& node = screen.box("Text", {0, 0}, {200, 100});
    auto& outline = add<UIOutline>(node);
    outline.colour = blue;
    outline.size = {4, 4};
    add<Text>(node, "I", "", 60).colour = red;
    screen.frame();
    int blues = 0, reds = 0;
    for (int x = 60; x < 140; ++x) {
        blues += screen.at(x, 50) == "#0000ff";
        reds += screen.at(x, 50) == "#ff0000";
    }
    EXPECT_GT(reds, 2);
    EXPECT_GE(blues, 6);
}
