#pragma once
// The game data as the server sends it and the few rules that the server itself reads from it.
#include <filesystem>
#include <string>
#include <vector>

#include "base/json.h"

struct JackpotRule {
    std::string key;
    double seed = 0;         // what it starts from after a win
    double minimumBet = 0;   // for the tiers: the smallest total bet that plays for it
    std::string machineKey;  // for a machine's own jackpot
};

class GameDocument {
public:
    GameDocument() = default;
    // Reads the document as JSON or in its packed form. Throws when it cannot be read.
    explicit GameDocument(const std::filesystem::path& file);

    bool isLoaded() const { return !packed_.empty(); }
    const std::string& packed() const { return packed_; }  // as clients receive it

    const std::vector<std::string>& machineKeys() const { return machineKeys_; }
    double initialChips() const { return initialChips_; }
    double connectBonusChips() const { return connectBonusChips_; }
    // The same as the device pays by itself; 0 when there is none of that name.
    double periodicBonusChips(const std::string& name) const;
    const Json& itemPictures() const { return itemPictures_; }  // resource id -> file name
    // How machines are played that clients do not know of themselves: index -> row.
    const Json& machineRows() const { return machineRows_; }

    const std::vector<JackpotRule>& jackpots() const { return jackpots_; }
    // The tier that a total bet plays for; none below the lowest.
    const JackpotRule* tierForBet(double bet) const;
    const JackpotRule* jackpotOfMachine(std::string_view machineKey) const;

private:
    void readJackpots(const Json& document);

    std::string packed_;
    std::vector<std::string> machineKeys_;
    double initialChips_ = 0, connectBonusChips_ = 0;
    Json itemPictures_ = Json::object(), machineRows_ = Json::object(), periodicBonuses_ = Json::object();
    std::vector<JackpotRule> jackpots_;
};
