#pragma once
// "RemoteConfig.json": what the operators change without a release: locked machines, how many machines the
// lobby has, where the content catalogues lie, and where players find help and the terms.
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
    std::string privacyPage, termsPage, supportAddress;  // the last may also be a mail address

    // None for "null": nothing changes. Error when the text is no such document.
    static std::optional<RemoteConfig> parse(std::string_view text);
    void storeAddresses() const;  // as settings of the same names; an empty one takes the earlier one back
};
