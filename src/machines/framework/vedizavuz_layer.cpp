#include "machines/framework/vedizavuz_layer.h"

#include "core/sound_controller.h"
#include "engine/tween.h"

namespace {

constexpr double halfTurnSeconds = .18;

}  // namespace

Window DevuveruzGameLayer::landingWindow() const {
    Window window = spin().result.window;
    cutWindow(std::get<VedizavuzSheet>(spin().sheet->game).reels, spin().result.stops, window.rows, window);
    return window;
}

Routine DevuveruzGameLayer::turnReels() {
    co_await BaseGameLayer::turnReels();
    const CellSet closed = findCells(landingWindow(), mysterySymbol(data().family()));
    if (closed.empty()) co_return;
    co_await wait(ReelSpin::bounceSeconds);
    co_await turnOver(closed);
}

Routine DevuveruzGameLayer::turnOver(CellSet cells) {
    const auto scaleTo = [&](float width) {
        for (int reel = 0; reel < data().reelCount(); ++reel)
            for (const int row : cells.rowsOn(reel))
                tweenScale(screen.reels->reel(reel).symbolAt(row).node(), {width, 1},
                           {.seconds = halfTurnSeconds, .ease = Ease::linear});
    };
    playSoundEffect("Sounds/symbol_sticky_wild");
    scaleTo(0);
    co_await wait(halfTurnSeconds);
    for (int reel = 0; reel < data().reelCount(); ++reel) showPaid(reel);
    scaleTo(1);
    co_await wait(halfTurnSeconds);
}
