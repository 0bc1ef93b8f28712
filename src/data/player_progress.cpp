#include "data/player_progress.h"

#include <algorithm>

#include "data/game_economy.h"
#include "data/game_machines.h"
#include "data/live_ops.h"
#include "data/player_records.h"
#include "engine/errors.h"
#include "engine/names.h"

double PlayerProgress::XP() const { return counted("XP"); }

int PlayerProgress::levelFrom(int level) const {
    return GameEconomy::instance().playerLevelForXP(XP(), level);
}
int PlayerProgress::level() const {
    const GameEconomy& game = GameEconomy::instance();
    if (cachedLevel_ == 0 || cachedLevelDocument_ != game.documentNumber()) {
        cachedLevel_ = levelFrom(game.minPlayerLevel());
        cachedLevelDocument_ = game.documentNumber();
    }
    return cachedLevel_;
}

bool PlayerProgress::addXP(double deltaXP, int) {
    const GameEconomy& economy = GameEconomy::instance();
    const GameMachines& table = GameMachines::instance();
    const int oldLevel = level();
    double eventMultiplier = 1;
    if (const Json* event = LiveOps::instance().activeXPEvent())
        guarded("experience event", [&] { eventMultiplier = readDouble(*event, "multiplier", 1); });
    double experience = deltaXP * eventMultiplier * economy.deltaXPMultiplier();
    const auto cap = static_cast<float>(economy.deltaXPCap());
    if (cap > 0) experience = std::min(static_cast<float>(experience), cap);
    if (!isUsable(experience, "addXP")) return false;
    count("XP", experience);

    const int newLevel = experience >= 0 ? levelFrom(oldLevel) : levelFrom(economy.minPlayerLevel());
    cachedLevel_ = newLevel;
    if (newLevel <= oldLevel) return false;
    for (const std::string& key : table.slotMachineKeys()) {
        const int index = table.slotMachineIndexFromKey(key);
        if (isLockedAtLevel(index, oldLevel) && !isLockedAtLevel(index, newLevel)) {
            unlockedSlotMachineIndex = index;
            break;
        }
    }
    return true;
}

bool PlayerProgress::isSlotMachineLocked(int index) const { return isLockedAtLevel(index, level()); }
bool PlayerProgress::isClassicSlotMachineLocked(int index) const {
    return isClassicLockedAtLevel(index, level());
}
// Registry machines know no level: only a sale that sells the unlock closes them.
bool PlayerProgress::isLockedAtLevel(int index, int level) const {
    if (!GameMachines::instance().isGen2SlotMachine(index)) return isClassicLockedAtLevel(index, level);
    return LiveOps::instance().activePurchaseToUnlockEventForSlotMachine(index) &&
           !unlockPurchasedForSlotMachine(index);
}
bool PlayerProgress::isClassicLockedAtLevel(int index, int level) const {
    if (level >= GameMachines::instance().requiredPlayerLevelForSlotMachine(index)) return false;
    const LiveOps& events = LiveOps::instance();
    return !unlockPurchasedForSlotMachine(index) && !events.activeUnlockEventForSlotMachine(index) &&
           !events.activeJackpotEventForSlotMachine(index) && !events.activeParsEventForSlotMachine(index);
}
bool PlayerProgress::unlockPurchasedForSlotMachine(int index) const {
    const Json* machine = machineRecord(index);
    return machine && truthOf(*machine, "unlockPurchased");
}
void PlayerProgress::setUnlockPurchasedForSlotMachine(int index) {
    if (Json* machine = changeMachineRecord(index)) (*machine)["unlockPurchased"] = true;
}

std::vector<int> PlayerProgress::machinesSoldWith(const std::string& productId) const {
    const Json* sold = findMember(playerData_, "soldMachines");
    const Json* machines = sold ? findMember(*sold, productId) : nullptr;
    std::vector<int> indices;
    if (machines && machines->is_array())
        for (const Json& machine : *machines) indices.push_back(static_cast<int>(numberOf(&machine)));
    return indices;
}
void PlayerProgress::setMachinesSoldWith(const std::string& productId, const std::vector<int>& machines) {
    Json& sold = changeSyncedQuietly()["soldMachines"];
    if (!sold.is_object()) sold = Json::object();
    machines.empty() ? void(sold.erase(productId)) : void(sold[productId] = machines);
}
