// What the game plays and what is written for it are the same sounds.
#include <gtest/gtest.h>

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

Names writtenIn(const fs::path& file) {
    Names names;
    for (const Song& song : readSongs(readFile(file), file.string())) names.insert(song.name);
    return names;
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

}  // namespace
