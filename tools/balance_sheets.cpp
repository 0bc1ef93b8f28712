// Finds the unit of authored sheets: what their pays are multiplied with, so that they return what they aim
// for. Where the player may choose, each choice is played by itself, and the unit suits their average. The
// return of a Wheel sheet counts its jackpot when it begins anew; what it is worth at its oldest is listed,
// too.
//
//   balance-sheets [--check] [--spins N] content/machines/lines.json SHEET.json...
//
// Writes the unit back into each file. With --check it only measures.
#include <fmt/format.h>

#include <cmath>
#include <iostream>
#include <regex>

#include "art/files.h"
#include "machines/spin/odds.h"
#include "sheets/sheet_source.h"

namespace {

constexpr int threads = 4;  // others work on this machine, too

struct Options {
    bool isCheck = false;
    std::int64_t spins = 8'000'000;
    std::vector<std::string> files;
};

template <class Sheet>
Odds measureClassic(const Sheet& sheet, std::int64_t spins) {
    return measureOdds([&] { return [&](Random& random) { return playWholeGame(sheet, random); }; }, spins, 1,
                       threads);
}

struct Choice {
    Odds odds;
    double withOldJackpot = 0;
};

// Each choice by itself; one entry where there is none.
std::vector<Choice> measure(const SheetSource& source, const Json& lines, std::int64_t spins) {
    if (source.isClassic()) {
        const Json document{{"mechanic", readText(source.document, "mechanic", "")},
                            {"parsChoices", classicChoices(source)},
                            {"payLines", classicPayLines(lines)},
                            {"slotMachineConstants", lines.at("classic")}};
        return {{source.family == "tumble" ? measureClassic(readTumbleSheet(document, "normal"), spins)
                                           : measureClassic(readClassicSheet(document, "normal"), spins)}};
    }
    const SpinSheet sheet = readSpinSheet(*familyFromName(source.family), makeSheet(source, lines));
    const JackpotWorth jackpot = jackpotWorth(sheet, waysBetBase);
    std::vector<Choice> choices;
    for (const BonusChoice choice : bonusChoicesOf(sheet)) {
        const auto newPlayer = [&] {
            return [&, scratch = SpinResult{}](Random& random) mutable {
                return playWholeGame(sheet, waysBetBase, random, scratch, choice);
            };
        };
        Odds odds = measureOdds(newPlayer, spins, 1, threads);
        const double old = odds.returned + odds.jackpotRate * jackpot.oldest;
        odds.returned += odds.jackpotRate * jackpot.fresh;
        choices.push_back({odds, jackpot.oldest > 0 ? old : 0});
    }
    return choices;
}

double averageReturn(const std::vector<Choice>& choices) {
    double sum = 0;
    for (const Choice& choice : choices) sum += choice.odds.returned;
    return sum / static_cast<double>(choices.size());
}

// Pays are rounded, so the return climbs in steps: the nearest one of some tries, closer and closer.
double findUnit(SheetSource source, const Json& lines, double aim, std::int64_t spins) {
    double best = source.unit, miss = 1;
    for (int round = 0; round < 24 && miss > .004; ++round) {
        const double returned = averageReturn(measure(source, lines, spins));
        if (returned <= 0) throw std::runtime_error("it pays nothing");
        if (std::abs(returned - aim) < miss) miss = std::abs(returned - aim), best = source.unit;
        const bool isNearing = round < 4;
        source.unit =
            isNearing ? source.unit * aim / returned : best * (1 + (round % 2 ? 1 : -1) * .004 * (round - 3));
    }
    return best;
}

void writeUnit(const std::string& path, double unit) {
    const std::string text = readFile(path);
    writeIfChanged(path, std::regex_replace(text, std::regex("\"unit\": *[0-9.e+-]+"),
                                            fmt::format("\"unit\": {:.6g}", unit)));
}

void balance(const std::string& path, const Json& lines, const Options& options) {
    SheetSource source = readSheetSource(path);
    const double aim = readDouble(source.document, "return", 94) / 100;
    if (!options.isCheck) {
        source.unit = findUnit(source, lines, aim, options.spins);
        writeUnit(path, source.unit);
    }
    for (const auto& [odds, withOldJackpot] : measure(source, lines, options.spins))
        fmt::print(
            "{:24} return {:.4f} +- {:.4f}{}  a hit in {:.2f} spins  free spins in {:5.0f}  largest win "
            "{:7.0f}  "
            "unit {:.4g}\n",
            source.name, odds.returned, odds.standardError,
            withOldJackpot > 0 ? fmt::format(" to {:.4f} with an old jackpot", withOldJackpot) : "",
            1 / odds.hitRate, odds.freeSpinRate > 0 ? 1 / odds.freeSpinRate : 0, odds.largestWin,
            source.unit);
    std::fflush(stdout);
}

}  // namespace

int main(int count, char** words) try {
    Options options;
    for (int i = 1; i < count; ++i) {
        const std::string word = words[i];
        if (word == "--check")
            options.isCheck = true;
        else if (word == "--spins" && i + 1 < count)
            options.spins = std::stoll(words[++i]);
        else
            options.files.push_back(word);
    }
    if (options.files.size() < 2) throw std::runtime_error("name the lines and some sheets");
    const Json lines = readCommented(options.files[0]);
    for (std::size_t i = 1; i < options.files.size(); ++i) balance(options.files[i], lines, options);
    return 0;
} catch (const std::exception& error) {
    std::cerr << "balance-sheets: " << error.what() << '\n';
    return 1;
}
