#include <algorithm>
#include <cmath>

#include "engine/node_access.h"

namespace engine {

namespace {

std::uint64_t version = 1;  // of all places; a layout is done once for each

std::vector<Node*> shownChildren(const Node& node) {
    std::vector<Node*> shown;
    for (const auto& child : NodeAccess::children(node)) {
        if (child->isActive()) shown.push_back(child.get());
    }
    return shown;
}

void resize(const Node& child, Vec2 size, Vec2 parentSize) {
    Place& place = NodeAccess::place(child);
    place.sizeDelta = size - (place.anchorMax - place.anchorMin) * parentSize;
}

// The child's upper left corner, measured from the parent's, downwards.
void putAt(const Node& child, Vec2 fromUpperLeft, Vec2 size, Vec2 parentSize) {
    Place& place = NodeAccess::place(child);
    const Vec2 corner{fromUpperLeft.x, parentSize.y - fromUpperLeft.y - size.y};
    const Vec2 anchor = (place.anchorMin + (place.anchorMax - place.anchorMin) * place.pivot) * parentSize;
    place.anchoredPosition = corner + place.pivot * size - anchor;
}

// Rows and columns are the same thing with x and y exchanged.
struct Line {
    const LayoutOptions& options;
    bool isRow;

    float along(Vec2 v) const { return isRow ? v.x : v.y; }
    float across(Vec2 v) const { return isRow ? v.y : v.x; }
    Vec2 make(float along, float across) const { return isRow ? Vec2{along, across} : Vec2{across, along}; }
    Vec2 padding() const { return {options.left + options.right, options.top + options.bottom}; }

    Vec2 content(const std::vector<Node*>& children) const {
        float length = 0, breadth = 0;
        for (const Node* child : children) {
            length += along(child->size());
            breadth = std::max(breadth, across(child->size()));
        }
        length += options.gap * float(std::max<std::size_t>(children.size(), 1) - 1);
        return make(length, breadth) + padding();
    }

    void arrange(const Node& node) const {
        const auto children = shownChildren(node);
        const Vec2 size = node.size(), fraction = fractionsOf(options.align), inner = size - padding();
        const Vec2 start{options.left, options.top};
        float at = along(start) + (along(size) - along(content(children))) * along(fraction);
        for (const Node* child : children) {
            Vec2 own = child->size();
            if (options.stretchesAcross) {
                own = make(along(own), across(inner));
                resize(*child, own, size);
            }
            const float beside = across(start) + (across(inner) - across(own)) * across(fraction);
            putAt(*child, make(at, beside), own, size);
            at += along(own) + options.gap;
        }
    }
};

}  // namespace

Vec2 fractionsOf(Align align) {  // from the left, from the top
    const int column = int(align) % 3, row = int(align) / 3;
    return {float(column) / 2, float(row) / 2};
}

struct LayoutRun {
    static void settle(const Node& node) {
        for (const bool fits : {true, false}) {  // the node's own size comes first
            for (const auto& component : node.components()) {
                if (!NodeAccess::isOn(*component)) continue;
                auto* layout = dynamic_cast<Layout*>(component.get());
                if (layout && bool(dynamic_cast<FitContent*>(layout)) == fits) run(*layout);
            }
        }
    }

    // Asking the children for their sizes may have placed them already, in a node of the old size.
    static void placeAnew(const Node& node) {
        for (const auto& component : node.components()) {
            if (auto* layout = dynamic_cast<Layout*>(component.get())) layout->settledAt_ = 0;
        }
    }

private:
    static void run(Layout& layout) {
        if (layout.busy_ || layout.settledAt_ == version) return;
        layout.busy_ = true;
        layout.arrange();
        layout.settledAt_ = version;
        layout.busy_ = false;
    }
};

void settle(const Node& node) {
    if (node.parent() && NodeAccess::hasRole(*node.parent(), NodeAccess::layoutRole)) {
        LayoutRun::settle(*node.parent());
    }
    if (NodeAccess::hasRole(node, NodeAccess::layoutRole)) LayoutRun::settle(node);
}

void placesChanged() { ++version; }

void RowLayout::arrange() { Line{options, true}.arrange(node()); }
Vec2 RowLayout::contentSize() { return Line{options, true}.content(shownChildren(node())); }
void ColumnLayout::arrange() { Line{options, false}.arrange(node()); }
Vec2 ColumnLayout::contentSize() { return Line{options, false}.content(shownChildren(node())); }

std::pair<int, int> GridLayout::shape(int count) const {
    const auto parts = [count](int lines) { return std::max(1, (count + lines - 1) / lines); };
    if (columns > 0) return {columns, parts(columns)};
    if (rows > 0) return {parts(rows), rows};
    const float room = node().size().x - options.left - options.right + gap.x;
    const int across = std::max(1, int(room / std::max(1.f, cell.x + gap.x)));
    return {across, parts(across)};
}

Vec2 GridLayout::contentSize() {
    const auto [across, down] = shape(int(shownChildren(node()).size()));
    const Vec2 count{float(across), float(down)};
    return count * (cell + gap) - gap + Vec2{options.left + options.right, options.top + options.bottom};
}

void GridLayout::arrange() {
    const auto children = shownChildren(node());
    const auto [across, down] = shape(int(children.size()));
    const Vec2 size = node().size();
    const Vec2 start = Vec2{options.left, options.top} + (size - contentSize()) * fractionsOf(options.align);
    for (int i = 0; i < int(children.size()); ++i) {
        const bool byColumns = columns <= 0 && rows > 0;
        const int line = byColumns ? i / down : i / across, at = byColumns ? i % down : i % across;
        const Vec2 place = byColumns ? Vec2{float(line), float(at)} : Vec2{float(at), float(line)};
        resize(*children[i], cell, size);
        putAt(*children[i], start + place * (cell + gap), cell, size);
    }
}

Vec2 FitContent::contentSize() {
    for (const auto& component : node().components()) {
        if (dynamic_cast<FitContent*>(component.get()) || !NodeAccess::isOn(*component)) continue;
        if (auto* layout = dynamic_cast<Layout*>(component.get())) return layout->contentSize();
        if (const auto* text = dynamic_cast<const Text*>(component.get())) return text->preferredSize();
    }
    Vec2 largest;
    for (const Node* child : shownChildren(node())) {
        largest = {std::max(largest.x, child->size().x), std::max(largest.y, child->size().y)};
    }
    return largest;
}

void FitContent::arrange() {
    const Vec2 wanted = contentSize(), now = node().size();
    const Vec2 size{width ? wanted.x : now.x, height ? wanted.y : now.y};
    Place& place = NodeAccess::place(node());
    place.sizeDelta += size - now;
    if (size != now) LayoutRun::placeAnew(node());
}

}  // namespace engine
