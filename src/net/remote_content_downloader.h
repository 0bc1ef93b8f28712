#pragma once
// Fetches remote content by label for screens that need more than the lobby has. A download is known by its
// id; labels that have arrived are never fetched again in this process. A failed one can be asked for again.
#include <functional>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/content.h"
#include "engine/event.h"
#include "engine/names.h"
#include "engine/routine.h"

// Names of contents, by the label that stands for them.
struct ContentKeyContainer {
    struct Chunk {
        std::string label, assetKey;
    };
    std::vector<Chunk> contentKeys;
    std::optional<std::string> GetContentKeyByLabel(const std::string& label) const;
};

class RemoteContentDownloader : public Single<RemoteContentDownloader> {
public:
    using Labels = std::vector<std::string>;
    Event<const std::string&, const Labels&> OnDownloadStarted;  // only when there is something to fetch
    Event<const std::string&, float> OnProgressUpdate;           // 0..1, once a frame
    Event<const std::string&, bool> OnDownloadComplete;          // once, with its success
    std::map<std::string, ContentKeyContainer> contentContainers;

    // The id of a new download, or of a running one that brings all of it. "" when all of it is here.
    std::string DownloadAssets(const Labels& labels);
    std::string GetActiveDownloadGuid(const Labels& labels) const;  // "" when none brings all of them
    void CheckDownloadRequired(const Labels& labels, std::function<void(bool)> onComplete);
    Labels GetContentLabels(const std::string& container, const std::string& contentKey) const;
    // Brings the catalogues up to date; a failure leaves them as they are.
    static void CheckCatalogs(std::function<void()> callback);

private:
    Labels notYetHere(const Labels& labels) const;
    Routine DownloadAssetsTask(std::string guid, Labels labels);
    void finish(const std::string& guid, bool success);
    std::map<std::string, Labels> activeDownloads_;
    std::set<std::string> downloadedLabels_;
};
