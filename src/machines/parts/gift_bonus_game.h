#pragma once
// Three rounds of closed presents on a popup of their own: one pick a round, all prizes of the round open
// with it, doors close and open over the next. What the picks will bring is drawn before, whichever presents
// they open, and paid by the opener.
#include <functional>
#include <string>
#include <vector>

#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/routine.h"
#include "engine/widgets.h"

// One round; a prize is bet x multiplier / `presentUnit`. Once drawn, the first one is for the pick.
struct SetGiftObjects {
    std::string title, picture;
    std::vector<int> possibleWinRatioMultiplier;  // at least one for each present
};

class CollectItemsBonusGame : public Component {
public:
    static constexpr int gifts = 5;
    std::vector<SetGiftObjects> rounds;
    double CurrentBetAmount = 0;  // set by the opener, like the next
    double drawPrizes();          // once, before it starts: the sum of all picks
    std::function<void()> onMiniGameComplete;

    struct Gift {
        Weak<Button> button;
        Weak<Image> picture;
        Weak<Text> prize;  // hidden until a pick
    };
    std::vector<Gift> gift;
    Weak<Text> title, currentWinText, totalAmountWonText;
    Weak<Node> totalPanel, leftDoor, rightDoor;

    void OnSelectionClick(int currentButtonIndex);

protected:
    void started() override;

private:
    void showRound();
    Routine finishRound();
    Routine tweenAnimateDoors(double startDelay);
    double prizeOf(const SetGiftObjects& round, std::size_t place) const;

    double amountWonSoFar_ = 0;
    int CurrentIndex_ = 0;
    bool isPicked_ = false;
};

void registerGiftBonusGame();  // "Prefabs/Popups/SelectGiftBonusGame"
