#pragma once
// Edges and shadows for any picture or text: copies of it in one colour, beneath it. Fonts have looks of
// their own; these are for what isn't lettering, and for texts whose edge changes.
#include <memory>
#include <vector>

#include "engine/graphics.h"

namespace engine {

class GraphicCopies : public Component {
public:
    Colour colour;
    bool useGraphicAlpha = true;  // fades with the graphic

protected:
    void created() override;
    void draw(Painter& painter) override;
    virtual std::vector<Vec2> shifts() const = 0;  // where the copies stand, in canvas units

private:
    Graphic* twinOf(const Graphic& graphic);
    std::unique_ptr<Text> text_;
    std::unique_ptr<Image> image_;
};

class UIOutline : public GraphicCopies {
public:
    Vec2 size;                   // how far the edge reaches
    bool improveOutline = true;  // eight copies instead of four
protected:
    std::vector<Vec2> shifts() const override;
};

class UIShadow : public GraphicCopies {
public:
    Vec2 distance{1, -1};

protected:
    std::vector<Vec2> shifts() const override { return {distance}; }
};

}  // namespace engine
