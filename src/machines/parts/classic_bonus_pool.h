#pragma once
// The bonus pool on a classic machine's screen: a meter with the collected symbols, the pool's chips and its
// countdown; the dialog that opens a pool, and the one that pays it. The machine waits while a dialog is
// open. The panel shows what it was given and pays nothing.
#include <array>
#include <vector>

#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/routine.h"
#include "engine/widgets.h"
#include "machines/parts/bonus_pool.h"

class ClassicBonusPoolsScript : public Component {
public:
    static constexpr int wheelLabels = 5;  // the won multiplier in the middle

    Weak<Node> title;  // of the machine: makes room for the meter
    Weak<Node> panelBonusPoolMeter, panelBonusPoolStartOrWonMainContainer;
    Weak<Node> panelBonusPoolStartBonusMidUI, panelBonusPoolWinBonusMidUI;
    Weak<Image> panelBonusPoolStartOrWonBG;
    Weak<Text> TF_BonusPoolMeterWin, TF_BonusPoolMeterTimer;
    std::array<Weak<Image>, classicReels> IMG_BonusPoolMeterList, IMG_BonusPoolStartBonusList;
    Weak<Text> TF_BonusPoolStartRules, TF_BonusPoolStartMaxWinXPossible;
    std::array<Weak<Text>, wheelLabels> TF_BonusPoolXWon;
    Weak<Text> TF_BonusPoolWonCoinsCollected, TF_BonusPoolTotalCoinsWon;
    Weak<Button> Btn_StartBonusPool, BtnCollectBonusWon;

    void setUp(int slotMachineIndex, std::vector<Sprite> bonusSprites);  // one for each reel

    void showBonusPoolMeterUI(const BonusPool& pool);
    void updateBonusPoolMeterUI(const BonusPool& pool);
    void hideBonusPoolMeterUI();
    bool isMeterShown() const { return panelBonusPoolMeter->isActive(); }
    // A symbol flies from its cell into the meter.
    void collectFrom(int reel, const Node& cell);

    void showBonusPoolStartDialog(const BonusPool& pool);
    void showBonusPoolWonDialog(const BonusPoolStep& step);
    void hideBonusPoolStartOrWonDialog();
    bool isDialogOpen() const { return panelBonusPoolStartOrWonMainContainer->isActive(); }

private:
    Routine updateBonusCountdown();
    void checkForUpdateBonusCountdown();
    void openDialog(const Node& content, std::string_view background);

    int slotMachineIndex_ = 0;
    std::vector<Sprite> bonusSprites_;
    BonusPool pool_;
    RoutineHandle updateRoutine_;
};

// The multipliers beside the won one on a wheel from 1 to 10.
std::array<int, ClassicBonusPoolsScript::wheelLabels> bonusWheelAround(int multiplier);

// The meter in `frame`, at its upper edge; the dialogs over everything in `root`.
ClassicBonusPoolsScript& addBonusPool(Node& root, Node& frame);
