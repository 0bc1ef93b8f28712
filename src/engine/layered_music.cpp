#include "engine/layered_music.h"

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

constexpr double joinSeconds = .15, leaveSeconds = .6, takeOverSeconds = .4;
constexpr double duckSeconds = .08, riseSeconds = .6;

double noteOf(const SoundStream& stream, std::string_view name, double otherwise) {
    const auto found = stream.clip().notes.find(name);
    return found == stream.clip().notes.end() || found->second < 1 ? otherwise : found->second;
}

}  // namespace

void Fade::to(float target, double seconds) {
    target_ = target;
    step_ = std::abs(target_ - now_) / static_cast<float>(seconds * samplesPerSecond);
}

void Fade::pass(int frames) {
    const float way = step_ * static_cast<float>(frames);
    now_ = now_ < target_ ? std::min(target_, now_ + way) : std::max(target_, now_ - way);
}

// ---- One piece

MusicPiece::MusicPiece(std::shared_ptr<const ClipData> first, bool loops) : loops_(loops) {
    setLayer(0, SoundStream(std::move(first)));
    layers_.at(0).fade = Fade(1);
}

void MusicPiece::setLayer(int number, SoundStream stream) {
    if (number == lead_ && !layers_.empty()) return;
    layers_.erase(number);
    layers_.emplace(number, Layer{.stream = std::move(stream)});
}

void MusicPiece::join(int number, bool isHeard) {
    const auto found = layers_.find(number);
    if (found == layers_.end()) return;
    found->second.joins = isHeard;
    if (!isHeard && number != lead_) found->second.fade.to(0, leaveSeconds);
}

void MusicPiece::fadeOut() {
    isLeaving_ = true;
    for (auto& [number, layer] : layers_) layer.fade.to(0, takeOverSeconds);
}

bool MusicPiece::isHeard(int number) const {
    const auto found = layers_.find(number);
    return found != layers_.end() && found->second.fade.isWanted();
}

// Where the file does not tell its beats, half a second is one.
double MusicPiece::beatFrames() const {
    const SoundStream& stream = leading().stream;
    const auto frames = static_cast<double>(stream.frames());
    return frames / noteOf(stream, "beats", std::max(1., frames / samplesPerSecond * 2));
}

int MusicPiece::framesToBeat() const {
    const double beat = beatFrames(), at = static_cast<double>(leading().at);
    return std::max(1, static_cast<int>(std::ceil((std::floor(at / beat + 1e-9) + 1) * beat - at - 1e-6)));
}

double MusicPiece::secondsToBeat(double most) const {
    const double left = static_cast<double>(framesToBeat()) / samplesPerSecond;
    double step = beatFrames() / samplesPerSecond;
    while (std::fmod(left, step) > most) step /= 2;
    return std::fmod(left, step);
}

void MusicPiece::play(Layer& layer, float* samples, int frames) {
    if (!samples || layer.fade.isSilent()) {
        layer.fade.pass(frames);
    } else {
        read_.resize(static_cast<std::size_t>(frames) * 2);
        layer.stream.read(layer.at, read_.data(), frames);
        for (std::size_t i = 0; i < read_.size(); i += 2) {
            const float gain = layer.fade.next();
            samples[i] += gain * read_[i];
            samples[i + 1] += gain * read_[i + 1];
        }
    }
    layer.at = (layer.at + frames) % layer.stream.frames();
}

void MusicPiece::add(float* samples, int frames) {
    while (frames > 0 && !hasEnded_) {
        const std::int64_t left = leading().stream.frames() - leading().at;
        const int some = static_cast<int>(std::min<std::int64_t>({frames, framesToBeat(), left}));
        for (auto& [number, layer] : layers_) play(layer, samples, some);
        if (samples) samples += 2 * static_cast<std::ptrdiff_t>(some);
        frames -= some;
        hasEnded_ = some == left && !loops_;
        onBeat();
    }
}

