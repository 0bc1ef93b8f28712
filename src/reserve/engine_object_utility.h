#pragma once
// Hangs nodes where they belong, and spins them.
#include <optional>

#include "engine/component.h"
#include "engine/names.h"
#include "engine/templates.h"

struct EngineObjectUtility {
    // What is absent gets its default: the parent's pivot, no turn on screen, scale 1.
    struct Placement {
        std::optional<Vec2> localPosition, localScale;
        std::optional<float> worldRotation;  // degrees
    };
    // Without a parent it stands as the template has it.
    static Node& Instantiate(const Template& prefab, Node* parent = nullptr, const Placement& placement = {});
    static void SetParent(Node& child, Node* parent, const Placement& placement = {});
};

class Rotate2D : public Component {
public:
    float rotationSpeed = 0;       // degrees per second
    bool useUnscaledTime = false;  // also turns while the game's time stands still
protected:
    void update(double seconds) override;
};
