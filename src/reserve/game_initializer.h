#pragma once
// A scene's set-up as a list of steps, one after the other. A step that fails is run again.
#include <vector>

#include "engine/component.h"
#include "engine/event.h"
#include "engine/names.h"
#include "engine/routine.h"

// One step: begins with `init` and says once how it went.
class BaseController : public Component {
public:
    Event<bool> completed;
    virtual void init() = 0;

protected:
    void initializationCompleted(bool isSuccess) { completed.raise(isSuccess); }
};

// Without network it asks the player, and fails when told to try again.
class InternetCheck : public BaseController {
public:
    bool isInternetEnabled = true;  // off: always succeeds
    void init() override;

private:
    void showNoConnection();
    Routine retryConnection();
};

class GameInitializer : public Component {
public:
    std::vector<Weak<BaseController>> initializeObjects;
    Event<> sceneInitcompleted;  // all steps have succeeded

protected:
    void started() override;

private:
    Routine begin();
    void initializeNext();
    void initCompleted(bool isSuccess);
    std::size_t current_ = 0;
    Subscription listening_ = 0;
};
