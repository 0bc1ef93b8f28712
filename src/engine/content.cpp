#include "engine/content.h"

#include <fmt/format.h>

#include <algorithm>
#include <map>

#include "base/cipher.h"
#include "engine/asset_cache.h"
#include "engine/clock.h"
#include "engine/content_files.h"
#include "engine/errors.h"
#include "engine/picture.h"
#include "engine/storage.h"

namespace engine {

namespace {

constexpr std::size_t keptBytes = 48u << 20;

// A texture is the picture of a sprite.
AssetKind group(AssetKind kind) { return kind == AssetKind::texture ? AssetKind::sprite : kind; }

// Runs on a worker. A file that no longer has its hash, as after a fault of the disk, gives none.
std::optional<Asset> readAsset(const std::string& path, const ContentEntry& entry) {
    std::string bytes = readFile(path);
    if (sha256Hex(bytes) != entry.sha256) return std::nullopt;
    Asset asset{.ok = true, .key = entry.key};
    switch (group(entry.kind)) {
        case AssetKind::sprite:
            if (Sprite sprite = Sprite::decode(std::move(bytes), entry.look)) asset.value = std::move(sprite);
            break;
        case AssetKind::audio:
            if (Sound sound = Sound::decode(std::as_bytes(std::span(bytes)), entry.key))
                asset.value = std::move(sound);
            break;
        case AssetKind::template_:
            asset.value = readTemplate(bytes);
            break;
        default:
            asset.value = std::move(bytes);
    }
    return asset;
}

struct ReadCatalogue {
    std::string text, error;
    std::optional<ContentCatalogue> entries;  // none: it is no catalogue
};

// Runs on a worker, since there are thousands of entries.
ReadCatalogue readCatalogue(std::string text) {
    ReadCatalogue read{.text = std::move(text)};
    if (read.text.empty()) return read;
    std::vector<std::string> bad;
    try {
        read.entries =
            ContentCatalogue::parse(read.text, [&bad](const std::string& reason) { bad.push_back(reason); });
    } catch (const std::exception& error) {
        read.error = error.what();
    }
    if (!bad.empty()) read.error = fmt::format("{} entries left out, first {}", bad.size(), bad.front());
    return read;
}

Asset failed(const std::string& key, std::string reason) { return {.key = key, .error = std::move(reason)}; }

// A picture or a sound that cannot be decoded, a template that nothing here can build.
Asset withoutFaults(Asset asset) {
    if (!asset.ok) return asset;
    if (asset.value.index() == 0) return failed(asset.key, "the file cannot be decoded");
    const Template* what = asset.template_();
    if (what && !isTemplate(what->builder)) return failed(asset.key, "no builder has the template's name");
    return asset;
}

}  // namespace

struct Download::Parts {
    std::vector<std::shared_ptr<FileFetch>> files;
    std::string error;
};

DownloadState Download::state() const {
    DownloadState state{.done = true, .succeeded = true};
    if (parts_) state.error = parts_->error;
    state.hasAllOffered = state.error.empty();
    for (const auto& file : parts_ ? parts_->files : std::vector<std::shared_ptr<FileFetch>>{}) {
        state.totalBytes += file->entry.size;
        state.downloadedBytes += file->bytes();
        state.done = state.done && file->ended.isDone();
        state.hasAllOffered = state.hasAllOffered && (file->isGood() || file->isRefused);
        if (file->ended.isDone() && !file->isGood() && state.error.empty())
            state.error = file->entry.key + ": " + file->ended.result();
    }
    state.succeeded = state.done && state.error.empty();
    state.fraction = state.succeeded ? 1
                     : state.totalBytes
                         ? static_cast<double>(state.downloadedBytes) / static_cast<double>(state.totalBytes)
                         : 0;
    return state;
}

// Everything runs on the main thread; only files are read, checked and decoded elsewhere.
struct ContentSystem::State {
    using Loads = std::map<std::pair<std::string, AssetKind>, Pending<Asset>>;

    std::string folder = dataFolder() + "content/";
    ContentFiles files{folder + "files/", workers()};
    std::string baseUrl, fileName;
    std::optional<Pending<bool>> start, renewal;
    double nextRenewal = 0;
    std::optional<ContentCatalogue> catalogue;
    std::string present, offered;  // texts of the catalogue in use and of a newer one
    bool isNew = false;            // that in use was fetched in this very start
    AssetCache kept{keptBytes};
    Loads loading;
    Scope alive;

    std::string keptCatalogue() const { return folder + "catalogue.json"; }
    void begin(const Pending<bool>& ready);
    Pending<std::string> fetchCatalogue();  // "" when it failed
    Pending<bool> use(std::string text);
    Pending<bool> adopt(std::string text);
    Pending<bool> renew();

