#include "engine/audio.h"

#include <cstring>

#include "base/number_text.h"
#include "engine/errors.h"
#include "engine/mixer.h"

namespace engine {

namespace {

template <class Number>
Number numberAt(std::string_view bytes, std::size_t place) {  // both formats are little-endian, as we are
    Number number = 0;
    if (place <= bytes.size() && bytes.size() - place >= sizeof number)
        std::memcpy(&number, bytes.data() + place, sizeof number);
    return number;
}

double wavSeconds(std::string_view bytes) {
    std::uint32_t bytesPerSecond = 0;
    for (std::size_t chunk = 12; chunk + 8 <= bytes.size();) {
        const std::string_view name = bytes.substr(chunk, 4);
        const auto size = numberAt<std::uint32_t>(bytes, chunk + 4);
        if (name == "fmt ") bytesPerSecond = numberAt<std::uint32_t>(bytes, chunk + 16);
        if (name == "data" && bytesPerSecond > 0)
            return static_cast<double>(std::min<std::size_t>(size, bytes.size() - chunk - 8)) /
                   bytesPerSecond;
        chunk += 8 + std::size_t{size} + (size & 1);
    }
    return 0;
}

// The last page of the file counts all samples before it.
double oggSeconds(std::string_view bytes) {
    const std::size_t head = bytes.substr(0, 128).find("\x01vorbis"), last = bytes.rfind("OggS");
    if (head == std::string_view::npos) return 0;
    const auto samplesPerSecond = numberAt<std::uint32_t>(bytes, head + 12);
    const auto samples = numberAt<std::int64_t>(bytes, last + 6);
    return samplesPerSecond > 0 && samples > 0 ? static_cast<double>(samples) / samplesPerSecond : 0;
}

// The comments in the head of the file, each "name=value" after its length; only numbers count.
std::map<std::string, double, std::less<>> oggNotes(std::string_view bytes) {
    std::map<std::string, double, std::less<>> notes;
    std::size_t place = bytes.substr(0, 512).find("\x03vorbis");
    if (place == std::string_view::npos) return notes;
    place += 7 + 4 + numberAt<std::uint32_t>(bytes, place + 7);  // the encoder's name
    auto left = std::min<std::uint32_t>(numberAt<std::uint32_t>(bytes, place), 20);
    for (place += 4; left-- > 0 && place < bytes.size();) {
        const auto length = numberAt<std::uint32_t>(bytes, place);
        const std::string text(bytes.substr(place + 4, std::min<std::size_t>(length, 80)));
        place += 4 + std::size_t{length};
        const std::size_t sign = text.find('=');
        if (sign == std::string::npos) continue;
        if (const auto value = parseNumber(text.substr(sign + 1)))
            notes[lowered(text.substr(0, sign))] = *value;
    }
    return notes;
}

double secondsOf(std::string_view bytes) {
    if (bytes.starts_with("OggS")) return oggSeconds(bytes);
    return bytes.starts_with("RIFF") && bytes.substr(0, 12).ends_with("WAVE") ? wavSeconds(bytes) : 0;
}

}  // namespace

Sound Sound::decode(std::span<const std::byte> bytes, std::string name) {
    auto clip = std::make_shared<ClipData>();
    clip->bytes.assign(reinterpret_cast<const char*>(bytes.data()), bytes.size());
    clip->seconds = secondsOf(clip->bytes);
    clip->notes = oggNotes(clip->bytes);
    clip->name = std::move(name);
    Sound sound;
    if (clip->seconds > 0) {
        sound.data_ = std::move(clip);
    } else {
        log(LogLevel::warning, "sound " + clip->name + ": neither Ogg nor WAV");
    }
    return sound;
}

const std::string& Sound::name() const {
    static const std::string none;
    return data_ ? data_->name : none;
}

double Sound::note(std::string_view name) const {
    if (!data_) return 0;
    const auto found = data_->notes.find(name);
    return found == data_->notes.end() ? 0 : found->second;
}

double Sound::seconds() const { return data_ ? data_->seconds : 0; }

void prepare(const Sound& sound) {
    if (Mixer* mixer = Mixer::current()) mixer->prepare(sound);
}

Voice play(const Sound& sound, bool loop, float volume) {
    Mixer* mixer = Mixer::current();
    return mixer ? mixer->play(sound, loop, Mixer::anyEffect, volume) : Voice{};
}

Voice play(const Pending<Sound>& sound, bool loop) {
    Mixer* mixer = Mixer::current();
    return mixer ? mixer->play(sound, loop) : Voice{};
}

void stop(Voice voice, double fadeSeconds) {
    if (Mixer* mixer = Mixer::current()) mixer->stop(voice, fadeSeconds);
}

bool isSounding(Voice voice) {
    const Mixer* mixer = Mixer::current();
    return mixer && mixer->isSounding(voice);
}

void MusicChannel::play(const Sound& sound, bool loop) {
    if (Mixer* mixer = Mixer::current()) mixer->play(sound, loop, number_);
}

void MusicChannel::play(const Pending<Sound>& sound, bool loop) {
    if (Mixer* mixer = Mixer::current()) mixer->play(sound, loop, number_);
}

void MusicChannel::stop() {
    if (Mixer* mixer = Mixer::current()) mixer->stopChannel(number_);
}

void MusicChannel::setVolume(float volume) {
    if (Mixer* mixer = Mixer::current()) mixer->setVolume(number_, volume);
}

float MusicChannel::volume() const {
    const Mixer* mixer = Mixer::current();
    return mixer ? mixer->volume(number_) : 1;
}

bool MusicChannel::isPlaying() const {
    const Mixer* mixer = Mixer::current();
    return mixer && mixer->isPlaying(number_);
}

void LayeredChannel::setLayer(int layer, const Sound& sound) {
    Mixer* mixer = Mixer::current();
    if (mixer && sound) mixer->music().setLayer(layer, sound.data());
}

void LayeredChannel::join(int layer, bool isHeard) {
    if (Mixer* mixer = Mixer::current()) mixer->music().join(layer, isHeard);
}

void LayeredChannel::lead(int layer) {
    if (Mixer* mixer = Mixer::current()) mixer->music().lead(layer);
}

bool LayeredChannel::isHeard(int layer) const {
    const Mixer* mixer = Mixer::current();
    return mixer && mixer->music().isHeard(layer);
}

LayeredChannel& music() {
    static LayeredChannel channel;
    return channel;
}

MusicChannel& machineMusic() {
    static MusicChannel channel(1);
    return channel;
}

std::vector<std::string> takePlayedSounds() {
    Mixer* mixer = Mixer::current();
    return mixer ? mixer->takePlayed() : std::vector<std::string>{};
}

}  // namespace engine
