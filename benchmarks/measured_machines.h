#pragma once
// The machines of the game data without their screens, for measurements that play millions of games. A test
// plays them beside the screens with the same luck, and both must win the same.
#include <cstdint>
#include <memory>

#include "core/common.h"
#include "data/game_bonuses.h"
#include "data/game_machines.h"
#include "machines/data/themes/machine_rows.h"
#include "machines/parts/bonus_pool.h"
#include "machines/spin/whole_game.h"

// What a player has at one classic machine.
struct ClassicVisitor {
    int stars = 0;
    std::map<std::string, int> items{};  // that chests held, for the next star
    BonusPool pool{};
};

struct ClassicGameWin : GameWin {
    double gifts = 0;  // chips of chests and of full pools
};

// On all lines, or only on the first ones. An event may name another choice of reels than the usual one.
class MeasuredClassic {
public:
    explicit MeasuredClassic(int index, const std::string& choice = "normal",
                             std::size_t mostLines = SIZE_MAX)
        : index_(index),
          rules_(classicRules(game().mechanicForSlotMachine(index))),
          lines_(readClassicLines(*game().payLinesForSlotMachine(index))),
          pars_(pars(choice)),
          tumblingPars_(isTumbling() ? pars(choice + "_tumble") : pars_),
          poolMultipliers_(GameBonuses::instance().weightedBonusPoolMultipliers()),
          mostStars_(game().noCollectionsForSlotMachine(index) ? 0 : Common::MAX_SLOT_MACHINE_LEVEL) {
        lines_.resize(std::min(lines_.size(), mostLines));
        for (int stars = 0; stars <= mostStars_; ++stars) inputs_.push_back(inputWith(stars));
    }
    MeasuredClassic(const MeasuredClassic&) = delete;

    int mostStars() const { return mostStars_; }
    bool letsChooseLines() const {
        return rules_.mechanic != ClassicMechanic::ProgressiveJackpot &&
               !game().playsAllLinesForSlotMachine(index_);
    }
    bool playsForSharedJackpots() const { return isTumbling(); }
    // The bet that the machine opens with.
    double usualBet() const {
        const double perLine = rules_.mechanic == ClassicMechanic::ProgressiveJackpot
                                   ? game().progressiveJackpotLineBetForSlotMachine(index_)
                                   : game().defaultBetForSlotMachine(index_);
        return perLine * static_cast<double>(lines_.size());
    }

    ClassicGameWin play(double totalBet, ClassicVisitor& visitor, Random& random) const {
        double gifts = 0;
        const GameWin win = playClassicGame(lines_.size(), [&](bool isFree) {
            const ClassicResult result = spin(visitor, isFree, random);
            for (int left = result.chestCount(); left > 0; --left)
                gifts += openChest(visitor, random) * totalBet;
            gifts += collectBonus(result, visitor, random);
            return result;
        });
        return {win, gifts};
    }

    // The chips of all stars that the visitor has the items for.
    double redeemStars(ClassicVisitor& visitor) const {
        double chips = 0;
        for (; visitor.stars < mostStars_; ++visitor.stars) {
            const Json& needed = *game().requiredResourcesForSlotMachine(index_, visitor.stars + 1);
            for (const auto& [id, count] : needed.items())
                if (visitor.items[id] < count.get<int>()) return chips;
            for (const auto& [id, count] : needed.items()) visitor.items[id] -= count.get<int>();
            chips += game().levelUpBonusChipsForSlotMachine(index_, visitor.stars + 1);
        }
        return chips;
    }

private:
    static const GameMachines& game() { return GameMachines::instance(); }
    bool isTumbling() const { return rules_.mechanic == ClassicMechanic::Tumble; }
    ClassicPars pars(const std::string& name) const {
        return readClassicPars(game().parsChoicesForSlotMachine(index_)->at(name), rules_.neverDrawn);
    }

