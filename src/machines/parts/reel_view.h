#pragma once
// One reel of a machine. At rest it is a column of cells; while it spins, symbols run through it from top to
// bottom without a gap or a jump, land on the drawn ones and bounce once. Nothing is loaded or made
// meanwhile.
#include <memory>
#include <span>
#include <vector>

#include "engine/event.h"
#include "engine/graphics.h"
#include "engine/names.h"

// The machine's symbols by id, sharp and as they look at full speed. Shared by its reels.
struct ReelSymbols {
    std::vector<Sprite> sharp, blurred;
    static std::shared_ptr<const ReelSymbols> of(const std::vector<Sprite>& pictures);
};

struct ReelShape {
    Vec2 cell{190, 156};
    int rows = 3;
    std::shared_ptr<const ReelSymbols> symbols;
    std::vector<int> passing;  // symbol ids that run by between two results
    Sprite highlight;          // frame of a winning cell
};

class ReelView : public Component {
public:
    static constexpr double bounceSeconds = .32;  // from the landing to rest

    Event<> landed;

    void build(ReelShape shape);  // once, right after it was made
    void show(std::span<const int> column);
    void spin();
    void stopOn(std::span<const int> column, double seconds);  // lands after so long
    void hurry(double seconds);  // lands after so long, if that is sooner; a reel without a result goes on
    bool isMoving() const { return phase_ != Phase::rest; }
    bool isOrdered() const { return !next_.empty(); }  // it knows its result
    bool hasLanded() const { return phase_ == Phase::rest || phase_ == Phase::bounce; }

    Image& symbolAt(int row) const { return *cells_[static_cast<std::size_t>(row)].symbol; }
    // A bit for each winning row; the others are covered. `flash` makes the winning symbols jump.
    void light(unsigned rows, bool flash);
    void lightsOff();

protected:
    void update(double seconds) override;
    void draw(Painter& painter) override;

private:
    enum class Phase { rest, running, stopping, bounce };
    struct Cell {
        Weak<Node> node;
        Weak<Image> symbol, cover, frame;
    };
    Cell buildCell(int row);
    int symbolOf(int cell) const;
    bool isBlurred(int cell) const;
    void setMoving(Phase phase);

    ReelShape shape_;
    std::vector<Cell> cells_;
    std::vector<int> shown_, next_;
    Phase phase_ = Phase::rest;
    // Cells run by since the start; the result stands `goal_` cells above the symbols that stood here before.
    double travelled_ = 0, speed_ = 0, sincePhase_ = 0, stopSeconds_ = 0, stopFrom_ = 0;
    int goal_ = 0;
};
