#pragma once
// Private to the engine: the bytes of a sound, and reading it while it plays. Music is long: decoded as a
// whole it would take a hundred megabytes.
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

struct Mix_Chunk;

namespace engine {

inline constexpr int samplesPerSecond = 44100;

// As it was read; the samples of an effect are made on a worker when it is first heard.
struct ClipData {
    std::string name, bytes;
    double seconds = 0;
    std::map<std::string, double, std::less<>> notes;  // numbers that its maker left in the file
    std::shared_ptr<Mix_Chunk> samples;                // for the main thread only
    bool isDecoding = false;
};

// A clip as a circle of frames (a sample for each ear). One that cannot be read is silent.
class SoundStream {
public:
    explicit SoundStream(std::shared_ptr<const ClipData> clip);
    ~SoundStream();
    SoundStream(SoundStream&&) noexcept;

    const ClipData& clip() const { return *clip_; }
    std::int64_t frames() const { return frames_; }  // at least 1
    // Exact to the frame wherever it begins; going on where the last call ended is cheapest.
    void read(std::int64_t from, float* samples, int frames);

private:
    struct File;
    int readSome(float* samples, int frames);

    std::shared_ptr<const ClipData> clip_;
    std::int64_t frames_ = 1, next_ = 0;
    std::unique_ptr<File> file_;  // opened by the first `read`
};

}  // namespace engine
