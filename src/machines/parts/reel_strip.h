#pragma once
// What runs through a turning reel, from the bottom up: what stood in its window, symbols that pass by, and
// the result. Tall pictures come in one piece, also where they reach out of the window.
#include <optional>
#include <span>
#include <vector>

struct ReelShape;

class ReelStrip {
public:
    ReelStrip() = default;
    ReelStrip(const ReelShape& shape, std::vector<int> before, std::vector<int> result);

    // Puts the result at least so many cells above what stood there before; returns how many they are.
    int placeResult(double cells);
    int resultCells() const;  // its height, with what reaches out below it

    // Cells are counted downwards from the top row of what stood there before.
    int symbolAt(int cell) const;
    bool isResult(int cell) const { return cell < resultCells() - raised_; }

private:
    std::optional<int> symbolIn(std::span<const int> column, int row) const;
    int passingBeside(std::span<const int> column, int row) const;

    const ReelShape* shape_ = nullptr;
    std::vector<int> before_, result_;
    int raised_ = 0;  // cells from one to the other; 0 until the result has its place
};
