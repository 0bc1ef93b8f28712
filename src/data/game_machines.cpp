#include "data/game_machines.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/number_text.h"
#include "data/game_configuration_parts.h"

namespace {

const Json emptyRow = Json::object();

std::optional<std::string> optionalText(const Json& document, std::string_view key) {
    const Json* value = findMember(document, key);
    return value ? textForm(*value) : std::nullopt;
}

}  // namespace

std::optional<std::string> GameMachines::slotMachineKeyFromIndex(int index) const {
    const auto found = document_->positions.find(index);
    if (found == document_->positions.end()) return std::nullopt;
    return document_->machineKeys[found->second];
}
int GameMachines::slotMachineIndexFromKey(std::string_view key) const {
    const auto parts = split(key, '.');
    if (parts.size() != 2 || parts[1].size() < 11) return -1;
    return static_cast<int>(parseWhole(parts[1].substr(11)).value_or(0));
}
const Json& GameMachines::slotMachineForKey(std::string_view key) const {
    if (key.empty()) return emptyRow;
    const Json& row = neededMember(neededMember(document_->json, "slotMachines"), key);
    return row.is_object() ? row : emptyRow;
}
const Json& GameMachines::slotMachineForIndex(int index) const { return rowOf(index); }
const std::vector<std::string>& GameMachines::slotMachineKeys() const { return document_->machineKeys; }
int GameMachines::slotMachinePosition(int index) const {
    const auto found = document_->positions.find(index);
    return found == document_->positions.end() ? -1 : static_cast<int>(found->second);
}
int GameMachines::slotMachineCount() const { return static_cast<int>(document_->machineKeys.size()); }

std::vector<std::string> GameMachines::slotMachineKeysInGroup(int group) const {
    std::vector<std::string> keys;
    const Json* machines = objectMember(document_->json, "slotMachines");
    if (!machines) return keys;
    for (const auto& [key, row] : machines->items()) {
        const Json* value = findMember(row, "group");
        if (value && toInt(*value, "group") == group) keys.push_back(key);
    }
    return keys;
}
int GameMachines::slotMachineCountForGroup(int group) const {
    return static_cast<int>(slotMachineKeysInGroup(group).size());
}

std::string GameMachines::nameForSlotMachine(int index) const { return readText(rowOf(index), "name"); }
int GameMachines::sortOrderForSlotMachine(int index) const { return readInt(rowOf(index), "sortOrder"); }
int GameMachines::groupForSlotMachine(int index) const { return readInt(rowOf(index), "group"); }
std::string GameMachines::mechanicForSlotMachine(int index) const {
    return readText(rowOf(index), "mechanic");
}
std::optional<std::string> GameMachines::promoIconNameForSlotMachine(int index) const {
    return optionalText(rowOf(index), "promoIcon");
}
bool GameMachines::showHighStakesSashForSlotMachine(int index) const {
    return readBool(rowOf(index), "showHighStakesSash", false);
}
double GameMachines::defaultBetForSlotMachine(int index) const {
    return readDouble(rowOf(index), "defaultBet", 0);
}
int GameMachines::requiredPlayerLevelForSlotMachine(int index) const {
    return readInt(rowOf(index), "requiredPlayerLevel", 0);
}
int GameMachines::themeColorForSlotMachine(int index) const {
    const auto text = optionalText(rowOf(index), "themeColor");
    return text && !text->empty() ? toInt(*text, "themeColor") : 1;
}
bool GameMachines::noCollectionsForSlotMachine(int index) const {
    return readBool(rowOf(index), "noCollection", false);
}
bool GameMachines::playsAllLinesForSlotMachine(int index) const {
    return readBool(rowOf(index), "playsAllLines", false);
}
const Json* GameMachines::payLinesForSlotMachine(int index) const {
    const Json& row = rowOf(index);
    const Json& lines =
        row.contains("payLines") ? row["payLines"] : neededMember(document_->json, "payLines");
    return lines.is_array() ? &lines : nullptr;
}
const Json* GameMachines::requiredResourceChoicesForSlotMachine(int index) const {
    return listMember(rowOf(index), "requiredResourceChoices");
}
const Json* GameMachines::bonusGameItemsForSlotMachine(int index) const {
    return listMember(rowOf(index), "bonusGameItems");
}
const Json* GameMachines::bonusGamePointsForSlotMachine(int index) const {
    return listMember(rowOf(index), "bonusGamePoints");
}
const Json* GameMachines::additionalBonusGameDataForSlotMachine(int index) const {
    return objectMember(rowOf(index), "bonusGameData");
}
eBonusGameSetType GameMachines::bonusGameSetTypeForSlotMachine(int index) const {
    const auto hasEntries = [](const Json* list) { return list && !list->empty(); };
    if (hasEntries(bonusGameItemsForSlotMachine(index))) return kBonusGameItems;
    return hasEntries(bonusGamePointsForSlotMachine(index)) ? kBonusGamePoints : kBonusGameNA;
}
const Json* GameMachines::bonusGameSetElemsForSlotMachine(int index, eBonusGameSetType type) const {
    if (type == kBonusGameNA) return nullptr;
    const Json& elements =
        neededMember(rowOf(index), type == kBonusGameItems ? "bonusGameItems" : "bonusGamePoints");
    return elements.is_array() ? &elements : nullptr;
}

