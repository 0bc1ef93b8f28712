#include "core/screen_parts.h"

#include "engine/display.h"
#include "engine/storage.h"
#include "engine/templates.h"
#include "engine/tween.h"

namespace {

constexpr int smallestLetters = 16;

Node& textNode(Node& parent, std::string name, std::string text, const Place& place, const Lettering& how) {
    Node& node = Node::create(std::move(name), &parent, place);
    Text& label = add<Text>(node, std::move(text), std::string(how.font), how.size, how.align);
    label.colour = how.colour;
    label.wraps = how.wraps;
    if (how.fits) {
        label.bestFitFrom = std::max(how.size / 2, std::min(smallestLetters, how.size));
        label.bestFitTo = how.size;
    }
    return node;
}

}  // namespace

Sprite kitSprite(std::string_view name) { return packagedSprite("Sprites/" + std::string(name)); }

Image& addPicture(Node& parent, std::string name, std::string_view sprite, const Place& place) {
    return add<Image>(Node::create(std::move(name), &parent, place), kitSprite(sprite));
}

Image& addPictureAt(Node& parent, std::string name, std::string_view sprite, Vec2 position, Vec2 anchor,
                    Vec2 pivot) {
    Image& image = addPicture(parent, std::move(name), sprite, fixed({1, 1}, position, anchor, pivot));
    image.setNativeSize();
    return image;
}

Image& addBox(Node& parent, std::string name, Colour colour, const Place& place) {
    Image& image = add<Image>(Node::create(std::move(name), &parent, place));
    image.colour = colour;
    return image;
}

Text& addText(Node& parent, std::string name, std::string text, const Place& place,
              const Lettering& lettering) {
    return *get<Text>(textNode(parent, std::move(name), std::move(text), place, lettering));
}

Button& addButton(Node& parent, std::string name, std::string_view colour, std::string caption,
                  const Place& place, int captionSize) {
    const std::string look = "button_" + std::string(colour);
    Button& button =
        makeButton(addPicture(parent, std::move(name), look, place), {.normal = kitSprite(look),
                                                                      .pressed = kitSprite(look + "_pressed"),
                                                                      .disabled = kitSprite("button_grey")});
    const int size = captionSize ? captionSize : static_cast<int>(place.sizeDelta.y * .46f);
    addText(button.node(), "Caption", std::move(caption), filling(10, 5, 10, 3),
            {.font = "button", .size = size, .fits = true});
    return button;
}

Button& addPictureButton(Node& parent, std::string name, std::string_view sprite, const Place& place,
                         std::string_view icon) {
    Button& button =
        makeButton(addPicture(parent, std::move(name), sprite, place), {.normal = kitSprite(sprite)});
    if (!icon.empty()) {
        Image& emblem = addPicture(button.node(), "Icon", icon, fixed(place.sizeDelta * .62f));
        emblem.keepsAspect = true;
    }
    return button;
}

Button& makeButton(Image& picture, Button::Looks looks) {
    picture.takesTaps = true;
    Button& button = add<Button>(picture.node());
    button.image = picture;
    button.setLooks(std::move(looks));
    return button;
}

Button& addCloseButton(Node& panel) {
    return addPictureButton(panel, "CloseButton", "close", fixed({62, 62}, {-10, -10}, {1, 1}));
}

Node& addRibbon(Node& panel, std::string title) {
    constexpr float corner = 50;
    Node& ribbon = addPictureAt(panel, "Ribbon", "ribbon_red", {0, 4}, {.5f, 1}).node();
    ribbon.setSize({std::min(ribbon.size().x, panel.size().x - 2 * corner), ribbon.size().y});
    addText(ribbon, "Title", std::move(title), filling(80, 14, 80, 8),
            {.font = "title", .size = 46, .fits = true})
        .bestFitFrom = smallestLetters;  // some are whole sentences
    return ribbon;
}

Text* captionOf(Button& button) {
    Node* caption = button.node().childNamed("Caption");
    return caption ? get<Text>(*caption) : nullptr;
}

Text& addWell(Node& parent, std::string name, std::string text, const Place& place, int size) {
    Node& well = addPicture(parent, name + "Well", "well", place).node();
    return addText(well, std::move(name), std::move(text), filling(14, 4, 14, 4),
                   {.font = "number", .size = size, .fits = true});
}

