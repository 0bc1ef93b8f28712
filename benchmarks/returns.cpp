// What every machine returns, measured by playing its sheet: machines with one sheet are played once.
//
//   ./bench returns [million spins for each sheet]
#include <fmt/format.h>

#include <algorithm>
#include <iostream>
#include <optional>

#include "base/files.h"
#include "machines/data/themes/machine_rows.h"
#include "machines/spin/odds.h"

namespace {

Json classicDocument(const Json& gameData, const Json& row) {
    Json document = row;  // with what all classic machines share
    document["payLines"] = gameData.at("payLines");
    document["slotMachineConstants"] = gameData.at("slotMachineConstants");
    return document;
}

std::optional<TumbleSheet> tumbleSheet(const Json& document) {
    if (!readText(document, "mechanic").starts_with("tumble")) return {};
    return readTumbleSheet(document, "normal");
}

// `weightAt`: whether the weight stands before its value or behind it.
template <class Value>
double average(const Json& rows, int weightAt, const Value& value) {
    double sum = 0, weights = 0;
    for (const Json& row : rows) {
        sum += row.at(weightAt).get<double>() * value(row.at(1 - weightAt));
        weights += row.at(weightAt).get<double>();
    }
    return sum / weights;
}

// What players at the usual bet get on top: treasure chests, and the bonus pool each time that its five
// symbols are there.
double treasureAndPool(const Json& gameData, const Json& row) {
    const Json document = classicDocument(gameData, row);
    const ClassicSheet sheet = readClassicSheet(document);
    const auto tumbling = tumbleSheet(document);
    const double bet = readDouble(row, "defaultBet") * static_cast<double>(sheet.lines.size());
    const double pool = readDouble(row, "startingBonusPool") / bet *
                        average(gameData.at("slotMachineConstants").at("bonusMultipliers"), 1,
                                [](const Json& multiplier) { return multiplier.get<double>(); });
    const double chest = average(gameData.at("treasureBoxChoices"), 0,
                                 [](const Json& box) { return readDouble(box, "Resource.CasinoChips"); });
    ClassicSpinInput input{sheet.pars, sheet.lines, sheet.bogaProbabilityDenominator};
    input.freeSpins = sheet.freeSpins;
    Random random(1);
    double won = 0;
    int owed = 0, paid = 0;
    for (; paid < 4'000'000; owed == 0 ? ++paid : --owed) {
        const ClassicResult result =
            tumbling ? spinTumble(*tumbling, owed > 0, random) : spinClassic(input, random);
        owed += result.freeSpins;
        won += result.chestCount() * chest;
        for (int reel = 0; reel < classicReels; ++reel)
            input.bonusCollected[reel] |= result.bonus.countOn(reel) > 0;
        if (std::ranges::count(input.bonusCollected, true) < classicReels) continue;
        input.bonusCollected = {};
        won += pool;
    }
    return won / paid;
}

Odds measureClassic(const Json& document, std::int64_t spins) {
    const auto measure = [&](const auto& sheet) {
        return measureOdds([&] { return [&](Random& random) { return playWholeGame(sheet, random); }; },
                           spins, 1);
    };
    const auto tumbling = tumbleSheet(document);
    return tumbling ? measure(*tumbling) : measure(readClassicSheet(document));
}

Odds measureHighRoller(SlotFamily family, const Json& gen2data, std::int64_t spins) {
    const SpinSheet sheet = readSpinSheet(family, gen2data.at("gen2pars"));
    const double betBase = readDouble(gen2data, "betBase");
    const auto newPlayer = [&] {
        return [&, scratch = SpinResult{}](Random& random) mutable {
            return playWholeGame(sheet, betBase, random, scratch);
        };
    };
    return measureOdds(newPlayer, spins, 1);
}

std::string rarity(double rate) { return rate > 0 ? fmt::format("{:.0f}", 1 / rate) : "-"; }

}  // namespace

int main(int count, char** arguments) try {
    const std::int64_t spins = (count > 1 ? std::stoll(arguments[1]) : 4) * 1'000'000;
    const Json gameData = parseObject(readFile("build/content/game_data.json"));
    const MachineRows rows(readObject(gameData, "gen2SlotMachines", Json::object()));
    std::map<std::string, Odds> known;
    std::map<std::string, double> knownOnTop;
    double lowest = 9, highest = 0, withAll = 0;
    fmt::print("{:>3} {:24} {:15} {:>7} {:>7} {:>7} {:>10} {:>11} {:>11}\n", "", "machine", "family",
               "return", "+-", "on top", "a hit in", "free spins in", "largest win");
    for (const auto& [key, row] : gameData.at("slotMachines").items()) {
        const int index = std::stoi(key.substr(key.find_last_not_of("0123456789") + 1));
        const Json* gen2data = findMember(row, "gen2data");
        const std::string family =
            gen2data ? std::string(familyName(themeOf(*rows.row(index))->family)) : "classic";
        const std::string sheet =
            family + compactJson(gen2data ? gen2data->at("gen2pars") : row.at("parsChoices"));
        if (!known.contains(sheet))
            known[sheet] = gen2data ? measureHighRoller(*familyFromName(family), *gen2data, spins)
                                    : measureClassic(classicDocument(gameData, row), spins);
        const Odds& odds = known[sheet];
        if (!gen2data && !knownOnTop.contains(sheet)) knownOnTop[sheet] = treasureAndPool(gameData, row);
        const double onTop = gen2data ? 0 : knownOnTop[sheet];
        fmt::print("{:3} {:24} {:15} {:7.4f} {:7.4f} {:7.4f} {:10.2f} {:>13} {:11.0f}\n", index,
                   readText(row, "name"), family, odds.returned, odds.standardError, onTop, 1 / odds.hitRate,
                   rarity(odds.freeSpinRate), odds.largestWin);
        std::fflush(stdout);
        lowest = std::min(lowest, odds.returned), highest = std::max(highest, odds.returned);
        withAll = std::max(withAll, odds.returned + onTop);
    }
    std::cout << compactJson({{"machines", gameData.at("slotMachines").size()},
                              {"sheets", known.size()},
                              {"lowestReturn", std::round(lowest * 1e4) / 1e4},
                              {"highestReturn", std::round(highest * 1e4) / 1e4},
                              {"highestWithTreasureAndPool", std::round(withAll * 1e4) / 1e4}})
              << std::endl;
    return 0;
} catch (const std::exception& error) {
    std::cerr << error.what() << '\n';
    return 1;
}
