#pragma once
// A small screen on which a canvas unit is a pixel, for tests that look at pixels and tap.
#include <gtest/gtest.h>

#include "engine/stage.h"
#include "engine/widgets.h"

namespace engine {

class Screen {
public:
    explicit Screen(Vec2 size = {200, 100}) : stage(windowOf(size)), root(addLayer(size)) {}

    Stage stage;
    Node& root;

    static Node& addLayer(Vec2 reference, int order = 0) {
        Node& node = Node::create("Layer");
        auto& canvas = add<Canvas>(node);
        canvas.reference = reference;
        canvas.order = order;
        return node;
    }
    // Its lower left corner at `corner`.
    Node& box(const char* name, Vec2 corner, Vec2 size, Node* parent = nullptr) {
        return Node::create(name, parent ? parent : &root, fixed(size, corner, {0, 0}, {0, 0}));
    }
    Image& colourBox(const char* name, Vec2 corner, Vec2 size, Colour colour, Node* parent = nullptr) {
        Image& image = add<Image>(box(name, corner, size, parent));
        image.colour = colour;
        return image;
    }
    // The pixel whose lower left corner is there, as "#rrggbb".
    std::string at(int x, int y) {
        const Screenshot shot = takeScreenshot();
        const Colour c = shot.at(x, shot.height - 1 - y);
        char text[8];
        std::snprintf(text, sizeof text, "#%02x%02x%02x", int(c.red * 255 + .5f), int(c.green * 255 + .5f),
                      int(c.blue * 255 + .5f));
        return text;
    }
    void frame() { stage.player.frames(1); }

private:
    static Setup windowOf(Vec2 size) {
        Setup setup;
        setup.window = size;
        return setup;
    }
};

constexpr Colour red{1, 0, 0}, green{0, 1, 0}, blue{0, 0, 1}, white{1, 1, 1};

// One colour a pixel, rows from the top: 'r', 'g', 'b', 'w' and '.' for nothing.
inline Sprite drawn(const std::vector<std::string>& rows, Sprite::Look look = {}) {
    std::vector<std::uint32_t> pixels;
    for (const std::string& row : rows) {
        for (const char c : row) {
            pixels.push_back(c == 'r'   ? 0xff0000ff
                             : c == 'g' ? 0xff00ff00
                             : c == 'b' ? 0xffff0000
                             : c == 'w' ? 0xffffffff
                                        : 0);
        }
    }
    return Sprite::fromPixels(int(rows[0].size()), int(rows.size()), pixels, std::move(look));
}

}  // namespace engine
