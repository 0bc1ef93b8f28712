#include "ui/jackpot_counter.h"

#include <cmath>

#include "base/number_text.h"
#include "core/common.h"
#include "data/game_feeds.h"
#include "engine/engine.h"
#include "ui/placing.h"

ProgressiveJackpotCounter& ProgressiveJackpotCounter::on(Text& label, const std::string& key) {
    remove(get<ProgressiveJackpotCounter>(label.node()));
    auto& counter =
        add<ProgressiveJackpotCounter>(label.node(), [shown = Weak(label)](const std::string& value) {
            if (shown) shown->setText(value);
        });
    counter.changeProgressiveJackpotKey(key);
    return counter;
}

ProgressiveJackpotCounter& ProgressiveJackpotCounter::progressiveJackpotCounterWithKey(
    Node& parent, const std::string& key, const Place& place, const Lettering& lettering) {
    return on(addLabel(parent, "ProgressiveText", "", place, lettering), key);
}

void ProgressiveJackpotCounter::created() {
    GameFeeds::progressiveJackpotDataUpdated.subscribe(*this, [this] { updateProgressiveJackpotValue(); });
}

void ProgressiveJackpotCounter::enabled() { start(*this, tick()); }

void ProgressiveJackpotCounter::changeProgressiveJackpotKey(const std::string& key) {
    key_ = key;
    updateProgressiveJackpotValue();
}

void ProgressiveJackpotCounter::updateProgressiveJackpotValue() {
    value_ = GameFeeds::instance().progressiveJackpotValueForKey(key_);
    show();
}

void ProgressiveJackpotCounter::grow() {
    value_ += GameFeeds::instance().progressiveJackpotEstimatedRateForKey(key_) * .5;
    show();
}

Routine ProgressiveJackpotCounter::tick() {
    for (;;) {
        co_await wait(effectsSource().randomFloat(.5, 1));
        grow();
    }
}

// Tenths round up to the next chip; less than that is cut off.
void ProgressiveJackpotCounter::show() const {
    display_(Common::stringWithChips(std::trunc(parseNumber(fixedNumber(value_, 1)).value_or(0))));
}
