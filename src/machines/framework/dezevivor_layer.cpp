#include "machines/framework/dezevivor_layer.h"

#include <algorithm>

#include "core/sound_controller.h"
#include "engine/tween.h"

namespace {

constexpr int mirroredReel = 1, wildReel = 2, reelInMirror = 3;
constexpr double expandSeconds = .45;

}  // namespace

// The strips show what was there before the wild grew.
Window DezeVivorGameLayer::landingWindow() const {
    const SpinResult& result = spin().result;
    Window window = result.window;
    if (spin().isFree())
        cutWindow(std::get<EgyptSheet>(spin().sheet->game).free, result.stops, window.rows, window);
    return window;
}

Routine DezeVivorGameLayer::showWins() {
    if (landingWindow() != spin().result.window) {
        co_await wait(ReelSpin::bounceSeconds);
        beginShow();
        copies_ = Node::create("Copies", &screen.reels->node(), filling());
        co_await expandWild();
        co_await mirrorReel();
        destroy(copies_);
    }
    co_await BaseGameLayer::showWins();
}

Routine DezeVivorGameLayer::expandWild() {
    const Window landed = landingWindow();
    const auto& cells = landed.cells[wildReel];
    const auto row = static_cast<int>(std::ranges::find(cells, wildSymbol(data().family())) - cells.begin());
    playSoundEffect("Sounds/symbol_sticky_wild");
    for (int to = 0; to < landed.rows; ++to) sendCopy(wildReel, row, wildReel, to, expandSeconds);
    empty(wildReel);
    co_await show.part(expandSeconds);
    showPaid(wildReel);
}

Routine DezeVivorGameLayer::mirrorReel() {
    const double seconds = spinStyle().mirrorSeconds;
    playSoundEffect("Sounds/symbol_walking_wild");
    for (int row = 0; row < data().rowCount(); ++row) sendCopy(mirroredReel, row, reelInMirror, row, seconds);
    empty(reelInMirror);
    co_await show.part(seconds);
    showPaid(reelInMirror);
}

void DezeVivorGameLayer::sendCopy(int fromReel, int fromRow, int toReel, int toRow, double seconds) {
    const ReelWindow& reels = *screen.reels;
    Node& copy =
        Node::create("Copy", copies_.get(), fixed(reels.cellSize(), reels.cellCentre(fromReel, fromRow)));
    add<Image>(copy, reels.reel(fromReel).symbolAt(fromRow).sprite()).keepsAspect = true;
    tweenAnchored(copy, reels.cellCentre(toReel, toRow), {.seconds = seconds, .ease = Ease::quadInOut});
}

void DezeVivorGameLayer::empty(int reel) {
    for (int row = 0; row < data().rowCount(); ++row) screen.reels->reel(reel).symbolAt(row).setSprite({});
}
