#pragma once
// The chip store: a row for each pack of the current buy page. A bought pack is credited whether or not the
// page still stands.
#include <string>

#include "dialogs/base_popup.h"
#include "engine/graphics.h"

class BuyChipsPopup : public BasePopup {
public:
    Weak<Node> content, rowParent, loader;
    Weak<Image> machineImage;

protected:
    void started() override;

private:
    void LoadChipsRow();
    void LoadMachineIcon();
    std::vector<int> promised_;  // machines that any pack opens, as the page says
};

std::string priceText(const std::string& sku);  // the store's own price where it has one

// A bought super spin, once for each purchase.
void creditSuperSpin(const std::string& transactionID);
// Goods that an earlier run paid for and did not live to see. False: nothing of ours, or not known any more.
bool creditEarlierPurchase(const std::string& productId, const std::string& transactionID);

// Buys a pack, which also opens these machines, and credits it; `bought` is called once the chips are in the
// wallet, and tells the screens.
void buyChipPack(const std::string& sku, const std::vector<int>& opens, const std::function<void()>& bought);

void registerChipStore();
