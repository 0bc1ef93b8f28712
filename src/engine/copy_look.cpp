#include <map>

#include "engine/templates.h"
#include "engine/widgets.h"

namespace engine {

namespace {

struct Images : std::map<const Image*, Image*> {
    const Node* copy = nullptr;  // the topmost one: it may lie inside what is copied
};

void copyGraphic(const Graphic& from, Graphic& to) {
    to.colour = from.colour;
    to.renderAlpha = from.renderAlpha;
    to.takesTaps = from.takesTaps;
    to.maskable = from.maskable;
}

Component* copyImage(const Component& component, Node& to, Images& images) {
    const auto* from = dynamic_cast<const Image*>(&component);
    if (!from) return nullptr;
    Image& image = add<Image>(to);
    copyGraphic(*from, image);
    if (!from->isPlain()) image.setSprite(from->sprite());
    image.keepsAspect = from->keepsAspect;
    image.fill = from->fill;
    images[from] = &image;
    return &image;
}

Component* copyText(const Component& component, Node& to) {
    const auto* from = dynamic_cast<const Text*>(&component);
    if (!from) return nullptr;
    Text& text = add<Text>(to, from->text(), from->font(), from->fontSize(), from->align);
    copyGraphic(*from, text);
    text.bold = from->bold;
    text.wraps = from->wraps;
    text.bestFitFrom = from->bestFitFrom;
    text.bestFitTo = from->bestFitTo;
    return &text;
}

Component* copyPolyline(const Component& component, Node& to) {
    const auto* from = dynamic_cast<const Polyline*>(&component);
    if (!from) return nullptr;
    auto& line = add<Polyline>(to);
    copyGraphic(*from, line);
    line.points = from->points;
    line.thickness = from->thickness;
    return &line;
}

Component* copyEffect(const Component& component, Node& to) {
    if (dynamic_cast<const Mask*>(&component)) return &add<Mask>(to);
    if (dynamic_cast<const Clip*>(&component)) return &add<Clip>(to);
    const auto* from = dynamic_cast<const GroupFader*>(&component);
    if (!from) return nullptr;
    auto& fader = add<GroupFader>(to);
    fader.alpha = from->alpha;
    return &fader;
}

void copyComponent(const Component& from, Node& to, Images& images) {
    Component* copy = copyImage(from, to, images);
    if (!copy) copy = copyText(from, to);
    if (!copy) copy = copyPolyline(from, to);
    if (!copy) copy = copyEffect(from, to);
    if (copy) setEnabled(*copy, from.isEnabled());
}

// Its picture may lie further down, so buttons come when all images are there.
void copyButtons(const Node& from, Node& to, const Images& images) {
    if (const auto* button = get<Button>(from)) {
        auto& copy = add<Button>(to);
        copy.setLooks(button->looks());
        const auto image = images.find(button->image.get());
        if (image != images.end()) copy.image = image->second;
        copy.setInteractable(button->isInteractable());
    }
    const auto children = from.children(), copies = to.children();
    for (std::size_t i = 0; i < copies.size(); ++i) copyButtons(*children[i], *copies[i], images);
}

Node& copyTree(const Node& from, Node* parent, Images& images) {
    Node& to = Node::create(from.name(), parent, from.place());
    if (!images.copy) images.copy = &to;
    to.setScale(from.scale());
    to.setRotation(from.rotation());
    setActive(to, from.isActive());
    for (const auto& component : from.components()) {
        if (!component->isGone()) copyComponent(*component, to, images);
    }
    for (const Node* child : from.children()) {
        if (child != images.copy) copyTree(*child, &to, images);
    }
    return to;
}

}  // namespace

Node& copyLook(const Node& node, Node* parent) {
    Images images;
    Node& copy = copyTree(node, parent, images);
    copyButtons(node, copy, images);
    return copy;
}

}  // namespace engine
