#include "reserve/engine_object_utility.h"

#include "engine/clock.h"

Node& EngineObjectUtility::Instantiate(const Template& prefab, Node* parent, const Placement& placement) {
    Node& node = instantiate(prefab, parent);
    if (parent) SetParent(node, parent, placement);
    return node;
}

void EngineObjectUtility::SetParent(Node& child, Node* parent, const Placement& placement) {
    setParent(child, parent);
    child.setLocalPosition(placement.localPosition.value_or(Vec2()));
    child.setWorldRotation(placement.worldRotation.value_or(0));
    child.setScale(placement.localScale.value_or(Vec2{1, 1}));
}

void Rotate2D::update(double seconds) {
    const double passed = useUnscaledTime ? realFrameTime() : seconds;
    node().setRotation(node().rotation() + rotationSpeed * static_cast<float>(passed));
}
