#include <algorithm>
#include <cmath>
#include <ranges>

#include "engine/node_access.h"
#include "engine/widgets.h"

namespace engine {

namespace {

// Looks for the topmost element under one point, from the last node drawn to the first.
class HitTest {
public:
    HitTest(const Layer& layer, Vec2 screen) : layer_(layer), screen_(screen) {}

    Node* run() const { return inNode(*layer_.node, standOfLayer(layer_), layer_.toScreen, false); }

private:
    Node* inNode(Node& node, const Stand& stand, const Transform& above, bool isCut) const {
        const Transform toScreen = above * stand.toParent;
        if (std::abs(toScreen.a * toScreen.d - toScreen.b * toScreen.c) < 1e-12f) return nullptr;  // flat
        const bool isInside = Box{{}, stand.size}.contains(toScreen.inverse()(screen_));
        if (NodeAccess::hasRole(node, NodeAccess::clipRole) && activeOn<Clip>(node)) isCut |= !isInside;
        const bool isWidget = NodeAccess::hasRole(node, NodeAccess::widgetRole) && hasWidget(node);
        for (const auto& child : std::views::reverse(NodeAccess::children(node))) {
            if (!child->isActive() || isOtherLayer(*child)) continue;
            settle(*child);
            if (Node* hit = inNode(*child, standOf(*child, stand.size), toScreen, isCut)) return hit;
        }
        if (!isInside) return nullptr;
        return (isWidget && !isCut) || takesTaps(node, isCut) ? &node : nullptr;
    }

    bool isOtherLayer(const Node& child) const {
        return !layer_.canvas && NodeAccess::hasRole(child, NodeAccess::canvasRole) && get<Canvas>(child);
    }

    // A widget takes taps on its own rectangle, and on the first element below, which may reach further.
    static bool hasWidget(const Node& node) {
        const auto& all = node.components();
        const bool found = std::any_of(all.begin(), all.end(), [](const auto& component) {
            return NodeAccess::isOn(*component) && NodeAccess::isWidget(*component);
        });
        if (found && get<Widget>(node) && !get<Graphic>(node)) {
            if (auto* graphic = getBelow<Graphic>(node)) graphic->takesTaps = true;
        }
        return found;
    }

    static bool takesTaps(const Node& node, bool isCut) {
        const auto& all = node.components();
        return std::any_of(all.begin(), all.end(), [isCut](const auto& component) {
            const auto* graphic = dynamic_cast<const Graphic*>(component.get());
            return graphic && NodeAccess::isOn(*graphic) && graphic->takesTaps &&
                   !(isCut && graphic->maskable);
        });
    }

    const Layer& layer_;
    Vec2 screen_;
};

}  // namespace

Node* hitTest(Vec2 screen) {
    const auto layers = layersInOrder(Waiting::counts);
    for (const Layer& layer : std::views::reverse(layers)) {
        if (layer.canvas && !layer.canvas->takesTaps) continue;
        if (Node* hit = HitTest(layer, screen).run()) return hit;
    }
    return nullptr;
}

}  // namespace engine
