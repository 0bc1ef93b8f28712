#pragma once
// Songs to samples, by the programs fluidsynth and sox, and samples to files.
#include <map>
#include <string>
#include <vector>

#include "song.h"

inline constexpr int sampleRate = 44100, channels = 2;
using Samples = std::vector<float>;  // left and right by turns

std::string midiFile(const Song& song);

// The finished sound: effects applied, silence cut, ends faded; a loop's end rings on in its beginning.
// `workFile` is a path without extension for what the programs hand over.
Samples render(const Song& song, const std::string& soundFont, const std::string& workFile);

struct SoundFile {
    std::string path;
    int quality = 4, channels = 2;        // of the Ogg encoder
    std::map<std::string, double> notes;  // what the game reads of it, by name
};
void writeOgg(const Samples& samples, const SoundFile& file, const std::string& workFile);
Samples readSound(const std::string& path, const std::string& workFile);
