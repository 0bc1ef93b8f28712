#pragma once
// One machine's tile in the lobby: its picture, its lock with the level that opens it, and a mark while a
// classic machine's bonus pool runs. A tap zooms the picture and hands the machine to the lobby.
#include <string>

#include "engine/component.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/widgets.h"

class UISlotMachineSelector : public Component {
public:
    // Told by a classic machine whose bonus pool has begun.
    struct ShowBonusPoolIcon {
        int machineId = 0;
    };

    Weak<Image> SlotMachineIconImage, iconAnim, bonusPoolIcon;
    Weak<Node> lockedHolder;
    Weak<Text> UnlockLevel;
    Weak<Button> SlotmachineButton;
    int slotMachineIndex = 0;

    void LoadSlotMachineIcon(const std::string& key);
    void LockUnlockMachine();
    void CheckBonusTimer();
    bool isReady() const { return ready_; }

protected:
    void started() override;

private:
    void OnMachineSelected();
    bool ready_ = false;
};

Node& buildMachineTile(Node& parent, int slotMachineIndex);
