// Plays the authored sounds into files: content/sounds for the game's own, content/music for the machines of
// each family. Fails when one clicks or stands out in loudness.
//
//   build-sounds --content DIR --output DIR --font FILE.sf2 [--cache DIR] [--list] [--parts SOUND] [--notes
//   SOUND]
//
// --list prints the measures of all sounds; --parts how loud each instrument of one sound is, to mix it;
// --notes start, length, part, key, strength and kind of its notes.
#include <fmt/format.h>
#include <unistd.h>

#include <cmath>
#include <filesystem>
#include <map>

#include "art/files.h"
#include "art/studio.h"
#include "base/cipher.h"
#include "base/json.h"
#include "base/number_text.h"
#include "sounds/measure.h"

namespace fs = std::filesystem;

namespace {

constexpr double levelRange = 1.5;   // dB
constexpr double highestPeak = .89;  // -1 dB
constexpr int mostMusicBytes = 2'200'000;
constexpr int recipeVersion = 6;  // raised when the same notes are to sound different

struct Options {
    std::string content = "content", output = "build/content", font = "/usr/share/sounds/sf2/FluidR3_GM.sf2";
    std::string cache;  // of sounds that were made before; empty: none
    bool isListed = false;
    std::string parts, notes;  // the sound to look at
};

struct Job {
    Song song;
    std::string file;  // below the output folder
    Json measured;
};

// Loud peaks of short strokes are rounded off; below a half nothing changes. The encoder adds a little.
void setLoudness(Samples& samples, double wished) {
    constexpr double room = .27;
    for (int round = 0; round < 6; ++round) {
        const double missing = wished - loudness(samples), gain = std::pow(10, missing / 20);
        if (std::abs(missing) < .1) return;
        for (float& sample : samples) {
            const double value = std::abs(sample * gain);
            const double rounded = value < .5 ? value : .5 + room * std::tanh((value - .5) / room);
            sample = static_cast<float>(std::copysign(rounded, sample));
        }
    }
}

std::string fingerprint(const Song& song) {
    return sha256Hex(fmt::format("{} {} {}", recipeVersion, song.name, song.source));
}

// The game starts layers on a beat or a bar, and knows for what the music gives way.
std::map<std::string, double> notesOf(const Song& song) {
    std::map<std::string, double> notes;
    if (song.isLoop) notes = {{"beats", song.beats}, {"bar", song.beatsInBar}};
    if (song.duck > 0) notes["duck"] = song.duck;
    if (song.startsOnBeat) notes["onbeat"] = 1;
    return notes;
}

// Of the encoder: what is heard under everything else may be coarser.
int qualityOf(const Song& song) {
    constexpr double longSeconds = 30, quietLevel = -23;
    const bool isQuiet = !song.isLoop && song.level <= quietLevel;
    return song.isStem ? -1 : song.seconds > longSeconds || isQuiet ? 0 : 2;
}

void make(const Song& song, const std::string& target, const std::string& work, const Options& options) {
    Samples samples = render(song, options.font, work);
    setLoudness(samples, song.level);
    writeOgg(samples, {target, qualityOf(song), song.isStem ? 1 : 2, notesOf(song)}, work);
}

// As the player hears it.
Json measure(const Song& song, const std::string& target, const std::string& work) {
    const Samples heard = readSound(target, work);
    return {{"made", fingerprint(song)},
            {"seconds", double(heard.size() / channels) / sampleRate},
            {"bytes", fs::file_size(target)},
            {"loudness", std::round(loudness(heard) * 10) / 10},
            {"peak", std::round(peak(heard) * 100) / 100},
            {"click", std::round(clickAtEnds(heard, song.isLoop) * 100) / 100}};
}

void build(Job& job, const Options& options) {
    const std::string target = options.output + "/" + job.file, print = fingerprint(job.song);
    const std::string work = options.output + "/sound-work/" + replacedAll(job.file, "/", "-");
    const std::string measures = work + ".json";
    makeFolder(fs::path(target).parent_path());
    makeFolder(fs::path(work).parent_path());
    copyOrMake(options.cache, print, target, [&] { make(job.song, target, work, options); });
    copyOrMake(options.cache, print, measures,
               [&] { writeFile(measures, measure(job.song, target, work).dump()); });
    job.measured = parseObject(readFile(measures));
}

std::vector<Job> jobsOf(const Options& options) {
    std::vector<Job> jobs;
    for (const char* folder : {"sounds", "music"}) {
        for (const auto& file : fs::directory_iterator(options.content + "/" + folder)) {
            if (file.path().extension() != ".txt") continue;
            const std::string start = folder == std::string_view("sounds")
                                          ? "packaged/Sounds/"
                                          : "host/content/sounds/" + file.path().stem().string() + "_";
            for (Song& song : readSongs(readFile(file.path()), file.path().string()))
                jobs.push_back({song, start + song.name + ".ogg", {}});
        }
    }
    return jobs;
}

// Of each machine's: the files that begin with the same name.
std::map<std::string, int> bytesOfMusic(const std::vector<Job>& jobs) {
    std::map<std::string, int> bytes;
    for (const Job& job : jobs)
        if (job.file.starts_with("host/"))
            bytes[job.file.substr(0, job.file.find('_'))] += readInt(job.measured, "bytes");
    return bytes;
}

std::string faultsOf(const std::vector<Job>& jobs) {
    std::string faults;
    double quietest = 0, loudest = -99;
    for (const Job& job : jobs) {
        const double value = job.measured.at("loudness");
        quietest = std::min(quietest, value), loudest = std::max(loudest, value);
        if (job.measured.at("click") > 1.0) faults += fmt::format("\n{} clicks at its end or seam", job.file);
        if (job.measured.at("peak") > highestPeak)
            faults += fmt::format("\n{} has peaks above -1 dB", job.file);
        if (std::abs(value - job.song.level) > levelRange)
            faults += fmt::format("\n{} has {:.1f} dB in place of {:.1f}", job.file, value, job.song.level);
    }
    fmt::print("{} sounds, {:.1f} to {:.1f} dB\n", jobs.size(), quietest, loudest);
    for (const auto& [music, bytes] : bytesOfMusic(jobs))
        if (bytes > mostMusicBytes) faults += fmt::format("\n{} takes {} KB", music, bytes / 1000);
    return faults;
}

Json readIfThere(const std::string& path) {
    return fs::exists(path) ? parseObject(readFile(path)) : Json::object();
}

// The machines' music is content that the game fetches, by the names of the files.
void listMusic(const Options& options, const std::vector<Job>& jobs) {
    constexpr std::string_view content = "host/content/";
    Json assets = Json::object();
    for (const Job& job : jobs)
        if (job.file.starts_with(content))
            assets[fs::path(job.file).stem().string()] = {{"kind", "audio"},
                                                          {"file", job.file.substr(content.size())}};
    writeIfChanged(options.output + "/parts/sounds.json", assets.dump(1));
}

Options readOptions(int count, char** words) {
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        if (word == "--list")
            options.isListed = true;
        else if (i + 1 == count)
            throw std::runtime_error(word + ": which?");
        else if (word == "--parts")
            options.parts = words[++i];
        else if (word == "--notes")
            options.notes = words[++i];
        else if (word == "--cache")
            options.cache = words[++i];
        else
            (word == "--content"  ? options.content
             : word == "--output" ? options.output
                                  : options.font) = words[++i];
    }
    if (const char* cache = std::getenv("SLOTS_PICTURE_CACHE"); cache && cache == std::string_view("off"))
        options.cache.clear();  // for measurements
    if (!options.cache.empty()) fs::create_directories(options.cache);
    return options;
}

