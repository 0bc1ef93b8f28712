#include "machines/spin/tumble.h"

#include "machines/spin/cascade.h"

using Symbols = PClassic_SymbolIDs_New;

int tumbleMultiplier(std::size_t window) {
    return std::min(static_cast<int>(window) + 1, highestTumbleMultiplier);
}

namespace {

CellSet removedCells(const ClassicResult& window) {
    CellSet removed = window.treasure;
    if (window.scattersCount) removed.add(window.scatters);
    for (const WinLine& win : window.winLines) removed.add(win.cells);
    return removed;
}

void addStep(ClassicResult& spin, const ClassicResult& window) {
    spin.steps.push_back(
        {window.window, {}, window.payout, removedCells(window), static_cast<int>(window.winLines.size())});
    spin.payout += window.payout;
    spin.freeSpins += window.freeSpins;
    spin.winType = std::min(spin.winType, window.winType);
    spin.winLines.insert(spin.winLines.end(), window.winLines.begin(), window.winLines.end());
    spin.scatters = window.scatters;
    spin.scattersCount |= window.scattersCount;
    spin.treasure.add(window.treasure);
    spin.boga.add(window.boga);
    if (spin.bogaLine >= 0) return;
    spin.bogaLine = window.bogaLine;
    spin.bogaLineCells = window.bogaLineCells;
}

// `nextFor(spin)` answers what names the symbols that fall into the latest window.
template <class NextFor>
ClassicResult cascade(const ClassicSpinInput& landing, const ClassicPars& tumbling, Window window,
                      const NextFor& nextFor) {
    ClassicSpinInput input{tumbling, landing.lines};
    input.freeSpins = landing.freeSpins;
    input.jackpotMultiplier = landing.jackpotMultiplier;
    input.mechanic = ClassicMechanic::Tumble;
    ClassicResult spin;
    spin.window = window;
    for (;;) {
        input.payoutMultiplier = tumbleMultiplier(spin.steps.size());
        addStep(spin, evaluateClassic(input, window));
        const CellSet removed = spin.steps.back().removed;
        if (removed.empty() || spin.steps.size() == longestCascade) break;
        refill(window, removed, nextFor(spin));
    }
    spin.steps.back().removed = {};
    return spin;
}

ClassicSpinInput landingInput(const TumbleSheet& sheet) {
    ClassicSpinInput input{sheet.landing.pars, sheet.landing.lines};
    input.freeSpins = sheet.landing.freeSpins;
    return input;
}

// One scatter a reel at most, and none once free spins are won; no boga after a line of them.
class Refill {
public:
    Refill(const ClassicPars& pars, const ClassicResult& spin, bool freeSpin, Random& random)
        : pars_(pars), random_(random), scatters_(spin.scatters) {
        refused_[Symbols::BOGA] = spin.bogaLine >= 0;
        noScatters_ = freeSpin || spin.scattersCount;
    }

    SymbolId operator()(int reel) {
        refused_[Symbols::SCATTER] = noScatters_ || scatters_.countOn(reel) > 0;
        const SymbolId symbol = drawClassicSymbol(pars_, reel, refused_, random_);
        if (symbol == Symbols::SCATTER) scatters_.add(reel, 0);
        return symbol;
    }

private:
    const ClassicPars& pars_;
    Random& random_;
    CellSet scatters_;
    bool noScatters_;
    ClassicSymbolSet refused_{};
};

}  // namespace

TumbleSheet readTumbleSheet(const Json& document, std::string_view parsName) {
    const std::string tumbling = std::string(parsName) + "_tumble";
    return {readClassicSheet(document, parsName), readClassicSheet(document, tumbling).pars};
}

ClassicResult spinTumble(const TumbleSheet& sheet, bool freeSpin, Random& random) {
    ClassicSpinInput input = landingInput(sheet);
    input.omitScatters = freeSpin;
    return spinTumble(input, sheet.tumbling, random);
}

ClassicResult spinTumble(const ClassicSpinInput& input, const ClassicPars& tumbling, Random& random,
                         const GivenTumble& given) {
    std::array<std::size_t, classicReels> fallen{};
    const auto nextFor = [&](const ClassicResult& spin) {
        return [&, draw = Refill(tumbling, spin, input.omitScatters, random)](int reel) mutable {
            const auto& column = given.refill[reel];
            return fallen[reel] < column.size() ? column[fallen[reel]++] : draw(reel);
        };
    };
    return cascade(input, tumbling, given.window ? *given.window : drawClassicWindow(input, random), nextFor);
}

ClassicResult playTumble(const TumbleSheet& sheet, const Window& window, const TumbleRefill& refill) {
    std::array<std::size_t, classicReels> fallen{};
    const auto next = [&](int reel) {
        if (fallen[reel] == refill[reel].size())
            throw DocumentError("\"refill\" has too few symbols for reel " + std::to_string(reel));
        return refill[reel][fallen[reel]++];
    };
    return cascade(landingInput(sheet), sheet.tumbling, window, [&](const ClassicResult&) { return next; });
}
