#include "machines/spin/classic.h"

#include <fmt/format.h>

#include <algorithm>

#include "base/number_text.h"
#include "machines/spin/strips.h"

using Symbols = PClassic_SymbolIDs_New;
using WinType = ClassicSlotWinType;

namespace {

constexpr std::array<std::string_view, Symbols::SYMBOLS> names{
    "Symbol.Minor1",   "Symbol.Minor2", "Symbol.Minor3", "Symbol.Minor4",   "Symbol.Minor5",
    "Symbol.Major0",   "Symbol.Major1", "Symbol.Major2", "Symbol.Major3",   "Symbol.Wild0",
    "Symbol.Scatter0", "Symbol.Boga0",  "Symbol.Bonus",  "Symbol.Jackpot0", "Symbol.Treasure0"};

template <class... Arguments>
[[noreturn]] void refuse(fmt::format_string<Arguments...> text, Arguments&&... arguments) {
    throw DocumentError("pars: " + fmt::format(text, std::forward<Arguments>(arguments)...));
}

SymbolId knownSymbol(const std::string& name, std::string_view key) {
    const SymbolId symbol = classicSymbolFromName(name);
    if (symbol == noSymbol) refuse("\"{}\" has an unknown symbol \"{}\"", key, name);
    return symbol;
}

void readPays(const Json& payTable, ClassicPars& pars) {
    for (const auto& [name, counts] : payTable.items()) {
        const SymbolId symbol = knownSymbol(name, "payTable");
        for (const auto& [count, pay] : counts.items()) {
            const auto cells = parseWhole(count);
            const double value = toDouble(pay, name);
            if (!cells || *cells < 1 || *cells > classicReels || !(value >= 0))
                refuse("\"payTable\".\"{}\" pays {} for \"{}\"", name, value, count);
            if (symbol <= Symbols::WILD && *cells > 1) pars.pays[symbol][*cells] = value;
        }
    }
}

// A bonus symbol's list counts on its own reel only.
void readReelCounts(const Json& reels, const ClassicSymbolSet& neverDrawn, ClassicPars& pars) {
    constexpr int highest = 100'000;
    for (const auto& [name, counts] : reels.items()) {
        const SymbolId symbol = knownSymbol(name, "reels");
        if (!counts.is_array() || counts.size() != classicReels)
            refuse("\"reels\".\"{}\" is no count for each of {} reels", name, classicReels);
        for (int reel = 0; reel < classicReels; ++reel) {
            const int count = toInt(counts[reel], name);
            if (count < 0 || count > highest) refuse("\"reels\".\"{}\" has the count {}", name, count);
            if (name == classicSymbolName(symbol, reel) && !neverDrawn[symbol])
                pars.counts[reel][symbol] = count;
        }
    }
}

void spreadReel(ClassicPars& pars, int reel) {
    const ClassicPars::Counts& counts = pars.counts[reel];
    if (std::all_of(counts.begin(), counts.begin() + Symbols::WILD + 1, [](int count) { return count == 0; }))
        refuse("reel {} has no symbol that forms lines", reel);
    for (SymbolId symbol = 0; symbol < Symbols::SYMBOLS; ++symbol)
        pars.drawLists[reel].insert(pars.drawLists[reel].end(), counts[symbol], symbol);
}

struct MechanicRow {
    std::string_view name;
    ClassicMechanic mechanic;
    std::array<SymbolId, 4> neverDrawn;
};

// Tumbling machines have bogas only where their mechanic says so.
constexpr MechanicRow mechanics[] = {
    {"classicProgressiveJackpot",
     ClassicMechanic::ProgressiveJackpot,
     {Symbols::MAJOR3, Symbols::BOGA, Symbols::BONUS, Symbols::TREASURE}},
    {"tumble", ClassicMechanic::Tumble, {Symbols::BONUS, Symbols::BOGA, noSymbol, noSymbol}},
    {"tumbleBoga", ClassicMechanic::Tumble, {Symbols::BONUS, noSymbol, noSymbol, noSymbol}},
    {"", ClassicMechanic::Spin, {noSymbol, noSymbol, noSymbol, noSymbol}},  // any other
};

// Which symbols a reel may still show, spin by spin: at most one scatter and one boga a reel, one bonus and
// one treasure a spin. Where a line of jackpot symbols wins, a reel shows one of them at most.
class Allowance {
public:
    Allowance(const ClassicSpinInput& input, bool bogaOpen)
        : input_(input), boga_(bogaOpen && !input.omitBoga) {}

