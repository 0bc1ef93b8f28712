#include "machines/parts/bonus_pool.h"

#include <algorithm>
#include <cmath>

#include "data/game_data.h"
#include "data/player_data.h"
#include "engine/engine.h"

BonusPool BonusPool::of(int index) {
    const PlayerData& player = PlayerData::instance();
    BonusPool pool{.chips = player.bonusPoolChipsForSlotMachine(index),
                   .endUtc = player.IsbonusPoolTime(index)};
    const Json* symbols = player.bonusPoolSymbolsForSlotMachine(index);
    for (int reel = 0; symbols && reel < classicReels; ++reel) {
        const std::string name = GameData::instance().bonusPoolSymbolWithReelIndex(reel);
        pool.collected[reel] = std::ranges::find(*symbols, Json(name)) != symbols->end();
    }
    return pool;
}

int BonusPool::count() const { return static_cast<int>(std::ranges::count(collected, true)); }

double BonusPool::secondsLeft() const { return endUtc - PlayerData::instance().currentTimeStamp(); }

void BonusPool::clearExpired(int index) {
    const BonusPool pool = of(index);
    if (pool.count() > 0 && !pool.isOpen()) PlayerData::instance().clearBonusPoolForSlotMachine(index);
}

void winBonusPool(BonusPoolStep& step, int index) {
    const std::vector<int> multipliers = GameData::instance().weightedBonusPoolMultipliers();
    const auto drawn = engine::randomSource().randomInt(0, static_cast<int>(multipliers.size()));
    step.multiplier = multipliers.at(static_cast<std::size_t>(drawn));
    step.won = std::floor(step.pool.chips) * step.multiplier;
    PlayerData::instance().clearBonusPoolForSlotMachine(index);
}
