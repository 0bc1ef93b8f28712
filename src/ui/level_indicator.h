#pragma once
#include <array>

#include "engine/component.h"
#include "engine/graphics.h"
#include "engine/names.h"

// Five stars: the player's level on a machine.
class LevelIndicator : public Component {
public:
    static LevelIndicator& levelIndicatorWithSlotMachineIndex(Node& parent, int slotMachineIndex,
                                                              float starSpacing);
    void update();

private:
    using Component::update;
    int slotMachineIndex_ = 0;
    std::array<Weak<Image>, 5> stars_;
};
