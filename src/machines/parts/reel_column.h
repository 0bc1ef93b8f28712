#pragma once
// One reel of a machine: a column of cells that shows symbols, lights those that win and covers the others.
// What moves them stands beside it on the same node, see ReelSpin: a motion takes the column over, and gives
// it back with the symbols that it ended on.
#include <memory>
#include <span>
#include <vector>

#include "engine/graphics.h"
#include "engine/names.h"
#include "machines/parts/reel_symbols.h"

struct ReelShape {
    Vec2 cell{190, 156};
    int rows = 3;
    std::shared_ptr<ReelSymbols> symbols;
    std::vector<int> passing;  // symbol ids that run by between two results, on each reel in another order
    int firstWhole = 0;  // the ids before it are parts of tall pictures, four each, the upper ones first

    // Over how many cells a symbol's picture goes on.
    int cellsAbove(int symbol) const { return isPart(symbol) ? symbol % tallCells : 0; }
    int cellsBelow(int symbol) const { return isPart(symbol) ? tallCells - 1 - symbol % tallCells : 0; }
    bool isPart(int symbol) const { return symbol >= 0 && symbol < firstWhole; }

private:
    static constexpr int tallCells = 4;
};

class ReelColumn : public Component {
public:
    void build(ReelShape shape);  // once, right after it was made
    const ReelShape& shape() const { return shape_; }

    void show(std::span<const int> symbols);  // from the top; ends a motion
    // What a motion has landed on, before it rests: lights may come at once.
    void land(std::span<const int> symbols) { shown_.assign(symbols.begin(), symbols.end()); }
    const std::vector<int>& shown() const { return shown_; }
    // Where the way from a point inside a symbol to one outside leaves it; both from the middle of its cell.
    Vec2 edgeOf(int row, Vec2 inside, Vec2 outside) const;
    Image& symbolAt(int row) const { return *cells_[static_cast<std::size_t>(row)].symbol; }

    // The symbol there makes its move. The parts of a tall picture would come apart, so they rest.
    void move(int row, double delay = 0);
    // A bit for each winning row; shade lies over the others. `flash` makes the winning symbols move. A tall
    // picture wins as a whole.
    void light(unsigned rows, bool flash, double delay = 0);
    void mark(unsigned rows);  // framed faintly, behind `light`
    void lightsOff();

    // For a motion: nothing reaches over the column's edge until it shows its result. One that draws the
    // symbols itself hides the cells; another may move their pictures.
    void beginMotion(bool hidesCells);

private:
    struct Cell {
        Weak<Node> node;
        Weak<Image> symbol, cover, frame;
        Weak<MovingSymbol> moving;
    };
    Cell buildCell(int row);
    unsigned withWholePictures(unsigned rows) const;
    void showFrame(std::size_t row, float strength);
    void setInMotion(bool on, bool showsCells);

    ReelShape shape_;
    std::vector<Cell> cells_;
    std::vector<int> shown_;
};
