/*
 * Turns the words of a sound's notation into numbers: program and drum key numbers, drum sets,
 * scales as steps above the tonic, and chords as a root with its tones. Names go through one
 * lookup in constant tables, which throws for a word it does not find, so no caller gets a default
 * by mistake. Chords are read from the left: the root is taken off first, and what is left must be
 * a chord kind in full.
 */
#include "words.h"

#include <fmt/format.h>

#include <map>
#include <stdexcept>
#include <string_view>

namespace {

const std::map<std::string, int> programs{
    {"piano", 0},         {"bright_piano", 1},  {"epiano", 4},        {"harpsichord", 6},
    {"clavinet", 7},      {"celesta", 8},       {"glockenspiel", 9},  {"music_box", 10},
    {"vibes", 11},        {"marimba", 12},      {"xylophone", 13},    {"bells", 14},
    {"dulcimer", 15},     {"organ", 16},        {"accordion", 21},    {"harmonica", 22},
    {"guitar", 24},       {"steel_guitar", 25}, {"jazz_guitar", 26},  {"muted_guitar", 28},
    {"rock_guitar", 29},  {"bass", 32},         {"finger_bass", 33},  {"fretless", 35},
    {"synth_bass", 38},   {"violin", 40},       {"pizzicato", 45},    {"harp", 46},
    {"timpani", 47},      {"strings", 48},      {"slow_strings", 49}, {"choir", 52},
    {"hit", 55},          {"trumpet", 56},      {"trombone", 57},     {"muted_trumpet", 59},
    {"horn", 60},         {"brass", 61},        {"sax", 65},          {"tenor_sax", 66},
    {"oboe", 68},         {"clarinet", 71},     {"piccolo", 72},      {"flute", 73},
    {"pan_flute", 75},    {"whistle", 78},      {"ocarina", 79},      {"square", 80},
    {"pad", 88},          {"warm_pad", 89},     {"sitar", 104},       {"banjo", 105},
    {"shamisen", 106},    {"koto", 107},        {"kalimba", 108},     {"fiddle", 110},
    {"steel_drums", 114}, {"taiko", 116}};

// The values are keys, not programs: a drum's number picks the sound within a set, and the set
// itself comes from the table of kits.
const std::map<std::string, int> drums{
    {"low_kick", 35},  {"kick", 36},      {"rim", 37},      {"snare", 38},     {"clap", 39},
    {"hat", 42},       {"pedal_hat", 44}, {"low_tom", 45},  {"open_hat", 46},  {"tom", 47},
    {"crash", 49},     {"high_tom", 50},  {"ride", 51},     {"gong", 52},      {"tambourine", 54},
    {"splash", 55},    {"cowbell", 56},   {"bongo", 60},    {"low_bongo", 61}, {"conga", 63},
    {"low_conga", 64}, {"timbale", 65},   {"agogo", 67},    {"cabasa", 69},    {"shaker", 70},
    {"guiro", 73},     {"clave", 75},     {"block", 76},    {"low_block", 77}, {"triangle", 81},
    {"sleigh", 83},    {"bell_tree", 84}, {"castanets", 85}};

const std::map<std::string, int> kits{{"standard", 0},  {"room", 8},  {"power", 16}, {"electronic", 24},
                                      {"analogue", 25}, {"jazz", 32}, {"brush", 40}, {"orchestra", 48}};

// Semitones above the tonic, rising from 0 and staying below 12. The scales hold five, six or
// seven tones, so code that steps through one has to use its size.
const std::map<std::string, std::vector<int>> scales{
    {"major", {0, 2, 4, 5, 7, 9, 11}},      {"minor", {0, 2, 3, 5, 7, 8, 10}},
    {"harmonic", {0, 2, 3, 5, 7, 8, 11}},   {"dorian", {0, 2, 3, 5, 7, 9, 10}},
    {"mixolydian", {0, 2, 4, 5, 7, 9, 10}}, {"desert", {0, 1, 4, 5, 7, 8, 10}},
    {"pentatonic", {0, 2, 4, 7, 9}},        {"minor_pentatonic", {0, 3, 5, 7, 10}},
    {"blues", {0, 3, 5, 6, 7, 10}},         {"temple", {0, 2, 3, 7, 8}}};

// The empty name is the plain major chord, which is what "C" or "IV" leaves after its root. Tones
// may pass the octave: 14 is the ninth. The kinds with a ninth, except "add9", leave out the
// fifth, which keeps every chord to three or four tones.
const std::map<std::string, std::vector<int>> chordKinds{
    {"", {0, 4, 7}},       {"m", {0, 3, 7}},        {"5", {0, 7, 12}},        {"7", {0, 4, 7, 10}},
    {"m7", {0, 3, 7, 10}}, {"maj7", {0, 4, 7, 11}}, {"6", {0, 4, 7, 9}},      {"m6", {0, 3, 7, 9}},
    {"9", {0, 4, 10, 14}}, {"m9", {0, 3, 10, 14}},  {"maj9", {0, 4, 11, 14}}, {"add9", {0, 4, 7, 14}},
    {"sus", {0, 5, 7}},    {"sus2", {0, 2, 7}},     {"dim", {0, 3, 6, 9}},    {"aug", {0, 4, 8}}};

template <class Table>
const auto& entry(const Table& table, const std::string& name) {
    // The result is a reference into the table, which lasts because the tables live as long as the
    // program.
    const auto found = table.find(name);
    if (found == table.end()) throw std::runtime_error(fmt::format("\"{}\" is not known", name));
    return found->second;
}

int nameOrNumber(const std::map<std::string, int>& table, const std::string& word) {
    // Digits only, so "-1" and "1.5" are looked up as names and fail there.
    const bool isNumber = !word.empty() && word.find_first_not_of("0123456789") == std::string::npos;
    if (!isNumber) return entry(table, word);
    const double number = numberOf(word);
    // Compared as a double before the cast, so that a long row of digits cannot overflow the int.
    if (number > 127) throw std::runtime_error(fmt::format("{} is no number of General MIDI", word));
    return static_cast<int>(number);
}

}  // namespace

