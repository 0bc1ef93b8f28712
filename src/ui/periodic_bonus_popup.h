#pragma once
// The player's timed bonuses: what is due, and what comes next. One button collects all that is due and
// closes it.
#include <string>
#include <vector>

#include "ui/pane.h"

class PeriodicBonusPopup : public Pane {
public:
    static void displayInstanceOnUserActivate();
    // Only when there is something worth stopping for.
    static void displayInstanceOnMachineEnter();
    static void displayInstanceOnSpinComplete();

    static std::vector<std::string> bonusKeysToShow();  // at most three, those that are due first

private:
    static void displayInstanceWithRewardKeys(const std::vector<std::string>& rewardKeys,
                                              const std::string& title, const std::string& subTitle);
    void handleCollectPressed();
    std::vector<std::string> rewardKeys_;
    std::vector<Weak<Node>> rows_;
};
