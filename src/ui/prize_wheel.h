#pragma once
// A wheel with a prize in each wedge, as the daily bonus and some machines turn it. It comes to rest on a
// wedge that was drawn before; whoever turns it owes the prize already.
#include <array>
#include <string>
#include <vector>

#include "core/screen_parts.h"
#include "engine/audio.h"
#include "engine/routine.h"

class PrizeWheel : public Component {
public:
    static constexpr int wedges = 24, MAX_LIGHTS = 30, TOTAL_LIGHTS = 52;
    std::array<Weak<Text>, wedges> wedgeText;
    Weak<Node> wedgeHolder, normalWheelHolder, superWheelHolder, pointer;
    std::vector<Weak<Image>> lightImages;

    void build(Vec2 centre);  // once
    void useLook(bool isSuper);
    void showPrizes(const std::vector<std::string>& prizes);  // fewer than wedges: again and again
    Routine turnTo(int wedge);

protected:
    void destroyed() override { stop(rattle_); }

private:
    void turn(float degrees, float speed);
    void showWonWedge(int wedge);
    Routine runLights();
    void showRegularLights(int step);
    void showSuperLights(int step);

    std::vector<Sprite> lights_;  // dark, half, bright
    bool isSuper_ = false;
    Voice rattle_;
    RoutineHandle running_;
};
