#pragma once
// Counts a number up in even steps and shows each one, in whole numbers until the last, as chip balances,
// wins and tallies do. It lives on the node that shows the number, and nobody else writes there. A new target
// takes a running count over; one that is not above the shown number shows at once. Hidden, it is at its end.
#include <functional>
#include <string>

#include "engine/audio.h"
#include "engine/component.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/routine.h"

class CountUp : public Component {
public:
    using Display = std::function<void(double value)>;
    explicit CountUp(Display display) : display_(std::move(display)) {}
    // The label's own one, made on first use; it writes chips: "$1,234,567".
    static CountUp& on(Text& label);
    static CountUp& on(Text& label,
                       std::function<std::string(double)> format);  // in another form from now on

    double stepSeconds = .02;
    std::string sound;  // a packaged one that rings while it counts, in three versions: the longer, the more

    // `done` follows the last step, or a lower target that ends a running count.
    void countTo(double target, double seconds, std::function<void()> done = {});
    void show(double value);  // at once; a running count ends without its `done`
    double shown() const { return shown_; }
    bool isCounting() const { return counting_.isRunning(); }

protected:
    void disabled() override;
    void destroyed() override { stop(ringing_, .12); }

private:
    Routine run();
    void finish();

    Display display_;
    std::function<void()> done_;
    double shown_ = 0, target_ = 0;
    int stepsLeft_ = 0;
    RoutineHandle counting_;
    Voice ringing_;
};
