#include "engine/sound_stream.h"

#include <SDL.h>
#include <vorbis/vorbisfile.h>

#include <algorithm>
#include <cmath>
#include <cstring>

namespace engine {

namespace {

// An open file in memory, as the decoder asks for it.
struct Reader {
    const std::string& bytes;
    std::size_t place = 0;
};

std::size_t readBytes(void* to, std::size_t size, std::size_t count, void* source) {
    Reader& reader = *static_cast<Reader*>(source);
    const std::size_t length = std::min(size * count, reader.bytes.size() - reader.place);
    std::memcpy(to, reader.bytes.data() + reader.place, length);
    reader.place += length;
    return size > 0 ? length / size : 0;
}

int seekByte(void* source, ogg_int64_t offset, int from) {
    Reader& reader = *static_cast<Reader*>(source);
    const auto size = static_cast<ogg_int64_t>(reader.bytes.size());
    const ogg_int64_t start = from == SEEK_SET   ? 0
                              : from == SEEK_END ? size
                                                 : static_cast<ogg_int64_t>(reader.place);
    if (start + offset < 0 || start + offset > size) return -1;
    reader.place = static_cast<std::size_t>(start + offset);
    return 0;
}

long tellByte(void* source) { return static_cast<long>(static_cast<Reader*>(source)->place); }

// All samples of a WAV file, left and right by turns.
std::vector<float> samplesOfWav(const std::string& bytes) {
    SDL_AudioSpec spec;
    Uint8* data = nullptr;
    Uint32 size = 0;
    if (!SDL_LoadWAV_RW(SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size())), 1, &spec, &data,
                        &size))
        return {};
    SDL_AudioStream* stream =
        SDL_NewAudioStream(spec.format, spec.channels, spec.freq, AUDIO_F32SYS, 2, samplesPerSecond);
    SDL_AudioStreamPut(stream, data, static_cast<int>(size));
    SDL_AudioStreamFlush(stream);
    std::vector<float> samples(static_cast<std::size_t>(SDL_AudioStreamAvailable(stream)) / sizeof(float));
    SDL_AudioStreamGet(stream, samples.data(), static_cast<int>(samples.size() * sizeof(float)));
    SDL_FreeAudioStream(stream);
    SDL_FreeWAV(data);
    return samples;
}

}  // namespace

struct SoundStream::File {
    explicit File(const std::string& bytes) : reader{bytes} {
        if (bytes.starts_with("RIFF")) {
            whole = samplesOfWav(bytes);
            return;
        }
        isOgg = ov_open_callbacks(&reader, &ogg, nullptr, 0, {readBytes, seekByte, nullptr, tellByte}) == 0;
    }
    ~File() {
        if (isOgg) ov_clear(&ogg);
    }
    File(const File&) = delete;
    File& operator=(const File&) = delete;

    Reader reader;
    OggVorbis_File ogg{};
    bool isOgg = false;
    std::vector<float> whole;  // of a WAV file
};

SoundStream::SoundStream(std::shared_ptr<const ClipData> clip) : clip_(std::move(clip)) {
    frames_ = std::max<std::int64_t>(1, std::llround(clip_->seconds * samplesPerSecond));
}
SoundStream::~SoundStream() = default;
SoundStream::SoundStream(SoundStream&&) noexcept = default;

void SoundStream::read(std::int64_t from, float* samples, int frames) {
    if (!file_) file_ = std::make_unique<File>(clip_->bytes);
    from %= frames_;
    if (from != next_ && file_->isOgg) ov_pcm_seek(&file_->ogg, from);
    next_ = from;
    while (frames > 0) {
        const int some = readSome(samples, static_cast<int>(std::min<std::int64_t>(frames, frames_ - next_)));
        samples += 2 * some;
        frames -= some;
        next_ += some;
        if (next_ < frames_) continue;
        next_ = 0;
        if (file_->isOgg) ov_pcm_seek(&file_->ogg, 0);
    }
}

// At least one frame; silence where there is nothing to read.
int SoundStream::readSome(float* samples, int frames) {
    const auto place = static_cast<std::size_t>(next_) * 2, count = static_cast<std::size_t>(frames) * 2;
    if (place + count <= file_->whole.size()) {
        std::copy_n(file_->whole.begin() + static_cast<std::ptrdiff_t>(place), count, samples);
        return frames;
    }
    float** channels = nullptr;
    int link = 0;
    const long read = file_->isOgg ? ov_read_float(&file_->ogg, &channels, frames, &link) : 0;
    if (read <= 0) {
        std::fill_n(samples, count, 0.f);
        return frames;
    }
    const float *left = channels[0], *right = channels[ov_info(&file_->ogg, -1)->channels > 1 ? 1 : 0];
    for (long i = 0; i < read; ++i) {
        *samples++ = left[i];
        *samples++ = right[i];
    }
    return static_cast<int>(read);
}

}  // namespace engine
