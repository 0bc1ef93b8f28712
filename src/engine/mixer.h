#pragma once
// Private to the engine: every voice and both music channels. With a sound device the samples are mixed
// there; without one the voices live just as long, in silence.
#include <SDL_mixer.h>

#include <array>
#include <atomic>
#include <memory>
#include <vector>

#include "engine/audio.h"
#include "engine/layered_music.h"
#include "engine/limiter.h"

namespace engine {

class Mixer {
public:
    enum class Device { open, none };
    explicit Mixer(Device device);
    ~Mixer();
    static Mixer* current() { return current_; }

    // The first channel is the layered music, the others are those of the device's mixer.
    static constexpr int layered = 0, musicChannels = 2, effectChannels = 40, anyEffect = -1;
    Voice play(const Sound& sound, bool loop, int channel = anyEffect, float volume = 1);
    Voice play(const Pending<Sound>& sound, bool loop, int channel = anyEffect);
    void prepare(const Sound& sound);
    void stop(Voice voice, double fadeSeconds = 0);
    void stopChannel(int channel);
    bool isSounding(Voice voice) const;
    bool isPlaying(int channel) const;
    void setVolume(int channel, float volume);
    LayeredMusic& music() { return music_; }
    const LayeredMusic& music() const { return music_; }
    float volume(int channel) const { return volumes_[static_cast<std::size_t>(channel)]; }

    void update(double seconds);
    void pause();
    void resume();
    int voices() const { return static_cast<int>(playing_.size()); }
    std::vector<std::string> takePlayed() { return std::exchange(played_, {}); }

private:
    struct Playing {
        Voice voice;
        int channel = 0;
        bool loop = false, isHeard = false;         // heard: the device has begun with it
        float volume = 1;                           // of an effect
        Sound sound;                                // empty: still awaited
        double secondsLeft = 0, secondsToBeat = 0;  // it waits for a beat of the music
    };
    Playing* find(Voice voice);
    Playing* add(bool loop, int channel);
    int freeEffect();
    void begin(Playing& playing, const Sound& sound);
    void start(Playing& playing);
    void startOnDevice(Playing& playing);
    void onDecoded(const ClipData& clip);
    bool hasEnded(const Playing& playing) const;
    void end(Playing& playing, double fadeSeconds = 0);
    void makeRoom();
    void openDevice();

    static Mixer* current_;
    bool hasDevice_ = false;
    std::atomic<bool> paused_ = false;  // the device's thread asks, too
    std::uint64_t lastId_ = 0;
    std::vector<Playing> playing_;  // oldest first
    std::array<float, musicChannels> volumes_{1, 1};
    std::vector<std::string> played_;
    LayeredMusic music_;
    Limiter limiter_;
};

}  // namespace engine
