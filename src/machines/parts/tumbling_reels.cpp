#include "machines/parts/tumbling_reels.h"

#include <algorithm>

#include "core/sound_controller.h"
#include "engine/clock.h"
#include "fx/visual_effect_manager.h"

namespace {

constexpr double reelDelay = .08, burstSeconds = .28;

void tellMusic(bool areTurning) {
    if (auto* controller = SoundController::instance()) controller->turnReels(areTurning);
}

}  // namespace

void TumblingReels::build(std::string burstEffect) {
    burstEffect_ = std::move(burstEffect);
    prepareEffects({burstEffect_});
    window_ = *get<ReelWindow>(node());
    bursts_ = Node::create("Bursts", &node(), filling());
    for (int reel = 0; reel < window_->reelCount(); ++reel) {
        auto& falling = add<ReelTumble>(window_->reel(reel).node());
        falling.landed.subscribe(*this, [this] { soundLanding(); });
        reels_.emplace_back(falling);
    }
}

// What falls at the same time is one sound: together they would only be louder.
void TumblingReels::soundLanding() {
    constexpr double apart = .06;
    if (time() - lastLanding_ < apart) return;
    lastLanding_ = time();
    playSoundEffect("Sounds/tumble_land");
}

Routine TumblingReels::tumble(std::vector<CascadeStep> windows) {
    tellMusic(true);
    replaceAll(windows.front().window);
    co_await untilTheyLie();
    for (std::size_t next = 1; next < windows.size(); ++next) {
        co_await showWindow(next - 1);
        window_->lightsOff();
        burst(windows[next - 1].removed);
        co_await wait(burstSeconds);
        fillGaps(windows[next - 1].removed, windows[next].window);
        co_await untilTheyLie();
    }
    tellMusic(false);
}

std::vector<std::vector<int>> TumblingReels::columnsOfAll(const std::vector<CascadeStep>& windows) const {
    std::vector<std::vector<int>> all;
    for (const CascadeStep& step : windows)
        for (std::vector<int>& column : columnsOf(step.window)) all.push_back(std::move(column));
    return all;
}

Routine TumblingReels::untilTheyLie() {
    co_await until(
        [this] { return std::ranges::none_of(reels_, [](const auto& reel) { return reel->isMoving(); }); });
}

void TumblingReels::replaceAll(const Window& window) {
    const auto columns = columnsOf(window);
    for (std::size_t reel = 0; reel < reels_.size(); ++reel)
        reels_[reel]->replace(columns[reel], reelDelay * static_cast<double>(reel));
}

void TumblingReels::fillGaps(const CellSet& gaps, const Window& window) {
    const auto columns = columnsOf(window);
    for (std::size_t reel = 0; reel < reels_.size(); ++reel)
        if (gaps.reels[reel]) reels_[reel]->fillGaps(gaps.reels[reel], columns[reel]);
}

void TumblingReels::burst(const CellSet& cells) {
    playSoundEffect("Sounds/tumble_burst");
    for (int reel = 0; reel < window_->reelCount(); ++reel) {
        for (const int row : cells.rowsOn(reel)) {
            window_->reel(reel).symbolAt(row).setSprite({});
            VQ_VisualEffect& burst = playEffect(burstEffect_, *bursts_);
            burst.holder().setAnchoredPosition(window_->cellCentre(reel, row));
            burst.holder().setScale({(reel + row) % 2 ? -1.f : 1.f, 1});  // neighbours look different
            burst.startAnimatingWithAutoRemove();
        }
    }
}
