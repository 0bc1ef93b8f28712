#pragma once
// The top bar of the code-built screens: chips, level and experience, the shared jackpot, settings. It
// follows what its screen tells it to.
#include <array>

#include "ui/bars.h"
#include "ui/chip_counter.h"
#include "ui/mega_pj_display.h"

// The player's level on an icon beside the way to the next one.
class LevelAndXPBar : public Component {
public:
    static LevelAndXPBar& levelAndXPBarWithLevel(Node& parent, int level, double XP, double minXP,
                                                 double maxXP);
    void setLevel(int level, double XP, double minXP, double maxXP);

private:
    Weak<UI::ProgressBar> XPBar_;
    Weak<Text> level_;
};

// Five stars: the player's level on a machine.
class LevelIndicator : public Component {
public:
    static LevelIndicator& levelIndicatorWithSlotMachineIndex(Node& parent, int slotMachineIndex,
                                                              float starSpacing);
    void update();

private:
    using Component::update;
    int slotMachineIndex_ = 0;
    std::array<Weak<Image>, 5> stars_;
};

class TopHUD : public Component {
public:
    static TopHUD& topHUDWithInitialChipCount(Node& parent, double initialChipCount);

    Weak<ChipCounter> chipCounter;
    Weak<MegaPJDisplay> megaPJDisplay;
    Weak<Button> backButton;  // hidden, unless its screen shows it

    void updatePlayerLevelAndXP();
    void disableButtons() { setTakingTaps(false); }
    void enableButtons() { setTakingTaps(true); }

private:
    void build(Node& bar, double chips);
    void setTakingTaps(bool on);
    Weak<LevelAndXPBar> levelBar_;
    Weak<Button> settingsButton_;
};