double numberOf(const std::string& word) {
    std::size_t used = 0;
    double value = 0;
    try {
        value = std::stod(word, &used);
    } catch (const std::exception&) {
    }
    // When stod throws, used is still 0 and differs from the word's length; only the empty word
    // needs its own test. "3x" fails because one of its two characters was used.
    if (used != word.size() || word.empty())
        throw std::runtime_error(fmt::format("\"{}\" is no number", word));
    return value;
}

int programOf(const std::string& instrument) { return nameOrNumber(programs, instrument); }
int drumKeyOf(const std::string& drum) { return nameOrNumber(drums, drum); }
int kitOf(const std::string& name) { return entry(kits, name); }
const std::vector<int>& scaleOf(const std::string& name) { return entry(scales, name); }

int takeTone(std::string& text) {
    // The place of a letter is its semitone above C, with dots for the black keys: C is 0, E 4, F
    // 5, B 11.
    constexpr std::string_view letters = "C.D.EF.G.A.B";
    const std::size_t tone = text.empty() ? std::string_view::npos : letters.find(text[0]);
    if (tone == std::string_view::npos || text[0] == '.')
        throw std::runtime_error(fmt::format("\"{}\" is no tone", text));
    const int shift = text.size() < 2 ? 0 : text[1] == '#' ? 1 : text[1] == 'b' ? -1 : 0;
    text.erase(0, shift ? 2 : 1);
    // Adding 12 keeps the remainder from going negative: "Cb" gives 0 - 1 + 12 = 11, and "B#"
    // gives 24, so 0.
    return (static_cast<int>(tone) + shift + 12) % 12;
}

Chord readChord(std::string text, int tonic) {
    // The order matters, as the first prefix that fits wins: "VII" must come before "VI" and "V",
    // and "IV" before "I". Otherwise "VII" would match "V" and leave "II" as an unknown chord
    // kind.
    static const std::pair<std::string_view, int> places[] = {
        {"bVII", 10}, {"bVI", 8}, {"bIII", 3}, {"bII", 1}, {"VII", 11}, {"VI", 9},
        {"IV", 5},    {"V", 7},   {"III", 4},  {"II", 2},  {"I", 0}};
    for (const auto& [name, steps] : places)
        if (text.starts_with(name))
            return {(tonic + steps) % 12, entry(chordKinds, text.substr(name.size()))};
    // No tone letter is an I, a V or a small b, so the places above cannot catch a chord named by
    // its tone. "Bbm7" gives root 10 and leaves "m7".
    const int root = takeTone(text);
    return {root, entry(chordKinds, text)};
}
