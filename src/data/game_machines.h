#pragma once
// The machine table. Machines are named by index; one that the document does not list reads as an empty row.
// Part of GameData.
#include <optional>
#include <string>
#include <vector>

#include "data/game_configuration.h"

enum eBonusGameSetType { kBonusGameNA = 0, kBonusGameItems = 1, kBonusGamePoints = 2 };

class GameMachines : public virtual GameConfiguration {
public:
    static const GameMachines& instance();

    std::optional<std::string> slotMachineKeyFromIndex(int index) const;
    int slotMachineIndexFromKey(std::string_view key) const;
    const Json& slotMachineForKey(std::string_view key) const;
    const Json& slotMachineForIndex(int index) const;
    const std::vector<std::string>& slotMachineKeys() const;  // in the document's order
    int slotMachinePosition(int index) const;                 // in that list; -1: not there
    int slotMachineCount() const;
    std::vector<std::string> slotMachineKeysInGroup(int group) const;
    int slotMachineCountForGroup(int group) const;
    std::string nameForSlotMachine(int index) const;
    int sortOrderForSlotMachine(int index) const;
    int groupForSlotMachine(int index) const;
    std::string mechanicForSlotMachine(int index) const;
    std::optional<std::string> promoIconNameForSlotMachine(int index) const;
    bool showHighStakesSashForSlotMachine(int index) const;
    double defaultBetForSlotMachine(int index) const;
    int requiredPlayerLevelForSlotMachine(int index) const;
    int themeColorForSlotMachine(int index) const;
    bool noCollectionsForSlotMachine(int index) const;
    bool playsAllLinesForSlotMachine(int index) const;  // its player may not choose fewer
    const Json* payLinesForSlotMachine(int index) const;
    const Json* requiredResourceChoicesForSlotMachine(int index) const;
    const Json* bonusGameItemsForSlotMachine(int index) const;
    const Json* bonusGamePointsForSlotMachine(int index) const;
    const Json* additionalBonusGameDataForSlotMachine(int index) const;
    eBonusGameSetType bonusGameSetTypeForSlotMachine(int index) const;
    const Json* bonusGameSetElemsForSlotMachine(int index, eBonusGameSetType type) const;
    const Json* gen2SlotMachineDataForSlotMachine(int index) const;
    bool isGen2SlotMachine(int index) const;
    std::optional<std::string> spinCodeForSlotMachine(int index) const;
    const Json* gen2InstancePropsForSlotMachine(int index) const;
    const Json* progressiveJackpotDefForSlotMachine(int index) const;
    std::optional<std::string> progressiveJackpotKeyForSlotMachine(int index) const;
    int progressiveJackpotLinesForSlotMachine(int index) const;
    double progressiveJackpotLineBetForSlotMachine(int index) const;
    const Json* getAllParsData() const;
    const Json* getParsDataForSlotMachine(int index) const;
    const Json* parsChoicesForSlotMachine(int index) const;
    const Json* parsDecisionTableForSlotMachine(int index) const;

    // Machine levels: level L of a machine is row L - 1.
    const Json* level(int rowIndex, int index) const;
    const Json* upgradesForSlotMachine(int index, int rowIndex) const;
    const Json* requiredResourcesForSlotMachine(int index, int atLevel) const;
    const Json* bonusResourcesForSlotMachine(int index, int atLevel) const;
    double levelUpBonusChipsForSlotMachine(int index, int atLevel) const;
    double jackpotMultiplierForSlotMachine(int index, int atLevel) const;
    int freeSpinsForSlotMachine(int index, int atLevel, int withScatterSymbols) const;
    double startingBonusPoolChipsForSlotMachine(int index, int level) const;

private:
    const Json* parsEntry(int index, std::string_view key) const;
};
