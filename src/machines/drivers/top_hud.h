#pragma once
// The bar at the top of the lobby and of every machine: chips, level, experience, jackpot, settings. It
// follows the wallet and the bet through the event hub and holds nothing of its own.
#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/routine.h"
#include "engine/widgets.h"

class TopHud : public Component {
public:
    Weak<Text> coinBalance, levelText, megaPJText;
    Weak<Image> xpLevelBar, megaPJBGImage, megaPJImage, megaPJBGLockedImage;
    std::vector<Sprite> megaPJAnimatingSprites, megaPJLabelSprites;  // label k - 1 for tier k
    Weak<GroupFader> canvasGroup;
    Weak<Button> settingButton, toolTipButton;
    std::vector<Weak<Button>> chooseBetButton;
    bool countsUp = false;  // new chips are counted up; a machine counts its own wins

    void LoadValues();
    void setValue(double value, double minValue, double maxValue);
    void changeJackpot(int jackpotLevel);
    void ToggleToolTip();

protected:
    void created() override;
    void started() override;

private:
    void OnSettingButtonClick();
    Routine animateBadge();
    void showChips(double chips);
    double shownChips_ = -1;
};

// Builds the bar into `root`. On a machine it has a home button and the jackpot's place; in the lobby
// neither.
struct TopBarOptions {
    bool onMachine = false;
    std::function<void()> back;
};
TopHud& buildTopBar(Node& root, const TopBarOptions& options);