    void startReel(int reel) {
        refused_[Symbols::SCATTER] = input_.omitScatters;
        refused_[Symbols::BOGA] = !boga_;
        refused_[Symbols::JACKPOT] = false;
        refused_[Symbols::BONUS] = bonusLanded_ || input_.bonusCollected[reel];
    }

    const ClassicSymbolSet& refused() const { return refused_; }

    void land(SymbolId symbol) {
        const bool manyJackpots = input_.mechanic != ClassicMechanic::ProgressiveJackpot;
        if (symbol <= Symbols::WILD || (symbol == Symbols::JACKPOT && manyJackpots)) return;
        refused_[symbol] = true;
        bonusLanded_ |= symbol == Symbols::BONUS;
    }

private:
    const ClassicSpinInput& input_;
    bool boga_, bonusLanded_ = false;
    ClassicSymbolSet refused_{};
};

// Fewer active lines make bogas rarer where the game data asks for it.
bool drawBogaOpen(const ClassicSpinInput& input, Random& random) {
    const double percent = random.randomFloat(1, 100);
    const double denominator = input.bogaProbabilityDenominator == 0 ? 1 : input.bogaProbabilityDenominator;
    return (percent < 100 ? percent / 100 : 0) <= static_cast<double>(input.lines.size()) / denominator;
}

using LineCells = std::array<SymbolId, classicReels>;

LineCells cellsOf(const Window& window, const PayLine& line) {
    LineCells cells;
    for (int reel = 0; reel < classicReels; ++reel) cells[reel] = window.at(reel, line[reel]);
    return cells;
}

struct ClassicRun {
    SymbolId symbol;
    int count, leadingWilds;
};

ClassicRun findRun(const LineCells& cells) {
    int wilds = 0;
    while (wilds < classicReels && cells[wilds] == Symbols::WILD) ++wilds;
    if (wilds == classicReels) return {Symbols::WILD, wilds, wilds};
    const SymbolId symbol = cells[wilds];
    int count = wilds + 1;
    while (count < classicReels && (cells[count] == symbol || cells[count] == Symbols::WILD)) ++count;
    return {symbol, count, wilds};
}

void setWinTypeIfBest(ClassicResult& result, WinType type) {
    result.winType = std::min(result.winType, type);
}

// The win type counts even for a run that the table pays nothing for.
void checkPayLineAtIndex(const ClassicSpinInput& input, int index, ClassicResult& result) {
    const PayLine& line = input.lines[index];
    const ClassicRun run = findRun(cellsOf(result.window, line));
    if (run.symbol > Symbols::WILD || run.count == 1) return;
    double pay = std::max(input.pars.payoutForSymbol(run.symbol, run.count),
                          input.pars.payoutForSymbol(Symbols::WILD, run.leadingWilds));
    if (run.leadingWilds == classicReels && input.mechanic != ClassicMechanic::Spin)
        pay = std::max(pay, input.pars.payoutForSymbol(Symbols::WILD, classicReels - 1));
    if (run.count == 4) setWinTypeIfBest(result, WinType::FOUR_OF_A_KIND_WIN);
    if (run.count == 5) {
        const bool jackpot = run.leadingWilds == classicReels;
        if (jackpot) pay *= input.jackpotMultiplier;
        setWinTypeIfBest(result, jackpot ? WinType::JACKPOT_WIN : WinType::FIVE_OF_A_KIND_WIN);
    }
    if (pay <= 0) return;
    result.payout += pay;
    result.winLines.push_back({pay, run.symbol, run.count, index, lineCells(line, run.count)});
}

void findBogaLine(std::span<const PayLine> lines, ClassicResult& result) {
    if (result.boga.count() < 3) return;
    for (std::size_t index = 0; index < lines.size(); ++index) {
        CellSet bogas;
        for (int reel = 0; reel < classicReels; ++reel)
            if (result.boga.has(reel, lines[index][reel])) bogas.add(reel, lines[index][reel]);
        if (bogas.count() < 3) continue;
        result.bogaLine = static_cast<int>(index);
        result.bogaLineCells = bogas;
        return;
    }
}

bool winsJackpot(const ClassicSpinInput& input, const Window& window) {
    if (input.mechanic != ClassicMechanic::ProgressiveJackpot) return false;
    return std::ranges::any_of(input.lines, [&](const PayLine& line) {
        return std::ranges::all_of(cellsOf(window, line),
                                   [](SymbolId cell) { return cell == Symbols::JACKPOT; });
    });
}

}  // namespace

