#include "song.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <random>
#include <sstream>
#include <stdexcept>

namespace {

using Words = std::vector<std::string>;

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

const std::map<std::string, int> drums{
    {"kick", 36},     {"rim", 37},     {"snare", 38},    {"clap", 39},      {"hat", 42},   {"low_tom", 45},
    {"open_hat", 46}, {"tom", 47},     {"crash", 49},    {"high_tom", 50},  {"ride", 51},  {"tambourine", 54},
    {"splash", 55},   {"cowbell", 56}, {"bongo", 60},    {"low_bongo", 61}, {"conga", 63}, {"low_conga", 64},
    {"cabasa", 69},   {"shaker", 70},  {"guiro", 73},    {"clave", 75},     {"block", 76}, {"low_block", 77},
    {"triangle", 81}, {"sleigh", 83},  {"bell_tree", 84}};

const std::map<std::string, std::vector<int>> scales{
    {"major", {0, 2, 4, 5, 7, 9, 11}},      {"minor", {0, 2, 3, 5, 7, 8, 10}},
    {"harmonic", {0, 2, 3, 5, 7, 8, 11}},   {"dorian", {0, 2, 3, 5, 7, 9, 10}},
    {"mixolydian", {0, 2, 4, 5, 7, 9, 10}}, {"desert", {0, 1, 4, 5, 7, 8, 10}},
    {"pentatonic", {0, 2, 4, 7, 9}},        {"minor_pentatonic", {0, 3, 5, 7, 10}},
    {"blues", {0, 3, 5, 6, 7, 10}},         {"temple", {0, 2, 3, 7, 8}}};

const std::map<std::string, std::vector<int>> chordKinds{
    {"", {0, 4, 7}},       {"m", {0, 3, 7}},        {"5", {0, 7, 12}},        {"7", {0, 4, 7, 10}},
    {"m7", {0, 3, 7, 10}}, {"maj7", {0, 4, 7, 11}}, {"6", {0, 4, 7, 9}},      {"m6", {0, 3, 7, 9}},
    {"9", {0, 4, 10, 14}}, {"m9", {0, 3, 10, 14}},  {"maj9", {0, 4, 11, 14}}, {"add9", {0, 4, 7, 14}},
    {"sus", {0, 5, 7}},    {"sus2", {0, 2, 7}},     {"dim", {0, 3, 6}},       {"aug", {0, 4, 8}}};

template <class Table>
const auto& entry(const Table& table, const std::string& name) {
    const auto found = table.find(name);
    if (found == table.end()) throw std::runtime_error(fmt::format("\"{}\" is not known", name));
    return found->second;
}

double number(const std::string& word) {
    std::size_t used = 0;
    double value = 0;
    try {
        value = std::stod(word, &used);
    } catch (const std::exception&) {
    }
    if (used != word.size() || word.empty())
        throw std::runtime_error(fmt::format("\"{}\" is no number", word));
    return value;
}

// "F#" and "Bb" are the black keys; what follows them stays in the text.
int takeTone(std::string& text) {
    constexpr std::string_view letters = "C.D.EF.G.A.B";
    const std::size_t tone = text.empty() ? std::string_view::npos : letters.find(text[0]);
    if (tone == std::string_view::npos || text[0] == '.')
        throw std::runtime_error(fmt::format("\"{}\" is no tone", text));
    const int shift = text.size() < 2 ? 0 : text[1] == '#' ? 1 : text[1] == 'b' ? -1 : 0;
    text.erase(0, shift ? 2 : 1);
    return (static_cast<int>(tone) + shift + 12) % 12;
}

struct Chord {
    int root = 0;
    std::vector<int> tones;
};

Chord readChord(std::string text) {
    const int root = takeTone(text);
    return {root, entry(chordKinds, text)};
}

struct Part {
    enum class Kind { tune, chord, drum } kind = Kind::tune;
    Instrument instrument;
    int octave = 4, drumKey = 0;
    std::map<std::string, Words> bars;  // of each section
};

class Reader {
public:
    void read(const Words& words, const std::string& line);
    void close(std::vector<Song>& songs);
    bool isOpen() const { return !song_.name.empty(); }
    void open(const Words& words);

private:
    void addPart(const Words& words);
    void addBars(const Words& words);
    void play(Song& song, const Words& sections);
    void playBar(Song& song, int part, const std::string& bar, const Chord& chord, double start);
    std::vector<int> keysOf(const Part& part, char sign, const Chord& chord) const;
    int tuneKey(const Part& part, int degree) const;
    double timeOf(double beat) const;

