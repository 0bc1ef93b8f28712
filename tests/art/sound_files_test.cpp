// What the game plays and what is written for it are the same sounds.
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <filesystem>
#include <regex>
#include <set>
#include <span>

#include "base/files.h"
#include "core/machine_sounds.h"
#include "sounds/song.h"

namespace {

namespace fs = std::filesystem;
using Names = std::set<std::string>;
using Sounds = std::span<const MachineSound>;

std::vector<Song> songsIn(const fs::path& file) { return readSongs(readFile(file), file.string()); }

Names writtenIn(const fs::path& file) {
    Names names;
    for (const Song& song : songsIn(file)) names.insert(song.name);
    return names;
}

// How long each of the twelve tones sounds, in parts of the whole.
std::array<double, 12> tonesOf(const Song& song) {
    std::array<double, 12> tones{};
    double whole = 0;
    for (const Note& note : song.notes) {
        if (song.instruments[static_cast<std::size_t>(note.part)].isDrum()) continue;
        tones[static_cast<std::size_t>(note.key % 12)] += note.length;
        whole += note.length;
    }
    for (double& tone : tones) tone /= std::max(whole, 1e-9);
    return tones;
}

std::vector<fs::path> textsIn(const char* folder) {
    std::vector<fs::path> texts;
    for (const auto& file : fs::directory_iterator(folder))
        if (file.path().extension() == ".txt") texts.push_back(file);
    return texts;
}

void addFiles(Names& names, Sounds sounds) {
    for (const MachineSound& sound : sounds)
        for (const std::string& file : filesOf(sound)) names.insert(file);
}

// "Sounds/level_up" and versionOf("scatter", 1), wherever they stand.
Names namedByCode() {
    const std::regex name(R"re((?:"Sounds/|versionOf\(")([\w-]+)")re");
    Names names;
    for (const auto& file : fs::recursive_directory_iterator(CONTENT_FOLDER "/../src")) {
        if (!file.is_regular_file()) continue;
        const std::string code = readFile(file.path());
        for (std::sregex_iterator found(code.begin(), code.end(), name), end; found != end; ++found)
            names.insert((*found)[1]);
    }
    return names;
}

TEST(SoundFiles, WhatTheGameNamesIsWrittenAndNothingElse) {
    Names played = namedByCode(), written;
    for (const Sounds sounds : {Sounds(soundsInKey), Sounds(soundsWithoutKey)}) {
        for (const MachineSound& sound : sounds)
            EXPECT_TRUE(played.erase(std::string(sound.name))) << sound.name << " is never played";
        addFiles(played, sounds);
    }
    for (const fs::path& text : textsIn(CONTENT_FOLDER "/sounds")) written.merge(writtenIn(text));
    EXPECT_EQ(written, played);
}

TEST(SoundFiles, TheMusicOfEachMachineBringsAllThatSoundsInItsKey) {
    Names expected{"theme", "theme_spin", "theme_free"};
    addFiles(expected, soundsInKey);
    for (const fs::path& text : textsIn(CONTENT_FOLDER "/music"))
        EXPECT_EQ(writtenIn(text), expected) << text;
}

TEST(SoundFiles, EachStepOfAWinIsLouderThanTheOneBefore) {
    for (const fs::path& text : textsIn(CONTENT_FOLDER "/music")) {
        const std::vector<Song> songs = songsIn(text);
        double before = -99;
        for (const char* name : {"small_win_a", "special_win", "Big_Win", "Super_Win", "Mega_Win"}) {
            const double level = std::ranges::find(songs, name, &Song::name)->level;
            EXPECT_GT(level, before) << text << " " << name;
            before = level;
        }
    }
}

TEST(SoundFiles, WhatIsHeardAtEverySpinHasOnlyTonesOfItsMusic) {
    for (const fs::path& text : textsIn(CONTENT_FOLDER "/music")) {
        const std::vector<Song> songs = songsIn(text);
        const auto music = tonesOf(*std::ranges::find(songs, "theme", &Song::name));
        for (const Song& song : songs) {
            const bool isFrequent =
                std::ranges::any_of(std::array{"reel_stop", "small_win", "special_win", "coins_increase"},
                                    [&song](const char* name) { return song.name.starts_with(name); });
            const auto tones = tonesOf(song);
            for (std::size_t tone = 0; isFrequent && tone < tones.size(); ++tone)
                EXPECT_TRUE(tones[tone] == 0 || music[tone] > .01) << text << " " << song.name << " " << tone;
        }
    }
}

}  // namespace
