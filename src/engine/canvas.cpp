#include <algorithm>
#include <cmath>
#include <map>
#include <numbers>

#include "engine/node_access.h"

namespace engine {

namespace {

float scaleOf(const Canvas& canvas) {
    const Vec2 screen = screenSize();
    const float x = screen.x / canvas.reference.x, y = screen.y / canvas.reference.y;
    if (canvas.fit == Canvas::Fit::cover) return std::max(x, y);
    return std::min(std::sqrt(x * y), canvas.largestStretch * std::min(x, y));
}

const Canvas& defaultCanvas() {
    static const Canvas it;
    return it;
}

CanvasFrame frameOf(const Node* node, const Canvas& canvas) {
    const float scale = std::max(scaleOf(canvas), 1e-3f);
    return {node, screenSize() / scale, scale, canvas.layer == Canvas::Layer::overlay};
}

Transform turned(float degrees, Vec2 scale) {
    if (degrees == 0) return {scale.x, 0, 0, scale.y};
    const float angle = degrees * std::numbers::pi_v<float> / 180, c = std::cos(angle), s = std::sin(angle);
    return {c * scale.x, s * scale.x, -s * scale.y, c * scale.y};
}

// From the rectangle's lower left corner to a parent in which the pivot point lies at `position`.
Transform around(const Node& node, Vec2 position, Vec2 pivotPoint) {
    Transform t = turned(node.rotation(), node.scale());
    const Vec2 corner = t({-pivotPoint.x, -pivotPoint.y});
    t.x0 = position.x + corner.x;
    t.y0 = position.y + corner.y;
    return t;
}

bool isLayer(const Node& node) { return canvasOf(node).node == &node; }

bool counts(const Node& node, Waiting waiting) {
    return waiting == Waiting::counts ? node.isActive() : NodeAccess::isShown(node);
}

void findCanvases(Node& node, Waiting waiting, std::vector<Layer>& into) {
    for (const auto& child : NodeAccess::children(node)) {
        if (!counts(*child, waiting)) continue;
        if (!NodeAccess::hasRole(*child, NodeAccess::canvasRole)) {
            findCanvases(*child, waiting, into);
        } else if (const auto* canvas = activeOn<Canvas>(*child)) {
            into.push_back({child.get(), canvas, frameOf(child.get(), *canvas), {}});
        }
    }
}

}  // namespace

Transform Transform::operator*(const Transform& i) const {
    const Vec2 origin = (*this)({i.x0, i.y0});
    return {a * i.a + c * i.b, b * i.a + d * i.b, a * i.c + c * i.d, b * i.c + d * i.d, origin.x, origin.y};
}

Transform Transform::inverse() const {
    const float area = a * d - b * c;
    if (std::abs(area) < 1e-12f) return {0, 0, 0, 0, 0, 0};
    Transform t{d / area, -b / area, -c / area, a / area, 0, 0};
    const Vec2 origin = t({x0, y0});
    t.x0 = -origin.x;
    t.y0 = -origin.y;
    return t;
}

float Canvas::scaleFactor() const { return canvasOf(node()).scale; }

// The topmost canvas above a node rules; one below another canvas is an ordinary node.
CanvasFrame canvasOf(const Node& node) {
    const Canvas* canvas = nullptr;
    const Node* holder = nullptr;
    for (const Node* at = &node; at; at = at->parent()) {
        if (!NodeAccess::hasRole(*at, NodeAccess::canvasRole)) continue;
        if (const auto* found = get<Canvas>(*at)) canvas = found, holder = at;
    }
    return frameOf(holder, canvas ? *canvas : defaultCanvas());
}

Stand standOf(const Node& node, Vec2 parentSize) {
    const Place& place = NodeAccess::place(node);
    const Vec2 share = place.anchorMax - place.anchorMin;
    const Vec2 size = share * parentSize + place.sizeDelta;
    const Vec2 anchor = (place.anchorMin + share * place.pivot) * parentSize;
    return {size, around(node, anchor + place.anchoredPosition, place.pivot * size)};
}

Stand standOfLayer(const Layer& layer) {
    if (!layer.canvas) {
        settle(*layer.node);
        return standOf(*layer.node, layer.frame.size);
    }
    const Vec2 centre = layer.frame.size / 2;
    return {layer.frame.size, around(*layer.node, centre, centre)};
}

// By order; of equal order the one made later is on top. A top node without a canvas lies over all that were
// there when it was made.
std::vector<Layer> layersInOrder(Waiting waiting) {
    std::vector<Layer> layers;
    std::vector<int> orders;
    int highest = 0;
    for (const auto& top : topNodes()) {
        if (!counts(*top, waiting)) continue;
        const std::size_t first = layers.size();
        if (!NodeAccess::hasRole(*top, NodeAccess::canvasRole)) {
            layers.push_back({top.get(), nullptr, frameOf(nullptr, defaultCanvas()), {}});
            findCanvases(*top, waiting, layers);
        } else if (const auto* canvas = activeOn<Canvas>(*top)) {
            layers.push_back({top.get(), canvas, frameOf(top.get(), *canvas), {}});
        }
        for (std::size_t i = first; i < layers.size(); ++i) {
            const Canvas* canvas = layers[i].canvas;
            orders.push_back(canvas ? canvas->order : highest);
            highest = std::max(highest, orders.back());
        }
    }
    std::multimap<int, std::size_t> inOrder;  // equal ones stay as they came
    for (std::size_t i = 0; i < layers.size(); ++i) inOrder.emplace(orders[i], i);
    std::vector<Layer> sorted;
    for (const auto& [order, i] : inOrder) {
        sorted.push_back(layers[i]);
        sorted.back().toScreen = {sorted.back().frame.scale, 0, 0, sorted.back().frame.scale};
    }
    return sorted;
}

namespace {

// From the node's lower left corner to the canvas's.
std::pair<Transform, Vec2> cornerToCanvas(const Node& node, const CanvasFrame& canvas) {
    settle(node);
    if (&node == canvas.node) {
        const Stand stand = standOfLayer({const_cast<Node*>(&node), get<Canvas>(node), canvas, {}});
        return {stand.toParent, stand.size};
    }
    if (!node.parent()) {
        const Stand stand = standOf(node, canvas.size);
        return {stand.toParent, stand.size};
    }
    const auto [above, size] = cornerToCanvas(*node.parent(), canvas);
    const Stand stand = standOf(node, size);
    return {above * stand.toParent, stand.size};
}

}  // namespace

Transform toCanvas(const Node& node) {
    const CanvasFrame canvas = canvasOf(node);
    const auto [transform, size] = cornerToCanvas(node, canvas);
    const Vec2 pivot = isLayer(node) ? size / 2 : NodeAccess::place(node).pivot * size;
    return Transform{1, 0, 0, 1, -canvas.size.x / 2, -canvas.size.y / 2} * transform *
           Transform{1, 0, 0, 1, pivot.x, pivot.y};
}

Transform toScreen(const Node& node) {
    const CanvasFrame canvas = canvasOf(node);
    return Transform{canvas.scale,
                     0,
                     0,
                     canvas.scale,
                     canvas.size.x * canvas.scale / 2,
                     canvas.size.y * canvas.scale / 2} *
           toCanvas(node);
}

}  // namespace engine
