#pragma once
// A component that writes down which hooks ran, and can do something in each.
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/errors.h"

namespace engine {

using Notes = std::vector<std::string>;

class Probe : public Component {
public:
    Probe(Notes& notes, std::string name) : notes_(notes), name_(std::move(name)) {}
    std::map<std::string, std::function<void()>> on;  // by the hook's name
    bool notesUpdates = false;

protected:
    void created() override { note("created"); }
    void enabled() override { note("enabled"); }
    void disabled() override { note("disabled"); }
    void started() override { note("started"); }
    void update(double) override { noteUpdate("update"); }
    void lateUpdate(double) override { noteUpdate("lateUpdate"); }
    void destroyed() override { note("destroyed"); }
    void paused() override { note("paused"); }
    void resumed() override { note("resumed"); }
    void quitting() override { note("quitting"); }

private:
    void noteUpdate(const char* hook) {
        if (notesUpdates || on.count(hook)) note(hook);
    }
    void note(const std::string& hook) {
        notes_.push_back(name_ + " " + hook);
        if (on.count(hook)) on[hook]();
    }
    Notes& notes_;
    std::string name_;
};

inline Notes take(Notes& notes) { return std::exchange(notes, {}); }

}  // namespace engine
