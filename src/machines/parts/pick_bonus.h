#pragma once
// Presents on the reels, of which the player opens one. What is in it was drawn with the spin, so each of
// them shows the same prize. Lives over the reels until it is destroyed.
#include <string>
#include <vector>

#include "machines/parts/reel_window.h"

class PickBonus : public Component {
public:
    struct Prize {
        std::string amount, multiplier;  // this one stands above it, if there is any
    };
    // A button for each reel with a present.
    void offer(const ReelWindow& reels, const CellSet& presents, Prize prize);
    bool isOpened() const { return isOpened_; }

private:
    void open(Node& picked);
    static void leaveClosed(Button& present);
    std::vector<Weak<Button>> presents_;
    Prize prize_;
    bool isOpened_ = false;
};