void runLightOver(Node& picture, const Place& part) {
    constexpr float width = 110;
    Node& window = addPicture(picture, "Glint", "tile_locked", part).node();  // with round corners
    add<Mask>(window);
    const float way = (window.size().x + width) / 2;
    Image& light =
        addPicture(window, "Light", "glint", {{.5f, 0}, {.5f, 1}, {.5f, .5f}, {-way, 0}, {width, 0}});
    tweenAnchoredX(light.node(), way,
                   {.seconds = .8, .ease = Ease::sineInOut, .done = [&window] { destroy(window); }});
}

Node& addSpinner(Node& parent, Vec2 position) {
    Image& spinner = addPictureAt(parent, "Spinner", "spinner", position);
    spinner.takesTaps = false;
    tweenRotationBy(spinner.node(), -360, {.seconds = 2.4, .ease = Ease::linear, .forever = true});
    return spinner.node();
}

Node& addColumn(Node& parent, std::string name, const Place& place, const LayoutOptions& options) {
    Node& window = Node::create(std::move(name), &parent, place);
    add<Clip>(window);
    Node& rows = Node::create("Rows", &window, {{0, 1}, {1, 1}, {.5f, 1}, {0, 0}, {0, 0}});
    add<ColumnLayout>(rows).options = options;
    add<FitContent>(rows).width = false;
    auto& area = add<ScrollArea>(window);
    area.content = rows;
    area.horizontal = false;
    area.vertical = true;
    return rows;
}

Node& addShade(Node& parent, float alpha) {
    Image& shade = addBox(parent, "Shade", Colour{.03f, 0, .1f, alpha}, filling(-400, -400, -400, -400));
    shade.takesTaps = true;
    return shade.node();
}

Node& addWindow(Node& root, const WindowOptions& options) {
    Image& shade = *get<Image>(addShade(root));
    const float dark = std::exchange(shade.colour.alpha, 0);
    tweenAlpha(shade, dark, {.seconds = .15});
    Image& panel =
        addPicture(root, "Panel", "panel", fixed(options.size, {0, -26}));  // its ribbon stands out
    panel.takesTaps = true;
    Node& node = panel.node();
    if (!options.title.empty()) addRibbon(node, options.title);
    if (options.close) {
        Button& close = addCloseButton(node);
        close.clicked.subscribe(close, options.close);
    }
    popIn(node);
    return node;
}

void popIn(Node& panel) {
    panel.setScale(.8f);
    tweenScale(panel, {1, 1}, {.seconds = .28, .ease = Ease::backOut});
}

namespace {

// On a canvas of its own, which takes no taps.
void showLeaving(const Node& window) {
    constexpr double seconds = .15;
    const CanvasFrame frame = canvasOf(window);
    const auto* canvas = frame.node ? get<Canvas>(*frame.node) : nullptr;
    if (!canvas || !window.isActiveInTree()) return;
    Node& layer = Node::create("Leaving");
    makeCanvas(layer, canvas->order).takesTaps = false;
    Node& picture = copyLook(window, &layer);
    picture.setPlace(fixed(window.size(), middleOf(window, layer)));
    picture.setScale(lengthsOf(toScreen(window)).x / lengthsOf(toScreen(layer)).x);
    tweenScale(picture, picture.scale() * .8f, {.seconds = seconds, .ease = Ease::quadIn});
    tweenGroupAlpha(add<GroupFader>(layer), 0,
                    {.seconds = seconds, .ease = Ease::quadIn, .done = [&layer] { destroy(layer); }});
}

}  // namespace

void closeWindow(Node* window) {
    if (window) showLeaving(*window);
    destroy(window);
}

void hideWindow(Node& window) {
    showLeaving(window);
    setActive(window, false);
}

Vec2 middleOf(const Node& node, const Node& seenFrom) {
    const Vec2 middle = (Vec2{.5f, .5f} - node.place().pivot) * node.size();
    return toScreen(seenFrom).inverse()(toScreen(node)(middle));
}

Canvas& makeCanvas(Node& node, int order, Canvas::Layer layer) {
    Canvas& canvas = add<Canvas>(node);
    canvas.reference = screenReference;
    canvas.largestStretch = 1.2f;  // else very wide and very high windows cut off reels and buttons
    canvas.order = order;
    canvas.layer = layer;
    return canvas;
}
