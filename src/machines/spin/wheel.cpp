#include "machines/spin/wheel.h"

#include <cmath>

#include "machines/spin/play.h"
#include "machines/spin/sheet_reader.h"

namespace {

SymbolId id(std::string_view name) { return symbolFromName(SlotFamily::Wheel, name); }
const SymbolId wild = id("Wild"), jackpot = id("JP"), spinSign = id("SPIN"), cherry = id("Cherry"),
               blank = id("Blank"), anyBar = id("AnyBar"), bars[] = {id("1Bar"), id("2Bar"), id("3Bar")};

bool isBar(SymbolId symbol) { return std::ranges::find(bars, symbol) != std::end(bars); }
bool substitutes(SymbolId symbol) { return symbol == wild || symbol == jackpot; }
bool isPicture(SymbolId symbol) { return symbol != spinSign && symbol != blank && !substitutes(symbol); }

// A line read from the left. Wilds and jackpot symbols stand in for what follows them, and each of them
// doubles once more: two make the pay four times as high.
class WheelLine {
public:
    WheelLine(const PayTable& pays, Hand hand) : pays_(pays), hand_(hand), symbol_(hand[0]) {
        count(hand[0]);
        bars_ = isBar(hand[0]) || substitutes(hand[0]);
        for (std::size_t reel = 1; reel < hand.size(); ++reel) take(hand[reel]);
    }

    LineWin win() const {
        const int cells = static_cast<int>(hand_.size());
        if (best_ <= 0) return {0, symbol_, cells};
        if (paid_ == cherry) return {best_, hand_.back() == spinSign ? spinSign : cherry, cells};
        return {best_, same_ <= 2 ? anyBar : paid_, cells};
    }

private:
    void take(SymbolId cell) {
        if (substitutes(symbol_) && isPicture(cell))
            symbol_ = cell;
        else if (symbol_ == jackpot && cell == wild)
            symbol_ = wild;
        count(cell);
        const bool joins = cell == symbol_ || substitutes(cell);
        same_ += joins;
        bars_ += isBar(symbol_) && (joins || isBar(cell));
        if (cherries_ > 0) symbol_ = cherry;
        const double pay = tablePay() * (substitutes_ > 0 && symbol_ != wild ? 2 * substitutes_ : 1);
        if (pay < best_) return;
        best_ = pay;
        paid_ = symbol_;
    }

    void count(SymbolId cell) {
        cherries_ += cell == cherry;
        substitutes_ += substitutes(cell);
    }

    double tablePay() const {
        if (symbol_ == cherry) return pays_.pay(cherry, cherries_ + substitutes_);
        if (!isBar(symbol_)) return 0;
        return pays_.lists(symbol_, same_) ? pays_.pay(symbol_, same_) : pays_.pay(anyBar, bars_);
    }

