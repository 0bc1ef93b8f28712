#pragma once
// Sound. Every effect has a voice of its own; two channels carry music. Sounds outlive the screen and the
// scene that started them and pause with the app. Without a sound device everything works silently.
#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/pending.h"

namespace engine {

struct ClipData;

// A decoded sound; copies share it. Empty: silence.
class Sound {
public:
    Sound() = default;
    static Sound decode(std::span<const std::byte> bytes,
                        std::string name);  // Ogg or WAV; else empty, logged
    explicit operator bool() const { return data_ != nullptr; }
    const std::string& name() const;
    double seconds() const;
    double note(std::string_view name) const;  // what its maker wrote into an Ogg file: "beats"; 0: nothing
    const std::shared_ptr<const ClipData>& data() const { return data_; }

private:
    std::shared_ptr<const ClipData> data_;
};

struct Voice {
    std::uint64_t id = 0;  // 0 = none
    explicit operator bool() const { return id != 0; }
};
void prepare(const Sound& sound);  // decodes it, so that it is heard at once when it plays for the first time
Voice play(const Sound& sound, bool loop = false, float volume = 1);
// The voice exists at once and sounds when the clip arrives; stopped before that, it never sounds.
Voice play(const Pending<Sound>& sound, bool loop = false);
void stop(Voice voice, double fadeSeconds = 0);  // only that sound; none or ended: nothing
bool isSounding(Voice voice);

// One clip at a time; a new request replaces the old one, also one still loading, and so does `stop`. At
// volume 0 the music runs on unheard.
class MusicChannel {
public:
    void play(const Sound& sound, bool loop = true);
    void play(const Pending<Sound>& sound, bool loop = true);
    void stop();
    void setVolume(float volume);  // fades
    float volume() const;
    bool isPlaying() const;

protected:
    friend MusicChannel& machineMusic();
    explicit MusicChannel(int number) : number_(number) {}

private:
    int number_;
};
MusicChannel& machineMusic();

// What plays here is layer 0 of a piece. Other layers are versions of the same bars: always at the same place
// of the piece, and silent until they are asked for. They go when something else plays.
class LayeredChannel : public MusicChannel {
public:
    void setLayer(int layer, const Sound& sound);
    void join(int layer,
              bool isHeard);  // one of the same length: comes in on the next beat, fades out at once
    void lead(int layer);     // one of any tempo: takes over at the next bar
    bool isHeard(int layer) const;

private:
    friend LayeredChannel& music();
    LayeredChannel() : MusicChannel(0) {}
};
LayeredChannel& music();

// For tests: the names of the sounds that have begun since the last call, without those that still wait for a
// beat.
std::vector<std::string> takePlayedSounds();

}  // namespace engine
