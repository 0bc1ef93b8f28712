// The standard file of notes that synthesisers read: one track, a thousand ticks a second.
#include <algorithm>
#include <cmath>

#include "render.h"

namespace {

constexpr int drumChannel = 9;

struct Event {
    long tick;
    bool isStart;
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

int channelOf(const Song& song, int part) {
    if (song.instruments[part].isDrum) return drumChannel;
    const auto before = std::count_if(song.instruments.begin(), song.instruments.begin() + part,
                                      [](const Instrument& one) { return !one.isDrum; });
    const int channel = static_cast<int>(before % 15);
    return channel < drumChannel ? channel : channel + 1;
}

void addNote(const Song& song, const Note& note, std::vector<Event>& events) {
    const int channel = channelOf(song, note.part);
    const Instrument& instrument = song.instruments[note.part];
    // Drums share one channel, so their volume is that of the stroke.
    const int velocity =
        instrument.isDrum ? std::max(1, note.velocity * instrument.volume / 127) : note.velocity;
    events.push_back({std::lround(note.start * 1000), true, bytes({0x90 | channel, note.key, velocity})});
    events.push_back(
        {std::lround((note.start + note.length) * 1000), false, bytes({0x80 | channel, note.key, 0})});
}

}  // namespace

std::string midiFile(const Song& song) {
    std::string track = waitTicks(0) + bytes({0xff, 0x51, 3}) + bigEndian(500000, 3);
    for (std::size_t part = 0; part < song.instruments.size(); ++part) {
        const Instrument& instrument = song.instruments[part];
        if (instrument.isDrum) continue;
        const int channel = channelOf(song, static_cast<int>(part));
        for (const std::string& set :
             {bytes({0xc0 | channel, instrument.program}), bytes({0xb0 | channel, 7, instrument.volume}),
              bytes({0xb0 | channel, 10, instrument.pan})})
            track += waitTicks(0) + set;
    }
    std::vector<Event> events;
    for (const Note& note : song.notes) addNote(song, note, events);
    std::stable_sort(events.begin(), events.end(), [](const Event& a, const Event& b) {
        return a.tick != b.tick ? a.tick < b.tick : a.isStart < b.isStart;  // a repeated note ends first
    });
    long now = 0;
    for (const Event& event : events) {
        track += waitTicks(event.tick - now) + event.bytes;
        now = event.tick;
    }
    track += waitTicks(static_cast<long>(song.tail * 1000)) + bytes({0xff, 0x2f, 0});
    return "MThd" + bigEndian(6, 4) + bytes({0, 0, 0, 1}) + bigEndian(500, 2) + "MTrk" +
           bigEndian(track.size(), 4) + track;
}
