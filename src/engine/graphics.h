#pragma once
// What draws: images, texts, lines; and what rules the drawing below a node: clips, faders, canvases.
#include <limits>
#include <memory>
#include <string>
#include <vector>

#include "engine/component.h"
#include "engine/sprite.h"

namespace engine {

class Graphic : public Component {
public:
    Colour colour;
    float renderAlpha = 1;   // this element only, not its children
    bool takesTaps = false;  // an element with alpha 0 is still tapped
    bool maskable = true;
};

// In which a graphic was drawn, see Painter::scaleFor.
struct LastScale {
    Vec2 scale;
    int framesLeft = 0;  // until it counts as resting
};

// Plain until it gets a sprite: a rectangle of its colour. An empty sprite, as a failed load gives, makes it
// missing: it draws nothing and keeps its size.
class Image : public Graphic {
public:
    Image() = default;
    explicit Image(Sprite sprite) { setSprite(std::move(sprite)); }
    void setSprite(Sprite sprite);
    void clearSprite();  // plain again
    bool isPlain() const { return plain_; }
    const Sprite& sprite() const { return sprite_; }
    void setNativeSize();  // no picture: nothing changes

    bool keepsAspect = false;  // picture centred in the rectangle
    float fill = 1;            // 0..1 from the left

protected:
    void draw(Painter& painter) override;

private:
    Box boxIn(Vec2 size) const;
    Sprite sprite_;
    bool plain_ = true;
    LastScale lastScale_;
};

enum class Align { upperLeft, upper, upperRight, left, centre, right, lowerLeft, lower, lowerRight };
Vec2 fractionsOf(Align align);  // from the left and from the top, 0, a half or 1

// A font is a look: typeface, gradient, outline, shadow; code only names it. "": the built-in one. One that
// is not packaged draws nothing and is logged once.
class Text : public Graphic {
public:
    Text() = default;
    Text(std::string text, std::string font, int size, Align align = Align::centre);
    void setText(std::string text);
    const std::string& text() const { return text_; }
    void setFont(std::string font);
    const std::string& font() const { return font_; }
    void setFontSize(int size);
    int fontSize() const { return size_; }
    Align align = Align::centre;
    bool bold = false, wraps = false;
    // The largest size between the two that fits; 0, 0 = off.
    int bestFitFrom = 0, bestFitTo = 0;
    Vec2 preferredSize() const;  // right as soon as the text is set
    float drawnSize() const;     // of its letters, after fitting; 0 until it has been drawn

protected:
    void draw(Painter& painter) override;

private:
    void drawAt(Painter& painter, float alpha);
    struct Drawn;  // the letters as they were last laid out and drawn
    std::string text_, font_;
    int size_ = 14;
    mutable std::shared_ptr<Drawn> drawn_;
    LastScale lastScale_;
};

// Points in the node's rectangle from its upper left corner, y as given (callers pass it negative). Ends
// reach half a thickness further, so the corners of a box close.
class Polyline : public Graphic {
public:
    std::vector<Vec2> points;
    float thickness = 1;

protected:
    void draw(Painter& painter) override;
};

// Cuts maskable descendants to the node's rectangle; what is cut away is not tapped. Nested clips intersect.
class Clip : public Component {
public:
    Clip() : Component(clipRole) {}
};

// Cuts to the opaque shape of the node's own picture instead, which is not drawn itself.
class Mask : public Clip {};

// Reaches all below, multiplied with the other two alphas.
class GroupFader : public Component {
public:
    GroupFader() : Component(faderRole) {}
    float alpha = 1;
};

// How a screen layer meets the window. Match: scale sqrt(w/refW x h/refH); cover: the larger of the two.
class Canvas : public Component {
public:
    Canvas() : Component(canvasRole) {}
    enum class Fit { match, cover } fit = Fit::match;
    enum class Layer { camera, overlay } layer = Layer::camera;  // the measure of world positions, see node.h
    Vec2 reference{1024, 768};
    // Match: at most this many times the scale at which the whole reference fits into the window.
    float largestStretch = std::numeric_limits<float>::infinity();
    int order = 0;  // equal order: the one made later on top
    bool takesTaps = true;
    float scaleFactor() const;  // screen pixels per canvas unit
};

// Rules the places of a node's active children, or its size. Works by itself whenever a place is read.
class Layout : public Component {
public:
    Layout() : Component(layoutRole) {}

protected:
    virtual void arrange() = 0;
    virtual Vec2 contentSize() = 0;  // what the children need

private:
    friend class FitContent;
    friend struct LayoutRun;
    std::uint64_t settledAt_ = 0;
    bool busy_ = false;
};

// Place the active children in order.
struct LayoutOptions {
    float gap = 0, left = 0, bottom = 0, right = 0, top = 0;
    Align align = Align::upperLeft;
    bool stretchesAcross = false;  // children take the full height of a row, the full width of a column
};
class RowLayout : public Layout {
public:
    LayoutOptions options;

protected:
    void arrange() override;
    Vec2 contentSize() override;
};
class ColumnLayout : public Layout {
public:
    LayoutOptions options;

protected:
    void arrange() override;
    Vec2 contentSize() override;
};
// With `columns` given, row by row; with `rows` given, column by column; neither: as many as fit across.
class GridLayout : public Layout {
public:
    LayoutOptions options;
    Vec2 cell{100, 100}, gap{};
    int rows = 0, columns = 0;

protected:
    void arrange() override;
    Vec2 contentSize() override;

private:
    std::pair<int, int> shape(int count) const;  // columns, rows
};
// Makes the node as large as its content: what a layout beside it needs, its text, or its largest child.
class FitContent : public Layout {
public:
    bool width = true, height = true;

protected:
    void arrange() override;
    Vec2 contentSize() override;
};

Vec2 screenSize();  // pixels

// What is drawn right now, for tests, tours and the share dialog.
struct Screenshot {
    int width = 0, height = 0;
    std::vector<std::uint32_t> rgba;  // rows from the top
    Colour at(int x, int yFromTop) const;
    void savePng(const std::string& path) const;
};
Screenshot takeScreenshot();

}  // namespace engine
