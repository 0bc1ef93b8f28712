// The standard file of notes that synthesisers read: one track, a thousand ticks a second.
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "render.h"

namespace {

constexpr int channelCount = 16, usualDrumChannel = 9;
enum Control { trembling = 1, volume = 7, place = 10, swelling = 11, bank = 0, bankFine = 32, echo = 91 };

enum class Order { end, set, start };  // of what happens in one tick: a repeated note ends first

struct Event {
    long tick;
    Order order;
    std::string bytes;
};

std::string bytes(std::initializer_list<int> values) {
    std::string text;
    for (const int value : values) text += static_cast<char>(value);
    return text;
}

std::string bigEndian(unsigned long value, int size) {
    std::string text;
    for (int i = size - 1; i >= 0; --i) text += static_cast<char>(value >> (8 * i));
    return text;
}

std::string waitTicks(long ticks) {
    std::string text(1, static_cast<char>(ticks & 127));
    while (ticks >>= 7) text.insert(text.begin(), static_cast<char>((ticks & 127) | 128));
    return text;
}

class Track {
public:
    explicit Track(const Song& song) : song_(song) { spreadChannels(); }
    std::string write();

private:
    void spreadChannels();
    std::string setUp(int channel, const Instrument& instrument) const;
    void add(const Note& note);
    void swell(int channel, const Note& note, int amount);

    const Song& song_;
    std::vector<int> channels_;  // of each part
    std::vector<Event> events_;
};

// Drums that stand in the same part of the room share a channel; a silent part needs none.
void Track::spreadChannels() {
    int used = 0;
    for (std::size_t part = 0; part < song_.instruments.size(); ++part) {
        const Instrument& own = song_.instruments[part];
        channels_.push_back(-1);
        if (std::ranges::none_of(song_.notes,
                                 [&](const Note& note) { return note.part == static_cast<int>(part); }))
            continue;
        for (std::size_t other = 0; own.isDrum() && other < part; ++other) {
            const Instrument& drum = song_.instruments[other];
            if (drum.isDrum() && drum.room == own.room && channels_[other] >= 0)
                channels_[part] = channels_[other];
        }
        if (channels_[part] >= 0) continue;
        if (used == usualDrumChannel) ++used;
        if (used == channelCount)
            throw std::runtime_error(fmt::format("{} has too many instruments", song_.name));
        channels_[part] = used++;
    }
}

std::string Track::setUp(int channel, const Instrument& instrument) const {
    const int control = 0xb0 | channel;
    std::string track;
    for (const std::string& set : {
             bytes({control, bank, instrument.isDrum() ? 1 : 0}),
             bytes({control, bankFine, 0}),
             bytes({0xc0 | channel, instrument.program}),
             bytes({control, volume, instrument.isDrum() ? 100 : instrument.volume}),
             bytes({control, place, instrument.isDrum() ? 64 : instrument.pan}),
             bytes({control, echo, song_.hall > 0 ? instrument.room * 127 / 100 : 0}),
         })
        track += waitTicks(0) + set;
    return track;
}

void Track::add(const Note& note) {
    const int channel = channels_[note.part];
    const Instrument& instrument = song_.instruments[note.part];
    // Drums share one channel, so their volume is that of the stroke.
    const int velocity =
        instrument.isDrum() ? std::max(1, note.velocity * instrument.volume / 127) : note.velocity;
    events_.push_back(
        {std::lround(note.start * 1000), Order::start, bytes({0x90 | channel, note.key, velocity})});
    events_.push_back(
        {std::lround((note.start + note.length) * 1000), Order::end, bytes({0x80 | channel, note.key, 0})});
    if (instrument.swell > 0) swell(channel, note, instrument.swell);
}

// A long note grows up to its middle, trembles from there on, and gives way again.
void Track::swell(int channel, const Note& note, int amount) {
    constexpr double step = .03, longNote = .45, mostTrembling = 36;
    const double least = 1 - .6 * amount / 100;
    const bool isLong = note.length >= longNote;
    for (double at = 0; at == 0 || (isLong && at < note.length); at += step) {
        const double part = at / note.length, grown = isLong ? std::sin(part * M_PI) : .5;
        const double trembles =
            isLong ? std::clamp(part * 3 - 1, 0., 1.) * std::min<double>(amount * 2, mostTrembling) : 0;
        const long tick = std::lround((note.start + at) * 1000);
        const int control = 0xb0 | channel;
        events_.push_back(
            {tick, Order::set,
             bytes({control, swelling, static_cast<int>(127 * (least + (1 - least) * grown))})});
        events_.push_back({tick, Order::set, bytes({control, trembling, static_cast<int>(trembles)})});
    }
}

std::string Track::write() {
    std::string track = waitTicks(0) + bytes({0xff, 0x51, 3}) + bigEndian(500000, 3);
    for (std::size_t part = 0; part < song_.instruments.size(); ++part)
        if (channels_[part] >= 0) track += setUp(channels_[part], song_.instruments[part]);
    for (const Note& note : song_.notes) add(note);
    std::ranges::stable_sort(events_, [](const Event& a, const Event& b) {
        return std::pair(a.tick, a.order) < std::pair(b.tick, b.order);
    });
    long now = 0;
    for (const Event& event : events_) {
        track += waitTicks(event.tick - now) + event.bytes;
        now = event.tick;
    }
    return track + waitTicks(static_cast<long>(song_.tail * 1000)) + bytes({0xff, 0x2f, 0});
}

}  // namespace

std::string midiFile(const Song& song) {
    const std::string track = Track(song).write();
    return "MThd" + bigEndian(6, 4) + bytes({0, 0, 0, 1}) + bigEndian(500, 2) + "MTrk" +
           bigEndian(track.size(), 4) + track;
}
