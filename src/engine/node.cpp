#include "engine/node.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "engine/component.h"
#include "engine/display.h"
#include "engine/world.h"

namespace engine {

namespace {

constexpr float worldUnit = 100;  // canvas units

float degrees(const Transform& transform) {
    return std::atan2(transform.b, transform.a) * 180 / std::numbers::pi_v<float>;
}

// From canvas coordinates to the world's.
Vec2 toWorld(const CanvasFrame& canvas, Vec2 point) {
    if (!canvas.overlay) return point / worldUnit;
    return (point + canvas.size / 2) * canvas.scale;
}
Vec2 fromWorld(const CanvasFrame& canvas, Vec2 point) {
    if (!canvas.overlay) return point * worldUnit;
    return point / canvas.scale - canvas.size / 2;
}

}  // namespace

// ---- Tree

Node::Node(std::string name) : name_(std::move(name)) {}

Node::~Node() {
    children_.clear();
    components_.clear();
}

Node& Node::create(std::string name, Node* parent, const Place& place) {
    return World::current().create(std::move(name), parent, place);
}

Node& Node::root() {
    Node* top = this;
    while (top->parent_) top = top->parent_;
    return *top;
}

int Node::childCount() const { return isGone() ? 0 : static_cast<int>(children_.size()); }

Node* Node::child(int index) const {
    return index >= 0 && index < childCount() ? children_[index].get() : nullptr;
}

Node* Node::childNamed(std::string_view name) const {
    if (isGone()) return nullptr;
    const auto found = std::find_if(children_.begin(), children_.end(),
                                    [&](const auto& child) { return child->name_ == name; });
    return found == children_.end() ? nullptr : found->get();
}

Node* Node::findBelow(std::string_view name) const {
    if (isGone()) return nullptr;
    for (const auto& child : children_) {
        if (child->name_ == name) return child.get();
        if (Node* found = child->findBelow(name)) return found;
    }
    return nullptr;
}

std::vector<Node*> Node::children() const {
    std::vector<Node*> all;
    if (isGone()) return all;
    all.reserve(children_.size());
    for (const auto& child : children_) all.push_back(child.get());
    return all;
}

int Node::index() const {
    const auto& siblings = parent_ ? parent_->children_ : World::current().topNodes();
    const auto found = std::find_if(siblings.begin(), siblings.end(),
                                    [&](const auto& child) { return child.get() == this; });
    return found == siblings.end() ? 0 : static_cast<int>(found - siblings.begin());
}

void Node::moveTo(int index) { World::current().reorder(*this, index); }

bool Node::isActiveInTree() const {
    for (const Node* node = this; node; node = node->parent_) {
        if (!node->active_) return false;
    }
    return true;
}

void setParent(Node& node, Node* parent, Keep keep) {
    if (keep == Keep::place) return World::current().move(node, parent);
    const Transform before = toScreen(node);
    World::current().move(node, parent);
    const CanvasFrame canvas = canvasOf(node);
    const Transform above = parent ? toScreen(*parent) : Transform{canvas.scale, 0, 0, canvas.scale};
    const Transform wanted = above.inverse() * before;
    const Transform now = above.inverse() * toScreen(node);
    const Vec2 old = lengthsOf(now), aim = lengthsOf(wanted);
    const Vec2 factor{aim.x / std::max(old.x, 1e-6f), aim.y / std::max(old.y, 1e-6f)};
    node.setRotation(node.rotation() + degrees(wanted) - degrees(now));
    node.setScale(node.scale() * factor);
    node.setLocalPosition(node.localPosition() + Vec2{wanted.x0 - now.x0, wanted.y0 - now.y0});
}

void setActive(Node& node, bool on) { World::current().setActive(node, on); }

void destroy(Node* node) {
    if (node) World::current().destroy(*node);
}

void keepAcrossScenes(Node& node) { World::keep(node); }

// ---- Rectangle

const Place& Node::place() const {
    settle(*this);
    return place_;
}

void Node::setPlace(const Place& place) {
    place_ = place;
    placesChanged();
}

void Node::setAnchors(Vec2 min, Vec2 max) {
    settle(*this);
    place_.anchorMin = min;
    place_.anchorMax = max;
    placesChanged();
}

void Node::setPivot(Vec2 pivot) {
    settle(*this);
    place_.pivot = pivot;
    placesChanged();
}

void Node::setAnchoredPosition(Vec2 position) {
    settle(*this);
    place_.anchoredPosition = position;
    placesChanged();
}

void Node::setSizeDelta(Vec2 size) {
    settle(*this);
    place_.sizeDelta = size;
    placesChanged();
}

Vec2 Node::size() const {
    settle(*this);
    if (fillsCanvas()) return canvasOf(*this).size;
    const Vec2 share = place_.anchorMax - place_.anchorMin;
    if (share == Vec2{}) return place_.sizeDelta;
    return share * parentSize() + place_.sizeDelta;
}

void Node::setSize(Vec2 size) {
    settle(*this);
    const Vec2 share = place_.anchorMax - place_.anchorMin;
    setSizeDelta(share == Vec2{} ? size : size - share * parentSize());
}

Vec2 Node::parentSize() const { return parent_ ? parent_->size() : canvasOf(*this).size; }

// Where a local position of zero lies, measured from the point that the anchored position counts from.
Vec2 Node::localOrigin() const {
    const Vec2 parentPivot = parent_ ? parent_->place().pivot : Vec2{.5f, .5f};
    const Vec2 share = place_.anchorMax - place_.anchorMin;
    return (parentPivot - place_.anchorMin - share * place_.pivot) * parentSize();
}

Vec2 Node::localPosition() const {
    settle(*this);
    return fillsCanvas() ? Vec2{} : place_.anchoredPosition - localOrigin();
}

void Node::setLocalPosition(Vec2 position) {
    settle(*this);
    setAnchoredPosition(position + localOrigin());
}

bool Node::fillsCanvas() const { return World::mayHaveCanvas(*this) && canvasOf(*this).node == this; }

// ---- World

Vec2 Node::worldPosition() const {
    const Transform place = toCanvas(*this);
    return toWorld(canvasOf(*this), {place.x0, place.y0});
}

void Node::setWorldPosition(Vec2 position) {
    const Vec2 wanted = fromWorld(canvasOf(*this), position);
    setLocalPosition(parent_ ? toCanvas(*parent_).inverse()(wanted) : wanted);
}

float Node::worldRotation() const { return degrees(toCanvas(*this)); }

void Node::setWorldRotation(float wanted) {
    const Transform above = parent_ ? toCanvas(*parent_) : Transform{1, 0, 0, 1, 0, 0};
    const bool isMirrored = above.a * above.d < above.b * above.c;
    const float turn = wanted - degrees(above);
    setRotation(isMirrored ? -turn : turn);
}

// ---- Components

namespace detail {
void attach(Node& node, std::unique_ptr<Component> component) {
    World::current().attach(node, std::move(component));
}
void forEachComponent(const std::function<bool(Component&)>& visit) { World::current().visitActive(visit); }
}  // namespace detail

void remove(Component* component) {
    if (component) World::current().remove(*component);
}

void setEnabled(Component& component, bool on) { World::current().setEnabled(component, on); }

const std::vector<std::unique_ptr<Node>>& topNodes() { return World::current().topNodes(); }

}  // namespace engine
