// Long runs against exact sums, and what the measurement promises about them.
#include "machines/spin/odds.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>

#include "spin/sample_sheets.h"

namespace {

constexpr double sigmas = 3;  // the seeds are fixed, so a test that passes stays so

struct Mean {
    double value, error;
};

template <class Play>
Mean longRun(const Play& play, int spins = 300'000) {
    Random random(11);
    double sum = 0, squares = 0;
    for (int n = 0; n < spins; ++n) {
        const double pay = play(random);
        sum += pay;
        squares += pay * pay;
    }
    const double mean = sum / spins;
    return {mean, std::sqrt((squares / spins - mean * mean) / spins)};
}

// Everything but the stops that a paid spin of the sheet leaves to chance, with its probability.
std::vector<std::pair<double, ForcedSpin>> choicesOf(const SpinSheet& sheet) {
    std::vector<std::pair<double, ForcedSpin>> choices;
    if (const auto* zuraRuza = std::get_if<ZuraRuzaSheet>(&sheet.game)) {
        choices.push_back({zuraRuza->wildPercent / 100.0, {{}, ReelSet::Wild}});
        choices.push_back({1 - zuraRuza->wildPercent / 100.0, {{}, ReelSet::Bonus}});
    } else if (const auto* vivodo = std::get_if<VivodoSheet>(&sheet.game)) {
        const auto& [symbols, weights] = vivodo->mystery;
        const double total = std::accumulate(weights.begin(), weights.end(), 0.0);
        for (std::size_t i = 0; i < symbols.size(); ++i)
            choices.push_back({weights[i] / total, {{}, {}, symbols[i]}});
    } else if (const auto* rezez = std::get_if<RezezSheet>(&sheet.game)) {
        choices.push_back({1 - rezez->featureChance, {}});
        const double each =
            rezez->featureChance / double(rezez->featureReels.size() * rezez->featureSymbols.size());
        for (const auto& reels : rezez->featureReels)
            for (const std::string& name : rezez->featureSymbols)
                choices.push_back({each, {.feature = CloneFeature{reels, rezez->featureColumns.at(name)}}});
    } else if (const auto* thirdParty = std::get_if<ThirdPartySheet>(&sheet.game)) {
        const ThirdPartySheet::SpinKind& kind = thirdParty->paid;
        const auto total = [](const auto& weights) {
            return std::accumulate(weights.begin(), weights.end(), 0.0);
        };
        const double all = total(kind.mysteryWeights) * total(kind.changeWeights);
        for (std::size_t i = 0; i < kind.mysteries.size(); ++i)
            for (std::size_t j = 0; j < kind.changes.size(); ++j)
                choices.push_back({kind.mysteryWeights[i] * kind.changeWeights[j] / all,
                                   {.mystery = kind.mysteries[i], .changedReels = kind.changes[j]}});
    } else if (const auto* wheel = std::get_if<WheelSheet>(&sheet.game)) {
        const double total = std::accumulate(wheel->wedgeWeights.begin(), wheel->wedgeWeights.end(), 0.0);
        for (int wedge = 0; wedge < static_cast<int>(wheel->awards.size()); ++wedge)
            choices.push_back({wheel->wedgeWeights[wedge] / total, {.wheelStop = wedge}});
    } else {
        choices.push_back({1, {}});
    }
    return choices;
}

// For each reel the chance of each stop that can be drawn.
using StopChances = std::array<std::vector<double>, maxReels>;

StopChances stopChances(const SpinSheet& sheet) {
    StopChances chances;
    chances.fill({1});
    const Json reels = sample::stripsOf(sheet.family);
    for (std::size_t reel = 0; reel < reels.size(); ++reel) {
        const std::size_t stops = reels[reel].size() - (sample::drawsEveryStop(sheet.family) ? 0 : 1);
        chances[reel].assign(stops, 1 / double(stops));
        if (const auto* wheel = std::get_if<WheelSheet>(&sheet.game))
            for (std::size_t stop = 0; stop < stops; ++stop)
                chances[reel][stop] = wheel->stopWeights[reel][stop] / 4.0;  // the sample's sum
    }
    return chances;
}

// The mean pay over every combination of stops.
double meanOverStops(const SpinSheet& sheet, ForcedSpin forced) {
    const StopChances chances = stopChances(sheet);
    Random unused(0);
    SpinResult result;
    std::array<int, maxReels> stops{};
    double sum = 0;
    for (int reel = 0; reel < maxReels;) {
        forced.stops = stops;
        spinInto(result, sheet, {}, unused, &forced);
        double chance = 1;
        for (int i = 0; i < maxReels; ++i) chance *= chances[i][stops[i]];
        sum += chance * result.payout;
        for (reel = 0; reel < maxReels && ++stops[reel] == int(chances[reel].size()); ++reel) stops[reel] = 0;
    }
    return sum;
}

// The samples leave some of these without a choice.
SpinSheet sheetWithChoices(SlotFamily family) {
    Json text = parseObject(sample::textOf(family));
    if (family == SlotFamily::Vivodo) text["ss_weights_base"] = {{"Q", 3}, {"P1", 1}, {"K", 2}};
    if (family == SlotFamily::ThirdParty) text["pars"]["replacementWeight"] = {{"M1", 1.5}, {"H2", 1}};
    if (family == SlotFamily::Rezez) text["feature_trigger_normal"] = 0.4;
    return readSpinSheet(family, text);
}

TEST(Odds, aLongRunPaysWhatAllStopCombinationsPay) {
    for (int i = 0; i < slotFamilyCount; ++i) {
        const auto family = static_cast<SlotFamily>(i);
        const SpinSheet sheet = sheetWithChoices(family);
        double exact = 0;
        for (const auto& [chance, forced] : choicesOf(sheet)) exact += chance * meanOverStops(sheet, forced);
        SpinResult result;
        const Mean run = longRun([&](Random& random) {
            spinInto(result, sheet, {false, chooseNextReels(sheet, random)}, random);
            return result.payout;
        });
        EXPECT_GT(exact, 0);
        EXPECT_NEAR(run.value, exact, sigmas * run.error) << familyName(family);
    }
}

// Chance of each symbol in each row of a reel that holds line symbols and at most one scatter.
using RowChances = std::array<std::array<double, PClassic_SymbolIDs_New::SYMBOLS>, classicRows>;
RowChances rowChances(const ClassicPars::Counts& counts) {
    constexpr int scatter = PClassic_SymbolIDs_New::SCATTER;
    const double all = std::accumulate(counts.begin(), counts.end(), 0.0), without = all - counts[scatter];
    RowChances chances{};
    double noneYet = 1;
    for (auto& row : chances) {
        for (int symbol = 0; symbol < scatter; ++symbol)
            row[symbol] = noneYet * counts[symbol] / all + (1 - noneYet) * counts[symbol] / without;
        row[scatter] = noneYet * counts[scatter] / all;
        noneYet *= without / all;
    }
    return chances;
}

TEST(Odds, aLongRunOfAClassicMachinePaysWhatAllLinesPay) {
    Json text = parseObject(sample::classic);
    Json& reels = text["parsChoices"]["normal"]["reels"];
    for (const char* name : {"Boga0", "Bonus0", "Bonus1", "Bonus2", "Bonus3", "Bonus4", "Treasure0"})
        reels.erase(std::string("Symbol.") + name);
    const ClassicSheet sheet = readClassicSheet(text);
    const ClassicSpinInput input{sheet.pars, sheet.lines};
    const std::array<SymbolId, 4> symbols{PClassic_SymbolIDs_New::MINOR1, PClassic_SymbolIDs_New::MINOR3,
                                          PClassic_SymbolIDs_New::WILD, PClassic_SymbolIDs_New::SCATTER};
    double exact = 0;
    for (std::size_t index = 0; index < sheet.lines.size(); ++index)
        for (int cells = 0; cells < 1024; ++cells) {  // two bits for each reel's symbol
            double chance = 1;
            Window window{{}, classicReels, classicRows};
            for (int reel = 0; reel < classicReels; ++reel) {
                const SymbolId symbol = symbols[cells >> 2 * reel & 3];
                const int row = sheet.lines[index][reel];
                window.cells[reel][row] = symbol;
                chance *= rowChances(sheet.pars.counts[reel])[row][symbol];
            }
            const ClassicSpinInput oneLine{sheet.pars, std::span(sheet.lines).subspan(index, 1)};
            exact += chance * evaluateClassic(oneLine, window).payout;
        }
    const Mean run = longRun([&](Random& random) { return spinClassic(input, random).payout; });
    EXPECT_NEAR(run.value, exact, sigmas * run.error);
}

std::function<GamePlayer()> playersOf(const SpinSheet& sheet) {
    return [&sheet] {
        return [&sheet, scratch = SpinResult{}](Random& random) mutable {
            return playWholeGame(sheet, 1, random, scratch);
        };
    };
}

// A Vivodo sheet whose bonus symbols are rare enough for series to end.
SpinSheet calmSheet() {
    Json text = parseObject(sample::vivodo);
    for (Json& strip : text["reels"])
        for (int i = 0; i < 12; ++i) strip.push_back(i % 2 ? "K" : "J");
    return readSpinSheet(SlotFamily::Vivodo, text);
}

TEST(Odds, areTheSameOnAnyNumberOfCores) {
    const SpinSheet sheet = calmSheet();
    const Odds one = measureOdds(playersOf(sheet), 200'000, 5, 1),
               many = measureOdds(playersOf(sheet), 200'000, 5, 7);
    EXPECT_EQ(one.spins, 200'000);
    EXPECT_EQ(one.returned, many.returned);
    EXPECT_EQ(one.standardError, many.standardError);
    EXPECT_EQ(one.largestWin, many.largestWin);
    EXPECT_GT(one.freeSpinRate, 0);
    EXPECT_LT(one.freeSpinRate, one.hitRate);
    EXPECT_NE(measureOdds(playersOf(sheet), 200'000, 6).returned, one.returned);
}

// Every spin of this game pays one line bet on one line, and every pick gives ten more spins or five total
// bets.
TEST(Odds, countWholeGames) {
    Json text = parseObject(sample::zuraruza);
    for (const char* set : {"reels_wild", "reels_bonus", "reels_bonus_free"})
        for (Json& strip : text[set]) strip = {"Minor2"};
    for (int reel = 0; reel < 3; ++reel) text["reels_bonus"][reel] = {"Bonus"};
    text["paytable"] = {{"Minor2", {{"5", 1}}}};
    text["reel_weights"]["wild"] = 0;
    text["bonus_game_items"] = {{"3", {"spins", "coins"}}};
    text["bonus_game_values"] = {{"spins", {{"type", "freespins"}, {"count", 10}, {"multiplier", 3}}},
                                 {"coins", {{"multiplier", 5}}}};
    const SpinSheet sheet = readSpinSheet(SlotFamily::ZuraRuza, text);
    const Odds odds = measureOdds(playersOf(sheet), 20'000, 1);
    // Twenty lines of one line bet are one total bet: ten spins at three times that, or five.
    EXPECT_NEAR(odds.returned, 0.5 * 30 + 0.5 * 5, sigmas * odds.standardError);
    EXPECT_NEAR(odds.freeSpinRate, 0.5, 0.02);
    EXPECT_EQ(odds.largestWin, 30);
    EXPECT_EQ(odds.hitRate, 1);
}

TEST(Odds, anEndlessSeriesIsAnError) {
    const SpinSheet sheet = sample::sheetOf(SlotFamily::VodiDore);
    EXPECT_THROW(measureOdds(playersOf(sheet), 100'000, 1), EndlessSeries);
}

}  // namespace
