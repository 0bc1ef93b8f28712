#pragma once
// DezeVivor: in free spins a wild on the middle reel grows until it fills it, and the reel before it shows in
// the mirror behind it.
#include "machines/framework/game_layer.h"

class DezeVivorGameLayer : public BaseGameLayer {
protected:
    Window landingWindow() const override;
    Routine showWins() override;

private:
    Routine expandWild();
    Routine mirrorReel();
    // Moves a copy of what a cell shows to another one, over the reels.
    void sendCopy(int fromReel, int fromRow, int toReel, int toRow, double seconds);
    void empty(int reel);  // until it shows what is paid

    Weak<Node> copies_;
};
