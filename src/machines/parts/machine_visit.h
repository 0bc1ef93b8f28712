#pragma once
// What the lobby hands to a machine's screen: its data and all of its pictures, loaded and sorted by use.
// Nothing is loaded while the machine is played.
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/routine.h"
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

protected:
    void created() override;
    // The server hears of the play once a minute, and when the visit ends: little is lost with the device.
    Routine performSync();
    // One press closes one thing: the topmost popup, and without one `leave` is asked.
    void bindBackKey(std::function<void()> leave);
    // Back to the lobby and its music; `indexKey` names the machine in the report of the visit.
    void leaveMachine(const std::string& indexKey);

private:
    double startMachineTime_ = 0;
};

// The time of what a spin shows. Its parts follow each other without drift, and end at once when the player
// cuts it short, or when its time is up.
class ShowClock {
public:
    void begin();
    void limit(double seconds);         // from now on, until it begins anew
    detail::Wait part(double seconds);  // to await
    void cut() { isCut_ = true; }
    bool isCut() const;
    void end() { isOn_ = false; }
    bool isOn() const { return isOn_; }

private:
    double until_ = 0, end_ = 0;
    bool isCut_ = false, isOn_ = false;
};
