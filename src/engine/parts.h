#pragma once
// Private to the engine: what its own files share. Game code never includes this.
#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/display.h"
#include "engine/engine.h"
#include "engine/outside.h"
#include "engine/routines.h"
#include "engine/scenes.h"
#include "engine/tweens.h"
#include "engine/world.h"

namespace engine {

struct Clock {
    double game = 0, gameFrame = 0, real = 0, realFrame = 0;
    double scale = 1;
    double shiftedSeconds = 0;  // by a test that sets the device's clock

    void advance(double seconds, bool inForeground);
};

struct Engine::Parts {
    Setup setup;
    Random effects;
    Clock clock;
    std::uint64_t frame = 0;      // the running one, or the last one between frames
    std::uint64_t givenBack = 0;  // bytes of pictures
    bool inForeground = true, quitAsked = false, hasQuit = false;
    bool isKilled = false;  // by a test: nothing is told or written any more
    int framesPerSecond = 60;
    std::unique_ptr<Outside> outside;
    std::unique_ptr<Display> display;
    Routines routines;
    Tweens tweens;
    World world;
    Scenes scenes;

    void readInput();
    void pause();
    void resume();
    void leave();
    void runFrame();
    void tidyUp();
};

// Step 1: calls what `deliver` took since the last frame, in order of arrival.
void runDeliveries();
void dropDeliveries();

int subscriptionCount();

// For tests: log lines are kept instead of printed.
void keepLogLines(bool on);
std::vector<std::string> takeLogLines();
void forgetErrorListeners();

}  // namespace engine
