#pragma once
// A machine's own sounds, loaded when it opens, so that none is loaded while it is played. A sound that its
// content lacks is silent, or the game's own in its place.
#include <functional>
#include <map>
#include <string>
#include <string_view>

#include "engine/audio.h"
#include "engine/scope.h"

class MachineSounds {
public:
    MachineSounds();  // the game's own sounds of every spin are there from now on, too

    // `keyOf` answers the content key of a sound's name.
    void load(const std::vector<std::string_view>& names,
              const std::function<std::string(std::string_view)>& keyOf);
    engine::Voice play(std::string_view name, std::string_view otherwise = {}) const;
    // On the machine's channel, until the buttons come back.
    void playMusic(std::string_view name, std::string_view otherwise) const;

private:
    std::map<std::string, engine::Sound, std::less<>> sounds_;
    engine::Scope scope_;
};
