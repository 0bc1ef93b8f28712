#pragma once
// What the words of our notes stand for: instruments, drums, drum sets, scales and chords. A word that is not
// known is an error.
#include <string>
#include <vector>

double numberOf(const std::string& word);
int programOf(const std::string& instrument);  // by name, or by its number in General MIDI, from 0
int drumKeyOf(const std::string& drum);        // likewise
int kitOf(const std::string& name);
const std::vector<int>& scaleOf(const std::string& name);

struct Chord {
    int root = 0;
    std::vector<int> tones;  // above the root
};
Chord readChord(std::string text, int tonic);  // "Bbm7", or by its place in the key: "IV", "bVIIm7"

// "F#" and "Bb" are the black keys; what follows them stays in the text.
int takeTone(std::string& text);
