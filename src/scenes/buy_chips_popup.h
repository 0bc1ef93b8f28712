#pragma once
// The chip store: a row for each pack of the current buy page. A bought pack is credited whether or not the
// page still stands.
#include <string>

#include "dialogs/base_popup.h"
#include "engine/graphics.h"

class BuyChipsPopup : public BasePopup {
public:
    Weak<Node> content, rowParent;

protected:
    void started() override;

private:
    void LoadChipsRow();
};

// Buys a pack and credits it; `close` is called once the chips are in the wallet.
void buyChipPack(const std::string& sku, std::function<void()> close);

void registerChipStore();
