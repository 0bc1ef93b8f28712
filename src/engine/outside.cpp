#include "engine/outside.h"

#include <algorithm>
#include <stdexcept>

#include "engine/background.h"
#include "engine/content.h"
#include "engine/curl_transport.h"
#include "engine/errors.h"
#include "engine/mixer.h"
#include "engine/stand_ins.h"
#include "engine/storage_parts.h"

namespace engine {

namespace {

template <class Service>
std::unique_ptr<Service> orElse(std::unique_ptr<Service> given, std::unique_ptr<Service> (*make)()) {
    return given ? std::move(given) : make();
}

}  // namespace

// In the order in which they need each other; they go the other way round. The content system and the real
// transport are made when something first asks for them: most tests never do.
struct Outside::Parts {
    static Parts* current;

    explicit Parts(Setup& setup)
        : isVirtual(setup.virtualClock),
          longestReplySeconds(setup.longestReplySeconds),
          storage(setup),
          mixer(setup.headless ? Mixer::Device::none : Mixer::Device::open),
          workers(owed, setup.virtualClock ? 0 : 3),
          web(std::move(setup.web)),
          store(orElse(std::move(setup.store), makeLocalStore)),
          social(orElse(std::move(setup.social), makeLocalSocialService)),
          analytics(orElse(std::move(setup.analytics), makeLocalAnalytics)),
          crashes(orElse(std::move(setup.crashes), makeLocalCrashReports)) {
        current = this;
    }
    ~Parts() {
        content.reset();
        web.reset();
        current = nullptr;
    }

    bool isVirtual, isFinished = false;
    double longestReplySeconds;
    Storage storage;
    Owed owed;
    Mixer mixer;
    Workers workers;
    std::unique_ptr<WebTransport> web;
    std::unique_ptr<StoreService> store;
    std::unique_ptr<SocialService> social;
    std::unique_ptr<AnalyticsService> analytics;
    std::unique_ptr<CrashService> crashes;
    std::unique_ptr<ContentSystem> content;
};

Outside::Parts* Outside::Parts::current = nullptr;

Outside::Outside(Setup& setup) : parts_(std::make_unique<Parts>(setup)) {
    if (!setup.headless) watchForCrashes();
    onReportedError([](std::string_view text, ErrorKind kind) {
        if (Parts::current) Parts::current->crashes->error(std::string(text), kind == ErrorKind::escaped);
    });
}

Outside::~Outside() { finish(); }

void Outside::beforeReplies(double realSeconds) {
    parts_->mixer.update(realSeconds);
    if (parts_->isVirtual)
        parts_->owed.waitForAll(std::max(std::min(realSeconds, 1.), parts_->longestReplySeconds));
}

void Outside::pause() {
    parts_->mixer.pause();
    parts_->analytics->sessionEnds();
    settings().flush();
}

void Outside::resume() {
    parts_->mixer.resume();
    parts_->analytics->sessionBegins();
}

void Outside::finish() {
    if (std::exchange(parts_->isFinished, true)) return;
    parts_->analytics->sessionEnds();
    constexpr double longestSeconds = 3;
    if (parts_->web) parts_->web->finishPosts(longestSeconds);
    settings().flush();
}

void Outside::abandon() {
    parts_->isFinished = true;
    parts_->storage.forgetChanges();
}

int Outside::livingVoices() const { return parts_->mixer.voices(); }

namespace {

Outside::Parts& parts() {
    if (!Outside::Parts::current) throw std::logic_error("the outside world needs an engine");
    return *Outside::Parts::current;
}

}  // namespace

WebTransport& webTransport() {
    if (!parts().web) parts().web = std::make_unique<CurlTransport>(parts().owed);
    return *parts().web;
}

ContentSystem& content() {
    if (!parts().content) parts().content = std::make_unique<ContentSystem>();
    return *parts().content;
}

Workers& workers() { return parts().workers; }
StoreService& storeService() { return *parts().store; }
SocialService& socialService() { return *parts().social; }
AnalyticsService& analyticsService() { return *parts().analytics; }
CrashService& crashService() { return *parts().crashes; }

}  // namespace engine
