#include "song.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>
#include <sstream>
#include <stdexcept>

#include "art/files.h"
#include "sheet.h"

namespace fs = std::filesystem;

namespace {

using Words = std::vector<std::string>;

constexpr double musicSeconds = 8;                                          // longer loops are music
constexpr double musicLevel = -21, effectLevel = -19, stemBelowPiece = -8;  // dB

// What sounds beside the piece itself, as <name>_<layer>.
struct Layer {
    std::string name;
    bool isStem = false;  // alone, as long as the piece; else the piece again with more
    double tempo = 0;
};

class Reader {
public:
    void open(const Words& words);
    void read(const Words& words, const std::string& line);
    void close(std::vector<Song>& songs);
    bool isOpen() const { return !song_.name.empty(); }

private:
    bool readSetting(const std::string& what, const Words& rest);
    void addPart(const Words& words);
    void addLayer(const Words& words);
    void addSection(const Words& rest);
    void addBars(const Words& words);
    void addLoud(const Words& rest);
    void setTempo(const std::string& value);
    Song played(const Words& sections, int layer) const;

    Song song_;
    Sheet sheet_;
    std::vector<Layer> layers_{{}};        // the first one is the piece
    std::map<std::string, Words> voices_;  // names for instruments with their settings
    bool isPhrases_ = false;
    double musicTempo_ = 0;  // of the file's first loop
};

void Reader::open(const Words& words) {
    if (words.size() < 2) throw std::runtime_error("a sound needs a name");
    const double musicTempo = musicTempo_;
    *this = {};
    musicTempo_ = musicTempo;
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

void Reader::addPart(const Words& written) {
    if (written.size() < 2) throw std::runtime_error("which instrument?");
    Words words = written;
    if (const auto voice = voices_.find(words[1]); voice != voices_.end()) {
        words.erase(words.begin() + 1);
        words.insert(words.begin() + 1, voice->second.begin(), voice->second.end());
    }
    Part part;
    Instrument& instrument = part.instrument;
    instrument.kind = words[0] == "tune"    ? Instrument::Kind::tune
                      : words[0] == "chord" ? Instrument::Kind::chord
                                            : Instrument::Kind::drum;
    part.layer = static_cast<int>(layers_.size()) - 1;
    (instrument.isDrum() ? part.drumKey : instrument.program) =
        instrument.isDrum() ? drumKeyOf(words[1]) : programOf(words[1]);
    const std::map<std::string, int*> settings{{"volume", &instrument.volume}, {"pan", &instrument.pan},
                                               {"room", &instrument.room},     {"swell", &instrument.swell},
                                               {"octave", &part.octave},       {"close", &part.close},
                                               {"late", &part.late},           {"strum", &part.strum}};
    for (std::size_t i = 2; i < words.size(); i += 2) {
        const auto setting = settings.find(words[i]);
        if (setting == settings.end() || i + 1 == words.size())
            throw std::runtime_error(fmt::format("\"{}\" is not known", words[i]));
        *setting->second = static_cast<int>(numberOf(words[i + 1]));
    }
    sheet_.parts.push_back(part);
}

void Reader::addLayer(const Words& words) {
    if (words.size() < 2) throw std::runtime_error("it needs a name");
    const bool isStem = words[0] == "stem", hasTempo = words.size() == 4 && words[2] == "tempo";
    layers_.push_back({words[1], isStem, hasTempo ? numberOf(words[3]) : sheet_.tempo});
}

// "a C Am F G", or "a2 like a" with other chords or none.
void Reader::addSection(const Words& rest) {
    const bool isLike = rest.size() > 2 && rest[1] == "like";
    if (rest.size() < 2 || sheet_.sections.contains(rest[0]) ||
        (isLike && !sheet_.sections.contains(rest[2])))
        throw std::runtime_error("a section needs a name of its own and chords, or one before it to be like");
    Section& section = sheet_.sections[rest[0]];
    if (isLike) section.like = rest[2];
    for (std::size_t i = isLike ? 3 : 1; i < rest.size(); ++i)
        section.chords.push_back(readChord(rest[i], sheet_.tonic));
    sheet_.form.push_back(rest[0]);
}

void Reader::addBars(const Words& words) {
    if (sheet_.parts.empty() || !sheet_.sections.contains(words[0]))
        throw std::runtime_error(fmt::format("\"{}\" is no section of a part", words[0]));
    Words& bars = sheet_.parts.back().bars[words[0]];
    std::copy_if(words.begin() + 1, words.end(), std::back_inserter(bars),
                 [](auto& word) { return word != "|"; });
}

void Reader::addLoud(const Words& rest) {
    if (rest.size() < 2 || !sheet_.sections.contains(rest[0]))
        throw std::runtime_error("loud in which section?");
    Bars& loud = sheet_.parts.empty() ? sheet_.loud : sheet_.parts.back().loud;
    loud[rest[0]].assign(rest.begin() + 1, rest.end());
}

// "music": that of the loop before it; where that is slow, three beats to its two.
void Reader::setTempo(const std::string& value) {
    constexpr double slowest = 97;
    sheet_.tempo = value == "music" ? musicTempo_ : numberOf(value);
    if (value == "music") {
        if (musicTempo_ <= 0) throw std::runtime_error("no music comes before it");
        if (sheet_.tempo < slowest) sheet_.tempo *= 1.5;
        song_.source += fmt::format("{}\n", sheet_.tempo);
    }
    if (song_.isLoop && musicTempo_ <= 0) musicTempo_ = sheet_.tempo;
}

bool Reader::readSetting(const std::string& what, const Words& rest) {
    const std::map<std::string, double*> numbers{{"beats", &sheet_.beats}, {"swing", &sheet_.swing},
                                                 {"loose", &sheet_.loose}, {"tail", &song_.tail},
                                                 {"level", &song_.level},  {"duck", &song_.duck}};
    const std::string value = rest.empty() ? "" : rest[0];
    if (const auto number = numbers.find(what); number != numbers.end())
        *number->second = numberOf(value);
    else if (what == "tempo")
        setTempo(value);
    else if (what == "hall")
        song_.hall = static_cast<int>(numberOf(value));
    else if (what == "kit")
        sheet_.kit = kitOf(value);
    else
        return false;
    return true;
}

void Reader::read(const Words& words, const std::string& line) {
    song_.source += line + "\n";
    const std::string& what = words[0];
    const Words rest(words.begin() + 1, words.end());
    if (readSetting(what, rest)) return;
    if (what == "form")
        sheet_.form = rest;
    else if (what == "on" && rest == Words{"beat"})
        song_.startsOnBeat = true;
    else if (what == "effect")
        song_.effects.insert(song_.effects.end(), rest.begin(), rest.end());
    else if (what == "synth")
        song_.layers.push_back(rest);
    else if (what == "tune" || what == "chord" || what == "drum")
        addPart(words);
    else if (what == "voice" && rest.size() > 1)
        voices_[rest[0]].assign(rest.begin() + 1, rest.end());
    else if (what == "stem" || what == "version")
        addLayer(words);
    else if (what == "section")
        addSection(rest);
    else if (what == "loud")
        addLoud(rest);
    else if (what == "key" && rest.size() == 2) {
        std::string tone = rest[0];
        sheet_.tonic = takeTone(tone);
        sheet_.scale = scaleOf(rest[1]);
    } else
        addBars(words);
}

Song Reader::played(const Words& sections, int layer) const {
    const Layer& wanted = layers_[layer];
    Sheet sheet = sheet_;
    Song song = song_;
    if (layer > 0) song.name += "_" + wanted.name, sheet.tempo = wanted.tempo;
    for (Part& part : sheet.parts) {
        const bool isHeard = part.layer == layer || (part.layer == 0 && !wanted.isStem);
        if (!isHeard) part.bars.clear();
        if (part.instrument.isDrum()) part.instrument.program = sheet.kit;
        song.instruments.push_back(part.instrument);
    }
    song.beatsInBar = sheet.beats;
    play(sheet, sections, song);
    const bool isMusic = song.isLoop && song.seconds > musicSeconds;
    if (song.level == 0) song.level = isMusic ? musicLevel : effectLevel;
    song.isStem = wanted.isStem;
    if (wanted.isStem) song.level += stemBelowPiece;
    return song;
}

void Reader::close(std::vector<Song>& songs) try {
    if (!isOpen()) return;
    if (!isPhrases_) {
        for (std::size_t layer = 0; layer < layers_.size(); ++layer)
            songs.push_back(played(sheet_.form, static_cast<int>(layer)));
        return;
    }
    for (const std::string& section : sheet_.form) {
        Song phrase = played({section}, 0);
        phrase.name += "_" + section;
        songs.push_back(phrase);
    }
} catch (const std::exception& error) {
    throw std::runtime_error(fmt::format("in {}: {}", song_.name, error.what()));
}

struct Line {
    std::string text, place;  // file and number, for errors
    Words words() const {
        std::istringstream stream(text.substr(0, text.find("//")));
        Words words;
        for (std::string word; stream >> word;) words.push_back(word);
        return words;
    }
};

std::vector<Line> linesOf(const std::string& text, const std::string& fileName) {
    std::vector<Line> lines;
    std::istringstream stream(text);
    for (std::string line; std::getline(stream, line);)
        lines.push_back({line, fmt::format("{}:{}", fileName, lines.size() + 1)});
    return lines;
}

// "wins major" stands for the sounds of music/wins/major.txt, or for those that are named behind it; what
// follows goes to each of them.
std::vector<Line> withPatterns(const std::vector<Line>& lines, const fs::path& folder) {
    std::vector<Line> all;
    for (auto line = lines.begin(); line != lines.end();) {
        const Words words = line->words();
        if (words.size() < 2 || words[0] != "wins") {
            all.push_back(*line++);
            continue;
        }
        const auto end = std::find_if(++line, lines.end(), [](const Line& one) {
            return one.text.starts_with("sound ") || one.text.starts_with("wins ");
        });
        const std::string pattern = (folder.parent_path() / "music/wins" / (words[1] + ".txt")).string();
        bool isWanted = true;
        for (const Line& sound : linesOf(readFile(pattern), pattern)) {
            const bool isFirst = sound.text.starts_with("sound ");
            if (isFirst) isWanted = words.size() == 2 || std::ranges::count(words, sound.words().at(1)) > 0;
            if (isWanted) all.push_back(sound);
            if (isWanted && isFirst) all.insert(all.end(), line, end);
        }
        line = end;
    }
    return all;
}

}  // namespace

std::vector<Song> readSongs(const std::string& text, const std::string& fileName) {
    std::vector<Song> songs;
    Reader reader;
    std::string place = fileName;
    try {
        for (const Line& line : withPatterns(linesOf(text, fileName), fs::path(fileName).parent_path())) {
            place = line.place;
            const Words words = line.words();
            if (words.empty()) continue;
            if (words[0] != "sound") {
                if (!reader.isOpen()) throw std::runtime_error("a sound must come first");
                reader.read(words, line.text);
                continue;
            }
            reader.close(songs);
            reader.open(words);
        }
        reader.close(songs);
    } catch (const std::exception& error) {
        throw std::runtime_error(fmt::format("{}: {}", place, error.what()));
    }
    return songs;
}
