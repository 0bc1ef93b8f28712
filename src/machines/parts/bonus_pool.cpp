#include "machines/parts/bonus_pool.h"

#include <algorithm>
#include <cmath>

#include "data/game_bonuses.h"
#include "data/player_clock.h"
#include "data/player_machines.h"
#include "engine/engine.h"

BonusPool BonusPool::of(int index) {
    PlayerMachines& player = PlayerMachines::instance();
    BonusPool pool{.chips = player.bonusPoolChipsForSlotMachine(index),
                   .endUtc = player.IsbonusPoolTime(index)};
    const Json* symbols = player.bonusPoolSymbolsForSlotMachine(index);
    for (int reel = 0; symbols && reel < classicReels; ++reel) {
        const std::string name = GameBonuses::instance().bonusPoolSymbolWithReelIndex(reel);
        pool.collected[reel] = std::ranges::find(*symbols, Json(name)) != symbols->end();
    }
    return pool;
}

int BonusPool::count() const { return static_cast<int>(std::ranges::count(collected, true)); }

double BonusPool::secondsLeft() const { return endUtc - PlayerClock::instance().currentTimeStamp(); }

void BonusPool::clearExpired(int index) {
    const BonusPool pool = of(index);
    if (pool.count() > 0 && !pool.isOpen()) PlayerMachines::instance().clearBonusPoolForSlotMachine(index);
}

void winBonusPool(BonusPoolStep& step, int index) {
    const std::vector<int> multipliers = GameBonuses::instance().weightedBonusPoolMultipliers();
    const auto drawn = engine::randomSource().randomInt(0, static_cast<int>(multipliers.size()));
    step.multiplier = multipliers.at(static_cast<std::size_t>(drawn));
    step.won = std::floor(step.pool.chips) * step.multiplier;
    PlayerMachines::instance().clearBonusPoolForSlotMachine(index);
}
