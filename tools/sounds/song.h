#pragma once
// The notation of our sounds: content/sounds/README.md explains it. A text holds several sounds; each becomes
// notes on a time line and, where it asks for them, synthesised layers.
#include <string>
#include <vector>

struct Note {
    double start = 0, length = 0;  // seconds
    int part = 0, key = 0, velocity = 0;
};

struct Instrument {
    bool isDrum = false;
    int program = 0, volume = 100, pan = 64;
};

struct Song {
    std::string name, source;  // the sound's name; the lines that it was read from, to see whether it changed
    bool isLoop = false;
    double seconds = 0;  // up to the end of the last bar: a loop's length
    double tail = 2;     // how long a sound that is no loop may ring on
    std::vector<Instrument> instruments;
    std::vector<Note> notes;
    std::vector<std::vector<std::string>> layers;  // words for the synthesiser, the first one a gain in dB
    std::vector<std::string> effects;              // words for the effects over everything
};

// Errors name the line.
std::vector<Song> readSongs(const std::string& text, const std::string& fileName);
