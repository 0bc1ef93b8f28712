#include "core/ktv_util.h"

#include <array>

#include "base/json.h"
#include "base/number_text.h"

Vec2 KTV_Util::Vector2MakeWithStringRepresentation(std::string_view text) {
    const auto parts = split(text, ',');
    const auto x = parseNumber(parts.empty() ? "" : parts[0]),
               y = parseNumber(parts.size() < 2 ? "" : parts[1]);
    if (!x || !y) throw DocumentError("\"" + std::string(text.substr(0, 40)) + "\" is no place");
    return {static_cast<float>(*x), static_cast<float>(*y)};
}

Vec2 KTV_Util::getRelativePosition(KVT_ReferencePoint point, const Node& node) {
    return node.anchoredPosition() + getRelativePositionOtherNode(point, node);
}

Vec2 KTV_Util::getRelativePositionOtherNode(KVT_ReferencePoint point, const Node& node) {
    static constexpr std::array<Vec2, 9> fractions{
        {{0, 1}, {.5f, 1}, {1, 1}, {1, .5f}, {1, 0}, {.5f, 0}, {0, 0}, {0, .5f}, {.5f, .5f}}};
    const auto index = static_cast<std::size_t>(point);
    return index < fractions.size() ? node.size() * fractions[index] : Vec2();
}

void KTV_Util::setPositionRespectAnchor(Vec2 relativePosition, KVT_ReferencePoint point, const Node& parent,
                                        Node& node) {
    node.setAnchoredPosition(relativePosition + getRelativePositionOtherNode(point, parent));
}

void KTV_Util::addChildRespectAnchor(Node& child, Node& parent, Vec2 relativePosition,
                                     KVT_ReferencePoint point) {
    setParent(child, &parent);
    child.setScale(1);
    setPositionRespectAnchor(relativePosition, point, parent, child);
}
