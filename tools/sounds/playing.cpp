// From the bars of a sheet to notes: what each sign means, and how a player would touch it.
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <random>
#include <stdexcept>

#include "sheet.h"

namespace {

struct Sign {
    char what = '.';
    int shift = 0;  // half tones
};

std::vector<Sign> signsOf(const std::string& bar) {
    std::vector<Sign> signs;
    for (const char letter : bar) {
        if (letter != '#' && letter != '_')
            signs.push_back({letter});
        else if (signs.empty())
            throw std::runtime_error(fmt::format("\"{}\" alters no note", bar));
        else
            signs.back().shift += letter == '#' ? 1 : -1;
    }
    return signs;
}

// Each instrument stays within an octave around its C whatever the root, so that chords do not jump.
int folded(int tone) { return tone > 6 ? tone - 12 : tone; }

std::vector<int> handOf(const Chord& chord, int middle) {
    std::vector<int> keys;
    for (const int tone : chord.tones) keys.push_back(middle + folded((chord.root + tone) % 12));
    return keys;
}

// In a close hand a seventh would rub against the root, which the bass has anyway.
void dropRubbingRoot(std::vector<int>& keys) {
    const int root = keys.front();
    if (std::ranges::any_of(keys, [root](int key) { return (root - key + 12) % 12 == 1; }))
        keys.erase(keys.begin());
}

// The half tone before the next root, on the side from which the bass comes; to the same root its fifth
// leads.
int leadingKey(const Chord& chord, const Chord& next, int middle) {
    const int from = folded(chord.root), to = folded(next.root);
    return middle + to + (to > from ? -1 : to < from ? 1 : to > 0 ? -5 : 7);
}

int degreeOf(char sign) {
    const int degree = sign >= 'a' ? sign - 'a' + 9 : sign - '1';
    if (degree < 0 || degree > 20) throw std::runtime_error(fmt::format("\"{}\" is no note", sign));
    return degree;
}

int strengthOf(char sign, const Part& part) {
    if (!part.instrument.isDrum()) return 92;
    return sign == 'X' ? 112 : sign == 'o' ? 58 : sign == ',' ? 36 : 92;
}

class Player {
public:
    Player(const Sheet& sheet, Song& song) : sheet_(sheet), song_(song), held_(sheet.parts.size()) {}
    void play(const std::vector<std::string>& sections);

private:
    const std::vector<std::string>& find(const Bars& bars, std::string section) const;
    const std::vector<Chord>& chordsOf(const std::string& section) const;
    void playSection(const std::string& section, const Chord& after);
    void playBar(std::size_t part, const std::string& bar, const Chord& chord, double strength);
    void strike(std::size_t part, const std::vector<int>& keys, double from, double to, double velocity);
    std::vector<int> keysOf(const Part& part, const Sign& sign, const Chord& chord) const;
    int tuneKey(const Part& part, int degree) const;
    double timeOf(double beat, bool swings) const;
    double between(double least, double most) { return std::uniform_real_distribution(least, most)(touch_); }

