#pragma once
// Private to the engine: the files of the remote content, kept on disk under their own SHA-256. A file
// appears there whole and checked, or not at all; the part that a broken connection left is gone on with,
// also in the next run.
#include <map>
#include <memory>
#include <string>

#include "engine/background.h"
#include "engine/content_catalogue.h"
#include "engine/web.h"

namespace engine {

// One file on its way; everyone who wants it shares this.
struct FileFetch {
    ContentEntry entry;
    Pending<std::string> ended;  // "" or the reason of the failure
    std::int64_t before = 0;     // bytes that were there when the present request began
    std::function<WebProgress()> progress = [] { return WebProgress{}; };
    int fruitless = 0, rejected = 0;  // requests that brought nothing; files that failed their check
    bool isRefused = false;           // the host answers, and has not what was promised

    std::int64_t bytes() const;
    bool isGood() const { return ended.isDone() && ended.result().empty(); }
};

class ContentFiles {
public:
    ContentFiles(std::string folder, Workers& workers);

    void setBaseUrl(std::string url) { baseUrl_ = std::move(url); }
    std::string pathOf(const ContentEntry& entry) const { return folder_ + entry.sha256; }
    bool isThere(const ContentEntry& entry) const;
    std::shared_ptr<FileFetch> fetch(const ContentEntry& entry);
    void discard(const ContentEntry& entry);  // found broken later
    void removeAllBut(const ContentCatalogue& catalogue);

private:
    using Fetch = std::shared_ptr<FileFetch>;
    std::string partOf(const Fetch& fetch) const { return folder_ + fetch->entry.sha256 + ".part"; }
    void request(const Fetch& fetch);
    void onReply(const Fetch& fetch, const WebReply& reply);
    void onBroken(const Fetch& fetch, const WebReply& reply);
    void check(const Fetch& fetch);
    void onChecked(const Fetch& fetch, bool isRight);
    void end(const Fetch& fetch, const std::string& error);

    std::string folder_, baseUrl_;
    Workers& workers_;
    std::map<std::string, Fetch> running_;  // by hash
    Scope alive_;
};

}  // namespace engine