std::string classicSymbolName(SymbolId symbol, int reel) {
    if (symbol < 0 || symbol >= Symbols::SYMBOLS) return {};
    const std::string name(names[symbol]);
    return symbol == Symbols::BONUS ? name + std::to_string(reel) : name;
}

SymbolId classicSymbolFromName(std::string_view name) {
    for (SymbolId symbol = 0; symbol < Symbols::SYMBOLS; ++symbol)
        for (int reel = 0; reel < classicReels; ++reel)
            if (classicSymbolName(symbol, reel) == name) return symbol;
    return noSymbol;
}

ClassicPars readClassicPars(const Json& parsEntry, const ClassicSymbolSet& neverDrawn) {
    ClassicPars pars{};
    readPays(readObject(parsEntry, "payTable"), pars);
    readReelCounts(readObject(parsEntry, "reels"), neverDrawn, pars);
    for (int reel = 0; reel < classicReels; ++reel) spreadReel(pars, reel);
    pars.xpm = readDouble(parsEntry, "xpm");
    return pars;
}

ClassicRules classicRules(std::string_view mechanic) {
    const MechanicRow* row = mechanics;
    while (!row->name.empty() && row->name != mechanic) ++row;
    ClassicRules rules{row->mechanic, {}};
    for (const SymbolId symbol : row->neverDrawn)
        if (symbol != noSymbol) rules.neverDrawn[symbol] = true;
    return rules;
}

int ClassicResult::chestCount() const {
    if (steps.empty()) return treasure.empty() ? 0 : 1;
    return static_cast<int>(std::ranges::count_if(
        steps, [](const CascadeStep& step) { return !findCells(step.window, Symbols::TREASURE).empty(); }));
}

std::vector<PayLine> readClassicLines(const Json& payLines) {
    std::vector<PayLine> lines;
    for (const Json& rows : payLines) {
        if (!rows.is_array() || rows.size() != classicReels)
            refuse("\"payLines\": {} is no row for each of {} reels", compactJson(rows), classicReels);
        PayLine& line = lines.emplace_back();
        for (int reel = 0; reel < classicReels; ++reel) {
            const int row = toInt(rows[reel], "payLines");
            if (row < 0 || row >= classicRows) refuse("\"payLines\": row {} is outside the window", row);
            line[reel] = static_cast<std::uint8_t>(row);
        }
    }
    if (lines.empty()) refuse("\"payLines\" is empty");
    return lines;
}

std::string chooseParsName(const Json& decisionTable, const ClassicHistory& history) {
    constexpr std::string_view table = "parsDecide";
    for (const Json& row : decisionTable) {
        if (!row.is_array() || row.size() != 2) refuse("\"{}\" has the row {}", table, compactJson(row));
        const std::string key = toText(row[0], table);
        if (key == "default") return toText(row[1], table);
        if (key != "x" && key != "y" && key != "z") continue;
        const Json& range = row[1];
        if (!range.is_array() || range.size() != 3) refuse("\"{}\" has the row {}", table, compactJson(row));
        const std::uint64_t value = key == "x"   ? history.totalSpins
                                    : key == "y" ? history.spinsSinceBonusWheel
                                                 : history.spinsSinceChipPurchase;
        const auto spins = static_cast<double>(value);
        if (toDouble(range[0], table) <= spins && spins <= toDouble(range[1], table))
            return toText(range[2], table);
    }
    return "normal";
}