    ClassicSpinInput inputWith(int stars) const {
        ClassicSpinInput input{
            .pars = pars_,
            .lines = lines_,
            .bogaProbabilityDenominator = GameBonuses::instance().bogaProbabilityDenominator(),
            .jackpotMultiplier = game().jackpotMultiplierForSlotMachine(index_, stars),
            .mechanic = rules_.mechanic};
        for (int scatters = 3; scatters <= classicReels; ++scatters)
            input.freeSpins[scatters] = game().freeSpinsForSlotMachine(index_, stars, scatters);
        return input;
    }

    ClassicResult spin(const ClassicVisitor& visitor, bool isFree, Random& random) const {
        ClassicSpinInput input = inputs_.at(static_cast<std::size_t>(visitor.stars));
        input.bonusCollected = visitor.pool.collected;
        input.omitScatters = isTumbling() && isFree;
        return isTumbling() ? spinTumble(input, tumblingPars_, random) : spinClassic(input, random);
    }

    double openChest(ClassicVisitor& visitor, Random& random) const {
        const auto award = GameBonuses::instance().chooseTreasureBoxAwardForSlotMachine(index_, random);
        for (const std::string& id : award.resourceIDs) ++visitor.items[id];
        return award.chips;
    }

    double collectBonus(const ClassicResult& result, ClassicVisitor& visitor, Random& random) const {
        if (result.bonus.empty()) return 0;
        BonusPool& pool = visitor.pool;
        if (pool.count() == 0)
            pool.chips = game().startingBonusPoolChipsForSlotMachine(index_, visitor.stars);
        for (int reel = 0; reel < classicReels; ++reel)
            pool.collected[reel] |= result.bonus.countOn(reel) > 0;
        if (!pool.isFull()) return 0;
        const double chips = std::floor(std::exchange(pool, {}).chips);
        return chips * poolMultipliers_[static_cast<std::size_t>(
                           random.randomInt(0, static_cast<int>(poolMultipliers_.size())))];
    }

    int index_;
    ClassicRules rules_;
    std::vector<PayLine> lines_;
    ClassicPars pars_, tumblingPars_;
    std::vector<int> poolMultipliers_;
    int mostStars_;
    std::vector<ClassicSpinInput> inputs_;  // by stars
};

class MeasuredHighRoller {
public:
    MeasuredHighRoller(int index, const MachineRows& rows)
        : MeasuredHighRoller(index, *themeOf(*rows.row(index))) {}

    const SpinSheet& sheet() const { return sheet_; }
    const std::vector<double>& bets() const { return bets_; }
    bool givesNewPlayersBonus() const { return givesNewPlayersBonus_; }
    // The themed screens' bets do.
    bool playsForSharedJackpots() const { return playsForSharedJackpots_; }
    // Of a Wheel machine; nothing elsewhere.
    JackpotWorth jackpot() const { return jackpotWorth(sheet_, bets_[0]); }

    GameWin play(Random& random, BonusChoice choice, const ForcedSpin* first = nullptr) const {
        thread_local SpinResult scratch;
        return playWholeGame(sheet_, betBase_, random, scratch, choice, first);
    }

private:
    MeasuredHighRoller(int index, const Theme& theme)
        : MeasuredHighRoller(theme, *GameMachines::instance().gen2SlotMachineDataForSlotMachine(index)) {}
    MeasuredHighRoller(const Theme& theme, const Json& data)
        : sheet_(readSpinSheet(theme.family, data.at("gen2pars"))),
          bets_(data.at("bets")),
          betBase_(readDouble(data, "betBase")),
          givesNewPlayersBonus_(readBool(data, "enabledNUEBonus", false)),
          playsForSharedJackpots_(theme.screen != usualScreen) {}

    SpinSheet sheet_;
    std::vector<double> bets_;
    double betBase_;
    bool givesNewPlayersBonus_, playsForSharedJackpots_;
};
