#pragma once
// The top bar of the code-built screens: chips, level and experience, the shared jackpot, settings. It
// follows what its screen tells it to.
#include "paged_lobby/bars.h"
#include "paged_lobby/chip_counter.h"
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
