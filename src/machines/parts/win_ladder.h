#pragma once
// The ladder of a large win: BIG slams in, and where the count passes their amounts SUPER and MEGA follow,
// each with its letters, light, coins and sound. One count leads all that shows the amount. Lives on its
// overlay, which goes at the end.
#include <limits>

#include "engine/audio.h"
#include "engine/event.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "fx/visual_effect.h"

struct WinAmounts {
    double won = 0, shownBefore = 0;  // of it: the count goes on from there
    // From where on it is more than a big one.
    double superFrom = std::numeric_limits<double>::infinity(), megaFrom = superFrom;
    bool isJackpot = false;  // the shared one: a step by itself
};

class WinLadder : public Component {
public:
    explicit WinLadder(const WinAmounts& amounts) : amounts_(amounts) {}

    Event<double> counted;  // each amount that is shown; the last one is what was won
    // To the last step and the whole amount. False: it is there already.
    bool jumpToEnd();

protected:
    void created() override;
    void update(double seconds) override;
    void destroyed() override { stop(music_, 1.2); }

private:
    double amountFrom(int step) const;
    int firstStep() const;
    int lastStep() const;
    double lastsFor() const;
    double countsUntil(int step) const;
    void climb(int step);
    void strike();  // its letters land
    void showAmount(double amount);
    void showWhole();  // the count has ended

    WinAmounts amounts_;
    double time_ = 0, shown_ = -1;
    double strikesAt_ = 0;
    int step_ = -1;
    bool hasStruck_ = false, isWhole_ = false;
    Weak<Node> light_, coins_, letters_;
    std::vector<Weak<Node>> scene_;  // what shakes
    Weak<VQ_VisualEffect> shownLight_, shownLetters_, passedLetters_, shownCoins_, rise_;
    Weak<Text> amount_;
    Voice music_;
};

std::vector<Sprite> prepareWinLadder();  // reads its files now; answers the pictures
