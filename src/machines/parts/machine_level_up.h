#pragma once
// Tells of a new level on a machine's screen and pays its reward when it goes, however it goes. The reward is
// owed from the moment the level rose, see SpinJournal.
#include <string>

#include "dialogs/base_popup.h"
#include "engine/graphics.h"

namespace Machine {  // the lobby's level-up dialog has the same name

class LevelUpDialogBox : public BasePopup {
public:
    Weak<Text> levelText, newMaxBetText, earneedReward;
    void LoadHighRollerValues(const std::string& highestBet);  // empty: it has not risen, so nothing names it
    void OnClosePopup() override;

protected:
    void created() override;
    void destroyed() override;

private:
    bool payReward();  // false: there was none, or it is paid
    int level_ = 0;
    double reward_ = 0;
};

}  // namespace Machine

// The reward that a new level brings; owed to the player as soon as the level is reached.
double levelUpReward();
Machine::LevelUpDialogBox& showMachineLevelUp(const std::string& highestBet);
std::vector<Sprite> prepareMachineLevelUp();  // reads its files, once; answers its pictures
void registerMachineLevelUp();                // "MachineLevelUp"
