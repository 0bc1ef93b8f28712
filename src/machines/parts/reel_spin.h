#pragma once
// Spins a column of cells: a short pull upwards, then symbols run through it from top to bottom without a gap
// or a jump, land on the drawn ones and bounce once. Nothing is loaded or made meanwhile.
#include <vector>

#include "engine/event.h"
#include "machines/parts/reel_column.h"
#include "machines/parts/reel_strip.h"

class ReelSpin : public Component {
public:
    static constexpr double bounceSeconds = .32;  // from the landing to rest

    Event<> landed;

    // Lands on it after so many seconds; it stands still for the first `delay` of them.
    void run(std::vector<int> result, double seconds, double delay = 0);
    void hurry(double seconds);  // lands after so long, if that is sooner
    bool isMoving() const { return phase_ != Phase::rest; }
    bool hasLanded() const { return phase_ == Phase::rest || phase_ == Phase::bounce; }

protected:
    void created() override;
    void update(double seconds) override;
    void draw(Painter& painter) override;

private:
    enum class Phase { rest, starting, stopping, bounce };
    void enter(Phase phase);
    void accelerate(double seconds);
    void aim(double seconds);
    bool isBlurred(int cell) const;
    double fullSpeed() const;  // cells a second

    Weak<ReelColumn> column_;
    ReelStrip strip_;
    std::vector<int> next_;
    Phase phase_ = Phase::rest;
    double landsIn_ = 0, sincePhase_ = 0;  // seconds
    // Cells run by since the start; the result stands `goal_` cells above the symbols that stood here before.
    double travelled_ = 0, speed_ = 0, stopSeconds_ = 0, stopFrom_ = 0;
    int goal_ = 0;
};
