#pragma once
// Lets the symbols of a column fall instead of turning it. What stood there falls out and others come from
// above; or some have burst, and what stood over the gaps comes down. Each lands with a hop.
#include <vector>

#include "engine/event.h"
#include "machines/parts/reel_column.h"

class ReelTumble : public Component {
public:
    Event<> landed;  // once for each symbol that has fallen

    void replace(std::vector<int> symbols, double delay);
    // `burst`: a bit for each row whose symbol is gone; `symbols`: the column without them.
    void fillGaps(unsigned burst, std::vector<int> symbols);
    bool isMoving() const { return phase_ != Phase::rest; }

protected:
    void created() override;
    void update(double seconds) override;

private:
    enum class Phase { rest, leaving, coming };
    struct Fall {
        float height;  // over its place
        bool isDown;
    };
    void comeFrom(const std::vector<float>& heights);  // in cells, from the lowest row up
    bool fall(int row);                                // false: it rests
    bool leave();
    void place(int row, float height, float squash) const;

    Weak<ReelColumn> column_;
    std::vector<int> next_;
    std::vector<Fall> falls_;
    Phase phase_ = Phase::rest;
    double sincePhase_ = 0;
};
