#include "data/record/player_fields.h"

#include <algorithm>
#include <stdexcept>

using enum Keeper;

const std::vector<PlayerField> playerFields = {
    {"XP", 0.0, serverAdds},
    {"chips", 0.0, serverAdds},
    {"playTime", 0.0, deviceOnly},
    {"freeSpins", 0, serverAdds},
    {"spins", 0, serverAdds},
    {"spinsSinceBonusWheel", 0, serverAdds},
    {"spinsSinceChipPurchase", 0, serverAdds},
    {"bonusReadyTime", 0.0, deviceDecides},  // later a date
    {"bonusWheelSuperCounter", 0, serverAdds},
    {"bonusWheelSuperSpins", 0, serverAdds},
    {"totalPurchases", 0.0, deviceReaches},
    {"tutorialComplete", false, deviceReaches},
    {"claimedMissedLevelUpRewards", false, deviceReaches},
    {"collections", Json::array(), deviceReaches},
    {"resources", Json::object(), serverAdds},
    {"slotMachines", Json::object(), eachMachine},
    {"maxBetDisabled", false, deviceOnly},
};

const std::vector<PlayerField> machineFields = {
    {"bonusPool", 0.0, serverAdds},
    {"bonuses", Json::array(), deviceDecides},
    {"bonusExpireTime", 0.0, deviceDecides},
    {"unlockPurchased", false, deviceReaches},
    {"spins", 0, serverAdds},
    {"bonused", false, deviceReaches},
    {"freespins", 0, deviceDecides},
    {"freeSpinsWinnings", 0, deviceDecides},
    {"freeSpinsBetAmountIndex", 0, deviceDecides},
    {"freeSpinModeType", 0, deviceDecides},
    {"progressiveJackpotStartTime", 0, deviceDecides},
    {"progressiveJackpotResetTime", 0, deviceDecides},
    {"reelSetName", "", deviceDecides},
    {"freeSpinMultiplier", 0, deviceDecides},
};

std::string PlayerField::deltaKey() const {
    std::string name = key;
    if (name[0] >= 'a') name[0] = static_cast<char>(name[0] - 'a' + 'A');
    return "delta" + name;
}

const PlayerField& counterNamed(std::string_view key, const std::vector<PlayerField>& fields) {
    const auto found = std::ranges::find(fields, key, &PlayerField::key);
    if (found == fields.end() || found->keeper != Keeper::serverAdds)
        throw std::invalid_argument("the record has no counter \"" + std::string(key) + "\"");
    return *found;
}

Json firstValues(const std::vector<PlayerField>& fields) {
    Json record = Json::object();
    for (const PlayerField& field : fields) record[field.key] = field.first;
    return record;
}
