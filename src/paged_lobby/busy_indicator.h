#pragma once
// Turns while something is loading. Hidden until it is shown.
#include "engine/graphics.h"
#include "engine/names.h"

class BusyIndicator : public Component {
public:
    static BusyIndicator& create(Node& parent);
    void show() { setActive(busyImage_->node(), true); }
    void hide() { setActive(busyImage_->node(), false); }

private:
    Weak<Image> busyImage_;
};
