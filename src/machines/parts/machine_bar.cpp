#include "machines/parts/machine_bar.h"

#include <algorithm>

#include "core/common.h"
#include "core/screen_parts.h"
#include "engine/tween.h"
#include "scenes/game_manager.h"

namespace {

// Keeps its picture as large as the parent needs.
class CoversParent : public Component {
protected:
    void created() override { fit(); }
    void lateUpdate(double) override { fit(); }

private:
    void fit() {
        const Vec2 wanted = node().parent()->size();
        if (wanted == covered_) return;
        covered_ = wanted;
        const float scale = std::max(wanted.x / screenReference.x, wanted.y / screenReference.y);
        node().setSize(screenReference * scale);
    }
    Vec2 covered_;
};

constexpr float controlY = -6;  // the bar's edge is curved: its controls stand a little lower

Text& addCaption(Node& parent, const std::string& text, Vec2 position) {
    Text& caption = addText(parent, text, text, fixed({200, 20}, position), {.font = "plain", .size = 16});
    caption.colour = Colour::hex(0xd8b8ff);
    return caption;
}

}  // namespace

Image& addScenery(Node& root, const std::string& name, const Sprite& picture) {
    Image& image = add<Image>(Node::create(name, &root, fixed(screenReference)), picture);
    image.takesTaps = true;
    add<CoversParent>(image.node());
    return image;
}

void showEvening(Image& scenery) {
    if (!scenery.sprite()) return;
    setActive(scenery.node(), true);
    scenery.colour.alpha = 0;
    tweenAlpha(scenery, 1, {.seconds = .5});
}

Node& addMachineBar(Node& root) {
    Image& bar = addPicture(root, "MachineBar", "bottom_bar",
                            {{0, 0}, {1, 0}, {.5f, 0}, {0, 0}, {0, machineBarHeight}});
    bar.takesTaps = true;
    return bar.node();
}

Button& addInfoButton(Node& bar) {
    return addButton(bar, "InfoButton", "violet", "INFO", fixed({94, 60}, {72, controlY}, {0, .5f}), 28);
}

Button& addMaxBetButton(Node& bar) {
    return addButton(bar, "MaxBetButton", "red", "MAX BET", fixed({150, 64}, {-430, controlY}, {1, .5f}), 28);
}

BetControl addBetControl(Node& bar) {
    Node& well =
        addPicture(bar, "BetWell", "well_square", fixed({272, 74}, {286, controlY}, {0, .5f})).node();
    addCaption(well, "TOTAL BET", {0, 20});
    Image& place = addBox(well, "TotalBetButton", Colour{0, 0, 0, 0}, fixed({150, 66}));
    place.takesTaps = true;
    Button& choose = add<Button>(place.node());
    Text& value = addText(choose.node(), "TotalBet", "", fixed({154, 38}, {0, -10}),
                          {.font = "text", .size = 32, .fits = true});
    Button& minus = addPictureButton(well, "BetMinus", "minus", fixed({58, 58}, {31, 0}, {0, .5f}));
    Button& plus = addPictureButton(well, "BetPlus", "plus", fixed({58, 58}, {-31, 0}, {1, .5f}));
    return {minus, plus, choose, value};
}

Text& addWinWell(Node& bar) {
    Node& well = addPicture(bar, "WinWell", "well_square",
                            {{0, .5f}, {1, .5f}, {.5f, .5f}, {-38, controlY}, {-976, 80}})
                     .node();
    addCaption(well, "WIN", {0, 24});
    return addText(well, "Win", "", filling(14, 4, 14, 24), {.font = "number", .size = 42, .fits = true});
}

Node& addOverWinWell(const Text& win, const std::string& name, float height) {
    const Node& well = *win.node().parent();
    Place place = well.place();
    place.pivot.y = 0;
    place.anchoredPosition.y = overWinWell;
    place.sizeDelta.y = height;
    Node& plate = addPicture(*well.parent(), name, "well_square", place).node();
    plate.moveTo(0);
    return plate;
}

std::string chipsText(double chips) {
    return Common::stringWithChips(chips, FractionMode::SHOW_FRACTION_IF_PRESENT);
}

SpinButton addSpinButton(Node& bar) {
    Button& button =
        addButton(bar, "SpinButton", "green", "SPIN", fixed({292, 92}, {-178, controlY + 4}, {1, .5f}), 56);
    captionOf(button)->node().setPlace(filling(10, 26, 10, 4));
    addText(button.node(), "Hint", "HOLD FOR AUTO", fixed({240, 18}, {0, 22}, {.5f, 0}),
            {.font = "button", .size = 16});
    auto& press = add<LongPressEventTrigger>(button.node());
    press.durationThreshold = .5f;
    return {button, press};
}

void SpinButton::show(Face face) const {
    const bool stops = face != Face::spin;
    const std::string look = stops ? "button_red" : "button_green";
    button->setLooks({.normal = kitSprite(look),
                      .pressed = kitSprite(look + "_pressed"),
                      .disabled = kitSprite("button_grey")});
    const char* hint = face == Face::stopAutoSpin ? "AUTO SPIN" : stops ? "" : "HOLD FOR AUTO";
    captionOf(*button)->setText(stops ? "STOP" : "SPIN");
    captionOf(*button)->node().setPlace(*hint ? filling(10, 26, 10, 4) : filling(10, 15, 10, 15));
    get<Text>(*button->node().childNamed("Hint"))->setText(hint);
}

Node& addLowChipsPanel(Node& root) {
    Node& node = Node::create("LowChips", &root, filling());
    addShade(node);
    Node& panel = addPicture(node, "Panel", "panel", fixed({640, 380})).node();
    addPicture(panel, "Bag", "bag", fixed({150, 150}, {0, 20}, {.5f, 1})).keepsAspect = true;
    addText(panel, "Title", "NEED MORE CHIPS?", fixed({560, 60}, {0, 56}),
            {.font = "title", .size = 48, .fits = true});
    addText(panel, "Words", "Your wallet cannot pay this bet.\nLower it, or get more chips.",
            fixed({540, 70}, {0, -20}), {.font = "plain", .size = 24, .wraps = true});
    Button& buy = addButton(panel, "GetChipsButton", "green", "GET CHIPS", fixed({280, 76}, {0, -122}), 36);
    Button& close = addCloseButton(panel);
    setActive(node, false);
    close.clicked.subscribe(close, [&node] { hideWindow(node); });
    buy.clicked.subscribe(buy, [&node] {
        if (auto* manager = GameManager::instance()) manager->ShowBuyChipsPopup();
        hideWindow(node);
    });
    return node;
}
