#pragma once
// The tree of named things that a screen is made of. Each node has a rectangle, and components that give it
// looks and behaviour.
#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/geometry.h"
#include "engine/weak.h"

namespace engine {

class Component;

// Where a node stands in its parent. Anchors are fractions of the parent's rectangle, the pivot one of the
// node's own. Size = the part of the parent between the anchors + sizeDelta; anchoredPosition = the pivot
// point, measured from the same fraction of the anchor box.
struct Place {
    Vec2 anchorMin{.5f, .5f}, anchorMax{.5f, .5f}, pivot{.5f, .5f};
    Vec2 anchoredPosition, sizeDelta{100, 100};
};
// A rectangle of fixed size, its pivot at `position` from the point `anchor` of the parent.
inline Place fixed(Vec2 size, Vec2 position = {}, Vec2 anchor = {.5f, .5f}, Vec2 pivot = {.5f, .5f}) {
    return {anchor, anchor, pivot, position, size};
}
// As large as the parent, less insets.
inline Place filling(float left = 0, float bottom = 0, float right = 0, float top = 0) {
    return {
        {0, 0}, {1, 1}, {.5f, .5f}, {(left - right) / 2, (bottom - top) / 2}, {-left - right, -bottom - top}};
}

class Node final : public Object {
public:
    // The parent owns the node. Without a parent it is a new top layer, over the screens already there.
    static Node& create(std::string name, Node* parent = nullptr, const Place& place = {});
    ~Node() override;

    const std::string& name() const { return name_; }
    void setName(std::string name) { name_ = std::move(name); }

    // Children are ordered, later ones are drawn on top. Destroyed ones are never counted or found.
    Node* parent() const { return parent_; }
    Node& root();
    int childCount() const;
    Node* child(int index) const;  // none past the end
    Node* childNamed(std::string_view name) const;
    Node* findBelow(std::string_view name) const;  // depth first
    std::vector<Node*> children() const;
    int index() const;
    void moveTo(int index);  // past the end = last

    bool isActive() const { return active_; }  // its own switch
    bool isActiveInTree() const;               // and all above it
    const std::vector<std::unique_ptr<Component>>& components() const { return components_; }

    // Rectangle. Reading a size or a position always gives the laid-out value.
    const Place& place() const;
    void setPlace(const Place& place);
    void setAnchors(Vec2 min, Vec2 max);
    void setPivot(Vec2 pivot);
    Vec2 anchoredPosition() const { return place().anchoredPosition; }
    void setAnchoredPosition(Vec2 position);
    Vec2 sizeDelta() const { return place().sizeDelta; }
    void setSizeDelta(Vec2 size);
    Vec2 size() const;
    void setSize(Vec2 size);     // whatever the anchors are
    Vec2 localPosition() const;  // the pivot point, measured from the parent's pivot
    void setLocalPosition(Vec2 position);
    Vec2 scale() const { return scale_; }
    void setScale(Vec2 scale) { scale_ = scale; }
    void setScale(float scale) { scale_ = {scale, scale}; }
    float rotation() const { return rotation_; }
    void setRotation(float degrees) { rotation_ = degrees; }
    // Through the parent chain: canvas units / 100 from the canvas centre on canvases drawn through the
    // camera, screen pixels from the lower left corner on overlay canvases.
    Vec2 worldPosition() const;
    void setWorldPosition(Vec2 position);
    float worldRotation() const;
    void setWorldRotation(float degrees);

private:
    friend class World;
    friend struct NodeAccess;
    explicit Node(std::string name);
    Vec2 parentSize() const;
    Vec2 localOrigin() const;
    bool fillsCanvas() const;
    std::string name_;
    Node* parent_ = nullptr;
    std::vector<std::unique_ptr<Node>> children_;
    std::vector<std::unique_ptr<Component>> components_;
    mutable Place place_;  // a layout above may still have to place it
    Vec2 scale_{1, 1};
    float rotation_ = 0;
    std::uint64_t startsIn_ = 0;  // the round of `started` hooks that has work at or below this node
    bool active_ = true, keptAcrossScenes_ = false;
    std::uint8_t roles_ = 0;           // of all components ever attached, see Component::Role
    std::uint16_t startsAwaited_ = 0;  // components that hold back the drawing until `started` has run
};

// Keeps name, anchors, pivot, size, anchored position, rotation and scale; or the place on screen instead.
enum class Keep { place, placeOnScreen };
void setParent(Node& node, Node* parent, Keep keep = Keep::place);

// Inactive: the node and all below it are not drawn, tapped, started or updated, and the routines of their
// components end. Tweens, and routines hosted elsewhere, go on.
void setActive(Node& node, bool on);
inline void setActive(Node* node, bool on) {
    if (node) setActive(*node, on);
}

// From this call on the node and all below it are gone for everyone: not drawn, tapped or found, weak
// references read none, their routines, handlers and tweens end silently. Code already running may go on,
// read and set; the memory goes at the end of the frame. None, or a second time: nothing happens.
void destroy(Node* node);
inline void destroy(Node& node) { destroy(&node); }
inline void destroy(const Weak<Node>& node) { destroy(node.get()); }

void keepAcrossScenes(Node& node);

}  // namespace engine