    const Sheet& sheet_;
    Song& song_;
    Chord next_;                                  // of the following bar
    double beat_ = 0;                             // where the bar begins
    std::vector<std::vector<std::size_t>> held_;  // the last notes of each part
    std::minstd_rand touch_{7};                   // small differences of touch, the same at every build
};

const std::vector<std::string>& Player::find(const Bars& bars, std::string section) const {
    static const std::vector<std::string> none;
    while (!section.empty()) {
        if (const auto found = bars.find(section); found != bars.end()) return found->second;
        section = sheet_.sections.at(section).like;
    }
    return none;
}

const std::vector<Chord>& Player::chordsOf(const std::string& section) const {
    const auto found = sheet_.sections.find(section);
    if (found == sheet_.sections.end())
        throw std::runtime_error(fmt::format("\"{}\" is no section", section));
    return found->second.chords.empty() ? chordsOf(found->second.like) : found->second.chords;
}

void Player::play(const std::vector<std::string>& sections) {
    for (std::size_t i = 0; i < sections.size(); ++i)
        playSection(sections[i], chordsOf(sections[(i + 1) % sections.size()]).front());
}

void Player::playSection(const std::string& section, const Chord& after) {
    const auto& chords = chordsOf(section);
    const auto strength = [&](const Bars& loud, std::size_t bar) {
        const auto& all = find(loud, section);
        return all.empty() ? 1 : numberOf(all[bar % all.size()]) / 100;
    };
    for (std::size_t bar = 0; bar < chords.size(); ++bar, beat_ += sheet_.beats) {
        next_ = bar + 1 < chords.size() ? chords[bar + 1] : after;
        for (std::size_t part = 0; part < sheet_.parts.size(); ++part) {
            const auto& bars = find(sheet_.parts[part].bars, section);
            if (!bars.empty())
                playBar(part, bars[bar % bars.size()], chords[bar],
                        strength(sheet_.loud, bar) * strength(sheet_.parts[part].loud, bar));
        }
    }
    song_.beats = beat_;
    song_.seconds = beat_ * 60 / sheet_.tempo;
}

// The signs of a bar share its time: "x.x." beats, eight signs are quavers, twelve triplets.
void Player::playBar(std::size_t part, const std::string& bar, const Chord& chord, double strength) {
    const std::vector<Sign> signs = signsOf(bar);
    const double step = sheet_.beats / static_cast<double>(signs.size());
    const auto time = [&](std::size_t i) {
        return timeOf(beat_ + static_cast<double>(i) * step, signs.size() != 12);
    };
    for (std::size_t i = 0, end = 0; i < signs.size(); i = end) {
        for (end = i + 1; end < signs.size() && signs[end].what == '-';) ++end;
        if (signs[i].what == '.') continue;
        if (signs[i].what == '-') {  // held over the bar line
            for (const std::size_t note : held_[part])
                song_.notes[note].length = time(end) - song_.notes[note].start;
            continue;
        }
        const double place = static_cast<double>(i) * step;
        const int accent = i == 0 ? 8 : std::fmod(place, 1) == 0 ? 2 : -6;
        strike(part, keysOf(sheet_.parts[part], signs[i], chord), time(i), time(end),
               strength * (strengthOf(signs[i].what, sheet_.parts[part]) + accent));
    }
}

void Player::strike(std::size_t part, const std::vector<int>& keys, double from, double to, double velocity) {
    const Part& player = sheet_.parts[part];
    const double lag = (player.late + between(-sheet_.loose, sheet_.loose)) / 1000;
    held_[part].clear();
    for (std::size_t i = 0; i < keys.size(); ++i) {
        const double start = std::max(0., from + lag + static_cast<double>(i) * player.strum / 1000);
        const double touched = std::clamp(velocity + between(-4, 4), 1., 127.);
        held_[part].push_back(song_.notes.size());
        song_.notes.push_back({start, std::max(.02, (to - from) * .97 + from - start), static_cast<int>(part),
                               keys[i], static_cast<int>(touched)});
    }
}

// The second half of a beat comes later, by that part of a half.
double Player::timeOf(double beat, bool swings) const {
    const double whole = std::floor(beat), part = beat - whole, middle = .5 + (swings ? sheet_.swing / 2 : 0);
    const double bent = part < .5 ? part * 2 * middle : middle + (part - .5) * 2 * (1 - middle);
    return (whole + bent) * 60 / sheet_.tempo;
}

int Player::tuneKey(const Part& part, int degree) const {
    const int size = static_cast<int>(sheet_.scale.size());
    return 12 * (part.octave + 1) + folded(sheet_.tonic) + 12 * (degree / size) + sheet_.scale[degree % size];
}

std::vector<int> Player::keysOf(const Part& part, const Sign& sign, const Chord& chord) const {
    if (part.instrument.isDrum()) return {part.drumKey};
    const int middle = 12 * (part.octave + 1);
    if (sign.what == '>') return {leadingKey(chord, next_, middle)};
    std::vector<int> hand = handOf(chord, middle);
    if (sign.what == '*') {
        if (part.close) dropRubbingRoot(hand);
        std::ranges::sort(hand);  // the order of a strum
        return hand;
    }
    const int degree = degreeOf(sign.what);
    if (part.instrument.kind == Instrument::Kind::tune) return {tuneKey(part, degree) + sign.shift};
    const int size = static_cast<int>(chord.tones.size()), octaves = 12 * (degree / size) + sign.shift;
    if (!part.close) return {middle + folded(chord.root) + chord.tones[degree % size] + octaves};
    std::ranges::sort(hand);
    return {hand[degree % size] + octaves};
}

}  // namespace

void play(const Sheet& sheet, const std::vector<std::string>& sections, Song& song) {
    Player(sheet, song).play(sections);
}
