#pragma once
// Pay-table sheets: read and checked once when a machine selects its sheet, so that a spin may index freely.
// A sheet that cannot be played is refused with a DocumentError that names the key and the reason.
#include <map>
#include <span>
#include <string>
#include <variant>
#include <vector>

#include "base/json.h"
#include "machines/spin/doziviz.h"
#include "machines/spin/dravin.h"
#include "machines/spin/egypt.h"
#include "machines/spin/pay_lines.h"
#include "machines/spin/strips.h"
#include "machines/spin/thirdparty.h"
#include "machines/spin/wheel.h"

// What the mystery cells of each reel show; noSymbol leaves them as they are.
using MysterySymbols = std::array<SymbolId, maxReels>;

// An outcome given instead of drawn: debug menus, the new-player bonus, tools. What is left out is drawn.
struct ForcedSpin {
    std::optional<std::array<int, maxReels>> stops;  // may name the last position, which is never drawn
    std::optional<ReelSet> reelSet;                  // ZuraRuza
    SymbolId mystery = noSymbol;                     // Vivodo, ThirdParty
    std::optional<CloneFeature> feature;             // Rezez; a forced spin without it clones nothing
    ReelMask changedReels{};                         // ThirdParty, beside its mystery symbol
    std::optional<int> multiplier;                   // Doziviz, with Hades
    std::optional<int> wheelStop;                    // Wheel: a wedge that the sheet has
    std::optional<MysterySymbols> reelMystery;       // Vedizavuz
    bool playsPaidReels = false;                     // a named test of DezeVivor does, even in a free spin
};

// ZuraRuza machines play this many lines, and their sheets may list more.
inline constexpr int zuraRuzaLines = 20;

struct BarSheet : LineSheet {  // Diamonds, Darada
    Strips reels;
};

struct VodiDoreSheet : LineSheet {
    Strips normal, free;
    int freeSpins;
};

struct WeightedSymbols {
    std::vector<SymbolId> symbols;
    std::vector<int> weights;
};

struct VivodoSheet : LineSheet {
    Strips reels;  // with mystery cells
    int freeSpins;
    WeightedSymbols mystery, mysteryFree;
};

struct VedizavuzSheet : LineSheet {  // as Vivodo, but the machine has a mystery symbol of its own
    Strips reels;
    int freeSpins;
    MysterySymbols mystery;
};

// One prize of the ZuraRuza pick: free spins and the multiplier of their wins, or total bets in chips.
struct PickPrize {
    bool isFreeSpins = false;
    int freeSpins = 0;
    double multiplier = 0;
};

struct ZuraRuzaSheet : LineSheet {
    Strips wild, bonus, bonusFree;
    int wildPercent;                                // chance of the "wild" strips on a paid spin
    std::map<int, std::vector<std::string>> items;  // by the number of bonus cells
    std::map<std::string, PickPrize, std::less<>> prizes;

    // The prizes on offer for so many bonus cells; above the listed counts those of the largest.
    const std::vector<std::string>& itemsFor(int bonusCells) const;
};

struct RaravSheet : LineSheet {  // Rarav, Beer
    Strips base, free;
    int freeSpins;
};

struct RezezSheet : LineSheet {
    using Column = std::array<SymbolId, maxRows>;
    Strips normal, free;
    int freeSpins, freeSpinsRetrigger;
    double featureChance, featureChanceFree;
    std::vector<ReelMask> featureReels, featureReelsFree;  // a repeated entry weighs more
    std::vector<std::string> featureSymbols;               // keys of the next; likewise
    std::map<std::string, Column, std::less<>> featureColumns;
};

struct GeishaSheet {                       // Geisha, Buffalo, Deal
    static constexpr int maxScatters = 5;  // more count as five
    PayTable pays;                         // in bet bases
    Strips normal, free;
    std::array<int, maxScatters + 1> freeSpins, freeSpinsRetrigger;  // by scatters
    int wildReelsToDouble = 2;                                       // in a paid spin
    bool offersPresents = false;  // a machine with this sheet may offer them in place of free spins
};

struct SpinSheet {
    SlotFamily family;
    std::variant<BarSheet, VodiDoreSheet, VivodoSheet, ZuraRuzaSheet, RaravSheet, RezezSheet, GeishaSheet,
                 DravinSheet, WheelSheet, DozivizSheet, ThirdPartySheet, EgyptSheet, VedizavuzSheet>
        game;
    // In sheet order, for the debug menu. Those that do not have their family's form are left out.
    std::vector<std::pair<std::string, ForcedSpin>> tests;

    const ForcedSpin* findTest(std::string_view name) const;  // none: null
    std::span<const PayLine> payLines() const;                // none: the machine pays ways
    int lineCount() const { return static_cast<int>(payLines().size()); }
};

// What the reels of one kind of spin show while they turn: set 0 is that of a paid spin. ZuraRuza has those
// of walking wilds, of paid spins and of sticky wilds; ThirdParty those of paid and of free spins, each with
// the strips that reels may change to. Machines with fewer sets play their last one for every higher number.
const Strips& reelStripSet(const SpinSheet& sheet, int set);

// `gen2pars` is what the machine record holds under that key.
SpinSheet readSpinSheet(SlotFamily family, const Json& gen2pars);

// One entry of "tests", or a forced outcome in the same form from elsewhere.
ForcedSpin readForcedSpin(const SpinSheet& sheet, const Json& test);
std::array<int, maxReels> readStops(SlotFamily family, const Json& stops);
MysterySymbols allReels(SymbolId symbol);
MysterySymbols readMysterySymbols(SlotFamily family, const Json& names, std::string_view key);
CloneFeature readCloneFeature(const RezezSheet& sheet, const Json& feature);
