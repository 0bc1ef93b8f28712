#pragma once
// Lets the player pick a bet. The choice reaches the machine through GameHandler::OnBetChoose. Where bets
// play for the shared jackpot, MegaPJSelectionPane stands in its place.
#include <string>
#include <vector>

#include "base/json.h"
#include "dialogs/base_popup.h"
#include "engine/graphics.h"
#include "ui/bet_offer.h"

class ChooseBetDialogBox : public BasePopup {
public:
    Weak<Node> rows;  // a node for each row, the highest bet on top

    // `bets` ascending; the offer lies around `currentBet`. The row of `currentSelectedBet` is marked: on
    // fewer lines than all, what is played is no bet of the list.
    void setBetsInit(const std::vector<double>& bets, double currentBet, double currentSelectedBet);
    const std::vector<double>& bets() const { return bets_; }

private:
    void OnButtonClicked(int betIndex, double bet);

    std::vector<double> bets_;
};

void registerBetChooser();  // "ChooseBetDialog"
