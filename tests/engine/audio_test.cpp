#include "engine/audio.h"

#include "engine/mixer.h"
#include "outside_fixture.h"

using namespace engine;

namespace {

Sound sound(const std::string& name, int quarters = 4) {
    const std::string bytes = wavFile(quarters);
    return Sound::decode(std::as_bytes(std::span(bytes)), name);
}

class AudioTest : public OutsideTest {
protected:
    AudioTest() { start(); }
    void play(double seconds) {
        for (int i = 0; i < std::lround(seconds * 60); ++i) frame();
    }
};

}  // namespace

TEST_F(AudioTest, EachVoiceLivesForItself) {
    const Voice wheel = engine::play(sound("wheel"), true), coin = engine::play(sound("coin"));
    const Voice same = engine::play(sound("wheel"), true);
    stop(wheel);
    stop(wheel);
    stop({});
    EXPECT_FALSE(isSounding(wheel));
    EXPECT_TRUE(isSounding(coin) && isSounding(same));
    play(1.1);
    EXPECT_FALSE(isSounding(coin)) << "it lasts one second";
    EXPECT_TRUE(isSounding(same));
    EXPECT_EQ(takePlayedSounds(), (std::vector<std::string>{"wheel", "coin", "wheel"}));
    EXPECT_EQ(livingCounts().voices, 1);
}

TEST_F(AudioTest, TheOldestOneShotGivesWayWhenThereAreTooMany) {
    const Voice loop = engine::play(sound("loop"), true), first = engine::play(sound("first"));
    std::vector<Voice> voices;
    for (int i = 0; i < 60; ++i) voices.push_back(engine::play(sound("coin")));
    EXPECT_TRUE(isSounding(loop));
    EXPECT_FALSE(isSounding(first));
    for (std::size_t i = 60 - 32; i < 60; ++i) EXPECT_TRUE(isSounding(voices[i])) << i;
}

TEST_F(AudioTest, AClipThatComesLateSoundsOnlyWhereItIsStillWanted) {
    const Pending<Sound> late;
    const Voice wanted = engine::play(late), unwanted = engine::play(late);
    music().play(late);
    machineMusic().play(late);
    stop(unwanted);
    machineMusic().stop();
    EXPECT_TRUE(wanted && unwanted);
    late.finish(sound("late"));
    EXPECT_TRUE(isSounding(wanted) && music().isPlaying());
    EXPECT_FALSE(isSounding(unwanted) || machineMusic().isPlaying());
}

TEST_F(AudioTest, TheLastRequestOfAChannelCounts) {
    const Pending<Sound> machine;
    music().play(machine);
    music().play(sound("lobby"));
    machine.finish(sound("machine"));
    play(3);
    EXPECT_TRUE(music().isPlaying()) << "music loops";
    EXPECT_EQ(takePlayedSounds(), std::vector<std::string>{"lobby"});
    music().setVolume(0);
    EXPECT_TRUE(music().isPlaying()) << "unheard, it runs on";
    music().play(sound("once"), false);
    play(1.1);
    EXPECT_FALSE(music().isPlaying());
}

TEST_F(AudioTest, AClipThatNeverComesLeavesNothingBehind) {
    {
        engine::play(Pending<Sound>(), true);
    }
    EXPECT_EQ(livingCounts().voices, 0);
    EXPECT_FALSE(isSounding(engine::play(Sound())));
}

// With a device that plays into nothing, at the speed of a real one.
TEST_F(AudioTest, ADevicePlaysWhatCanBeDecodedAndDropsTheRest) {
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    Mixer mixer(Mixer::Device::open);
    std::string broken = "OggS" + std::string(24, '\0') + "\x01vorbis" + std::string(5, '\0') + "\x44\xac" +
                         std::string(40, '\0') + "OggS" + std::string(2, '\0') + "\x01\x01\x01" +
                         std::string(30, '\0');
    const Sound bad = Sound::decode(std::as_bytes(std::span(broken)), "broken");
    ASSERT_TRUE(bad) << "it looks like one at first";
    const Voice silent = engine::play(bad, true), coin = engine::play(sound("coin", 1));
    const Voice loop = engine::play(sound("loop", 1), true);
    const auto begin = std::chrono::steady_clock::now();
    while (isSounding(coin) && std::chrono::steady_clock::now() < begin + std::chrono::seconds(5)) {
        frame();
        mixer.update(1. / 60);
        std::this_thread::sleep_for(std::chrono::milliseconds(5));
    }
    const std::chrono::duration<double> lasted = std::chrono::steady_clock::now() - begin;
    EXPECT_GT(lasted.count(), .15);
    EXPECT_FALSE(isSounding(coin) || isSounding(silent));
    EXPECT_TRUE(isSounding(loop));
}

TEST_F(AudioTest, APreparedSoundIsHeardInTheFrameThatPlaysIt) {
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    Mixer mixer(Mixer::Device::open);
    const Sound blow = sound("blow");
    prepare(blow);
    waitFor([&blow] { return blow.data()->samples != nullptr; });
    engine::play(sound("unprepared"));
    engine::play(blow);
    EXPECT_EQ(takePlayedSounds(), std::vector<std::string>{"blow"});
}

TEST_F(AudioTest, BytesThatAreNoSoundGiveNone) {
    const std::string wav = wavFile();
    for (const std::string& bytes : {std::string(), std::string("RIFF"), std::string("no sound at all"),
                                     wav.substr(0, 40), std::string("OggS\0\0\0\0", 8)})
        EXPECT_FALSE(Sound::decode(std::as_bytes(std::span(bytes)), "broken"));
}
