#pragma once
// Private to the engine: the music, in layers that are versions of the same bars. One of them leads; one of
// the same length can join it, and one of another tempo can take over at the same place of the piece. Both
// happen on a beat, exact to the frame.
//
// The thread of the sound device calls `mix`; without a device the mixer does, with no samples, and only time
// passes.
#include <map>
#include <mutex>
#include <optional>

#include "engine/sound_stream.h"

namespace engine {

// Goes evenly to a new value.
class Fade {
public:
    explicit Fade(float value) : now_(value), target_(value) {}
    void to(float target, double seconds);
    float next() {
        pass(1);
        return now_;
    }
    void pass(int frames);
    bool isSilent() const { return now_ == 0 && target_ == 0; }
    bool isWanted() const { return target_ > 0; }

private:
    float now_, target_, step_ = 0;
};

class MusicPiece {
public:
    MusicPiece(std::shared_ptr<const ClipData> first, bool loops);
    void setLayer(int number, SoundStream stream);
    void join(int number, bool isHeard);
    void lead(int number) { nextLead_ = number; }
    void fadeOut();
    bool isHeard(int number) const;
    void add(float* samples, int frames);  // none: only time passes
    bool hasEnded() const { return hasEnded_; }
    double secondsToBeat(double most) const;

private:
    struct Layer {
        SoundStream stream;
        std::int64_t at = 0;
        Fade fade{0};
        bool joins = false;
    };
    const Layer& leading() const { return layers_.at(lead_); }
    double beatFrames() const;
    int framesToBeat() const;
    void play(Layer& layer, float* samples, int frames);
    void onBeat();
    void takeOver(int number);

    std::map<int, Layer> layers_;
    int lead_ = 0, nextLead_ = 0;
    bool loops_, hasEnded_ = false, isLeaving_ = false;
    std::vector<float> read_;
};

class LayeredMusic {
public:
    // What played before fades out.
    void play(std::shared_ptr<const ClipData> first, bool loops);
    void stop();
    bool isPlaying() const;
    void setLayer(int number, std::shared_ptr<const ClipData> clip);
    void join(int number, bool isHeard);  // begins on the next beat, ends at once
    void lead(int number);                // from the next bar on
    bool isHeard(int number) const;
    void setVolume(float volume);
    void duck(double decibels);  // gives way by so much, 0: not any more
    // Until the next beat; when that is further away than `most`, until the half or quarter of one.
    double secondsToBeat(double most) const;
    void mix(float* samples, int frames);

private:
    mutable std::mutex mutex_;
    std::optional<MusicPiece> piece_, leaving_;
    Fade volume_{1}, room_{1};  // room: what it leaves to others
    double ducked_ = 0;
    std::vector<float> sum_;
};

}  // namespace engine
