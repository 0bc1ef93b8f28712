#pragma once
// Stands beside the reels of a tumbling machine: how many times the window pays that is to be seen. One step
// more lights up whenever symbols have burst.
#include <array>
#include <string_view>

#include "engine/graphics.h"
#include "engine/names.h"
#include "machines/spin/tumble.h"

class TumbleBar : public Component {
public:
    static constexpr float width = 112;

    void build(std::string_view litStep);  // once; the picture of a step that counts
    void show(int multiplier);             // a higher one than before is pointed out
    int shown() const { return shown_; }

private:
    struct Step {
        Weak<Image> light;
        Weak<Text> times;
    };
    Step buildStep(int multiplier, std::string_view litStep);
    void pulse(const Step& step);

    std::array<Step, highestTumbleMultiplier> steps_;
    int shown_ = 0;
};
