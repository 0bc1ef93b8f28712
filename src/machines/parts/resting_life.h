#pragma once
// What a machine does while nobody plays: now and then a symbol makes its move, or light runs over the title.
#include <functional>

#include "engine/routine.h"
#include "machines/parts/reel_window.h"

class RestingLife : public Component {
public:
    Weak<ReelWindow> reels;
    Weak<Image> title;  // some machines have none
    std::function<bool()> isAtRest;

protected:
    void started() override { start(*this, live()); }

private:
    Routine live();
    void moveSymbol();
};
