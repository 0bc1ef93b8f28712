#include "machines/parts/resting_life.h"

#include "core/screen_parts.h"
#include "engine/engine.h"

Routine RestingLife::live() {
    constexpr int movesForALight = 3;
    for (int move = 1;; ++move) {
        co_await wait(effectsSource().randomFloat(2, 4));
        if (!isAtRest()) continue;
        if (title && move % movesForALight == 0)
            runLightOver(title->node(), filling(64, 26, 64, 24));
        else
            moveSymbol();
    }
}

void RestingLife::moveSymbol() {
    ReelColumn& reel = reels->reel(effectsSource().randomInt(0, reels->reelCount()));
    reel.move(effectsSource().randomInt(0, reel.shape().rows));
}
