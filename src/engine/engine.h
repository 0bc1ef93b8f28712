#pragma once
// The engine itself: made once by main or by a test, it owns the nodes and runs the frames.
//
// One frame: 1 input, then replies in order of arrival · 2 `started` of newly active components · 3 `update`
// hooks in order of creation, then tweens · 4 due routines in the order in which they were started · 5
// `lateUpdate` hooks, then the back key · 6 drawing · 7 end-of-frame routines · 8 destroyed objects go, scene
// changes happen.
#include <functional>
#include <memory>
#include <string>

#include "base/random.h"
#include "engine/geometry.h"
#include "engine/services.h"
#include "engine/web.h"

namespace engine {

struct Setup {
    std::string dataFolder, cacheFolder,
        assetFolder;  // each ends in "/"; cache: below the data folder when empty
    std::string title = "Slots";
    Vec2 window{1366, 768};
    bool headless = false;            // draws into a picture, opens no window and no sound device
    bool virtualClock = false;        // time moves only by `step`, and effects look the same each time
    double longestReplySeconds = 0;   // of a virtual clock: so long a frame waits for replies, if need be
    double startUtc = 1'700'000'000;  // of a virtual clock
    int zoneOffsetSeconds = 0;        // of a virtual clock
    std::unique_ptr<Random> random;   // the system's when none
    std::function<void(const std::string& folder)> force;  // its files onto the disk; the system's when none
    std::unique_ptr<WebTransport> web;                     // real requests when none
    std::unique_ptr<StoreService> store;                   // stand-ins when none
    std::unique_ptr<SocialService> social;
    std::unique_ptr<AnalyticsService> analytics;
    std::unique_ptr<CrashService> crashes;
};

class Engine {
public:
    explicit Engine(Setup setup);
    ~Engine();  // destroys all objects with their hooks, then flushes the settings
    static Engine& current();
    static bool exists();

    int run();                  // frames until the player or the game quits
    void step(double seconds);  // one whole frame
    bool isQuitting() const;

    struct Parts;  // what the engine's own files share
    Parts& parts() { return *parts_; }

private:
    std::unique_ptr<Parts> parts_;
};

void quit();  // as if the window had been closed
void setFrameRate(int framesPerSecond);
Random& randomSource();   // decides over goods, and over nothing else
Random& effectsSource();  // for what only looks different
// What the engine's services answer with; never none while an engine exists.
StoreService& storeService();
SocialService& socialService();
AnalyticsService& analyticsService();
CrashService& crashService();

// For tests: how many still live.
struct LivingCounts {
    int nodes = 0, components = 0, routines = 0, subscriptions = 0, tweens = 0, voices = 0;
};
LivingCounts livingCounts();

}  // namespace engine
