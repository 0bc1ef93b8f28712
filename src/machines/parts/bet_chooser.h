#pragma once
// Lets the player pick a bet by the jackpot tier that it plays for. The choice reaches the machine through
// GameHandler::OnBetChoose. A game without tiers offers plain bets.
#include <string>
#include <vector>

#include "base/json.h"
#include "dialogs/base_popup.h"
#include "engine/graphics.h"
#include "engine/routine.h"

// The bets that the chooser offers, ascending: of all below the first tier, the smallest one that reaches
// each tier, and the bet in play, the five around the last.
std::vector<double> offeredBets(const std::vector<double>& bets, const std::vector<double>& tierMinimums,
                                double inPlay);

class ChooseBetDialogBox : public BasePopup {
public:
    static constexpr int rowCount = 5;
    Weak<Node> rows;  // a node for each row, the highest bet on top

    // `bets` ascending; the offer lies around `currentBet`. The row of `currentSelectedBet` is marked: on
    // fewer lines than all, what is played is no bet of the list.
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
