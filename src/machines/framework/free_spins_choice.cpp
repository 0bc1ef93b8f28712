#include "machines/framework/free_spins_choice.h"

#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "engine/tween.h"

void RevizarFreeSpinsChoiceDialog::offer(const std::array<Card, 2>& cards) {
    addBox(node(), "Dim", Colour{.03f, 0, .1f, .72f}, filling()).takesTaps = true;
    addText(node(), "Heading", "CHOOSE YOUR FREE SPINS", fixed({980, 70}, {0, 286}),
            {.font = "title", .size = 58, .fits = true});
    Button& multipliers = addCard("multipliersButton", cards[0], -232);
    Button& expandingWilds = addCard("expandingWildsButton", cards[1], 232);
    multipliersButton = multipliers;
    expandingWildsButton = expandingWilds;
    multipliers.clicked.subscribe(
        *this, [this] { choose(ReelSet::Hades, *multipliersButton, *expandingWildsButton); });
    expandingWilds.clicked.subscribe(
        *this, [this] { choose(ReelSet::Zeus, *expandingWildsButton, *multipliersButton); });
}

Button& RevizarFreeSpinsChoiceDialog::addCard(const std::string& name, const Card& card, float x) {
    const Place place = fixed({430, 500}, {x, -10});
    Image& picture = add<Image>(Node::create(name, &node(), place), card.picture);
    Button& button = makeButton(picture, {.normal = card.picture});
    Node& face = button.node();
    addText(face, "Spins", std::to_string(card.spins) + " FREE SPINS", fixed({360, 56}, {0, -106}),
            {.font = "number", .size = 46, .fits = true});
    addText(face, "Feature", card.feature, fixed({350, 70}, {0, -170}),
            {.font = "text", .size = 31, .fits = true, .wraps = true});
    face.setScale(.6f);
    tweenScale(face, {1, 1}, {.seconds = .35, .ease = Ease::backOut, .delay = x > 0 ? .1 : 0});
    return button;
}

void RevizarFreeSpinsChoiceDialog::choose(ReelSet kind, Button& taken, Button& other) {
    if (chosen_) return;
    chosen_ = kind;
    playSoundEffect("Sounds/special_win");
    other.setInteractable(false);
    punchScale(taken.node(), {.08f, .08f}, .6, 2);
}
