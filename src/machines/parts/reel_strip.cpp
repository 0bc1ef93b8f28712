#include "machines/parts/reel_strip.h"

#include <algorithm>
#include <cmath>

#include "machines/parts/reel_column.h"

ReelStrip::ReelStrip(const ReelShape& shape, std::vector<int> before, std::vector<int> result)
    : shape_(&shape), before_(std::move(before)), result_(std::move(result)) {}

int ReelStrip::resultCells() const { return shape_->rows + shape_->cellsBelow(result_.back()); }

// The last picture that passes by ends where the result begins.
int ReelStrip::placeResult(double cells) {
    raised_ =
        std::max(static_cast<int>(std::ceil(cells)), resultCells() + shape_->cellsAbove(before_.front()));
    while (shape_->cellsAbove(passingBeside(before_, resultCells() - raised_)) > 0) ++raised_;
    return raised_;
}

int ReelStrip::symbolAt(int cell) const {
    if (const auto leaving = symbolIn(before_, cell)) return *leaving;
    if (raised_ == 0) return passingBeside(before_, cell);
    if (const auto coming = symbolIn(result_, cell + raised_)) return *coming;
    return cell < -raised_ ? passingBeside(result_, cell + raised_) : passingBeside(before_, cell);
}

std::optional<int> ReelStrip::symbolIn(std::span<const int> column, int row) const {
    const int above = -row, below = row + 1 - shape_->rows;
    if (above > 0 && above <= shape_->cellsAbove(column.front())) return column.front() - above;
    if (below > 0 && below <= shape_->cellsBelow(column.back())) return column.back() + below;
    if (above > 0 || below > 0) return std::nullopt;
    return column[static_cast<std::size_t>(row)];
}

// The pull at the start of a spin shows what stands below the column.
int ReelStrip::passingBeside(std::span<const int> column, int row) const {
    const auto count = static_cast<int>(shape_->passing.size());
    if (count == 0) return 0;
    const int place = row < 0 ? -1 - row - shape_->cellsAbove(column.front())
                              : shape_->rows + shape_->cellsBelow(column.back()) - 1 - row;
    return shape_->passing[static_cast<std::size_t>((place % count + count) % count)];
}
