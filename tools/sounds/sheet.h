#pragma once
// A sound as it is written, on the way from its text to notes.
#include <map>
#include <string>
#include <vector>

#include "song.h"
#include "words.h"

// What a section lacks it takes from the one that it is like.
struct Section {
    std::vector<Chord> chords;  // one for each bar
    std::string like;
};
using Bars = std::map<std::string, std::vector<std::string>>;  // of each section

struct Part {
    Instrument instrument;
    int octave = 4, drumKey = 0;
    int close = 0;            // not 0: its chords stay within one octave
    int late = 0, strum = 0;  // milliseconds
    int layer = 0;            // 0: of the piece itself, else of its stem or version with that number
    Bars bars, loud;
};

struct Sheet {
    double tempo = 100, beats = 4, swing = 0, loose = 0;
    int kit = 0, tonic = 0;
    std::vector<int> scale = scaleOf("major");
    std::map<std::string, Section> sections;
    std::vector<std::string> form;
    std::vector<Part> parts;
    Bars loud;
};

// Adds the notes of these sections, and their length, to the song.
void play(const Sheet& sheet, const std::vector<std::string>& sections, Song& song);
