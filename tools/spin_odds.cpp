// spin-odds: plays the pay-table sheet of a machine, to balance it or to check its odds. `--help` says how.
#include <fmt/format.h>

#include <iostream>

#include "base/files.h"
#include "base/number_text.h"
#include "machines/spin/odds.h"
#include "machines/spin/spin_lines.h"

namespace {

// The text stops in the middle of its last sentence, without a line end, because usage() appends
// the other families to it.
constexpr std::string_view usageText = R"(spin-odds FAMILY SHEET.json --spins N [--seed S]
spin-odds FAMILY SHEET.json --forced

--spins N   plays N paid spins with all that follows them and prints one JSON object: "return" is won over bet,
            "standardError" its error, "hitRate" the share of games that win, "freeSpinRate" the share that win
            free spins (respins of walking wilds are none), "largestWin" the best game in total bets.
--seed S    the same seed gives the same figures on any machine; 1 when left out.
--forced    reads one spin a line: {"stops":[0,2,1,0,0]}, with "free", "mystery", "reelSet", "feature",
            "heldWilds", "multiplier", "altReels" and "wheelStop" where the family knows them; for classic {"window":[[3 names],...]}. Answers each at once.
--bet-base B  ways machines: the total bet that the pay table stands for; else the sheet's "betBase", else 1.
--pars NAME   classic, tumble: these tables, not those of a player who has not spun yet.

FAMILY is classic, tumble)";

// Counts through the values of SlotFamily, which therefore have to run from 0 without gaps.
// Classic and tumble are not among the names added here; they stand in the text itself.
std::string usage() {
    std::string text(usageText);
    for (int family = 0; family < slotFamilyCount; ++family)
        text.append(", ").append(familyName(static_cast<SlotFamily>(family)));
    return text + '\n';
}

// A mistake in the command line. main answers it with the usage and exit code 2, other errors with
// the message alone and code 1; its handler must stay ahead of the one for std::exception, which
// would catch this type too.
struct UsageError : std::runtime_error {
    using std::runtime_error::runtime_error;
};

struct Options {
    std::string family, sheetFile, parsName;
    // Empty means that the option was not given, which the check against --forced relies on.
    std::optional<std::int64_t> spins;
    std::uint64_t seed = 1;
    // Empty leaves the choice to the sheet.
    std::optional<double> betBase;
    bool forced = false;
};

std::int64_t wholeNumber(const std::string& option, const std::string& text) {
    const auto number = parseWhole(text);
    if (!number) throw UsageError(option + " needs a whole number, not \"" + text + '"');
    return *number;
}

// Options and names may come in any order, and of a repeated option the last one counts. On
// return, spins holds a number above 0 exactly when forced is false, so the run functions may read
// it without a test once they have dealt with forced.
Options readOptions(const std::vector<std::string>& arguments) {
    Options options;
    std::vector<std::string> names;
    for (std::size_t i = 0; i < arguments.size(); ++i) {
        const std::string& argument = arguments[i];
        // Moves i on to the value, so that the loop does not read it again as an argument.
        // Whatever follows is taken, even a word that starts with "--".
        const auto value = [&]() -> const std::string& {
            if (i + 1 == arguments.size()) throw UsageError(argument + " needs a value");
            return arguments[++i];
        };
        if (argument == "--forced")
            options.forced = true;
        else if (argument == "--spins")
            options.spins = wholeNumber(argument, value());
        else if (argument == "--seed")
            options.seed = static_cast<std::uint64_t>(wholeNumber(argument, value()));
        else if (argument == "--bet-base")
            options.betBase = static_cast<double>(wholeNumber(argument, value()));
        else if (argument == "--pars")
            options.parsName = value();
        else if (argument.starts_with("--"))
            throw UsageError("unknown option " + argument);
        else
            names.push_back(argument);
    }
    if (names.size() != 2) throw UsageError("a family and a sheet are needed");
    // Equal means both or neither were given; both are errors.
    if (options.forced == options.spins.has_value()) throw UsageError("either --spins or --forced is needed");
    if (options.spins && *options.spins < 1) throw UsageError("--spins must be above 0");
    options.family = names[0];
    options.sheetFile = names[1];
    return options;
}

