/*
 * Brings in the content the lobby needs, with a limited number of attempts, and publishes progress
 * meanwhile. An attempt asks how much is missing, downloads if anything is, and waits in `follow`
 * until that has ended. The first attempt that leaves enough present calls the completion
 * callback; when none does, the failure callback runs.
 */
#include "net/remote_content_loader.h"

#include "base/number_text.h"
#include "engine/clock.h"
#include "engine/content.h"
#include "engine/errors.h"
#include "engine/event.h"

namespace {

constexpr int attempts = 3;
constexpr double publishSeconds = .2;

// Publishes the progress of one download until it has ended.
Routine follow(Download download) {
    std::int64_t missing = -1, before = 0;
    for (DownloadState state = download.state(); !state.done; state = download.state()) {
        // The first state seen sets the baseline, so cached bytes do not count as progress:
        // starting at 30 of 100 bytes, 65 bytes give 35 / 70 = 0.5.
        if (missing < 0) {
            before = state.downloadedBytes;
            missing = state.totalBytes - before;
        }
        const double done = static_cast<double>(state.downloadedBytes - before);
        publish(RemoteContentUpdateProgress{
            missing > 0 ? static_cast<float>(done / static_cast<double>(missing)) : 0,
            RemoteContentLoader::GetReadableSize(state.totalBytes - state.downloadedBytes)});
        // Also wakes when the download ends, so the last wait does not hold up the result.
        co_await until(
            [&download, next = time() + publishSeconds] { return time() >= next || download.state().done; });
    }
}

}  // namespace

void RemoteContentLoader::Initalize(std::function<void()> onComplete, std::function<void()> onFailed) {
    completed_ = std::move(onComplete);
    failed_ = std::move(onFailed);
    start(*this, StartDownloading());
}

Routine RemoteContentLoader::StartDownloading() {
    for (int attempt = 0; attempt < attempts; ++attempt) {
        // A failed question for the size counts as nothing to fetch: what is cached may be enough.
        const std::int64_t missing = co_await content().missingBytes(requiredLabels());
        bool present = missing < 1;
        if (!present) {
            const Download download = content().download(requiredLabels());
            co_await follow(download);
            const DownloadState state = download.state();
            if (!state.succeeded) log(LogLevel::error, "the lobby's content is incomplete: " + state.error);
            present = state.hasAllOffered;  // a tile can do without its picture
        }
        if (present) {
            if (completed_) completed_();
            co_return;
        }
    }
    if (failed_) failed_();
}

const std::vector<std::string>& RemoteContentLoader::requiredLabels() {
    static const std::vector<std::string> labels{"UI"};
    return labels;
}

std::string RemoteContentLoader::GetReadableSize(std::int64_t bytes) {
    constexpr const char* units[] = {"B", "KB", "MB", "GB", "TB"};
    double value = static_cast<double>(bytes);
    int unit = 0;
    // Stops at the last unit, which keeps the index inside the array. 1536 bytes become 1.5 with
    // "KB".
    for (; value >= 1024 && unit < 4; ++unit) value /= 1024;
    return shortNumber(value, 2) + " " + units[unit];
}
