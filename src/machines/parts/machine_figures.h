#pragma once
// Who stands beside the reels: whole, and as large as there is room. Content draws them in a picture of their
// own, which lies over the lower part of the scenery that they belong to.
#include <array>
#include <functional>
#include <string>

#include "engine/graphics.h"
#include "engine/names.h"

class MachineFigures : public Component {
public:
    // On the scenery. `reels`: what they cover of the screen, with what is at their right; from its middle.
    explicit MachineFigures(std::function<Box()> reels) : reels_(std::move(reels)) {}
    void show(const Sprite& picture);  // without one: nobody

protected:
    void created() override;
    void lateUpdate(double) override;

private:
    struct Figure {
        Weak<Image> image;
        Box solid, shown;  // places in the picture, without and with its shadow
    };
    void load();
    void place(const Figure& figure, float from, float to) const;

    const std::function<Box()> reels_;
    Weak<Image> scenery_;
    std::string shownFor_;  // the scenery's picture
    std::array<Figure, 2> figures_;
    Box placedFor_;  // the reels
    Vec2 screen_;
};
