#pragma once
// The bar at the top of the lobby and of every machine: chips, level, experience, settings. It follows
// the wallet through the event hub. Nobody else writes into its labels.
#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/routine.h"
#include "engine/widgets.h"

class TopHud : public Component {
public:
    Weak<Text> coinBalance, levelText;
    Weak<Image> xpLevelBar;
    Weak<GroupFader> canvasGroup;
    Weak<Button> settingButton, buyButton;
    bool countsUp = false;  // new chips are counted up; a machine says itself when it counts

    void LoadValues();
    void showWallet(double seconds);            // counts up to it, with its sound
    void holdChips() { areChipsHeld_ = true; }  // until `showWallet`: a large win is counted up first
    void enableButtons(bool on);                // settings and store
    void setValue(double value, double minValue, double maxValue);

protected:
    void created() override;
    void started() override;

private:
    void OnSettingButtonClick();
    void showChips(double seconds, const char* sound);
    double wantedChips_ = -1;
    bool hasShownChips_ = false, areChipsHeld_ = false;
};

// Builds the bar into `root`. On a machine it has a home button.
struct TopBarOptions {
    bool onMachine = false;
    std::function<void()> back;
};
TopHud& buildTopBar(Node& root, const TopBarOptions& options);
