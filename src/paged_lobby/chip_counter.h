#pragma once
// The wallet in the code-built bars, and the layer that celebrates chips awarded.
#include <functional>
#include <string>

#include "core/count_up.h"
#include "engine/widgets.h"

// Follows the wallet when it is told to, and by itself after a periodic bonus. During a sale its button shows
// the time left.
class ChipCounter : public Component {
public:
    static ChipCounter& chipCounterWithChips(Node& parent, double chips);
    Event<> buyChipsClicked;

    using Done = std::function<void()>;
    void updateChipsWithIncrement(double seconds, Done onComplete = {});
    void updateChipsWithDefaultIncrement() { updateChipsWithIncrement(2); }
    void updateChipsWithDefaultIncrementAndDelegate(Done onComplete) {
        updateChipsWithIncrement(2, std::move(onComplete));
    }
    void updateChipsWithNoIncrement() { updateChipsWithIncrement(0); }
    void setTargetValue(double target, double seconds, Done onComplete = {});
    void setIncrementSoundFileName(const std::string& name);  // below "Sounds/"; "": none

    // NOLINTBEGIN(bugprone-virtual-near-miss)
    void enable() { setTakingTaps(true); }
    void disable() { setTakingTaps(false); }
    // NOLINTEND(bugprone-virtual-near-miss)

private:
    void addBuyButton();
    void setTakingTaps(bool on);
    Weak<CountUp> count_;
    Weak<Button> buyChipsButton_;
    bool takesTaps_ = true;
};

// Counts an award up in the middle of a dimmed frame, holds it, and calls its owner, who removes it.
struct ChipAwardOverlay {
    struct Times {
        double increment = 2, hold = 1;  // seconds
    };
    // `words` stand before the amount: "Bonus Coins!\n".
    static Node& overlayWithChips(Node& parent, double chips, std::string words, Times times,
                                  std::function<void()> onIncrementComplete);
};