void measureParts(const Song& song, const Options& options) {
    std::vector<double> levels(song.instruments.size());  // 0: silent
    onAllCores(levels.size(), [&](std::size_t part) {
        const std::string work = fmt::format("{}/sound-work/part-{}-{}", options.output, getpid(), part);
        Song alone = song;
        std::erase_if(alone.notes, [&](const Note& note) { return note.part != static_cast<int>(part); });
        if (!alone.notes.empty()) levels[part] = loudness(render(alone, options.font, work));
    });
    for (std::size_t part = 0; part < levels.size(); ++part)
        if (levels[part] != 0) fmt::print("  part {:2} {:6.1f} dB\n", part + 1, levels[part]);
    fs::remove_all(options.output + "/sound-work");
}

void printNotes(const Song& song) {
    constexpr const char* kinds[] = {"tune", "chord", "drum"};
    for (const Note& note : song.notes)
        fmt::print("{:8.3f} {:6.3f} {:3} {:3} {:3} {}\n", note.start, note.length, note.part + 1, note.key,
                   note.velocity, kinds[static_cast<int>(song.instruments[note.part].kind)]);
}

void lookAt(const std::vector<Job>& jobs, const Options& options) {
    for (const Job& job : jobs) {
        const auto is = [&](const std::string& name) {
            return !name.empty() && job.file.ends_with(name + ".ogg");
        };
        if (!is(options.parts) && !is(options.notes)) continue;
        fmt::print("{}\n", job.file);
        is(options.parts) ? measureParts(job.song, options) : printNotes(job.song);
    }
}

// `before`: the measures of the last build, by file.
void buildChanged(std::vector<Job>& jobs, const Json& before, const Options& options) {
    std::vector<Job*> changed;
    for (Job& job : jobs) {
        const Json* old = findMember(before, job.file);
        const bool stands = old && readText(*old, "made", "") == fingerprint(job.song) &&
                            fs::exists(options.output + "/" + job.file);
        stands ? void(job.measured = *old) : changed.push_back(&job);
    }
    onAllCores(changed.size(), [&](std::size_t i) { build(*changed[i], options); });
    fs::remove_all(options.output + "/sound-work");
}

void print(const std::vector<Job>& jobs) {
    for (const Job& job : jobs)
        fmt::print("{:52} {:6.2f} s {:6.1f} dB  peak {:.2f}  click {:.2f}\n", job.file,
                   readDouble(job.measured, "seconds"), readDouble(job.measured, "loudness"),
                   readDouble(job.measured, "peak"), readDouble(job.measured, "click"));
}

void buildSounds(const Options& options) {
    std::vector<Job> jobs = jobsOf(options);
    if (!options.parts.empty() || !options.notes.empty()) return lookAt(jobs, options);
    const std::string record = options.output + "/sounds.json";
    const Json before = readIfThere(record);
    buildChanged(jobs, before, options);
    Json now = Json::object();
    for (const Job& job : jobs) now[job.file] = job.measured;
    for (const auto& [file, was] : before.items())
        if (!now.contains(file)) fs::remove(options.output + "/" + file);
    if (options.isListed) print(jobs);
    const std::string faults = faultsOf(jobs);
    if (!faults.empty()) throw std::runtime_error("these sounds are no good:" + faults);
    writeIfChanged(record, now.dump(1));
    listMusic(options, jobs);
}

}  // namespace

int main(int count, char** words) try {
    buildSounds(readOptions(count, words));
    return 0;
} catch (const std::exception& error) {
    fmt::print(stderr, "build-sounds: {}\n", error.what());
    return 1;
}
