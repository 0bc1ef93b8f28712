#pragma once
// The bars of the paged lobby. They follow the player's chips and level, the bonus wheel, the inbox and the
// shared jackpot, and open what belongs to them.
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
    void progressiveJackpotDataUpdated();  // the latest winner and the plain badge take turns
    Weak<TopHUD> topHUD_;
    Weak<BottomHUD> bottomHUD_;
};
