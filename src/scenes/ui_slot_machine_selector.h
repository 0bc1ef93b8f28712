#pragma once
// One machine's tile in the lobby: its picture, its lock with the level that opens it, and a mark while a
// classic machine's bonus pool runs. A tap hands the machine to the lobby.
#include <string>

#include "engine/component.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/widgets.h"
#include "scenes/lobby_touches.h"

class UISlotMachineSelector : public Component {
public:
    // Told by a classic machine whose bonus pool has begun.
    struct ShowBonusPoolIcon {
        int machineId = 0;
    };

    Weak<Image> SlotMachineIconImage, bonusPoolIcon;
    LockLook lock;
    Weak<DisplayPlayNowImageOnHover> playNow;
    Weak<Button> SlotmachineButton;
    int slotMachineIndex = 0;

    void LoadSlotMachineIcon(const std::string& key);
    void refresh();  // lock and mark, as they are now
    void LockUnlockMachine();
    void CheckBonusTimer();
    bool isReady() const { return ready_; }

protected:
    void started() override;

private:
    void showLock(const std::string& opensAt);
    void showCard();  // in place of a picture that the host lacks
    bool ready_ = false;
};

Node& buildMachineTile(Node& parent, int slotMachineIndex);
