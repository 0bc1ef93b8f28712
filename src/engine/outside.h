#pragma once
// Private to the engine: its doors to the outside, opened and closed as one. Defines everything that
// storage.h, web.h, content.h, audio.h and services.h declare, and the four service getters of engine.h. The
// frame loop owns one of these and calls it; it needs only `deliver`, `log` and the clock in return.
#include <memory>

#include "engine/engine.h"

namespace engine {

class Outside {
public:
    // The first thing that an engine makes, before any node. Takes the setup's transport and services and
    // makes stand-ins for those that are none.
    explicit Outside(Setup& setup);
    // The last thing that goes, after all nodes and before the queue of `deliver`; the threads end here.
    // Calls `finish` when nobody did.
    ~Outside();

    // Step 1 of each frame, before the queue of `deliver` is emptied. On a virtual clock it waits for the
    // wire and for the threads, at most as long as the frame lasts or the setup says: a test's time never
    // runs ahead of a real reply.
    void beforeReplies(double realSeconds);
    // After the components' `paused` and before their `resumed`: sounds stand still, settings are flushed.
    void pause();
    void resume();
    // At exit, after the components' `quitting` and `destroyed`: what was posted still goes out (3 s at
    // most), then the settings are flushed.
    void finish();
    // For tests, before the destructor: as after a kill, nothing more is sent or written.
    void abandon();
    int livingVoices() const;

    struct Parts;

private:
    std::unique_ptr<Parts> parts_;
};

}  // namespace engine
