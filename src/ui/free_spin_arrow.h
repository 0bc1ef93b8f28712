#pragma once
// A bouncing arrow with the number of free-spin tokens. It follows them, and goes with the last one.
#include "engine/component.h"
#include "engine/names.h"
#include "engine/routine.h"

class FreeSpinTokenIndicatorArrow : public Component {
public:
    static FreeSpinTokenIndicatorArrow& createInstance(Node& parent);

protected:
    void started() override { start(*this, bounce()); }

private:
    Routine bounce();
    Weak<Node> arrow_, badge_;
};
