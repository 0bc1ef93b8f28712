#include "paged_lobby/bonus_pool_panel.h"

#include <algorithm>

#include "core/ui_utils.h"
#include "data/game_art.h"
#include "data/game_bonuses.h"
#include "data/player_machines.h"
#include "engine/clock.h"
#include "ui/countdown.h"
#include "ui/placing.h"

namespace UI {

BonusPool& BonusPool::bonusPoolWithSlotMachineIndex(Node& parent, int slotMachineIndex,
                                                    const std::vector<Sprite>& icons) {
    auto& pool = add<BonusPool>(cornerNode(&parent, "BonusPool"));
    pool.slotMachineIndex_ = slotMachineIndex;
    pool.build(icons);
    pool.update();
    return pool;
}

void BonusPool::build(const std::vector<Sprite>& icons) {
    Node& panel = Node::create("Panel", &node(), filling());
    panel_ = panel;
    Node& counter = addFrame(panel, "BonusCounterBG", "GameScene-BonusPoolCounterBackground").node();
    counter_ = addLabel(counter, "BonusPoolCounter", "", filling(12, 6, 12, 6),
                        {.font = "number", .size = 28, .fits = true});
    Node& meter = addFrame(panel, "BonusPoolMeter", "GameScene-BonusPoolMeterBackground").node();
    putBelow(meter, counter.size().y);
    node().setSize({counter.size().x, counter.size().y + meter.size().y});
    timer_ = addLabel(meter, "BonusPoolTimer", "00:00:00", {{0, 1}, {1, 1}, {.5f, 1}, {0, -12}, {-12, 26}},
                      {.size = 20, .fits = true});
    constexpr float top = 44, pitch = 72;
    const std::string prefix = GameArt::instance().assetPrefixForSlotMachine(slotMachineIndex_).value_or("");
    for (int reel = 0; reel < Common::REELS; ++reel) {
        const auto index = static_cast<std::size_t>(reel);
        Image& symbol = UIUtils::createImage(&meter, {});
        symbol.setSprite(index < icons.size()
                             ? icons[index]
                             : UIUtils::getKeySprite(prefix + "-bonus-icon-" + std::to_string(reel)));
        symbol.node().setName("bonusPoolSymbol");
        symbol.node().setSize({84, 66});
        symbol.keepsAspect = true;
        putBelow(symbol.node(), top + static_cast<float>(reel) * pitch);
        symbols_[index] = symbol;
    }
}

void BonusPool::update() {
    const double end = PlayerMachines::instance().bonusPoolEndTimeForSlotMachine(slotMachineIndex_);
    const bool isRunning = end > utcNow();
    setActive(panel_.get(), isRunning);
    if (!isRunning) return;
    Countdown::on(*timer_).countTo(end, [this] { update(); });
    updateBonusPoolChips();
    updateBonusPoolSymbols();
}

void BonusPool::updateBonusPoolChips() {
    const double chips = PlayerMachines::instance().bonusPoolChipsForSlotMachine(slotMachineIndex_);
    counter_->setText(Common::stringWithChips(chips));
}

// With the last symbol the time no longer matters.
void BonusPool::updateBonusPoolSymbols() {
    const Json* collected = PlayerMachines::instance().bonusPoolSymbolsForSlotMachine(slotMachineIndex_);
    int count = 0;
    for (int reel = 0; reel < Common::REELS; ++reel) {
        const Json symbol = GameBonuses::instance().bonusPoolSymbolWithReelIndex(reel);
        const bool isThere = collected && std::ranges::find(*collected, symbol) != collected->end();
        setActive(symbols_[static_cast<std::size_t>(reel)]->node(), isThere);
        count += isThere;
    }
    setActive(timer_->node(), count < Common::REELS);
}

Vec2 BonusPool::positionOfBonusPoolSymbolWithReelIndex(int reelIndex) const {
    return symbols_.at(static_cast<std::size_t>(reelIndex))->node().worldPosition();
}

}  // namespace UI
