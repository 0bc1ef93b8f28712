#pragma once
// The value of a shared jackpot, made to look alive: the feed comes rarely, and in between it grows as fast
// as the players feed it. Every counter of a jackpot is one of these; it grows while it is seen.
#include <functional>
#include <string>

#include "core/screen_parts.h"
#include "engine/routine.h"

class ProgressiveJackpotCounter : public Component {
public:
    using Display = std::function<void(const std::string& value)>;
    explicit ProgressiveJackpotCounter(Display display) : display_(std::move(display)) {}
    static ProgressiveJackpotCounter& on(Text& label, const std::string& key);
    static ProgressiveJackpotCounter& progressiveJackpotCounterWithKey(Node& parent, const std::string& key,
                                                                       const Place& place,
                                                                       const Lettering& lettering);

    void changeProgressiveJackpotKey(const std::string& key);  // one that the feed lacks shows $0
    void updateProgressiveJackpotValue();  // from the feed; by itself when a new one arrives
    void grow();                           // by half a second's share

protected:
    void created() override;
    void enabled() override;

private:
    Routine tick();
    void show() const;
    Display display_;
    std::string key_;
    double value_ = 0;
};
