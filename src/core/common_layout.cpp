#include "core/common.h"

namespace {

enum class Column { left, middle, right };
enum class Row { top, middle, bottom };

Column columnOf(Common::ReferencePoint point) {
    switch (point) {
        case Common::TOP_LEFT:
        case Common::CENTER_LEFT:
        case Common::BOTTOM_LEFT:
            return Column::left;
        case Common::TOP_RIGHT:
        case Common::CENTER_RIGHT:
        case Common::BOTTOM_RIGHT:
            return Column::right;
        default:
            return Column::middle;
    }
}

Row rowOf(Common::ReferencePoint point) {
    switch (point) {
        case Common::TOP_LEFT:
        case Common::TOP_CENTER:
        case Common::TOP_RIGHT:
            return Row::top;
        case Common::BOTTOM_LEFT:
        case Common::BOTTOM_CENTER:
        case Common::BOTTOM_RIGHT:
            return Row::bottom;
        default:
            return Row::middle;
    }
}

// How far a node reaches from its pivot.
struct Reach {
    float left, right, down, up;
    explicit Reach(const Node& node) {
        const Vec2 size = node.size() * node.scale(), pivot = node.place().pivot;
        left = pivot.x * size.x;
        right = size.x - left;
        down = pivot.y * size.y;
        up = size.y - down;
    }
};

void placeFolded(Node& node, float x, float y) { node.setAnchoredPosition({x, y > 0 ? -y : y}); }

}  // namespace

void Common::setPositionParent(Vec2 relativePosition, ReferencePoint point, const Node& parent, Node& node) {
    const Reach own(node);
    const Vec2 size = parent.size();
    float x = relativePosition.x, y = relativePosition.y;
    switch (columnOf(point)) {
        case Column::left:
            x += own.left;
            break;
        case Column::middle:
            x += size.x / 2;
            break;
        case Column::right:
            x += size.x - own.right;
    }
    switch (rowOf(point)) {
        case Row::top:
            y -= own.up;
            break;
        case Row::middle:
            y += size.y / 2;
            break;
        case Row::bottom:
            y += own.down - size.y;
    }
    placeFolded(node, x, y);
}

void Common::setPositionSibling(Vec2 relativePosition, ReferencePoint point, const Node& sibling,
                                Node& node) {
    const Reach own(node), other(sibling);
    Vec2 at = sibling.anchoredPosition() + relativePosition;
    const Column column = columnOf(point);
    const Row row = rowOf(point);
    if (column == Column::right) at.x += other.right + own.left;
    if (column == Column::left) at.x -= other.left + own.right;
    if (row == Row::top) at.y += other.up + own.down;
    if (row == Row::bottom) at.y -= other.down + own.up;
    placeFolded(node, at.x, at.y);
}

void Common::setPositionDefault(Node& node) {
    node.setAnchors({.5f, .5f}, {.5f, .5f});
    node.setPivot({.5f, .5f});
    node.setAnchoredPosition({});
}

void Common::addCenteredChild(Node& node) {
    if (const Node* parent = node.parent()) setPositionParent({}, CENTER, *parent, node);
}

void Common::setParentWidthAndHeight(Node& parent) {
    Vec2 reach;
    for (const Node* child : parent.children()) {
        const Vec2 end = child->size() + child->localPosition();
        reach = {std::max(reach.x, end.x), std::max(reach.y, end.y)};
    }
    parent.setSize(reach);
}
