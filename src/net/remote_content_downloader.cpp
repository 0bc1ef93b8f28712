/*
 * Runs downloads side by side as coroutines and reports on them through events that carry their
 * id. A request is first held against the labels already fetched and the downloads under way, and
 * only then gets a new id. `activeDownloads_` keeps its labels until `finish` takes them out, so a
 * routine has to reach `finish` exactly once.
 */
#include "net/remote_content_downloader.h"

#include <algorithm>

#include "base/random.h"
#include "engine/errors.h"

std::optional<std::string> ContentKeyContainer::GetContentKeyByLabel(const std::string& label) const {
    const auto found = std::ranges::find(contentKeys, label, &Chunk::label);
    return found == contentKeys.end() ? std::nullopt : std::optional(found->assetKey);
}

RemoteContentDownloader::Labels RemoteContentDownloader::notYetHere(const Labels& labels) const {
    Labels missing;
    std::ranges::copy_if(labels, std::back_inserter(missing),
                         [this](const std::string& label) { return !downloadedLabels_.contains(label); });
    return missing;
}

std::string RemoteContentDownloader::GetActiveDownloadGuid(const Labels& labels) const {
    for (const auto& [guid, under] : activeDownloads_) {
        // One download has to bring the whole list: with A in one and B in another, a request for
        // both matches neither.
        const bool bringsAll = std::ranges::all_of(labels, [&under](const std::string& label) {
            return std::ranges::find(under, label) != under.end();
        });
        if (bringsAll) return guid;
    }
    return "";
}

std::string RemoteContentDownloader::DownloadAssets(const Labels& labels) {
    if (notYetHere(labels).empty()) return "";
    if (std::string running = GetActiveDownloadGuid(labels); !running.empty()) return running;
    std::string guid = newGuid();
    // Entered before the routine starts, because `finish` expects to find the id here.
    activeDownloads_[guid] = labels;
    start(*this, DownloadAssetsTask(guid, labels));
    return guid;
}

Routine RemoteContentDownloader::DownloadAssetsTask(std::string guid, Labels labels) {
    const std::int64_t missing = co_await content().missingBytes(labels);
    if (missing <= 0) {
        // Zero missing bytes ends as a success, a negative count as a failure.
        finish(guid, missing == 0);
        co_return;
    }
    OnDownloadStarted.raise(guid, labels);
    const Download download = content().download(labels);
    while (!download.state().done) {
        OnProgressUpdate.raise(guid, static_cast<float>(download.state().fraction));
        co_await nextFrame();
    }
    finish(guid, download.state().succeeded);
}

void RemoteContentDownloader::finish(const std::string& guid, bool success) {
    // The entry is gone before listeners hear of the end, so one that asks again after a failure
    // gets a new download, not the dead id.
    const Labels labels = activeDownloads_.extract(guid).mapped();
    if (success) downloadedLabels_.insert(labels.begin(), labels.end());
    OnDownloadComplete.raise(guid, success);
}

void RemoteContentDownloader::CheckDownloadRequired(const Labels& labels,
                                                    std::function<void(bool)> onComplete) {
    const Labels missing = notYetHere(labels);
    if (missing.empty()) return onComplete(false);
    // A negative count answers false, just as zero does.
    content().missingBytes(missing).then(
        *this, [done = std::move(onComplete)](const std::int64_t& bytes) { done(bytes > 0); });
}

RemoteContentDownloader::Labels RemoteContentDownloader::GetContentLabels(
    const std::string& container, const std::string& contentKey) const {
    const auto found = contentContainers.find(container);
    if (found == contentContainers.end()) return {};
    const auto key = found->second.GetContentKeyByLabel(contentKey);
    return key ? Labels{*key} : Labels();
}

void RemoteContentDownloader::CheckCatalogs(std::function<void()> callback) {
    content().checkUpdates().then([callback = std::move(callback)](const std::vector<std::string>& names) {
        log(LogLevel::information, "Catalogues to update: " + std::to_string(names.size()));
        if (names.empty()) return callback();
        // The result is ignored, so the callback also runs after a failed update.
        content().update(names).then([callback](const bool&) { callback(); });
    });
}