    std::vector<std::shared_ptr<FileFetch>> fetchAll(const std::vector<const ContentEntry*>& entries);
    void fetchThenRead(const ContentEntry& entry, int attempt);
    void read(const ContentEntry& entry, int attempt);
    void readRenewed(const ContentEntry& old, int attempt);
    void onRead(const ContentEntry& entry, std::optional<Asset> asset, int attempt);
    void end(const ContentEntry& entry, Asset asset);
    static void wake(const Asset& asset, const Pending<Asset>& awake);
};

Pending<std::string> ContentSystem::State::fetchCatalogue() {
    const Pending<std::string> text;
    if (baseUrl.empty()) {
        deliver([text] { text.finish(""); });
        return text;
    }
    getUrl(baseUrl + "/" + fileName).then([text](const WebReply& reply) {
        text.finish(reply.ok ? reply.body : "");
    });
    return text;
}

// What the last run kept serves; else it is fetched.
void ContentSystem::State::begin(const Pending<bool>& ready) {
    std::string text;
    guarded("content catalogue", [&] {
        if (fileExists(keptCatalogue())) text = readFile(keptCatalogue());
    });
    use(std::move(text)).then(alive, [this, ready](bool isUsed) {
        if (isUsed) return ready.finish(true);
        fetchCatalogue().then(alive, [this, ready](const std::string& fetched) {
            isNew = true;
            adopt(fetched).then(alive, [ready](bool isThere) { ready.finish(isThere); });
        });
    });
}

// What is no catalogue leaves the one in use where it is.
Pending<bool> ContentSystem::State::use(std::string text) {
    const Pending<bool> used;
    workers().run([this, owner = Weak(alive), used, text = std::move(text)] {
        auto read = std::make_shared<ReadCatalogue>(readCatalogue(text));
        return [this, owner, used, read = std::move(read)] {
            if (!owner) return;
            if (!read->error.empty()) log(LogLevel::error, "content catalogue: " + read->error);
            if (read->entries) {
                catalogue = std::move(read->entries);
                present = std::move(read->text);
                kept.clear();
            }
            used.finish(!!read->entries);
        };
    });
    return used;
}

// For the next runs, too.
Pending<bool> ContentSystem::State::adopt(std::string text) {
    const Pending<bool> adopted;
    use(std::move(text)).then(alive, [this, adopted](bool isUsed) {
        if (isUsed) {
            guarded("content catalogue", [&] { writeFile(keptCatalogue(), present); });
            files.removeAllBut(*catalogue);
        }
        adopted.finish(isUsed);
    });
    return adopted;
}

// The host may have renewed its content while the game is played. One question serves all files that cannot
// be had for a while.
Pending<bool> ContentSystem::State::renew() {
    constexpr double pauseSeconds = 60;
    if (renewal && (!renewal->isDone() || realTime() < nextRenewal)) return *renewal;
    const Pending<bool> renewed = renewal.emplace();
    fetchCatalogue().then(alive, [this, renewed](const std::string& text) {
        nextRenewal = realTime() + pauseSeconds;
        adopt(text == present ? "" : text).then(alive, [renewed](bool isNew) { renewed.finish(isNew); });
    });
    return renewed;
}

std::vector<std::shared_ptr<FileFetch>> ContentSystem::State::fetchAll(
    const std::vector<const ContentEntry*>& entries) {
    std::vector<std::shared_ptr<FileFetch>> fetches;
    for (const ContentEntry* entry : entries) {
        if (!files.isThere(*entry)) fetches.push_back(files.fetch(*entry));
    }
    return fetches;
}

// Needed files come first; one of them that fails does not keep the asset itself away.
void ContentSystem::State::fetchThenRead(const ContentEntry& entry, int attempt) {
    const auto all = catalogue->withNeeds({entry.key});
    const auto fetches = all ? fetchAll(*all) : std::vector<std::shared_ptr<FileFetch>>{};
    if (fetches.empty()) return read(entry, attempt);
    const auto open = std::make_shared<std::size_t>(fetches.size());
    for (const auto& fetch : fetches) {
        fetch->ended.then(alive, [this, entry, attempt, open](const std::string&) {
            if (--*open == 0) read(entry, attempt);
        });
    }
}

void ContentSystem::State::read(const ContentEntry& entry, int attempt) {
    if (!files.isThere(entry)) {
        return renew().then(alive, [this, entry, attempt](bool) { readRenewed(entry, attempt); });
    }
    workers().run([this, owner = Weak(alive), entry, attempt, path = files.pathOf(entry)] {
        auto asset = std::make_shared<std::optional<Asset>>();
        try {
            *asset = readAsset(path, entry);
        } catch (const std::exception& error) {
            *asset = failed(entry.key, error.what());
        }
        return [this, owner, entry, attempt, asset = std::move(asset)] {
            if (owner) onRead(entry, std::move(*asset), attempt);
        };
    });
}

void ContentSystem::State::readRenewed(const ContentEntry& old, int attempt) {
    const ContentEntry* entry = catalogue->find(old.key);
    const bool isRenewed = entry && entry->sha256 != old.sha256 && group(entry->kind) == group(old.kind);
    if (isRenewed) return fetchThenRead(*entry, attempt);
    end(old, failed(old.key, "the file could not be fetched"));
}

void ContentSystem::State::onRead(const ContentEntry& entry, std::optional<Asset> asset, int attempt) {
    if (asset) return end(entry, withoutFaults(std::move(*asset)));
    log(LogLevel::warning, "content " + entry.key + ": the kept file was damaged");
    files.discard(entry);
    if (attempt > 0) return end(entry, failed(entry.key, "the file fails its check"));
    fetchThenRead(entry, attempt + 1);
}

void ContentSystem::State::end(const ContentEntry& entry, Asset asset) {
    if (asset.ok) {
        kept.keep(asset, group(entry.kind));
    } else {
        log(LogLevel::warning, "content " + asset.key + ": " + asset.error);
    }
    const auto load = loading.extract({entry.key, group(entry.kind)});
    if (load) load.mapped().finish(std::move(asset));
}

// Whoever asks for a kept picture again is about to show it.
void ContentSystem::State::wake(const Asset& asset, const Pending<Asset>& awake) {
    const auto picture = asset.sprite() ? asset.sprite()->picture() : nullptr;
    if (!picture || !picture->isAsleep()) return deliver([awake, asset] { awake.finish(asset); });
    workers().run([asset, awake, picture] {
        return [asset, awake, picture, pixels = picture->decodeAgain()] {
            picture->wake(pixels);
            awake.finish(asset);
        };
    });
}

ContentSystem::ContentSystem() : state_(std::make_unique<State>()) {}
ContentSystem::~ContentSystem() = default;

void ContentSystem::setCatalogue(const std::string& baseUrl, const std::string& fileName) {
    state_->baseUrl = baseUrl.substr(0, baseUrl.find_last_not_of('/') + 1);
    state_->fileName = fileName;
    state_->files.setBaseUrl(state_->baseUrl);
}

Pending<bool> ContentSystem::initialise() {
    auto& start = state_->start;
    if (!start || (start->isDone() && !start->result())) state_->begin(start.emplace());
    return *start;
}

Pending<std::vector<std::string>> ContentSystem::checkUpdates() {
    const Pending<std::vector<std::string>> names;
    if (std::exchange(state_->isNew, false)) {
        deliver([names] { names.finish({}); });
        return names;
    }
    state_->fetchCatalogue().then(state_->alive, [this, names](const std::string& text) {
        state_->offered = text == state_->present ? "" : text;
        names.finish(state_->offered.empty() ? std::vector<std::string>{}
                                             : std::vector<std::string>{state_->fileName});
    });
    return names;
}

Pending<bool> ContentSystem::update(const std::vector<std::string>& names) {
    const bool isWanted = std::find(names.begin(), names.end(), state_->fileName) != names.end();
    if (isWanted) return state_->adopt(std::exchange(state_->offered, ""));
    const Pending<bool> updated;
    deliver([updated] { updated.finish(true); });
    return updated;
}

bool ContentSystem::has(const std::string& key) const {
    return state_->catalogue && state_->catalogue->find(key);
}

std::vector<std::string> ContentSystem::locations(const std::string& keyOrLabel) const {
    return state_->catalogue ? state_->catalogue->keysOf(keyOrLabel) : std::vector<std::string>{};
}

Pending<std::int64_t> ContentSystem::missingBytes(const std::vector<std::string>& keysOrLabels) {
    std::int64_t bytes = -1;
    const auto entries = state_->catalogue ? state_->catalogue->withNeeds(keysOrLabels) : std::nullopt;
    if (entries) {
        bytes = 0;
        for (const ContentEntry* entry : *entries) bytes += state_->files.isThere(*entry) ? 0 : entry->size;
    }
    const Pending<std::int64_t> answer;
    deliver([answer, bytes] { answer.finish(bytes); });
    return answer;
}

Download ContentSystem::download(const std::vector<std::string>& keysOrLabels) {
    auto parts = std::make_shared<Download::Parts>();
    const auto entries = state_->catalogue ? state_->catalogue->withNeeds(keysOrLabels) : std::nullopt;
    if (entries) {
        parts->files = state_->fetchAll(*entries);
    } else {
        parts->error = "the content host does not offer this";
    }
    Download download;
    download.parts_ = std::move(parts);
    return download;
}

void ContentSystem::unloadUnused() { state_->kept.clear(); }

Pending<Asset> ContentSystem::load(const std::string& key, AssetKind kind) {
    const auto [place, isNew] = state_->loading.try_emplace({key, group(kind)});
    const Pending<Asset> asset = place->second;
    if (!isNew) return asset;
    const ContentEntry* entry = state_->catalogue ? state_->catalogue->find(key) : nullptr;
    const Asset* kept = state_->kept.find(key, group(kind));
    if (kept || !entry || group(entry->kind) != group(kind)) {
        state_->loading.erase(place);
        const char* reason = entry ? "the content is of another kind" : "the content host does not offer it";
        State::wake(kept ? *kept : failed(key, reason), asset);
    } else {
        state_->fetchThenRead(*entry, 0);
    }
    return asset;
}

}  // namespace engine
