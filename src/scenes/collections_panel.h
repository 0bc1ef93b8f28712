#pragma once
// The collections panel: one machine at a time, what its next level gives, and the items that it still asks
// for. With all of them the level can be redeemed.
#include <array>
#include <string>
#include <vector>

#include "dialogs/base_popup.h"
#include "engine/graphics.h"
#include "ui/collection_items.h"

// One item of the next level: its picture, and how many of it the player has.
class CollectionBox : public Component {
public:
    Weak<Image> resourceImage, checkIcon;
    Weak<Text> countLabel;
    Weak<Node> readyLabel;

    void show(const CollectionItem& item);
};

class CollectionsScript : public BasePopup {
public:
    static constexpr int starCount = 5;
    Weak<Image> slotMachineIcon, backgroundBox;
    std::array<Weak<Image>, starCount> stars;
    Weak<Text> machineName, jackpotLabel, freeSpinsLabel, bonusChipsLabel, unlockLevelLabel;
    Weak<Node> unlockLevelOverlay, maxedOutRewards, notMaxedOutRewards, boxes, howToHint;
    Weak<Button> redeemButton, prevSlotMachineButton, nextSlotMachineButton;
    int slotMachineIndex = 0;  // the machine shown first

    void updateDialogBox();
    void onRedeemClick();

protected:
    void started() override;

private:
    void listMachines();
    void loadIcon();
    void showNextLevel(const CollectionLevel& next);
    void showItems(const std::vector<CollectionItem>& items);
    void page(int direction);
    int neighbour(int direction) const;  // -1: none

    std::vector<int> slotMachineIndices_;
    int displayIndex_ = -1;
};

void registerCollections();
