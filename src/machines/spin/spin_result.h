#pragma once
// What one spin gave: the same record from every engine. Reels count from the left, rows from the top.
#include <array>
#include <bit>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "machines/spin/family.h"

inline constexpr int maxReels = 5;
inline constexpr int maxRows = 4;

// Some cells of the window: held wilds, scatters, the cells of a win.
struct CellSet {
    std::array<std::uint8_t, maxReels> reels{};  // a bit for each row

    bool has(int reel, int row) const { return reels[reel] >> row & 1; }
    void add(int reel, int row) { reels[reel] |= static_cast<std::uint8_t>(1 << row); }
    void add(const CellSet& others);
    int count() const;
    int countOn(int reel) const { return std::popcount(reels[reel]); }
    int reelCount() const;  // reels with at least one cell
    bool empty() const { return reels == std::array<std::uint8_t, maxReels>{}; }
    std::vector<int> rowsOn(int reel) const;
    bool operator==(const CellSet&) const = default;
};

using ReelMask = std::array<bool, maxReels>;  // whole reels

struct Window {
    std::array<std::array<SymbolId, maxRows>, maxReels> cells{};  // cells[reel][row]
    int reels = 0, rows = 0;

    SymbolId at(int reel, int row) const { return cells[reel][row]; }
    bool operator==(const Window&) const = default;
};

// One paying line, or one paying symbol of a ways machine.
struct WinLine {
    double pay = 0;              // in the unit of the payout
    SymbolId symbol = noSymbol;  // `symbolName` names it
    int count = 0;               // cells of the run; the whole line on three-by-three machines
    int index = -1;              // the line; -1 for ways and scatters
    CellSet cells;               // what to highlight
    bool operator==(const WinLine&) const = default;
};

// Which strips a series plays, stored by name for each machine: the first two on ZuraRuza, the others on
// Doziviz.
enum class ReelSet : std::uint8_t { Bonus, Wild, Hades, Zeus };
std::string_view reelSetName(ReelSet set);                 // "bonus", "wild" and so on
std::optional<ReelSet> reelSetFromName(std::string_view);  // any other name: none

// Rezez: whole reels that show one picture in four parts.
struct CloneFeature {
    ReelMask reels{};
    std::array<SymbolId, maxRows> column{};
    bool operator==(const CloneFeature&) const = default;
};

// One window of a cascade, with what it paid.
struct CascadeStep {
    Window window;
    std::array<int, maxReels> stops{};  // strip positions of the top row; none on tumbling machines
    double payout = 0;                  // its multiplier included
    CellSet removed;                    // leave before the next window
    int wins = 0;                       // how many of the spin's win lines are its own
    bool operator==(const CascadeStep&) const = default;
};

struct SpinResult {
    std::array<int, maxReels> stops{};  // strip position of each reel's top row
    Window window;                      // as it is paid and shown: wilds held, reels cloned, mystery replaced
    double payout = 0;                  // in line bets; ways machines: in chips
    std::vector<WinLine> winLines;      // in line order; every pay above 0

    int freeSpins = 0;           // awarded by this spin; 1 while a walking wild owes a respin
    CellSet scatters;            // every scatter or bonus cell, however few
    bool scattersCount = false;  // enough of them to award or pay something: worth showing
    double scatterPay = 0;       // part of the payout

    CellSet wilds;  // to hold in the next free spin or respin; empty after any other spin
    std::vector<std::string> pickItems;  // ZuraRuza: prizes of the pick that this spin opens; empty: no pick
    ReelSet reelSet = ReelSet::Bonus;    // ZuraRuza: the strips that were used
    SymbolId mystery = noSymbol;         // what every mystery cell shows
    ReelMask changedReels{};             // ThirdParty: reels that played their other strip
    std::optional<CloneFeature> feature;
    bool wildsMultiplied = false;   // Geisha
    bool choosesFreeSpins = false;  // Doziviz: the player chooses the kind of free spins that follow
    int multiplier = 1;             // Doziviz, with Hades: of the whole payout, not of its lines
    int wheelStop = -1;             // Wheel: where the bonus wheel comes to rest; -1: it does not turn
    bool jackpot = false;           // a line won the jackpot, which is no part of the payout
    // Cascades: every window, the landing one first. The win lines of all stand one after the other, and the
    // scatters are those of the last.
    std::vector<CascadeStep> steps;

    std::span<const WinLine> winLinesOf(std::size_t step) const;
};