void printOdds(const Odds& odds) {
    const Json figures{
        {"spins", odds.spins},     {"return", odds.returned},           {"standardError", odds.standardError},
        {"hitRate", odds.hitRate}, {"freeSpinRate", odds.freeSpinRate}, {"largestWin", odds.largestWin}};
    std::cout << compactJson(figures) << std::endl;
}

// One answer for each line, whatever the line holds.
template <class Answer>
void answerLines(const Answer& answerTo) {
    for (std::string line; std::getline(std::cin, line);) {
        Json reply;
        // The try stands inside the loop, so that a bad line costs only its own answer and the
        // next ones are still read.
        try {
            reply = answerTo(parseObject(line));
        } catch (const std::exception& error) {
            reply = {{"error", error.what()}};
        }
        // endl flushes, so a program that waits for this answer before it writes its next line
        // does not hang.
        std::cout << compactJson(reply) << std::endl;
    }
}

// Serves both the classic and the tumble sheet; the sheet's type picks the overloads of
// answerSpinLine and playWholeGame.
template <class Sheet>
void runSheet(const Options& options, const Sheet& sheet) {
    if (options.forced) return answerLines([&](const Json& line) { return answerSpinLine(sheet, line); });
    // Two steps: newPlayer makes a player, and the player plays one whole game for each call with
    // a Random. Both refer to the caller's sheet, which outlives the measurement.
    const auto newPlayer = [&] { return [&](Random& random) { return playWholeGame(sheet, random); }; };
    printOdds(measureOdds(newPlayer, *options.spins, options.seed));
}

void runClassic(const Options& options, const Json& document) {
    // A name from --pars skips the choice by the sheet's "parsDecide"; a sheet without that list
    // hands over an empty one.
    const std::string pars = options.parsName.empty()
                                 ? chooseParsName(readList(document, "parsDecide", Json::array()), {})
                                 : options.parsName;
    if (options.family == "tumble") return runSheet(options, readTumbleSheet(document, pars));
    runSheet(options, readClassicSheet(document, pars));
}

void runFamily(const Options& options, const Json& document) {
    const auto family = familyFromName(options.family);
    if (!family) throw UsageError("unknown family " + options.family);
    const SpinSheet sheet = readSpinSheet(*family, document);
    if (options.forced) return answerLines([&](const Json& line) { return answerSpinLine(sheet, line); });
    // The option comes before the sheet, and the sheet before 1: --bet-base 20 beats a "betBase"
    // of 10. The sheet's value is read even when the option is given.
    const double betBase = options.betBase.value_or(readDouble(document, "betBase", 1));
    // Written with a negation so that a NaN is refused too, which betBase <= 0 would let through.
    if (!(betBase > 0)) throw UsageError("the bet base must be above 0");
    const auto newPlayer = [&] {
        // Each player owns its scratch result and keeps it from game to game, so players do not
        // write into one another's. The lambda has to be mutable because playWholeGame works on
        // that captured object.
        return [&, scratch = SpinResult{}](Random& random) mutable {
            return playWholeGame(sheet, betBase, random, scratch);
        };
    };
    printOdds(measureOdds(newPlayer, *options.spins, options.seed));
}

}  // namespace

int main(int count, char** arguments) {
    const std::vector<std::string> words(arguments + 1, arguments + count);
    // Help counts only as the sole argument; beside others, readOptions refuses it as an unknown
    // option.
    if (words == std::vector<std::string>{"--help"}) {
        std::cout << usage();
        return 0;
    }
    try {
        const Options options = readOptions(words);
        // The sheet is parsed before the family's name is looked up, so an error in the file is
        // reported first.
        const Json document = parseObject(readFile(options.sheetFile));
        // These two have sheet readers of their own and are told apart by name here, before
        // familyFromName is asked.
        const bool classic = options.family == "classic" || options.family == "tumble";
        classic ? runClassic(options, document) : runFamily(options, document);
        return 0;
    } catch (const UsageError& error) {
        std::cerr << "spin-odds: " << error.what() << "\n\n" << usage();
        return 2;
    } catch (const std::exception& error) {
        std::cerr << "spin-odds: " << error.what() << '\n';
        return 1;
    }
}
