#pragma once
// What the lobby hands to a machine's screen: its data and all of its pictures, loaded and sorted by use.
// Nothing is loaded while the machine is played.
#include <map>
#include <memory>
#include <vector>

#include "engine/component.h"
#include "engine/names.h"
#include "engine/sprite.h"
#include "machines/data/themes/machine_art.h"

class BaseSlotMachineData;
class ClassicFiveReelsSlotMachineData;

struct MachineVisit {
    int slotMachineIndex = 0;
    std::shared_ptr<BaseSlotMachineData> slotMachineData;                              // registry machines
    std::shared_ptr<ClassicFiveReelsSlotMachineData> classicFiveReelsSlotMachineData;  // classic ones

    // In the order of the machine's list; a picture that could not be had keeps its place, empty.
    std::map<ArtRole, std::vector<Sprite>> art;
    Sprite picture(ArtRole role, std::size_t index = 0) const {
        const auto found = art.find(role);
        return found == art.end() || index >= found->second.size() ? Sprite{} : found->second[index];
    }
    const std::vector<Sprite>& pictures(ArtRole role) const {
        static const std::vector<Sprite> none;
        const auto found = art.find(role);
        return found == art.end() ? none : found->second;
    }
};

// The screen of a machine; its template makes it, the lobby gives it the visit before it starts, and it
// destroys its own node when the player leaves.
class MachineScreen : public Component {
public:
    MachineVisit visit;
};
