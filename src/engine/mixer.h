#pragma once
// Private to the engine: every voice and both music channels. With a sound device the samples are mixed
// there; without one the voices live just as long, in silence.
#include <SDL_mixer.h>

#include <array>
#include <memory>
#include <vector>

#include "engine/audio.h"

namespace engine {

// As it was read; the samples are made on a worker when it is first heard.
struct ClipData {
    std::string name, bytes;
    double seconds = 0;
    std::shared_ptr<Mix_Chunk> samples;  // for the main thread only
    bool isDecoding = false;
};

class Mixer {
public:
    enum class Device { open, none };
    explicit Mixer(Device device);
    ~Mixer();
    static Mixer* current() { return current_; }

    static constexpr int musicChannels = 2, effectChannels = 40, anyEffect = -1;
    Voice play(const Sound& sound, bool loop, int channel = anyEffect);
    Voice play(const Pending<Sound>& sound, bool loop, int channel = anyEffect);
    void stop(Voice voice);
    void stopChannel(int channel);
    bool isSounding(Voice voice) const;
    bool isPlaying(int channel) const;
    void setVolume(int channel, float volume);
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
        bool loop = false, isHeard = false;  // heard: the device has begun with it
        Sound sound;                         // empty: still awaited
        double secondsLeft = 0;
    };
    Playing* find(Voice voice);
    Playing* add(bool loop, int channel);
    int freeEffect();
    void begin(Playing& playing, const Sound& sound);
    void startOnDevice(Playing& playing);
    static void decode(const std::shared_ptr<ClipData>& clip);
    void onDecoded(const ClipData& clip);
    bool hasEnded(const Playing& playing) const;
    void end(Playing& playing);

    static Mixer* current_;
    bool hasDevice_ = false, paused_ = false;
    std::uint64_t lastId_ = 0;
    std::vector<Playing> playing_;  // oldest first
    std::array<float, musicChannels> volumes_{1, 1};
    std::vector<std::string> played_;
};

}  // namespace engine
