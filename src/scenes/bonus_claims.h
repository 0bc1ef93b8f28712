#pragma once
// Gifts that a link into the game brings: daily and weekly bonus, promo code, a friend's gift. The server
// answers, the popup shows the outcome; chips are credited before anything is shown.
#include <string>

#include "base/json.h"
#include "dialogs/base_popup.h"
#include "engine/graphics.h"

enum class BonusType { DailyBonus, WeeklyBonus, PromoCode, FriendsBarGift };

class BonusClaim : public BasePopup {
public:
    Weak<Text> title, coinAmount, timePassedSinceLastClaim, remainingTimeForNextBonus, messagePopUpText;
    Weak<Node> claimBonusHolder, alreadyClaimedBonusHolder, messageHolder, failedHolder;

    void showPopUp(const std::string& response, BonusType type);
    // What the service behind reward links has sent.
    void showTeakPopUpMessage(const std::string& data);
    void OnClosePopup() override;

private:
    void credit(double chips);
    void showAlreadyClaimed(const Json& reply, BonusType type);
    void showGranted(double chips);
    void showOnly(const Weak<Node>& holder);
    bool isBalanceOld_ = false;  // the screens hear of new chips when the popup closes
};

// Reads the launch parameters and asks the server for what they name.
void consumeLaunchParameters();
// "[-][d.]hh:mm:ss[.fffffff]"
std::string timeSpanText(double seconds);

void registerBonusClaims();
