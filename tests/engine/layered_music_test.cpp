#include "engine/layered_music.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>

#include "engine/limiter.h"

using namespace engine;

namespace {

// A second and more of rising samples, so that each says where it stands; `beats` of half a second.
std::shared_ptr<ClipData> ramp(double seconds, double beats = 0) {
    const auto frames = static_cast<std::uint32_t>(std::lround(seconds * samplesPerSecond));
    std::string wav = "RIFF....WAVEfmt ";
    const auto add = [&wav](auto value) { wav.append(reinterpret_cast<const char*>(&value), sizeof value); };
    add(std::uint32_t{16});
    add(std::uint16_t{3});  // floats
    add(std::uint16_t{1});
    add(std::uint32_t{samplesPerSecond});
    add(std::uint32_t{samplesPerSecond * 4});
    add(std::uint16_t{4});
    add(std::uint16_t{32});
    wav += "data";
    add(frames * 4);
    for (std::uint32_t i = 0; i < frames; ++i) add(static_cast<float>(i) / static_cast<float>(frames));
    auto clip = std::make_shared<ClipData>(ClipData{.bytes = std::move(wav), .seconds = seconds});
    if (beats > 0) clip->notes = {{"beats", beats}, {"bar", 4}};
    return clip;
}

class LayeredMusicTest : public testing::Test {
protected:
    // The last sample of so many seconds, in blocks as a device asks for them.
    float hear(double seconds) {
        std::vector<float> block;
        for (auto frames = std::lround(seconds * samplesPerSecond); frames > 0; frames -= 1000) {
            block.assign(2 * static_cast<std::size_t>(std::min(frames, 1000L)), 0);
            music.mix(block.data(), static_cast<int>(block.size() / 2));
        }
        return block.back();
    }
    LayeredMusic music;
};

}  // namespace

TEST_F(LayeredMusicTest, ALayerJoinsOnTheBeatAndStandsWhereTheLeaderStands) {
    music.play(ramp(8, 16), true);
    music.setLayer(1, ramp(8, 16));
    EXPECT_NEAR(hear(1.1), 1.1 / 8, 1e-4);
    music.join(1, true);
    EXPECT_NEAR(hear(.35), 1.45 / 8, 1e-4) << "silent until the beat";
    EXPECT_NEAR(hear(.55), 2 * 2. / 8, 1e-4) << "both say the same";
    music.join(1, false);
    EXPECT_NEAR(hear(1), 3. / 8, 1e-4);
    EXPECT_NEAR(hear(5.5), .5 / 8, 1e-4) << "it goes in a circle";
}

TEST_F(LayeredMusicTest, AnotherTempoTakesOverAtTheSamePlaceOfTheNextBar) {
    music.play(ramp(8, 16), true);
    music.setLayer(1, ramp(8, 16));
    music.setLayer(2, ramp(4, 16));
    music.join(1, true);
    hear(1);
    music.lead(2);
    EXPECT_TRUE(music.isHeard(0) && !music.isHeard(2));
    EXPECT_NEAR(hear(2), (2. / 8) + 1. / 4, 1e-4)
        << "a bar is two seconds long; then it runs at twice the speed";
    EXPECT_FALSE(music.isHeard(1)) << "a layer of another length cannot join";
    music.lead(0);
    EXPECT_NEAR(hear(2), 2 * (3. / 4 + 1. / 8), 1e-4) << "home at the fourth bar, where the layer may join";
    EXPECT_TRUE(music.isHeard(0) && music.isHeard(1));
}

TEST_F(LayeredMusicTest, ItGivesWayAndComesBackAndRunsOnUnheard) {
    music.play(ramp(8), true);
    music.duck(6);
    EXPECT_NEAR(hear(1), .501 / 8, 1e-3);
    music.duck(0);
    EXPECT_NEAR(hear(1), 2. / 8, 1e-3);
    music.setVolume(0);
    EXPECT_EQ(hear(1), 0);
    music.setVolume(1);
    EXPECT_NEAR(hear(1), 4. / 8, 1e-3);
    music.stop();
    EXPECT_GT(hear(.1), .2) << "it fades";
    EXPECT_EQ(hear(.5), 0);
    music.play(ramp(1), false);
    hear(1.1);
    EXPECT_FALSE(music.isPlaying());
}

TEST_F(LayeredMusicTest, TheNextBeatCountsUnlessItIsTooFarAway) {
    music.play(ramp(8, 16), true);
    hear(.4);
    EXPECT_NEAR(music.secondsToBeat(.15), .1, 1e-3);
    hear(.22);
    EXPECT_NEAR(music.secondsToBeat(.15), .13, 1e-3) << "the half of the beat";
    EXPECT_NEAR(music.secondsToBeat(.1), .005, 1e-3) << "its quarter";
}

TEST(LimiterTest, PeaksStayBelowTheCeilingAndQuietSoundsAsTheyWere) {
    Limiter limiter;
    std::vector<float> samples;
    for (int i = 0; i < samplesPerSecond; ++i) {
        const float volume = i < 10000 ? .5f : i % 9000 < 2000 ? 3.f : 1.f;
        samples.insert(samples.end(), 2, volume * std::sin(static_cast<float>(i) * .05f));
    }
    const std::vector<float> before = samples;
    limiter.process(samples.data(), samplesPerSecond);
    constexpr int late = 2 * (samplesPerSecond / 200);
    for (std::size_t i = late; i < 19000; ++i) ASSERT_EQ(samples[i], before[i - late]);
    float most = 0;
    for (const float sample : samples) most = std::max(most, std::abs(sample));
    EXPECT_LE(most, Limiter::ceiling + 1e-4f);
    EXPECT_GT(most, Limiter::ceiling * .98f) << "no quieter than it must be";
}
