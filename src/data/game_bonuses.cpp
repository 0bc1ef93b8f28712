/*
 * Reads the bonus tables of the configuration document and draws from them by weight. There are
 * two ways to draw: `select` walks the running sum of the weights, and `expanded` writes out a
 * list in which each row stands as often as it weighs. No result is kept between calls, so a new
 * document counts from the next call on. A missing table or a draw that cannot be answered mostly
 * ends in a DocumentError.
 */
#include "data/game_bonuses.h"

#include <algorithm>
#include <cmath>

#include "data/game_configuration_parts.h"
#include "data/game_machines.h"
#include "data/player_counters.h"
#include "engine/engine.h"
#include "engine/names.h"

namespace {

// For tables whose rows are a weight followed by a value, as `select` reads them.
int weightOf(const Json& row) { return toInt(row.at(0), "weight"); }

// Every row's number as often as its weight says.
template <class Entry>
std::vector<int> expanded(const Json& rows, std::size_t weightAt, Entry entry) {
    // Weights 2, 0 and 1 give the entries of rows 0, 0 and 2. `weightAt` is the weight's column,
    // which differs between the tables.
    std::vector<int> list;
    for (std::size_t i = 0; i < rows.size(); ++i) {
        // A negative weight counts as 0; cast to `size_t` it would ask for an enormous list.
        const int weight = std::max(0, toInt(rows[i].at(weightAt), "weight"));
        list.insert(list.end(), static_cast<std::size_t>(weight), entry(static_cast<int>(i)));
    }
    return list;
}

// Each row owns the draws from the sum of the weights before it up to, but not including, that sum
// plus its own. With weights 3 and 5, draws 0 to 2 take the first row and 3 to 7 the second. The
// answer points into `choices` and lives no longer than that.
const Json* select(const Json& choices, int totalWeight, Random& random) {
    const int draw = random.randomInt(0, totalWeight);
    int bound = 0;
    for (const Json& row : choices) {
        const int next = bound + weightOf(row);
        if (draw >= bound && draw < next) return &row.at(1);
        bound = next;
    }
    // The total comes from the caller and is not compared with the rows, so a draw at or beyond
    // their sum finds nothing.
    return nullptr;
}

const Json& wedges(const Json& document, bool forSuperSpin) {
    return neededMember(document, forSuperSpin ? "bonusWheelSuperWedges" : "bonusWheelWedges");
}

}  // namespace

int GameBonuses::bonusWheelSuperInterval() const { return readInt(constants(), "bonusWheelSuperInterval"); }
float GameBonuses::bonusWheelLikeMultiplier() const {
    return static_cast<float>(readInt(constants(), "bonusWheelLikeMultiplier"));
}
int GameBonuses::tutorialBonusWheelWedgeIndex() const {
    return readInt(constants(), "tutorialBonusWheelWedgeIndex");
}
float GameBonuses::bonusPoolDurationInSeconds() const { return readFloat(constants(), "bonusTTL"); }
float GameBonuses::bonusPoolBetMultiplier() const { return readFloat(constants(), "bonusPoolBetMultiplier"); }
// Throws when the table is absent, but answers null when it is there and no object.
const Json* GameBonuses::scatterTable() const {
    return objectOrNone(neededMember(constants(), "scatterTable"));
}
float GameBonuses::bogaProbabilityDenominator() const {
    // A zero in the document becomes 1, so that a caller can divide by the answer.
    const float denominator = readFloat(document_->json, "bogaProbabilityDenominator", 1);
    return denominator == 0 ? 1 : denominator;
}
std::string GameBonuses::bonusPoolSymbolWithReelIndex(int reelIndex) const {
    return "Symbol.Bonus" + std::to_string(reelIndex);
}

// ---- Draws

const Json* GameBonuses::selectFromWeightedChoices(const Json& choices, int totalWeight) const {
    return select(choices, totalWeight, randomSource());
}

