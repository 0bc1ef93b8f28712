#pragma once
// Slides up on a machine's screen to show the items just won, then down again, and is empty. Its owner places
// it at the lower edge of what hides it.
#include <functional>
#include <map>
#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/names.h"
#include "engine/routine.h"

class CollectionPopup : public Component {
public:
    static CollectionPopup& initWithSlotMachineIndex(Node& parent, int slotMachineIndex);
    // Each is shown once; `owned` counts those that are still to be credited, too.
    void setResourceIDs(const std::vector<std::string>& resourceIDs, std::map<std::string, int> owned = {});

    void slideUpWithDelegate(std::function<void()> onSlideUpComplete);
    void slideDown();
    Vec2 positionOfIconWithResourceID(
        const std::string& resourceID) const;  // in the world; unknown: the popup's own

private:
    void fill();
    void slideTo(float y, std::function<void()> done);
    int slotMachineIndex_ = 0;
    std::vector<std::string> resourceIDs_;
    std::map<std::string, int> owned_;
    std::map<std::string, Weak<Node>> icons_;
    Weak<Node> items_;
    float restY_ = 0;
    bool isUp_ = false;
};