    const PayTable& pays_;
    Hand hand_;
    SymbolId symbol_, paid_ = noSymbol;
    int same_ = 1, bars_ = 0, cherries_ = 0, substitutes_ = 0;
    double best_ = 0;
};

// Cherries count wherever they stand, and the last reel's spin sign is shown with them. Bars take the whole
// line.
CellSet takingPart(const Window& window, const PayLine& line, SymbolId symbol) {
    CellSet cells;
    for (int reel = 0; reel < window.reels; ++reel) {
        const SymbolId cell = window.at(reel, line[reel]);
        const bool shownSpin = symbol == spinSign && reel == window.reels - 1;
        if (isBar(symbol) || symbol == anyBar || cell == cherry || substitutes(cell) || shownSpin)
            cells.add(reel, line[reel]);
    }
    return cells;
}

void payLines(const WheelSheet& sheet, Play& spin) {
    SpinResult& result = spin.result;
    spin.payLines(sheet.lines, 1, [&](Hand hand) { return WheelLine(sheet.pays, hand).win(); });
    for (WinLine& win : result.winLines) {
        win.cells = takingPart(result.window, sheet.lines[win.index], win.symbol);
        win.count = win.cells.count();
    }
    result.jackpot = !jackpotLines(sheet, result.window).empty();
}

void turnWheel(const WheelSheet& sheet, Play& spin) {
    const bool given = spin.forced && spin.forced->wheelStop;
    const int wedge =
        given ? *spin.forced->wheelStop : static_cast<int>(pickWeighted(spin.random, sheet.wedgeWeights));
    spin.result.wheelStop = wedge;
    spin.result.payout += sheet.awards[wedge] * static_cast<double>(sheet.lines.size());
}

TimedJackpot readJackpot(const Json& sheet) {
    constexpr int secondsPerHour = 3600;
    const Json document = readObject(sheet, "jackpot", Json::object());
    const auto wholeHours = [&](std::string_view key) {
        const double hours = readDouble(document, key, 0);
        if (!(hours >= 0 && hours <= 100'000)) refuse("\"jackpot\".\"{}\" holds {}", key, hours);
        return static_cast<int>(hours) * secondsPerHour;
    };
    return {readDouble(document, "base", 0), readDouble(document, "rate", 0), wholeHours("reset_time_min"),
            wholeHours("reset_time_max")};
}

}  // namespace

double TimedJackpot::valueAfter(double seconds) const {
    return base + std::floor(std::min<double>(seconds, longestResetSeconds) * chipsPerHour / 3600);
}

std::vector<CellSet> jackpotLines(const WheelSheet& sheet, const Window& window) {
    std::vector<CellSet> won;
    for (const PayLine& line : sheet.lines) {
        int signs = 0;
        for (int reel = 0; reel < window.reels; ++reel) signs += window.at(reel, line[reel]) == jackpot;
        if (signs == window.reels) won.push_back(lineCells(line, signs));
    }
    return won;
}

WheelSheet readWheel(const SheetReader& from) {
    WheelSheet sheet;
    from.readLines(sheet);
    const Json reels = readObject(from.sheet(), "reels"), wheel = readObject(from.sheet(), "wheel");
    sheet.reels = SheetReader(SlotFamily::Wheel, reels).strips("symbols");
    const Json weights = readList(reels, "weights");
    if (weights.size() != sheet.reels.size()) refuse("\"reels\".\"weights\" is no list for each reel");
    for (std::size_t reel = 0; reel < weights.size(); ++reel)
        sheet.stopWeights.push_back(
            SheetReader::readWeights(weights[reel], sheet.reels[reel].size(), "weights"));
    for (const Json& award : readList(wheel, "awards")) sheet.awards.push_back(toDouble(award, "awards"));
    sheet.wedgeWeights =
        SheetReader::readWeights(readList(wheel, "weights"), sheet.awards.size(), "wheel.weights");
    sheet.jackpot = readJackpot(from.sheet());
    return sheet;
}

void play(const WheelSheet& sheet, Play& spin) {
    SpinResult& result = spin.result;
    for (std::size_t reel = 0; reel < sheet.reels.size(); ++reel)
        result.stops[reel] = spin.stopOf(
            reel, [&] { return static_cast<int>(pickWeighted(spin.random, sheet.stopWeights[reel])); });
    cutWindow(sheet.reels, result.stops, windowSize(spin.family).rows, result.window);
    payLines(sheet, spin);
    spin.findScatters();
    result.scattersCount = !result.scatters.empty();
    if (result.scattersCount) turnWheel(sheet, spin);
}

void readForcedLine(const WheelSheet& sheet, const Json& line, SpinState&, ForcedSpin& forced) {
    forced.wheelStop = readInt(line, "wheelStop");
    if (*forced.wheelStop < 0 || *forced.wheelStop >= static_cast<int>(sheet.awards.size()))
        throw DocumentError("\"wheelStop\" names no wedge of the wheel");
}
