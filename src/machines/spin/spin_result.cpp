#include "machines/spin/spin_result.h"

int CellSet::count() const {
    int cells = 0;
    for (int reel = 0; reel < maxReels; ++reel) cells += countOn(reel);
    return cells;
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

std::string_view reelSetName(ReelSet set) { return set == ReelSet::Wild ? "wild" : "bonus"; }

std::optional<ReelSet> reelSetFromName(std::string_view name) {
    if (name == "wild") return ReelSet::Wild;
    if (name == "bonus") return ReelSet::Bonus;
    return std::nullopt;
}
