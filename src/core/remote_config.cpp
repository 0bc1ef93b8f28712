#include "core/remote_config.h"

#include <algorithm>

#include "engine/errors.h"
#include "engine/names.h"
#include "engine/storage.h"

namespace {

std::vector<MachineInfo> machineList(const Json& document, std::string_view key) {
    std::vector<MachineInfo> machines;
    for (const Json& entry : readList(document, key, Json::array())) {
        guarded("machine to lock", [&] {  // a bad one must not keep everybody from playing
            machines.push_back({readInt(entry, "id", 0), readText(entry, "name", "")});
        });
    }
    return machines;
}

AssetCatalogInfo catalogue(const Json& entry) {
    const Json place = readObject(entry, "URLInfo_Prod", Json::object());
    return {.catalogVersion = readInt(entry, "catalogVersion", 0),
            .URLInfo_Prod = {readText(place, "URL", ""), readText(place, "catalogName", "")},
            .maxSlotMachines = readInt(entry, "_MaxSlotMachines", 0),
            .maxClassicMachines = readInt(entry, "_MaxClassicMachines", 0)};
}

}  // namespace

bool MachinesToLock::locks(int id, bool isClassicMachine) const {
    return std::ranges::any_of(isClassicMachine ? classicMachines : highRollerMachines,
                               [id](const MachineInfo& machine) { return machine.id == id; });
}

std::optional<RemoteConfig> RemoteConfig::parse(std::string_view text) {
    if (parseJson(text).is_null()) return std::nullopt;
    const Json document = parseObject(text);
    const Json locks = readObject(document, "machinesToLock", Json::object());
    RemoteConfig config;
    config.machinesToLock = {machineList(locks, "classicMachines"), machineList(locks, "highRollerMachines")};
    for (const Json& entry : readList(document, "assetCatalogInfo", Json::array())) {
        config.assetCatalogInfo.push_back(catalogue(entry));
    }
    config.privacyPage = readText(document, "privacyPage", "");
    config.termsPage = readText(document, "termsPage", "");
    config.supportAddress = readText(document, "supportAddress", "");
    return config;
}

void RemoteConfig::storeAddresses() const {
    settings().setText("privacyPage", privacyPage);
    settings().setText("termsPage", termsPage);
    settings().setText("supportAddress", supportAddress);
}