ClassicSheet readClassicSheet(const Json& document, const ClassicHistory& history) {
    return readClassicSheet(document,
                            chooseParsName(readList(document, "parsDecide", Json::array()), history));
}

ClassicSheet readClassicSheet(const Json& document, std::string_view parsName) {
    const Json choices = readObject(document, "parsChoices");
    const Json* pars = findMember(choices, parsName);
    if (!pars) refuse("\"parsChoices\" lacks \"{}\"", parsName);
    const ClassicRules rules = classicRules(readText(document, "mechanic", ""));
    ClassicSheet sheet{readClassicLines(readList(document, "payLines")),
                       readClassicPars(*pars, rules.neverDrawn),
                       readDouble(document, "bogaProbabilityDenominator", 1),
                       {},
                       rules.mechanic};
    const Json constants = readObject(document, "slotMachineConstants", Json::object());
    const Json scatterTable = readObject(constants, "scatterTable", Json::object());
    for (const auto& [scatters, spins] : scatterTable.items()) {
        const auto count = parseWhole(scatters);
        if (count && *count > 0 && *count < static_cast<int>(sheet.freeSpins.size()))
            sheet.freeSpins[*count] = toInt(spins, "scatterTable");
    }
    return sheet;
}

// A refused draw is repeated among the allowed symbols, so it ends at once. Every reel has some.
SymbolId drawClassicSymbol(const ClassicPars& pars, int reel, const ClassicSymbolSet& refused,
                           Random& random) {
    const auto& list = pars.drawLists[reel];
    const SymbolId symbol = list[random.randomInt(0, static_cast<int>(list.size()))];
    if (!refused[symbol]) return symbol;
    ClassicPars::Counts allowed = pars.counts[reel];
    for (SymbolId other = 0; other < Symbols::SYMBOLS; ++other)
        if (refused[other]) allowed[other] = 0;
    return static_cast<SymbolId>(pickWeighted(random, allowed));
}

Window drawClassicWindow(const ClassicSpinInput& input, Random& random) {
    Window window{{}, classicReels, classicRows};
    Allowance allowance(input, drawBogaOpen(input, random));
    for (int reel = 0; reel < classicReels; ++reel) {
        allowance.startReel(reel);
        for (int row = 0; row < classicRows; ++row) {
            window.cells[reel][row] = drawClassicSymbol(input.pars, reel, allowance.refused(), random);
            allowance.land(window.cells[reel][row]);
        }
    }
    return window;
}

ClassicResult evaluateClassic(const ClassicSpinInput& input, const Window& window) {
    ClassicResult result;
    result.window = window;
    result.scatters = findCells(window, Symbols::SCATTER);
    result.boga = findCells(window, Symbols::BOGA);
    result.bonus = findCells(window, Symbols::BONUS);
    result.treasure = findCells(window, Symbols::TREASURE);
    findBogaLine(input.lines, result);
    result.jackpot = winsJackpot(input, window);
    for (std::size_t line = 0; line < input.lines.size(); ++line)
        checkPayLineAtIndex(input, static_cast<int>(line), result);
    result.payout *= input.payoutMultiplier;
    const bool big = result.payout >= 3 * static_cast<double>(input.lines.size());
    setWinTypeIfBest(result, big ? WinType::BIG_WIN : WinType::STANDARD_WIN);
    result.scattersCount = result.scatters.count() > 2;
    if (result.scattersCount) result.freeSpins = input.freeSpins[result.scatters.count()];
    return result;
}

ClassicResult spinClassic(const ClassicSpinInput& input, Random& random, const Window* forced) {
    return evaluateClassic(input, forced ? *forced : drawClassicWindow(input, random));
}
