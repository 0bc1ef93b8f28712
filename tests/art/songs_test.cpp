// The notation of our sounds, and the measures that keep them clean.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

#include "sounds/measure.h"

namespace {

TEST(Songs, NotesFollowChordsAndSharesOfTheBar) {
    const auto songs = readSongs(R"(
sound one loop     // a remark
tempo 120
key F major
section a F Gm7
tune flute octave 5
  a 1-3. 8...
chord guitar octave 4
  a ..*. 4---
drum kick
  a x...)",
                                 "test");
    ASSERT_EQ(songs.size(), 1u);
    EXPECT_TRUE(songs[0].isLoop);
    EXPECT_EQ(songs[0].seconds, 4);
    std::map<std::pair<int, double>, std::vector<int>> keys;  // by part and time
    for (const Note& note : songs[0].notes) keys[{note.part, note.start}].push_back(note.key);
    const std::map<std::pair<int, double>, std::vector<int>> expected{
        {{0, 0}, {77}},         {{0, 1}, {81}}, {{0, 2}, {89}},  // F, A, and the F above
        {{1, 1}, {57, 60, 65}}, {{1, 2}, {65}},  // the chord folded around its C; the seventh of G
        {{2, 0}, {36}},         {{2, 2}, {36}}};
    EXPECT_EQ(keys, expected);
    EXPECT_NEAR(songs[0].notes[0].length, 1, .05);  // held over two beats
}

TEST(Songs, StemsAndVersionsHaveTheSameBars) {
    const auto songs = readSongs(R"(
sound theme loop
tempo 120
section a Cmaj7 G
section b like a
loud b 50
tune flute octave 4
  a 3#7_ --5.
chord harp octave 4 close 1
  a *1
stem spin
drum kick
  a Xxo,
version free tempo 240
tune harp
  b 1)",
                                 "test");
    ASSERT_EQ(songs.size(), 3u);
    const Song &theme = songs[0], &spin = songs[1], &free = songs[2];
    EXPECT_EQ(theme.name + spin.name + free.name, "themetheme_spintheme_free");
    EXPECT_EQ(theme.seconds, 8);
    EXPECT_EQ(spin.seconds, 8);
    EXPECT_EQ(free.seconds, 4);
    EXPECT_EQ(theme.beats, free.beats);
    EXPECT_EQ(spin.level, theme.level - 8);
    std::vector<int> tune, hand;
    for (const Note& note : theme.notes) (note.part == 0 ? tune : hand).push_back(note.key);
    EXPECT_EQ(tune, (std::vector<int>{65, 70, 67, 65, 70, 67})) << "E sharp, B flat";
    EXPECT_NEAR(theme.notes[1].length, 2, .05) << "held over the bar line";
    // The root of the seventh chord is left to the bass; single notes count from the lowest of the hand.
    EXPECT_EQ(std::vector<int>(hand.begin(), hand.begin() + 4), (std::vector<int>{55, 59, 64, 55}));
    const auto strengthOf = [&](std::size_t note) { return spin.notes[note].velocity; };
    for (std::size_t i = 0; i < 3; ++i) EXPECT_GT(strengthOf(i), strengthOf(i + 1));
    EXPECT_NEAR(strengthOf(8), strengthOf(0) / 2, 6) << "section b is half as loud";
    EXPECT_EQ(std::ranges::count(free.notes, 3, &Note::part), 2) << "its own part, in section b";
}

TEST(Songs, SoundsMayTakeTheTempoOfTheMusicBeforeThem) {
    const std::string win = "\nsound win\ntempo music\nsection a C";
    EXPECT_EQ(readSongs("sound theme loop\ntempo 120\nsection a C" + win, "test").at(1).seconds, 2);
    EXPECT_EQ(readSongs("sound theme loop\ntempo 80\nsection a C" + win, "test").at(1).seconds, 2)
        << "a slow piece: three beats to its two";
}

TEST(Songs, PhrasesAreSoundsOfTheirOwnAndFaultsNameTheirLine) {
    const auto songs =
        readSongs("sound spin phrases\nsection a C\nsection b F\ntune harp\n a 1\n b 2", "test");
    ASSERT_EQ(songs.size(), 2u);
    EXPECT_EQ(songs[0].name, "spin_a");
    EXPECT_EQ(songs[1].name, "spin_b");
    for (const char* wrong : {"sound a\ntune kazoo", "sound a\nsection a H", "sound a\nsing"}) {
        try {
            readSongs(wrong, "test");
            ADD_FAILURE() << wrong;
        } catch (const std::exception& error) {
            EXPECT_EQ(std::string(error.what()).substr(0, 7), "test:2:") << wrong;
        }
    }
}

Samples tone(double hertz, double volume, double seconds) {
    Samples samples;
    for (int i = 0; i < seconds * sampleRate; ++i)
        for (int channel = 0; channel < channels; ++channel)
            samples.push_back(static_cast<float>(volume * std::sin(2 * M_PI * hertz * i / sampleRate)));
    return samples;
}

TEST(Measures, TellLoudnessAndClicks) {
    // The reference of the measure: a full tone of 997 hertz on one channel is 3.01 dB below full scale.
    EXPECT_NEAR(loudness(tone(997, 1, 1)), 0, .1);
    EXPECT_NEAR(loudness(tone(997, .1, 1)), -20, .1);
    Samples withSilence = tone(997, .1, 1);
    withSilence.resize(withSilence.size() * 3);
    EXPECT_NEAR(loudness(withSilence), -20, .3) << "silence makes no sound quieter";
    EXPECT_LE(clickAtEnds(tone(100, .5, 1), true), 1) << "whole waves close the loop";
    EXPECT_GT(clickAtEnds(tone(100.25, .5, 1), true), 1);
    EXPECT_GT(clickAtEnds(tone(100.25, .5, 1), false), 1);
}

}  // namespace
