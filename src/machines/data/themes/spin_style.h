#pragma once
// How the reels of a theme run, what they sound like, and what a win must reach to be celebrated. A row names
// one; most themes share theirs. Nothing here but the standard library, as in the theme tables.
#include <array>
#include <string_view>

#include "machines/spin/family.h"

// Where a wild has no picture of its own it shows what it does, by the names of these symbols.
struct WildPictures {
    std::string_view usual, inFreeSpins, inRespins;
};

struct SpinStyle {
    std::array<double, 5> landings{};  // seconds from the start to each reel; the payout comes with the last
    double suspense = 0;               // longer, behind the second reel with a scatter
    WildPictures wilds = {};
    double highlightSeconds = 1.5;                   // for each win
    double mirrorSeconds = 0;                        // that a reel takes to show in a mirror
    double bigWin = 5, superWin = 10, megaWin = 20;  // total bets; a big one pays more than that
};
inline constexpr double fromFive = 4.999;  // where five total bets are a big win already

inline constexpr SpinStyle threeReelSpins{.landings = {.6, .8, 1.1}};
inline constexpr SpinStyle fiveReelSpins{.landings = {.8, 1, 1.3, 1.7, 2.2}, .suspense = 1.4};
inline constexpr SpinStyle walkingWildSpins{.landings = fiveReelSpins.landings,
                                            .suspense = fiveReelSpins.suspense,
                                            .wilds = {"Bonus", "StickyWild", "WalkingWild"}};
// Of the themed machines: slower steps, and wins that are shown one after the other.
inline constexpr SpinStyle themedSpins{
    .landings = {.95, 1.5, 2.05, 2.6, 3.15}, .suspense = 2, .highlightSeconds = 2};
inline constexpr SpinStyle quickThemedSpins{.landings = {.95, 1.3, 1.65, 2, 2.35}, .highlightSeconds = 2};
inline constexpr SpinStyle tenseThemedSpins{
    .landings = quickThemedSpins.landings, .suspense = 2, .highlightSeconds = 2};
inline constexpr SpinStyle wheelSpins{.landings = {1.05, 1.85, 2.65}, .suspense = 3, .highlightSeconds = 2};
inline constexpr SpinStyle cascades{.highlightSeconds = .9, .bigWin = fromFive};  // their reels tumble
inline constexpr SpinStyle classicSpins{.landings = {.65, .8, .95, 1.1, 1.25}};

// Of a family's themes, unless their rows say otherwise.
constexpr const SpinStyle* usualSpins(SlotFamily family) {
    switch (family) {
        case SlotFamily::Diamonds:
        case SlotFamily::Darada:
        case SlotFamily::Wheel:
            return &threeReelSpins;
        case SlotFamily::ZuraRuza:
            return &walkingWildSpins;
        default:
            return &fiveReelSpins;
    }
}
