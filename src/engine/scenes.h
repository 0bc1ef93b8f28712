#pragma once
// Private to the engine: which scene is there, and which one waits to come.
#include <cstdint>
#include <string>

#include "engine/templates.h"

namespace engine {

class Scenes {
public:
    SceneLoad load(const std::string& name, bool activateAtOnce);
    void change();  // in step 8
    double progress(int id) const;
    void allow(int id);
    const std::string& current() const { return current_; }

private:
    std::string current_, next_;
    int lastId_ = 0;
    bool waits_ = false, allowed_ = false;
    std::uint64_t askedInFrame_ = 0;
};

}  // namespace engine
