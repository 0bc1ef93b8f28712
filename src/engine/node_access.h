#pragma once
// Private to the engine: the tree as drawing, hit test and layouts walk it, thousands of nodes a frame.
#include "engine/component.h"
#include "engine/display.h"
#include "engine/graphics.h"

namespace engine {

struct NodeAccess {
    static constexpr auto canvasRole = Component::canvasRole, clipRole = Component::clipRole,
                          faderRole = Component::faderRole, layoutRole = Component::layoutRole,
                          widgetRole = Component::widgetRole;

    static const std::vector<std::unique_ptr<Node>>& children(const Node& node) { return node.children_; }
    static bool hasRole(const Node& node, Component::Role role) { return (node.roles_ & role) != 0; }
    static bool isReady(const Node& node) { return node.startsAwaited_ == 0; }
    static bool isShown(const Node& node) { return node.active_ && isReady(node); }
    static Place& place(const Node& node) { return node.place_; }  // as it stands, not settled
    static std::vector<std::unique_ptr<Component>>& components(Node& node) { return node.components_; }
    static bool isOn(const Component& component) { return component.enabled_ && !component.isGone(); }
    static double shownAt(const Component& component) { return component.shownAt_; }
    static bool isWidget(const Component& component) { return component.role_ == Component::widgetRole; }
    static void draw(Component& component, Painter& painter) { component.draw(painter); }
    static void drawOver(Component& component, Painter& painter) { component.drawOver(painter); }
};

// The component of that type on the node that is switched on.
template <class T>
T* activeOn(const Node& node) {
    for (const auto& component : node.components()) {
        if (!NodeAccess::isOn(*component)) continue;
        if (auto* found = dynamic_cast<T*>(component.get())) return found;
    }
    return nullptr;
}

// A canvas, or a top node without one, and where it stands in the order of drawing.
struct Layer {
    Node* node;
    const Canvas* canvas;  // none: the default one
    CanvasFrame frame;
    Transform toScreen;  // from the canvas's lower left corner to pixels from the screen's lower left corner
};
// What still waits for its `started` is not drawn, but catches taps.
enum class Waiting { isHidden, counts };
std::vector<Layer> layersInOrder(Waiting waiting);  // the lowest first

// A node's rectangle within the rectangle above it. Origins are lower left corners.
struct Stand {
    Vec2 size;
    Transform toParent;
};
Stand standOf(const Node& node, Vec2 parentSize);
Stand standOfLayer(const Layer& layer);

}  // namespace engine
