#include "engine/engine.h"

#include <chrono>
#include <stdexcept>
#include <thread>

#include "engine/background.h"
#include "engine/errors.h"
#include "engine/parts.h"
#include "engine/picture.h"

// What the memory library is told when the program starts. In large pages a big picture costs a few page
// faults in place of thousands, which can take longer than decoding it; few arenas keep them filled.
extern "C" {
extern const char* malloc_conf;
const char* malloc_conf = "thp:always,narenas:2";
// The library's door; absent under the sanitizers, which bring their own memory.
[[gnu::weak]] int mallctl(const char*, void*, std::size_t*, void*, std::size_t);
}

namespace engine {

namespace {

Engine* theEngine = nullptr;

// The library keeps what was freed for its next need, and a picture that is decoded leaves megabytes.
void giveMemoryBack() {
    constexpr const char* ofAllArenas = "arena.4096.purge";
    if (mallctl) mallctl(ofAllArenas, nullptr, nullptr, nullptr, 0);
}

}  // namespace

Engine& Engine::current() {
    if (!theEngine) throw std::logic_error("no engine runs");
    return *theEngine;
}
bool Engine::exists() { return theEngine != nullptr; }

Engine::Engine(Setup setup) : parts_(std::make_unique<Parts>()) {
    if (theEngine) throw std::logic_error("an engine runs already");
    if (!setup.random) setup.random = std::make_unique<Random>();
    parts_->setup = std::move(setup);
    if (parts_->setup.virtualClock) parts_->effects = Random(1);
    theEngine = this;
    try {
        parts_->outside = std::make_unique<Outside>(parts_->setup);
        parts_->display = std::make_unique<Display>(parts_->setup);
    } catch (...) {
        parts_->outside.reset();
        theEngine = nullptr;
        throw;
    }
}

Engine::~Engine() {
    Parts& parts = *parts_;
    if (parts.isKilled) {
        parts.world.abandonAll();
        parts.outside->abandon();
    } else {
        parts.world.destroyAll();
        parts.outside->finish();
    }
    parts.tweens = {};
    parts.display.reset();
    parts.outside.reset();
    dropDeliveries();
    forgetErrorListeners();
    theEngine = nullptr;
}

// ---- Frames

void Engine::step(double seconds) {
    Parts& parts = *parts_;
    ++parts.frame;
    parts.clock.advance(seconds, parts.inForeground);
    parts.routines.beginFrame();
    parts.readInput();
    parts.outside->beforeReplies(seconds);
    if (parts.inForeground) parts.runFrame();
    if (parts.quitAsked && !parts.hasQuit) parts.leave();
}

// What was needed for a moment only goes now and then, and its memory on a worker: that may take
// milliseconds.
void Engine::Parts::tidyUp() {
    constexpr std::uint64_t pauseFrames = 60, worthIt = 1 << 20;  // bytes
    if (frame % pauseFrames != 0) return;
    Picture::restAll();
    const std::uint64_t freed = Bitmap::freedBytes();
    if (freed - givenBack < worthIt) return;
    givenBack = freed;
    workers().run([] { return giveMemoryBack(), Workers::Result(); });
}

void Engine::Parts::runFrame() {
    runDeliveries();
    world.runStarts();
    world.runUpdates(clock.gameFrame);
    tweens.run(clock.gameFrame);
    routines.runDue();
    world.runLateUpdates(clock.gameFrame);
    display->answerBackKey();
    display->draw();
    routines.runFrameEnds();
    world.bury();
    scenes.change();
    tidyUp();
}

void Engine::Parts::readInput() {
    const Display::News news = display->readInput();
    if (news.paused) pause();
    if (news.resumed) resume();
    if (news.quit) quitAsked = true;
}

void Engine::Parts::pause() {
    if (!std::exchange(inForeground, false)) return;
    display->cancelPress();
    world.tellPaused();
    outside->pause();
}

void Engine::Parts::resume() {
    if (std::exchange(inForeground, true)) return;
    outside->resume();
    world.tellResumed();
}

void Engine::Parts::leave() {
    hasQuit = true;
    pause();
    world.tellQuitting();
}

int Engine::run() {
    using Steady = std::chrono::steady_clock;
    auto last = Steady::now();
    while (!isQuitting()) {
        const std::chrono::duration<double> frame(1. / parts_->framesPerSecond);
        std::this_thread::sleep_until(last + frame);
        const auto now = Steady::now();
        step(std::chrono::duration<double>(now - last).count());
        last = now;
    }
    return 0;
}

bool Engine::isQuitting() const { return parts_->quitAsked; }

void quit() { Engine::current().parts().quitAsked = true; }
void setFrameRate(int framesPerSecond) {
    Engine::current().parts().framesPerSecond = std::max(1, framesPerSecond);
}
Random& randomSource() { return *Engine::current().parts().setup.random; }
Random& effectsSource() { return Engine::current().parts().effects; }

LivingCounts livingCounts() {
    const Engine::Parts& parts = Engine::current().parts();
    LivingCounts counts;
    counts.nodes = parts.world.nodeCount();
    counts.components = parts.world.componentCount();
    counts.routines = parts.routines.count();
    counts.subscriptions = subscriptionCount();
    counts.tweens = parts.tweens.count();
    counts.voices = parts.outside->livingVoices();
    return counts;
}

}  // namespace engine
