#include "engine/outline.h"

#include <algorithm>

#include "engine/node_access.h"
#include "engine/painter.h"

namespace engine {

// A twin keeps its letters prepared in the copies' colour; the graphic itself would be prepared twice a
// frame.
Graphic* GraphicCopies::twinOf(const Graphic& graphic) {
    if (const auto* text = dynamic_cast<const Text*>(&graphic)) {
        if (!text_) text_ = std::make_unique<Text>();
        text_->setText(text->text());
        if (text_->font() != text->font()) text_->setFont(text->font());
        if (text_->fontSize() != text->fontSize()) text_->setFontSize(text->fontSize());
        text_->align = text->align;
        text_->bold = text->bold;
        text_->wraps = text->wraps;
        text_->bestFitFrom = text->bestFitFrom;
        text_->bestFitTo = text->bestFitTo;
        return text_.get();
    }
    const auto* image = dynamic_cast<const Image*>(&graphic);
    if (!image) return nullptr;
    if (!image_) image_ = std::make_unique<Image>();
    image->isPlain() ? image_->clearSprite() : image_->setSprite(image->sprite());
    image_->keepsAspect = image->keepsAspect;
    image_->fill = image->fill;
    return image_.get();
}

// What stands first on a node is drawn first.
void GraphicCopies::created() {
    auto& all = NodeAccess::components(node());
    const auto self = std::ranges::find(all, this, [](const auto& component) { return component.get(); });
    std::rotate(all.begin(), self, self + 1);
}

void GraphicCopies::draw(Painter& painter) {
    const auto* graphic = activeOn<Graphic>(node());
    Graphic* twin = graphic ? twinOf(*graphic) : nullptr;
    if (!twin) return;
    twin->colour = useGraphicAlpha ? colour.withAlpha(colour.alpha * graphic->colour.alpha) : colour;
    twin->renderAlpha = graphic->renderAlpha;
    twin->maskable = graphic->maskable;
    for (const Vec2 shift : shifts()) {
        painter.shift(shift);
        NodeAccess::draw(*twin, painter);
        painter.shift(shift * -1);
    }
}

std::vector<Vec2> UIOutline::shifts() const {
    std::vector<Vec2> all{size, {size.x, -size.y}, {-size.x, size.y}, {-size.x, -size.y}};
    if (improveOutline) all.insert(all.end(), {{size.x, 0}, {-size.x, 0}, {0, size.y}, {0, -size.y}});
    return all;
}

}  // namespace engine
