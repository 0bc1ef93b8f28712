#pragma once
// "RemoteConfig.json": what the operators change without a release: locked machines, how many machines the
// lobby has, and where the content catalogues lie.
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/json.h"

struct MachineInfo {
    int id = 0;  // machine index
    std::string name;
};

struct MachinesToLock {
    std::vector<MachineInfo> classicMachines, highRollerMachines;
    bool locks(int id, bool isClassicMachine) const;
};

struct URLInfo {
    std::string URL, catalogName;
};

struct AssetCatalogInfo {
    int catalogVersion = 0;
    URLInfo URLInfo_Prod;
    int maxSlotMachines = 0, maxClassicMachines = 0;  // "_MaxSlotMachines", "_MaxClassicMachines"
};

struct RemoteConfig {
    std::vector<AssetCatalogInfo> assetCatalogInfo;
    MachinesToLock machinesToLock;

    // None for "null": nothing changes. Error when the text is no such document.
    static std::optional<RemoteConfig> parse(std::string_view text);
};
