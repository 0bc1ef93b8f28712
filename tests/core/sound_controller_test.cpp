#include "core/sound_controller.h"

#include <algorithm>
#include <set>

#include "../engine/outside_fixture.h"
#include "engine/stage.h"

namespace {

class SoundControllerTest : public testing::Test {
protected:
    SoundControllerTest() {
        makeFolder(assetFolder() + "Sounds");
        for (const char* name : {"spin", "click", "song"})
            writeFile(assetFolder() + "Sounds/" + name + ".wav", wavFile(40));
        stage.player.frames(1);
    }
    ~SoundControllerTest() override { sounds.stopBackgroundMusic(); }
    Stage stage;
    SoundController& sounds = add<SoundController>(Node::create("Sound"));
};

}  // namespace

TEST_F(SoundControllerTest, StoppingOneSoundLeavesTheOthers) {
    const Voice wheel = sounds.playSound("Sounds/spin", true);
    const Voice click = sounds.playSound("Sounds/click");
    sounds.stopSound(wheel);
    stage.player.frames(2);
    EXPECT_FALSE(isSounding(wheel));
    EXPECT_TRUE(isSounding(click));
    sounds.setSoundState(false);
    const Voice none = sounds.playSound("Sounds/spin", true);
    EXPECT_FALSE(none);
    sounds.stopSound(none);
    EXPECT_TRUE(isSounding(click)) << "the switch is for what comes";
}

TEST_F(SoundControllerTest, MusicRunsOnUnheardWhileItIsOff) {
    EXPECT_TRUE(sounds.isMusicEnabled() && sounds.isSoundEnabled());
    sounds.setMusicState(false);
    sounds.setMusicState(false);
    EXPECT_EQ(settings().getInt("isMusicEnabled"), 1);
    sounds.playBackgroundMusic("Sounds/song");
    EXPECT_TRUE(music().isPlaying());
    EXPECT_EQ(music().volume(), 0);
    sounds.setMusicState(true);
    EXPECT_EQ(music().volume(), 1);
    EXPECT_EQ(settings().getInt("isMusicEnabled"), 0);
}

TEST_F(SoundControllerTest, WhatIsHeardAtEverySpinIsAnotherOneEachTime) {
    for (const char version : {'a', 'b', 'c', 'd'})
        writeFile(assetFolder() + "Sounds/Spin_Button_" + version + ".wav", wavFile());
    takePlayedSounds();
    for (int spin = 0; spin < 40; ++spin) sounds.playSound("Sounds/Spin_Button");
    const std::vector<std::string> played = takePlayedSounds();
    EXPECT_EQ(std::ranges::adjacent_find(played), played.end());
    EXPECT_EQ(std::set(played.begin(), played.end()).size(), 4u);
}

TEST_F(SoundControllerTest, LabelsAndContentKeys) {
    sounds.audioholder = {{"button", "Sounds/click"}};
    takePlayedSounds();
    sounds.PlaySoundByLable("button");
    sounds.PlaySoundByLable("nothing");
    EXPECT_EQ(takePlayedSounds(), std::vector<std::string>{"click"});
    EXPECT_EQ(SoundController::contentKey("gk_free_spin_music.mp3"), "gk_free_spin_music");
    EXPECT_EQ(SoundController::contentKey("a.b.mp3"), "a");
}
