#pragma once
// How a symbol moves when it wins: its picture turns, slides or swells while light grows behind it. Content
// names one move for each emblem, and a machine's template says which of its pictures makes which.
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "base/json.h"
#include "engine/graphics.h"
#include "engine/names.h"

struct SymbolMove {
    static constexpr double seconds = .8;

    struct Pose {
        double second = 0;
        Vec2 shift;      // in cell heights
        float turn = 0;  // degrees, counter-clockwise
        Vec2 scale{1, 1};
        float light = 0;  // behind the picture, up to 1
    };
    float pivot = .5f;        // where it turns and swells from: 0 the foot of the cell, 1 its top
    std::vector<Pose> poses;  // in between it rests at both ends

    Pose at(double second) const;
};

using SymbolMoves = std::map<std::string, std::shared_ptr<const SymbolMove>, std::less<>>;  // by picture
SymbolMoves readSymbolMoves(const Json& parameters);  // of a machine's template

// A picture of which the move takes hold: all of it, or an emblem between its plate and its label.
struct SymbolParts {
    Sprite ground, figure, label;
    bool hasPlate = false;  // the ground is one, and stays where it is
};

// Shows a symbol in motion over its cell. The picture at rest and the frame are the cell's own; while this
// shows the symbol, the picture itself is hidden.
class MovingSymbol : public Component {
public:
    void build(Image& symbol, Image& frame);  // once
    void begin(std::shared_ptr<const SymbolMove> move, const SymbolParts& parts, double delay = 0);
    void end();

protected:
    void update(double seconds) override;

private:
    void take(const SymbolMove::Pose& pose);
    void place(Node& part, const SymbolMove::Pose& pose) const;

    Weak<Image> symbol_, frame_, ground_, light_, figure_, label_;
    std::shared_ptr<const SymbolMove> move_;
    double second_ = 0;
    bool hasPlate_ = false;
};
