#include "game/session.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "engine/stage.h"

// No picture and no font is there, and yet it can be read.
TEST(Session, WithoutItsFilesTheGameSaysThatItIsDamaged) {
    engine::Stage stage;
    registerGame();
    openFirstScene();
    stage.player.play(1);
    EXPECT_TRUE(stage.player.find("The game is damaged"));
    EXPECT_TRUE(stage.player.canTap("Quit"));
    const engine::Screenshot picture = engine::takeScreenshot();
    EXPECT_GT(std::ranges::count(picture.rgba, 0xffffffff), 500) << "white letters";
}
