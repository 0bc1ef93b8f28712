#include "engine/mixer.h"

#include <SDL.h>

#include <algorithm>
#include <cmath>
#include <mutex>

#include "engine/background.h"
#include "engine/errors.h"

namespace engine {

namespace {

constexpr std::size_t namesKept = 1000;
constexpr double longestWait = .15;  // of what comes on a beat
constexpr double ringSeconds = 1.7;

std::shared_ptr<Mix_Chunk> samplesOf(const std::string& bytes) {
    static std::mutex oneAtATime;  // the decoders of the library share their set-up
    const std::lock_guard lock(oneAtATime);
    SDL_RWops* source = SDL_RWFromConstMem(bytes.data(), static_cast<int>(bytes.size()));
    return {Mix_LoadWAV_RW(source, 1), [](Mix_Chunk* chunk) { Mix_FreeChunk(chunk); }};
}

// Nothing may be left waiting for a clip that nobody will bring: the handler that holds this goes with the
// promise of the clip.
class Awaiting {
public:
    explicit Awaiting(Voice voice) : voice_(voice) {}
    ~Awaiting() {
        if (Mixer* mixer = Mixer::current(); mixer && !arrived) mixer->stop(voice_);
    }
    Awaiting(const Awaiting&) = delete;
    Awaiting& operator=(const Awaiting&) = delete;
    bool arrived = false;

private:
    Voice voice_;
};

}  // namespace

Mixer* Mixer::current_ = nullptr;

Mixer::Mixer(Device device) {
    if (device == Device::open) openDevice();
    if (device == Device::open && !hasDevice_)
        log(LogLevel::information, "no sound device: the game is silent");
    current_ = this;
}

// In floating point, so that the sum may pass full scale on its way to the limiter.
void Mixer::openDevice() {
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return;
    hasDevice_ = Mix_OpenAudioDevice(samplesPerSecond, AUDIO_F32SYS, 2, 1024, nullptr, 0) == 0;
    if (!hasDevice_) return SDL_QuitSubSystem(SDL_INIT_AUDIO);
    Mix_Init(MIX_INIT_OGG);
    Mix_AllocateChannels(musicChannels + effectChannels);
    constexpr int frameBytes = 2 * sizeof(float);
    Mix_HookMusic(
        [](void* self, Uint8* samples, int bytes) {
            auto& mixer = *static_cast<Mixer*>(self);
            if (!mixer.paused_) mixer.music_.mix(reinterpret_cast<float*>(samples), bytes / frameBytes);
        },
        this);
    Mix_SetPostMix(
        [](void* self, Uint8* samples, int bytes) {
            static_cast<Mixer*>(self)->limiter_.process(reinterpret_cast<float*>(samples),
                                                        bytes / frameBytes);
        },
        this);
}

Mixer::~Mixer() {
    current_ = nullptr;
    if (!hasDevice_) return;
    Mix_HaltChannel(-1);
    playing_.clear();
    Mix_HookMusic(nullptr, nullptr);
    Mix_SetPostMix(nullptr, nullptr);
    Mix_CloseAudio();
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

Mixer::Playing* Mixer::find(Voice voice) {
    const auto found = std::find_if(playing_.begin(), playing_.end(),
                                    [&](const Playing& one) { return one.voice.id == voice.id; });
    return found == playing_.end() ? nullptr : &*found;
}

// With all channels in use the oldest one-shot gives way; -1 when they are all loops.
int Mixer::freeEffect() {
    std::array<bool, musicChannels + effectChannels> used{};
    for (const Playing& one : playing_) used[static_cast<std::size_t>(one.channel)] = true;
    auto heard = used;  // also what fades out, which may do so while there are others
    for (int channel = musicChannels; hasDevice_ && channel < musicChannels + effectChannels; ++channel)
        heard[static_cast<std::size_t>(channel)] |= Mix_Playing(channel) != 0;
    for (const auto& taken : {heard, used}) {
        const auto free = std::find(taken.begin() + musicChannels, taken.end(), false);
        if (free != taken.end()) return static_cast<int>(free - taken.begin());
    }
    const auto oldest = std::find_if(playing_.begin(), playing_.end(), [](const Playing& one) {
        return one.channel >= musicChannels && !one.loop;
    });
    if (oldest == playing_.end()) return -1;
    const int channel = oldest->channel;
    stop(oldest->voice);
    return channel;
}

Mixer::Playing* Mixer::add(bool loop, int channel) {
    const Voice voice{++lastId_};
    if (channel == anyEffect) channel = freeEffect();
    if (channel < 0) return nullptr;
    return &playing_.emplace_back(Playing{.voice = voice, .channel = channel, .loop = loop});
}

Voice Mixer::play(const Sound& sound, bool loop, int channel, float volume) {
    if (channel != anyEffect) stopChannel(channel);
    Playing* playing = sound ? add(loop, channel) : nullptr;
    if (!playing) return {++lastId_};  // one that never sounds
    playing->volume = volume;
    begin(*playing, sound);
    return playing->voice;
}

Voice Mixer::play(const Pending<Sound>& sound, bool loop, int channel) {
    if (channel != anyEffect) stopChannel(channel);
    const Playing* playing = add(loop, channel);
    if (!playing) return {++lastId_};
    const Voice voice = playing->voice;
    sound.then([voice, awaiting = std::make_shared<Awaiting>(voice)](const Sound& clip) {
        Mixer* mixer = current();
        Playing* waiting = mixer ? mixer->find(voice) : nullptr;
        awaiting->arrived = waiting && clip;
        if (awaiting->arrived) mixer->begin(*waiting, clip);
    });
    return voice;
}

void Mixer::begin(Playing& playing, const Sound& sound) {
    playing.sound = sound;
    playing.secondsLeft = sound.seconds();
    if (playing.channel != layered) prepare(sound);
    if (sound.note("onbeat") > 0) playing.secondsToBeat = music_.secondsToBeat(longestWait);
    if (playing.secondsToBeat <= 0) start(playing);
}

// Now, or as soon as it is decoded.
void Mixer::start(Playing& playing) {
    const bool isLayered = playing.channel == layered;
    if (hasDevice_ && !isLayered && !playing.sound.data()->samples) return;
    if (played_.size() < namesKept) played_.push_back(playing.sound.name());
    if (isLayered) return music_.play(playing.sound.data(), playing.loop);
    if (hasDevice_) startOnDevice(playing);
}

void Mixer::startOnDevice(Playing& playing) {
    playing.isHeard = true;
    const float volume = playing.channel < musicChannels ? this->volume(playing.channel) : playing.volume;
    Mix_Volume(playing.channel, static_cast<int>(std::lround(volume * MIX_MAX_VOLUME)));
    Mix_PlayChannel(playing.channel, playing.sound.data()->samples.get(), playing.loop ? -1 : 0);
    if (paused_) Mix_Pause(playing.channel);
}

// The clip goes to the worker and back, so that its last owner is never the worker.
void Mixer::prepare(const Sound& sound) {
    const auto clip = std::const_pointer_cast<ClipData>(sound.data());
    if (!hasDevice_ || !clip || clip->samples || std::exchange(clip->isDecoding, true)) return;
    workers().run([clip]() -> Workers::Result {
        return [clip, samples = samplesOf(clip->bytes)] {
            clip->isDecoding = false;
            clip->samples = samples;
            if (!samples) clip->seconds = 0;  // broken after all: its voices end
            if (Mixer* mixer = current()) mixer->onDecoded(*clip);
        };
    });
}

void Mixer::onDecoded(const ClipData& clip) {
    for (Playing& one : playing_) {
        if (one.sound.data().get() != &clip) continue;
        one.secondsLeft = std::min(one.secondsLeft, clip.seconds);
        if (clip.samples && one.secondsToBeat <= 0) start(one);
    }
}

// What fades is nobody's any more: a new sound may take its channel.
void Mixer::end(Playing& playing, double fadeSeconds) {
    const int milliseconds = static_cast<int>(fadeSeconds * 1000);
    if (playing.isHeard)
        milliseconds > 0 ? Mix_FadeOutChannel(playing.channel, milliseconds)
                         : Mix_HaltChannel(playing.channel);
    if (playing.channel == layered && playing.sound) music_.stop();
    playing_.erase(playing_.begin() + (&playing - playing_.data()));
}

void Mixer::stop(Voice voice, double fadeSeconds) {
    if (Playing* playing = find(voice)) end(*playing, fadeSeconds);
}

void Mixer::stopChannel(int channel) {
    const auto found = std::find_if(playing_.begin(), playing_.end(),
                                    [&](const Playing& one) { return one.channel == channel; });
    if (found != playing_.end()) end(*found);
}

bool Mixer::isSounding(Voice voice) const {
    return std::any_of(playing_.begin(), playing_.end(),
                       [&](const Playing& one) { return one.voice.id == voice.id && one.sound; });
}

bool Mixer::isPlaying(int channel) const {
    return std::any_of(playing_.begin(), playing_.end(),
                       [&](const Playing& one) { return one.channel == channel && one.sound; });
}

void Mixer::setVolume(int channel, float volume) {
    volume = std::clamp(volume, 0.f, 1.f);
    volumes_[static_cast<std::size_t>(channel)] = volume;
    if (channel == layered) return music_.setVolume(volume);
    if (hasDevice_) Mix_Volume(channel, static_cast<int>(std::lround(volume * MIX_MAX_VOLUME)));
}

bool Mixer::hasEnded(const Playing& playing) const {
    if (!playing.sound) return false;
    if (playing.channel == layered) return !music_.isPlaying();
    if (playing.isHeard) return !Mix_Playing(playing.channel);
    return playing.secondsLeft <= 0 && (!playing.loop || playing.sound.seconds() <= 0);
}

void Mixer::update(double seconds) {
    if (paused_) return;
    // After a long sleep it does not matter which bar it has come to.
    if (!hasDevice_) music_.mix(nullptr, static_cast<int>(std::min(seconds, 3600.) * samplesPerSecond));
    for (Playing& one : playing_) {
        if (one.secondsToBeat > 0) {
            one.secondsToBeat -= seconds;
            if (one.secondsToBeat <= 0) start(one);
        } else if (one.sound && !one.sound.data()->isDecoding) {
            one.secondsLeft -= seconds;
        }
    }
    std::erase_if(playing_, [this](const Playing& one) { return hasEnded(one); });
    makeRoom();
}

// The music gives way to the loudest of what sounds, and is back while that rings out.
void Mixer::makeRoom() {
    double decibels = 0;
    for (const Playing& one : playing_) {
        const bool ringsOut = one.secondsLeft < std::min(ringSeconds, one.sound.seconds() / 2);
        if (one.secondsToBeat <= 0 && !ringsOut) decibels = std::max(decibels, one.sound.note("duck"));
    }
    music_.duck(decibels);
}

void Mixer::pause() {
    paused_ = true;
    if (hasDevice_) Mix_Pause(-1);
}

void Mixer::resume() {
    paused_ = false;
    if (hasDevice_) Mix_Resume(-1);
}

}  // namespace engine
