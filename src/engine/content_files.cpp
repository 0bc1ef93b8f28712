#include "engine/content_files.h"

#include <algorithm>
#include <cmath>
#include <filesystem>

#include "base/cipher.h"
#include "base/number_text.h"
#include "engine/errors.h"
#include "engine/storage.h"

namespace engine {

namespace {

constexpr int fruitlessLimit = 4, rejectedLimit = 2;
constexpr double firstPauseSeconds = .25;

std::int64_t sizeOf(const std::string& path) {
    std::error_code error;
    const auto size = std::filesystem::file_size(path, error);
    return error ? -1 : static_cast<std::int64_t>(size);
}

// What cannot get better by asking again.
bool isFinal(int status) {
    return status >= 400 && status < 500 && status != 408 && status != 416 && status != 429;
}

std::string escapedPath(const std::string& file) {
    std::string escaped;
    for (const std::string& part : split(file, '/')) escaped += "/" + urlEscape(part);
    return escaped;
}

// Runs on a worker.
bool isRight(const std::string& path, const std::string& sha256) {
    try {
        return sha256Hex(readFile(path)) == sha256;
    } catch (const std::exception&) {
        return false;  // what cannot be read is as good as broken
    }
}

}  // namespace

std::int64_t FileFetch::bytes() const {
    if (ended.isDone()) return isGood() ? entry.size : before;
    return std::min(before + progress().bytes, entry.size);
}

ContentFiles::ContentFiles(std::string folder, Workers& workers)
    : folder_(std::move(folder)), workers_(workers) {
    makeFolder(folder_);
}

bool ContentFiles::isThere(const ContentEntry& entry) const { return sizeOf(pathOf(entry)) == entry.size; }

std::shared_ptr<FileFetch> ContentFiles::fetch(const ContentEntry& entry) {
    const auto [place, isNew] = running_.try_emplace(entry.sha256);
    if (!isNew) return place->second;
    const Fetch fetch = std::make_shared<FileFetch>();
    place->second = fetch;
    fetch->entry = entry;
    if (isThere(entry)) {
        deliver([this, alive = Weak(alive_), fetch] {
            if (alive) end(fetch, "");
        });
    } else {
        request(fetch);
    }
    return fetch;
}

void ContentFiles::request(const Fetch& fetch) {
    fetch->before = std::max<std::int64_t>(sizeOf(partOf(fetch)), 0);
    if (fetch->before > 0 && fetch->before == fetch->entry.size)
        return check(fetch);  // a kill came before it
    if (fetch->before > fetch->entry.size) {
        guarded("content", [&] { removeFile(partOf(fetch)); });
        fetch->before = 0;
    }
    const double pause = fetch->fruitless ? firstPauseSeconds * std::exp2(fetch->fruitless - 1) : 0;
    const WebRequest sent = webTransport().send({.url = baseUrl_ + escapedPath(fetch->entry.file),
                                                 .resumeFrom = fetch->before,
                                                 .toFile = partOf(fetch),
                                                 .delaySeconds = pause,
                                                 .largestBody = fetch->entry.size,
                                                 .leavesFree = roomForPlayer});
    fetch->progress = sent.progress;
    sent.then(alive_, [this, fetch](const WebReply& reply) { onReply(fetch, reply); });
}

void ContentFiles::onReply(const Fetch& fetch, const WebReply& reply) {
    // A transport of a test may answer with the bytes themselves.
    const bool isHere =
        reply.ok && (reply.body.empty() || guarded("content", [&] { writeFile(partOf(fetch), reply.body); }));
    if (isHere) return check(fetch);
    onBroken(fetch, reply);
}

// As long as each request brings a piece, the download goes on; it gives up when nothing more comes.
void ContentFiles::onBroken(const Fetch& fetch, const WebReply& reply) {
    const std::int64_t now = std::max<std::int64_t>(sizeOf(partOf(fetch)), 0);
    fetch->fruitless = now > fetch->before ? 0 : fetch->fruitless + 1;
    fetch->before = now;
    if (reply.status == 416) guarded("content", [&] { removeFile(partOf(fetch)); });
    fetch->isRefused = isFinal(reply.status);
    const bool isOver = fetch->isRefused || fetch->fruitless >= (reply.isSilent ? 1 : fruitlessLimit);
    if (isOver) return end(fetch, reply.error);
    request(fetch);
}

void ContentFiles::check(const Fetch& fetch) {
    workers_.run([this, alive = Weak(alive_), path = partOf(fetch), id = fetch->entry.sha256] {
        const bool right = isRight(path, id);
        return [this, alive, id, right] {
            if (alive && running_.contains(id)) onChecked(Fetch(running_.at(id)), right);
        };
    });
}

void ContentFiles::onChecked(const Fetch& fetch, bool right) {
    if (right) {
        const bool moved = guarded("content", [&] { moveFile(partOf(fetch), pathOf(fetch->entry)); });
        return end(fetch, moved ? "" : "the file cannot be kept");
    }
    log(LogLevel::warning, "content file " + fetch->entry.file + " is not what the catalogue promises");
    guarded("content", [&] { removeFile(partOf(fetch)); });
    fetch->isRefused = ++fetch->rejected >= rejectedLimit;
    if (fetch->isRefused) return end(fetch, "the file fails its check");
    request(fetch);
}

void ContentFiles::end(const Fetch& fetch, const std::string& error) {
    running_.erase(fetch->entry.sha256);
    fetch->ended.finish(error);
}

void ContentFiles::discard(const ContentEntry& entry) {
    guarded("content", [&] { removeFile(pathOf(entry)); });
}

void ContentFiles::removeAllBut(const ContentCatalogue& catalogue) {
    std::error_code error;
    for (const auto& file : std::filesystem::directory_iterator(folder_, error)) {
        const std::string hash = file.path().stem().string();
        if (hash.size() != 64 || running_.contains(hash) || catalogue.hasFile(hash)) continue;
        std::filesystem::remove(file.path(), error);
    }
}

}  // namespace engine
