#pragma once
// What drifts through the air beside a machine's reels: snow, bubbles, embers. It only looks nice.
#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/names.h"

struct AirStyle;

class MachineAir : public Component {
public:
    MachineAir(const AirStyle& style, const Node& frame) : style_(style), frame_(frame) {}

protected:
    void created() override;
    void update(double seconds) override;

private:
    struct Flake {
        Weak<Node> node;
        bool isLeft;
        float across, start, size, speed;  // parts of the room; units, and units a second
    };
    void place(const Flake& flake) const;

    const AirStyle& style_;
    Weak<const Node> frame_;
    std::vector<Flake> flakes_;
    double time_ = 0, sinceStep_ = 0;
};

// Fills the node beside the frame. A name that no air has: nothing drifts.
void addAir(Node& node, const std::string& name, const Node& frame);
