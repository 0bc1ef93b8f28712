#pragma once
// Writes once a second how long it is until a moment. It lives on the label; hidden it rests.
#include <functional>

#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/routine.h"

class Countdown : public Component {
public:
    static Countdown& on(Text& label);  // made on first use
    // `over` follows once, a second after the label has come to zero.
    void countTo(double endUtc, std::function<void()> over = {});

protected:
    void enabled() override;

private:
    Routine run();
    Weak<Text> label_;
    double endUtc_ = 0;
    std::function<void()> over_;
    RoutineHandle running_;
};
