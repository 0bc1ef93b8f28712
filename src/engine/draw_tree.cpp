#include "engine/draw_tree.h"

#include <algorithm>
#include <cmath>

#include "engine/errors.h"
#include "engine/node_access.h"
#include "engine/paint_state.h"
#include "engine/painter.h"
#include "engine/widget_look.h"

namespace engine {

namespace {

// What a node hands down to those below it.
struct Above {
    Transform toScreen;
    Vec2 size;
    Colour tint;
    PixelBox clip;
    std::shared_ptr<const Shape> cutBy;
};

class TreePainter {
public:
    TreePainter(Compositor& compositor, const Layer& layer) : compositor_(compositor), layer_(layer) {}

    void draw() {
        const auto height = float(compositor_.height());
        const Transform fromTop{1, 0, 0, -1, 0, height};
        const Above screen{fromTop * layer_.toScreen, layer_.frame.size, {}, compositor_.screen(), nullptr};
        drawNode(*layer_.node, standOfLayer(layer_), screen);
    }

private:
    void drawNode(const Node& node, const Stand& stand, const Above& above) {
        PaintState state{compositor_, layer_.frame.scale, above.toScreen * stand.toParent,
                         stand.size,  above.tint,         above.clip,
                         above.cutBy};
        if (NodeAccess::hasRole(node, NodeAccess::widgetRole)) addWidgetLook(node, state);
        if (NodeAccess::hasRole(node, NodeAccess::faderRole)) state.tint.alpha *= faderAlpha(node);
        if (state.tint.alpha <= 0 || isFlat(state.toScreen)) return;
        if (NodeAccess::hasRole(node, NodeAccess::clipRole) && activeOn<Clip>(node))
            return drawCut(node, state);
        callAll(node, state, &NodeAccess::draw);
        drawChildren(node, below(state));
        callAll(node, state, &NodeAccess::drawOver);
    }

    // Shrunk to nothing, as a dialog is before it pops in.
    static bool isFlat(const Transform& toScreen) {
        const Vec2 lengths = lengthsOf(toScreen);
        return lengths.x <= 0 || lengths.y <= 0;
    }

    void drawCut(const Node& node, PaintState& state) {
        state.clip = state.clip.cut(pixelsAround(state.toScreen, {{}, state.size}));
        if (state.clip.isEmpty()) return drawChildren(node, below(state));  // some may not be maskable
        const auto* mask = activeOn<Mask>(node);
        const auto* image = mask ? get<Image>(node) : nullptr;
        if (image || !isUpright(state.toScreen))
            state.cutBy = shapeOf(image ? image->sprite() : Sprite(), state);
        if (!mask) callAll(node, state, &NodeAccess::draw);
        drawChildren(node, below(state));
        if (!mask) callAll(node, state, &NodeAccess::drawOver);
    }

    static std::shared_ptr<const Shape> shapeOf(const Sprite& sprite, const PaintState& state) {
        Vec2 units = lengthsOf(state.toScreen), size = state.size * units;
        if (sprite && size.x > 0 && size.y > 0 && !sprite.look().borders.any()) {
            size = {stepFor(size.x, sprite.pixelSize().x), stepFor(size.y, sprite.pixelSize().y)};
            units = size * Vec2{1 / state.size.x, 1 / state.size.y};
        }
        Shape shape{.toSource = fromTop(state.toScreen, {{}, state.size}, units).inverse(),
                    .size = size,
                    .next = state.cutBy};
        const int width = int(std::lround(size.x)), height = int(std::lround(size.y));
        if (sprite && width > 0 && height > 0) shape.bitmap = scaledTo(sprite, width, height, units);
        return std::make_shared<const Shape>(std::move(shape));
    }
    // As many pixels as the picture has, or a half, a quarter ... of them: a mask that grows isn't prepared
    // anew in each frame, unless it is small.
    static float stepFor(float wanted, float own) {
        constexpr float few = 256;
        if (own < few) return std::min(wanted, few);
        while (own >= 2 * wanted && own >= 2) own = std::round(own / 2);
        return own;
    }
    static Above below(const PaintState& state) {
        return {state.toScreen, state.size, state.tint, state.clip, state.cutBy};
    }

    void drawChildren(const Node& node, const Above& above) {
        const auto& children = NodeAccess::children(node);
        const bool placesThem = NodeAccess::hasRole(node, NodeAccess::layoutRole);
        for (std::size_t i = 0; i < children.size(); ++i) {
            const Node& child = *children[i];
            if (!NodeAccess::isShown(child) || isOtherLayer(child)) continue;
            if (placesThem || NodeAccess::hasRole(child, NodeAccess::layoutRole)) settle(child);
            drawNode(child, standOf(child, above.size), above);
        }
    }

    bool isOtherLayer(const Node& child) const {
        return !layer_.canvas && NodeAccess::hasRole(child, NodeAccess::canvasRole) && get<Canvas>(child);
    }

    static void addWidgetLook(const Node& node, PaintState& state) {
        const WidgetLook look = WidgetLook::of(node);
        state.tint = state.tint * look.tint;
        if (look.scale == 1) return;
        const Vec2 gap = state.size * ((1 - look.scale) / 2);
        state.toScreen = state.toScreen * Transform{look.scale, 0, 0, look.scale, gap.x, gap.y};
    }

    static float faderAlpha(const Node& node) {
        const auto* fader = activeOn<GroupFader>(node);
        return fader ? std::clamp(fader->alpha, 0.f, 1.f) : 1;
    }

    static void callAll(const Node& node, PaintState& state, void (*draw)(Component&, Painter&)) {
        const auto& components = node.components();
        for (std::size_t i = 0; i < components.size(); ++i) {
            if (!NodeAccess::isOn(*components[i])) continue;
            state.maskable = true;
            Painter painter(state);
            runHandler("drawing", [&] { draw(*components[i], painter); });
        }
    }

    Compositor& compositor_;
    const Layer& layer_;
};

}  // namespace

void drawTree(Compositor& compositor) {
    for (const Layer& layer : layersInOrder(Waiting::isHidden)) TreePainter(compositor, layer).draw();
}

}  // namespace engine