void MusicPiece::takeOver(int number) {
    const Layer& before = leading();
    Layer& next = layers_.at(number);
    next.at = before.at * next.stream.frames() / before.stream.frames();
    next.fade.to(1, takeOverSeconds);
    lead_ = number;
}

// Also comes at the end of a block, where no beat may be.
void MusicPiece::onBeat() {
    const double beat = beatFrames(), at = static_cast<double>(leading().at);
    const double number = std::floor(at / beat + 1e-9);
    if (isLeaving_ || at - number * beat >= 1) return;
    const bool isBar = std::fmod(number, noteOf(leading().stream, "bar", 1)) < .5;
    if (isBar && nextLead_ != lead_ && layers_.contains(nextLead_)) takeOver(nextLead_);
    for (auto& [layerNumber, layer] : layers_) {
        if (layerNumber == lead_) continue;
        const bool joins = layer.joins && layer.stream.frames() == leading().stream.frames();
        if (joins == layer.fade.isWanted()) continue;
        if (joins) layer.at = leading().at;
        layer.fade.to(joins ? 1.f : 0.f, joins ? joinSeconds : takeOverSeconds);
    }
}

// ---- All music

void LayeredMusic::play(std::shared_ptr<const ClipData> first, bool loops) {
    stop();
    const std::lock_guard lock(mutex_);
    piece_.emplace(std::move(first), loops);
}

void LayeredMusic::stop() {
    std::optional<MusicPiece> gone;  // its memory is freed outside the lock
    const std::lock_guard lock(mutex_);
    if (!piece_) return;
    gone = std::exchange(leaving_, std::exchange(piece_, std::nullopt));
    leaving_->fadeOut();
}

bool LayeredMusic::isPlaying() const {
    const std::lock_guard lock(mutex_);
    return piece_ && !piece_->hasEnded();
}

void LayeredMusic::setLayer(int number, std::shared_ptr<const ClipData> clip) {
    const std::lock_guard lock(mutex_);
    if (piece_) piece_->setLayer(number, SoundStream(std::move(clip)));
}

void LayeredMusic::join(int number, bool isHeard) {
    const std::lock_guard lock(mutex_);
    if (piece_) piece_->join(number, isHeard);
}

void LayeredMusic::lead(int number) {
    const std::lock_guard lock(mutex_);
    if (piece_) piece_->lead(number);
}

bool LayeredMusic::isHeard(int number) const {
    const std::lock_guard lock(mutex_);
    return piece_ && piece_->isHeard(number);
}

void LayeredMusic::setVolume(float volume) {
    const std::lock_guard lock(mutex_);
    volume_.to(volume, duckSeconds);
}

void LayeredMusic::duck(double decibels) {
    if (std::exchange(ducked_, decibels) == decibels) return;
    const std::lock_guard lock(mutex_);
    room_.to(static_cast<float>(std::pow(10, -decibels / 20)), decibels > 0 ? duckSeconds : riseSeconds);
}

double LayeredMusic::secondsToBeat(double most) const {
    const std::lock_guard lock(mutex_);
    return piece_ ? piece_->secondsToBeat(most) : 0;
}

void LayeredMusic::mix(float* samples, int frames) {
    const std::lock_guard lock(mutex_);
    const bool isHeard = samples && !volume_.isSilent();
    sum_.assign(isHeard ? static_cast<std::size_t>(frames) * 2 : 0, 0);
    for (auto* piece : {&piece_, &leaving_})
        if (*piece) (*piece)->add(isHeard ? sum_.data() : nullptr, frames);
    for (std::size_t i = 0; i < sum_.size(); i += 2) {
        const float gain = volume_.next() * room_.next();
        samples[i] += gain * sum_[i];
        samples[i + 1] += gain * sum_[i + 1];
    }
    if (isHeard) return;
    volume_.pass(frames);
    room_.pass(frames);
}

}  // namespace engine
