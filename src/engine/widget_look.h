#pragma once
// Private to the engine: how a widget's state shows on its node and all below. It's added while drawing, so
// it never meets the tweens and colours of the game.
#include "engine/node_access.h"
#include "engine/widgets.h"

namespace engine {

struct WidgetLook {
    Colour tint;
    float scale = 1;

    static WidgetLook of(const Node& node) {
        const auto* widget = activeOn<Widget>(node);
        if (!widget) return {};
        WidgetLook look{widget->dullness()};
        if (widget->shrinksWhenPressed) look.scale = 1 - .06f * widget->sinking_;
        return look;
    }
};

}  // namespace engine
