#pragma once
// Stands beside the reels of a tumbling machine: how many times the window pays that is to be seen. One step
// more lights up whenever symbols have burst; for a new spin they go out one after the other.
#include <array>
#include <string_view>

#include "engine/graphics.h"
#include "engine/names.h"
#include "machines/classic/command_executor.h"
#include "machines/spin/tumble.h"

class TumbleBar : public Component {
public:
    static constexpr float width = 112;

    void build(std::string_view litStep);  // once; the picture of a step that counts
    void show(int multiplier);             // a higher one than before is pointed out
    int shown() const { return shown_; }

private:
    struct Step {
        Weak<Image> unlit, light;
        Weak<Text> times;
    };
    Step buildStep(int multiplier, std::string_view litStep);
    const Step& stepOf(int multiplier) const { return steps_[static_cast<std::size_t>(multiplier - 1)]; }
    void pulse(const Step& step);

    Weak<CommandExecutor> lights_;
    std::array<Step, highestTumbleMultiplier> steps_;
    int shown_ = 0;
};
