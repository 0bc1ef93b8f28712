#pragma once
// The device that a test or a measurement plays on: without a server, and with processes that may be killed.
#include <memory>

#include "data/data_links.h"
#include "data/player_files.h"

// Requests go nowhere, and nobody is signed in.
inline void playAlone() {
    const auto nobody = [](const auto&...) {};
    DataLinks& links = dataLinks();
    links.requests = {.getGameData = nobody,
                      .getPlayerAndGameDataForIdent = nobody,
                      .syncDataForPlayerWithToken = nobody,
                      .updateMobileData = nobody,
                      .getInboxForPlayerWithToken = nobody,
                      .getLiveOpsData = nobody,
                      .getGen2SlotMachinesData = nobody,
                      .getCurrentProgressiveJackpotData = nobody,
                      .getSaleData = nobody};
    links.signedInUser = [] { return FacebookUser(); };
}

// A new process, with a disk that takes nothing more from it once the answered value is false.
inline std::shared_ptr<bool> startProcess() {
    const auto isAlive = std::make_shared<bool>(true);
    Disk disk = Disk::device();
    disk.write = [write = disk.write, isAlive](const std::string& path, const std::string& text) {
        if (*isAlive) write(path, text);
    };
    disk.remove = [remove = disk.remove, isAlive](const std::string& path) {
        if (*isAlive) remove(path);
    };
    disk.move = [move = disk.move, isAlive](const std::string& from, const std::string& to) {
        if (*isAlive) move(from, to);
    };
    PlayerFiles::currentDisk() = disk;
    return isAlive;
}
