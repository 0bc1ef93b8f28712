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
    enum class Kind { tune, chord, drum } kind = Kind::tune;
    bool isDrum() const { return kind == Kind::drum; }
    int program = 0, volume = 100, pan = 64;
    int room = 40;  // its part in the hall's echo, 0 to 100
    int swell = 0;  // how much its long notes grow, 0 to 100
};

struct Song {
    std::string name, source;  // the sound's name; the lines that it was read from, to see whether it changed
    bool isLoop = false, isStem = false;
    double seconds = 0;  // up to the end of the last bar: a loop's length
    double tail = 2;     // how long it may ring on
    double level = 0;    // how loud it is to be, in dB
    int hall = 0;        // the size of the room, 0 (dry) to 100
    // What the game has to know of it.
    double beats = 0, beatsInBar = 4;  // of a loop
    double duck = 0;                   // by how many dB the music gives way
    bool startsOnBeat = false;         // of the music
    std::vector<Instrument> instruments;
    std::vector<Note> notes;
    std::vector<std::vector<std::string>> layers;  // words for the synthesiser, the first one a gain in dB
    std::vector<std::string> effects;              // words for the effects over everything
};

// Errors name the line.
std::vector<Song> readSongs(const std::string& text, const std::string& fileName);
