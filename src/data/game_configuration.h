#pragma once
// The game's configuration document, which every part of GameData reads. It is divided by subject, and each
// part has a header and an `instance` of its own: a file that asks for bets includes "data/game_economy.h"
// and is not compiled again when the machine table learns something new.
//
// Reading: a number may come as a number or as text. An accessor without a default throws DocumentError when
// its key is absent; one with a default throws only when a present value cannot be read. A pointer answered
// here is "none" when null and valid until the next document update: use it, never keep it.
#include <memory>
#include <string_view>

#include "base/json.h"
#include "engine/scope.h"

class GameConfiguration {
public:
    static const GameConfiguration& instance();
    static bool exists();  // asks without creating

    const Json& getGameData() const;
    const Json* getDictForKey(std::string_view key) const;
    int version() const;
    int documentNumber() const { return documentNumber_; }  // another one: everything may have changed
    static bool debugFeaturesEnabled();                     // outcome-forcing controls: never in a release

protected:
    GameConfiguration();
    ~GameConfiguration();
    struct Document;  // the configuration with everything derived from it; replaced as a whole

    const Json& rowOf(int index) const;
    const Json& constants() const;

    engine::Scope scope_;  // a reply after a reset does nothing
    int documentNumber_ = 0;
    std::unique_ptr<Document> document_;
};
