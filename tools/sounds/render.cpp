#include "render.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <fmt/ranges.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <stdexcept>

#include "art/files.h"

namespace {

using Words = std::vector<std::string>;

// Without a shell between, so that no sign of an authored text means more than itself.
void run(const Words& words) {
    std::vector<char*> arguments;
    for (const std::string& word : words) arguments.push_back(const_cast<char*>(word.c_str()));
    arguments.push_back(nullptr);
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
    posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    pid_t child = 0;
    int status = posix_spawnp(&child, arguments[0], &files, nullptr, arguments.data(), environ);
    posix_spawn_file_actions_destroy(&files);
    if (status == 0) waitpid(child, &status, 0);
    if (status != 0) throw std::runtime_error(fmt::format("this failed: {}", fmt::join(words, " ")));
}

const Words rawFormat{"-t", "f32", "-r", std::to_string(sampleRate), "-c", std::to_string(channels)};

Words joined(std::initializer_list<Words> lists) {
    Words all;
    for (const Words& list : lists) all.insert(all.end(), list.begin(), list.end());
    return all;
}

Samples readRaw(const std::string& path) {
    const std::string bytes = readFile(path);
    Samples samples(bytes.size() / sizeof(float) / channels * channels);
    std::memcpy(samples.data(), bytes.data(), samples.size() * sizeof(float));
    return samples;
}

void writeRaw(const Samples& samples, const std::string& path) {
    writeIfChanged(path, {reinterpret_cast<const char*>(samples.data()), samples.size() * sizeof(float)});
}

void mixIn(Samples& all, const Samples& layer, double decibels) {
    const float gain = static_cast<float>(std::pow(10, decibels / 20));
    if (all.size() < layer.size()) all.resize(layer.size());
    for (std::size_t i = 0; i < layer.size(); ++i) all[i] += gain * layer[i];
}

Samples playNotes(const Song& song, const std::string& soundFont, const std::string& work) {
    if (song.notes.empty()) return {};
    writeIfChanged(work + ".mid", midiFile(song));
    const auto set = [](const char* name, double value) {
        return fmt::format("synth.{}={:.2f}", name, value);
    };
    run({"fluidsynth", "-niq",
         "-C",         "0",
         "-R",         "1",
         "-g",         "0.5",
         "-o",         "synth.dynamic-sample-loading=1",
         "-o",         "synth.midi-bank-select=mma",  // drums on any channel
         "-o",         set("reverb.room-size", song.hall / 100.),
         "-o",         set("reverb.level", 1),
         "-r",         std::to_string(sampleRate),
         "-T",         "raw",
         "-O",         "float",
         "-F",         work + ".notes",
         soundFont,    work + ".mid"});
    return readRaw(work + ".notes");
}

// What rings on after the last bar sounds in the first ones, as it would when played on and on.
void closeLoop(Samples& samples, std::size_t frames) {
    const std::size_t length = frames * channels;
    if (samples.size() < length) samples.resize(length);
    for (std::size_t i = length; i < samples.size(); ++i) samples[i % length] += samples[i];
    samples.resize(length);
}

void fade(Samples& samples, std::size_t in, std::size_t out) {
    const std::size_t frames = samples.size() / channels;
    for (std::size_t i = 0; i < frames; ++i) {
        const double opening = std::min(1., double(i) / in),
                     closing = std::min(1., double(frames - 1 - i) / out);
        for (int channel = 0; channel < channels; ++channel)
            samples[i * channels + channel] *= static_cast<float>(opening * closing);
    }
}

void trim(Samples& samples, std::size_t longest) {
    float loudest = 0;
    for (const float sample : samples) loudest = std::max(loudest, std::abs(sample));
    auto isHeard = [&](float sample) { return std::abs(sample) > loudest / 500; };
    const auto first = std::find_if(samples.begin(), samples.end(), isHeard) - samples.begin();
    samples.erase(samples.begin(), samples.begin() + first / channels * channels);
    const auto last = std::find_if(samples.rbegin(), samples.rend(), isHeard).base() - samples.begin();
    samples.resize(std::min<std::size_t>((last + channels - 1) / channels, longest) * channels);
    const std::size_t frames = samples.size() / channels;
    fade(samples, 90, std::min<std::size_t>(frames / 3 + 1, sampleRate / 4));
    // The encoder smears a little over the ends: into silence.
    samples.insert(samples.begin(), 200 * channels, 0);
    samples.insert(samples.end(), 400 * channels, 0);
}

}  // namespace

Samples render(const Song& song, const std::string& soundFont, const std::string& work) {
    Samples samples = playNotes(song, soundFont, work);
    for (const Words& layer : song.layers) {
        run(joined({{"sox", "-R", "-n"}, rawFormat, {work + ".layer"}, {layer.begin() + 1, layer.end()}}));
        mixIn(samples, readRaw(work + ".layer"), std::stod(layer.at(0)));
    }
    if (!song.effects.empty()) {
        writeRaw(samples, work + ".dry");
        run(joined({{"sox", "-R"}, rawFormat, {work + ".dry"}, rawFormat, {work + ".wet"}, song.effects}));
        samples = readRaw(work + ".wet");
    }
    const auto frames = [](double seconds) {
        return static_cast<std::size_t>(std::lround(seconds * sampleRate));
    };
    if (song.isLoop)
        closeLoop(samples, song.seconds > 0 ? frames(song.seconds) : samples.size() / channels);
    else
        trim(samples, frames(song.seconds + song.tail));
    return samples;
}

void writeOgg(const Samples& samples, const SoundFile& file, const std::string& work) {
    writeRaw(samples, work + ".out");
    Words words = joined({{"sox", "-R", "-D"},
                          rawFormat,
                          {work + ".out", "-t", "ogg", "-C", std::to_string(file.quality), "-c",
                           std::to_string(file.channels)}});
    for (const auto& [name, value] : file.notes)
        words.push_back(fmt::format("--add-comment={}={}", name, value));
    words.push_back(file.path);
    run(words);
}

Samples readSound(const std::string& path, const std::string& work) {
    run(joined({{"sox", path}, rawFormat, {work + ".heard"}}));
    return readRaw(work + ".heard");
}
