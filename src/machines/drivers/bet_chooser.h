#pragma once
// Lets the player pick a bet by the jackpot tier that it plays for. The choice reaches the machine through
// GameHandler::OnBetChoose. A game without tiers offers plain bets.
#include <string>
#include <vector>

#include "base/json.h"
#include "dialogs/base_popup.h"
#include "engine/graphics.h"
#include "engine/routine.h"

// The bets that the chooser offers, at most five, ascending: all below the first tier, then the smallest one
// that reaches each tier. `mustOffer` is among them, unless only what suits the wallet may play for jackpots.
std::vector<double> offeredBets(const std::vector<double>& bets, const std::vector<double>& tierMinimums,
                                double mustOffer, bool restricted);

class ChooseBetDialogBox : public BasePopup {
public:
    static constexpr int rowCount = 5;
    Weak<Node> rows;  // a node for each row, the highest bet on top

    // `bets` ascending; `currentBet` is to be offered, `currentSelectedBet` is the one in play.
    void setBetsInit(const std::vector<double>& bets, double currentBet, double currentSelectedBet);
    const std::vector<double>& bets() const { return bets_; }

private:
    void fillRow(Node& row, int position);
    int tierOf(double bet) const;
    void OnButtonClicked(int jackpotIndex, int betIndex, double bet);
    Routine changeLook(Weak<Image> card);
    Routine tick(std::string jackpotKey, Weak<Text> text);

    std::vector<double> bets_;
    double currentSelectedBetAmount_ = 0;
};

void registerBetChooser();  // "ChooseBetDialog"
