#pragma once
// The bars of the paged lobby. They follow the player's chips and level, the bonus wheel and the inbox, and
// open what belongs to them.
#include <string>

#include "engine/component.h"
#include "engine/names.h"

class TopHUD;
class BottomHUD;

class PagedLobbyBars : public Component {
public:
    static void openCollections(int slotMachineIndex);

protected:
    void started() override;

private:
    void addTopBar();
    void follow();
    void refresh();
    void showBonusWheel();
    Weak<TopHUD> topHUD_;
    Weak<BottomHUD> bottomHUD_;
};