GameBonuses::TreasureBoxAward GameBonuses::chooseTreasureBoxAwardForSlotMachine(int index) const {
    // `randomSource()` is the shared generator; the other overload lets a caller bring its own for
    // all draws of one award.
    return chooseTreasureBoxAwardForSlotMachine(index, randomSource());
}
GameBonuses::TreasureBoxAward GameBonuses::chooseTreasureBoxAwardForSlotMachine(int index,
                                                                                Random& random) const {
    const Json& choices = neededMember(document_->json, "treasureBoxChoices");
    const Json* award = select(choices, readInt(document_->json, "treasureBoxChoicesTotalWeight", 1), random);
    if (!award) throw DocumentError("\"treasureBoxChoices\": the weights do not reach the draw");

    TreasureBoxAward result;
    result.chips = readDouble(*award, "Resource.CasinoChips", 0);
    const int items = readInt(*award, "CollectionTreasure");
    // Every item is a draw of its own, so one ID can come up several times. A draw that finds
    // nothing is left out, so there may be fewer IDs than items.
    for (int i = 0; i < items; ++i) {
        const int total = readInt(rowOf(index), "requiredResourceChoicesTotalWeight");
        const Json* itemChoices = GameMachines::instance().requiredResourceChoicesForSlotMachine(index);
        const Json* item = itemChoices ? select(*itemChoices, total, random) : nullptr;
        if (item) result.resourceIDs.push_back(toText(*item, "requiredResourceChoices"));
    }
    return result;
}

// One amount per wedge in the table's order, so the index from
// `randomBonusWheelWedgeIndexForSuperSpin` fits this list for the same kind of spin.
std::vector<double> GameBonuses::bonusWheelWedgeAmountsForSuperSpin(bool forSuperSpin) const {
    std::vector<double> amounts;
    for (const Json& row : wedges(document_->json, forSuperSpin)) {
        amounts.push_back(toDouble(row.at(1), "wedge"));
    }
    return amounts;
}
// The last entry comes up only when the draw hits its very end, so the last wedge is one entry short.
int GameBonuses::randomBonusWheelWedgeIndexForSuperSpin(bool forSuperSpin) const {
    const auto list = expanded(wedges(document_->json, forSuperSpin), 0, [](int i) { return i; });
    if (list.empty()) throw DocumentError("the bonus wheel has no wedges");
    const double draw = randomSource().randomFloat(0, static_cast<double>(list.size() - 1));
    // The cast cuts off the fraction, and the `min` keeps the index inside the list.
    return list[std::min(static_cast<std::size_t>(draw), list.size() - 1)];
}

// Here the multiplier comes first and the weight second: a row of 4 and 3 adds 4, 4, 4.
std::vector<int> GameBonuses::weightedBonusPoolMultipliers() const {
    const Json& rows = neededMember(constants(), "bonusMultipliers");
    return expanded(rows, 1,
                    [&](int i) { return toInt(rows[static_cast<std::size_t>(i)].at(0), "multiplier"); });
}
// Five neighbouring multipliers with the selected one in second place, going round at the ends.
// This takes the rows to hold 1, 2, 3 and so on in order. With 1 to 10, selecting 5 gives 4, 5, 6,
// 7, 8, and selecting 1 gives 10, 1, 2, 3, 4.
std::vector<int> GameBonuses::bonusPoolMultipliersContaining(int selectedMultiplier) const {
    const Json& rows = neededMember(constants(), "bonusMultipliers");
    std::vector<int> all;
    for (const Json& row : rows) all.push_back(toInt(row.at(0), "multiplier"));
    // Also covers an empty table, which would make `count` zero in the remainders below.
    if (std::find(all.begin(), all.end(), selectedMultiplier) == all.end()) return {};
    const int count = static_cast<int>(all.size());
    // In C++ the remainder of a negative number is not positive; adding `count` brings it back
    // into range. For 1 of 10 that is -1, then 9.
    const int first = ((selectedMultiplier - 2) % count + count) % count;
    std::vector<int> shown;
    for (int i = 0; i < 5; ++i) shown.push_back(all[static_cast<std::size_t>((first + i) % count)]);
    return shown;
}

int GameBonuses::lifetimeSpinsUntilBonus() const {
    const Json* rows = listMember(document_->json, "NUEBonusData");
    if (!rows) return 0;
    const double purchasesUSD = PlayerCounters::instance().totalPurchases() / 10;
    // The first row whose minimum is reached decides, so higher minimums must stand before lower
    // ones. A purchase total of 250 is compared as 25. Rows without a minimum are skipped, and 0
    // is the answer when none fits.
    for (const Json& row : *rows) {
        const Json* minimum = findMember(row, "minPurchasesUSD");
        if (minimum && purchasesUSD >= toDouble(*minimum, "minPurchasesUSD")) {
            return readInt(row, "lifetimeSpins");
        }
    }
    return 0;
}