const Json* GameMachines::gen2SlotMachineDataForSlotMachine(int index) const {
    return objectMember(rowOf(index), "gen2data");
}
bool GameMachines::isGen2SlotMachine(int index) const {
    const Json* data = gen2SlotMachineDataForSlotMachine(index);
    return data && !data->empty();
}
std::optional<std::string> GameMachines::spinCodeForSlotMachine(int index) const {
    const Json* data = gen2SlotMachineDataForSlotMachine(index);
    return data ? optionalText(*data, "spinCode") : std::nullopt;
}
const Json* GameMachines::gen2InstancePropsForSlotMachine(int index) const {
    return objectMember(rowOf(index), "gen2InstanceProps");
}

const Json* GameMachines::progressiveJackpotDefForSlotMachine(int index) const {
    return objectMember(rowOf(index), "progressiveJackpot");
}
std::optional<std::string> GameMachines::progressiveJackpotKeyForSlotMachine(int index) const {
    const Json* definition = progressiveJackpotDefForSlotMachine(index);
    const auto key = definition ? optionalText(*definition, "redisKey") : std::nullopt;
    return key ? std::optional("ProgressiveJackpot." + *key) : std::nullopt;
}
int GameMachines::progressiveJackpotLinesForSlotMachine(int index) const {
    const Json* definition = progressiveJackpotDefForSlotMachine(index);
    return definition ? readInt(*definition, "lines", 0) : 0;
}
double GameMachines::progressiveJackpotLineBetForSlotMachine(int index) const {
    const Json* definition = progressiveJackpotDefForSlotMachine(index);
    return definition ? readDouble(*definition, "lineBet", 0) : 0;
}

// ---- Pay tables: the mechanic's own come first, then the machine's, then the document's.

const Json* GameMachines::getAllParsData() const {
    return objectOrNone(neededMember(document_->json, "parsData"));
}
const Json* GameMachines::getParsDataForSlotMachine(int index) const {
    const auto mechanic = optionalText(rowOf(index), "mechanic");
    if (!mechanic) return nullptr;
    return objectOrNone(neededMember(neededMember(document_->json, "parsData"), *mechanic));
}
const Json* GameMachines::parsEntry(int index, std::string_view key) const {
    const Json* pars = getParsDataForSlotMachine(index);
    for (const Json* holder : {pars, &rowOf(index), static_cast<const Json*>(&document_->json)}) {
        const Json* entry = holder ? findMember(*holder, key) : nullptr;
        if (entry) return entry;
    }
    return nullptr;
}
const Json* GameMachines::parsChoicesForSlotMachine(int index) const {
    const Json* choices = parsEntry(index, "parsChoices");
    if (!choices) throw DocumentError(fmt::format("machine {}: there are no \"parsChoices\"", index));
    return choices->is_object() ? choices : nullptr;
}
const Json* GameMachines::parsDecisionTableForSlotMachine(int index) const {
    const Json* table = parsEntry(index, "parsDecide");
    return table && table->is_array() ? table : nullptr;
}

// ---- Machine levels

const Json* GameMachines::level(int rowIndex, int index) const {
    const Json* levels = listMember(rowOf(index), "levels");
    if (!levels || levels->empty()) return nullptr;
    const int last = static_cast<int>(levels->size()) - 1;
    const Json& row = (*levels)[static_cast<std::size_t>(std::clamp(rowIndex, 0, last))];
    return row.is_object() ? &row : nullptr;
}
const Json* GameMachines::upgradesForSlotMachine(int index, int rowIndex) const {
    const Json* row = level(rowIndex, index);
    return row ? objectMember(*row, "upgrades") : nullptr;
}
const Json* GameMachines::requiredResourcesForSlotMachine(int index, int atLevel) const {
    const Json* row = atLevel > 0 ? level(atLevel - 1, index) : nullptr;
    return row ? objectMember(*row, "requiredResources") : nullptr;
}
const Json* GameMachines::bonusResourcesForSlotMachine(int index, int atLevel) const {
    const Json* row = atLevel > 0 ? level(atLevel - 1, index) : nullptr;
    return row ? objectMember(*row, "resources") : nullptr;
}
double GameMachines::levelUpBonusChipsForSlotMachine(int index, int atLevel) const {
    if (atLevel <= 0) return 0;
    const Json* rewards = bonusResourcesForSlotMachine(index, atLevel);
    return readDouble(rewards ? *rewards : emptyRow, "Resource.CasinoChips");
}
double GameMachines::jackpotMultiplierForSlotMachine(int index, int atLevel) const {
    const Json* upgrades = atLevel > 0 ? upgradesForSlotMachine(index, atLevel - 1) : nullptr;
    return 1 + (upgrades ? readDouble(*upgrades, "Upgrade.JackpotUpgrade", 0) : 0);
}

int GameMachines::freeSpinsForSlotMachine(int index, int atLevel, int withScatterSymbols) const {
    int freeSpins = 0;
    try {
        const std::string count = std::to_string(withScatterSymbols);
        freeSpins = readInt(neededMember(constants(), "scatterTable"), count);
        if (atLevel > 0) {
            const Json* upgrades = upgradesForSlotMachine(index, atLevel - 1);
            freeSpins += readInt(upgrades ? *upgrades : emptyRow, "Upgrade.FreeSpinsUpgrade");
        }
    } catch (const std::exception& error) {
        noteError(error);
    }
    return freeSpins;
}

// Unlike the other upgrades, a new pool's comes from the row of the level itself, not the one before it.
double GameMachines::startingBonusPoolChipsForSlotMachine(int index, int level) const {
    const double chips = readDouble(rowOf(index), "startingBonusPool");
    const Json* upgrades = level > 0 ? upgradesForSlotMachine(index, level) : nullptr;
    return chips + (upgrades ? readDouble(*upgrades, "Upgrade.BonusPoolUpgrade", 0) : 0);
}