    Song song_;
    double tempo_ = 100, beats_ = 4, swing_ = 0;
    bool isPhrases_ = false;
    int tonic_ = 0;
    std::vector<int> scale_ = scales.at("major");
    std::map<std::string, std::vector<Chord>> sections_;
    Words form_;
    std::vector<Part> parts_;
    std::minstd_rand touch_{7};  // small differences of touch, the same at every build
};

void Reader::open(const Words& words) {
    if (words.size() < 2) throw std::runtime_error("a sound needs a name");
    *this = {};
    song_.name = words[1];
    for (std::size_t i = 2; i < words.size(); ++i) {
        if (words[i] == "loop")
            song_.isLoop = true;
        else if (words[i] == "phrases")
            isPhrases_ = true;
        else
            throw std::runtime_error(fmt::format("\"{}\" is not known", words[i]));
    }
}

void Reader::addPart(const Words& words) {
    if (words.size() < 2) throw std::runtime_error("which instrument?");
    Part part;
    part.kind = words[0] == "tune"    ? Part::Kind::tune
                : words[0] == "chord" ? Part::Kind::chord
                                      : Part::Kind::drum;
    part.instrument.isDrum = part.kind == Part::Kind::drum;
    (part.instrument.isDrum ? part.drumKey : part.instrument.program) =
        entry(part.instrument.isDrum ? drums : programs, words[1]);
    for (std::size_t i = 2; i + 1 < words.size(); i += 2) {
        int& value = words[i] == "volume" ? part.instrument.volume
                     : words[i] == "pan"  ? part.instrument.pan
                     : words[i] == "octave"
                         ? part.octave
                         : throw std::runtime_error(fmt::format("\"{}\" is not known", words[i]));
        value = static_cast<int>(number(words[i + 1]));
    }
    parts_.push_back(part);
}

void Reader::addBars(const Words& words) {
    if (parts_.empty() || !sections_.contains(words[0]))
        throw std::runtime_error(fmt::format("\"{}\" is no section of a part", words[0]));
    Words& bars = parts_.back().bars[words[0]];
    std::copy_if(words.begin() + 1, words.end(), std::back_inserter(bars),
                 [](auto& word) { return word != "|"; });
}

void Reader::read(const Words& words, const std::string& line) {
    song_.source += line + "\n";
    const std::string& what = words[0];
    const Words rest(words.begin() + 1, words.end());
    auto value = [&] { return number(rest.empty() ? "" : rest[0]); };
    if (what == "tempo")
        tempo_ = value();
    else if (what == "beats")
        beats_ = value();
    else if (what == "swing")
        swing_ = value();
    else if (what == "tail")
        song_.tail = value();
    else if (what == "form")
        form_ = rest;
    else if (what == "effect")
        song_.effects.insert(song_.effects.end(), rest.begin(), rest.end());
    else if (what == "synth")
        song_.layers.push_back(rest);
    else if (what == "tune" || what == "chord" || what == "drum")
        addPart(words);
    else if (what == "key" && rest.size() == 2) {
        std::string tone = rest[0];
        tonic_ = takeTone(tone);
        scale_ = entry(scales, rest[1]);
    } else if (what == "section" && rest.size() > 1) {
        for (std::size_t i = 1; i < rest.size(); ++i) sections_[rest[0]].push_back(readChord(rest[i]));
        form_.push_back(rest[0]);
    } else
        addBars(words);
}

// The second half of a beat comes later, by that part of a half.
double Reader::timeOf(double beat) const {
    const double whole = std::floor(beat), part = beat - whole, middle = .5 + swing_ / 2;
    const double bent = part < .5 ? part * 2 * middle : middle + (part - .5) * 2 * (1 - middle);
    return (whole + bent) * 60 / tempo_;
}

// Each instrument stays within an octave around its C whatever the root, so that chords do not jump.
int folded(int tone) { return tone > 6 ? tone - 12 : tone; }

int Reader::tuneKey(const Part& part, int degree) const {
    const int size = static_cast<int>(scale_.size());
    return 12 * (part.octave + 1) + folded(tonic_) + 12 * (degree / size) + scale_[degree % size];
}

std::vector<int> Reader::keysOf(const Part& part, char sign, const Chord& chord) const {
    if (part.kind == Part::Kind::drum) return {part.drumKey};
    const int middle = 12 * (part.octave + 1);
    if (sign == '*') {
        std::vector<int> keys;
        for (const int tone : chord.tones) keys.push_back(middle + folded((chord.root + tone) % 12));
        return keys;
    }
    const int degree = sign >= 'a' ? sign - 'a' + 9 : sign - '1';
    if (degree < 0 || degree > 20) throw std::runtime_error(fmt::format("\"{}\" is no note", sign));
    if (part.kind == Part::Kind::tune) return {tuneKey(part, degree)};
    const int size = static_cast<int>(chord.tones.size());
    return {middle + folded(chord.root) + 12 * (degree / size) + chord.tones[degree % size]};
}

// The signs of a bar share its time: "x.x." beats, eight signs are quavers, twelve triplets.
void Reader::playBar(Song& song, int index, const std::string& bar, const Chord& chord, double start) {
    const Part& part = parts_[index];
    const double step = beats_ / bar.size();
    for (std::size_t i = 0; i < bar.size(); ++i) {
        if (bar[i] == '.' || bar[i] == '-') continue;
        std::size_t end = i + 1;
        while (end < bar.size() && bar[end] == '-') ++end;
        const double from = timeOf(start + i * step), length = timeOf(start + end * step) - from;
        const int accent = i == 0 ? 8 : std::fmod(i * step, 1) == 0 ? 2 : -6;
        const int touch = static_cast<int>(touch_() % 9) - 4;
        const int velocity =
            std::clamp((bar[i] == 'o' && part.instrument.isDrum ? 58 : 92) + accent + touch, 1, 127);
        for (const int key : keysOf(part, bar[i], chord))
            song.notes.push_back({from, length * .97, index, key, velocity});
    }
}

void Reader::play(Song& song, const Words& sections) {
    double beat = 0;
    for (const std::string& name : sections) {
        const auto& chords = entry(sections_, name);
        for (std::size_t bar = 0; bar < chords.size(); ++bar, beat += beats_) {
            for (std::size_t part = 0; part < parts_.size(); ++part) {
                const auto bars = parts_[part].bars.find(name);
                if (bars == parts_[part].bars.end() || bars->second.empty()) continue;
                playBar(song, static_cast<int>(part), bars->second[bar % bars->second.size()], chords[bar],
                        beat);
            }
        }
    }
    song.seconds = beat * 60 / tempo_;
}

void Reader::close(std::vector<Song>& songs) {
    if (!isOpen()) return;
    for (const Part& part : parts_) song_.instruments.push_back(part.instrument);
    if (!isPhrases_) {
        play(song_, form_);
        songs.push_back(song_);
        return;
    }
    for (const std::string& section : form_) {
        Song phrase = song_;
        phrase.name += "_" + section;
        play(phrase, {section});
        songs.push_back(phrase);
    }
}

}  // namespace

std::vector<Song> readSongs(const std::string& text, const std::string& fileName) {
    std::vector<Song> songs;
    Reader reader;
    std::istringstream lines(text);
    int number = 0;
    for (std::string line; std::getline(lines, line);) {
        ++number;
        std::istringstream stream(line.substr(0, line.find("//")));
        Words words;
        for (std::string word; stream >> word;) words.push_back(word);
        if (words.empty()) continue;
        try {
            if (words[0] == "sound") {
                reader.close(songs);
                reader.open(words);
            } else if (!reader.isOpen())
                throw std::runtime_error("a sound must come first");
            reader.read(words[0] == "sound" ? Words{"tail", "2"} : words, line);
        } catch (const std::exception& error) {
            throw std::runtime_error(fmt::format("{}:{}: {}", fileName, number, error.what()));
        }
    }
    try {
        reader.close(songs);
    } catch (const std::exception& error) {
        throw std::runtime_error(fmt::format("{}: {}", fileName, error.what()));
    }
    return songs;
}
