#pragma once
// Vedizavuz: mystery symbols land closed, and turn over together once all reels rest.
#include "machines/framework/game_layer.h"

class DevuveruzGameLayer : public BaseGameLayer {
protected:
    Window landingWindow() const override;
    Routine turnReels() override;

private:
    Routine turnOver(CellSet cells);
};
