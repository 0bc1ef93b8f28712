/*
 * Counts and joins cells kept as one byte of row bits per reel, finds the wins that belong to one
 * cascade step, and maps reel sets to names and back.
 */
#include "machines/spin/spin_result.h"

void CellSet::add(const CellSet& others) {
    for (int reel = 0; reel < maxReels; ++reel) reels[reel] |= others.reels[reel];
}

int CellSet::count() const {
    // Five reels of 8 bits take 40 of the 64 bits, so a single popcount covers them all.
    std::uint64_t all = 0;
    for (const auto rows : reels) all = all << 8 | rows;
    return std::popcount(all);
}

int CellSet::reelCount() const {
    int used = 0;
    for (const auto rows : reels) used += rows != 0;
    return used;
}

std::vector<int> CellSet::rowsOn(int reel) const {
    std::vector<int> rows;
    for (int row = 0; row < 8; ++row)
        if (has(reel, row)) rows.push_back(row);
    return rows;
}

// `step` must be an index into `steps`. With 2, 0 and 3 wins per step, step 2 skips two lines and
// spans the next three.
std::span<const WinLine> SpinResult::winLinesOf(std::size_t step) const {
    std::size_t before = 0;
    for (std::size_t earlier = 0; earlier < step; ++earlier) before += steps[earlier].wins;
    return std::span(winLines).subspan(before, steps[step].wins);
}

namespace {

// Indexed by the enum's value, so the order must follow `ReelSet`.
constexpr std::array<std::string_view, 4> reelSetNames{"bonus", "wild", "hades", "zeus"};

}  // namespace

std::string_view reelSetName(ReelSet set) { return reelSetNames[static_cast<std::size_t>(set)]; }

std::optional<ReelSet> reelSetFromName(std::string_view name) {
    for (std::size_t set = 0; set < reelSetNames.size(); ++set)
        if (reelSetNames[set] == name) return static_cast<ReelSet>(set);
    return std::nullopt;
}
