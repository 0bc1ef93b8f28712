#pragma once
// Coins and confetti that fly up from below the screen, slow down and fall: what makes a big win big. Ends
// with its node, or when the last piece has fallen.
#include <vector>

#include "base/random.h"
#include "engine/graphics.h"
#include "engine/names.h"

class CoinShower : public Component {
public:
    int pieces = 90;
    double seconds = 2.2;  // from the first piece to the last

protected:
    void started() override;
    void update(double seconds) override;
    void draw(Painter& painter) override;

private:
    struct Piece {
        double startsAt;
        Vec2 at, speed;  // from the middle of the lower edge
        int picture, turn;
    };
    Piece newPiece(int number);
    std::vector<Sprite> pictures_;
    std::vector<Piece> flying_;
    Random chance_{7};  // looks only: never the game's own source
    double time_ = 0;
};
