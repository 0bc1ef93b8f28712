#include "machines/framework/free_spins_choice.h"

#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "engine/tween.h"

void FreeSpinsChoiceDialog::offer(const std::string& heading, const std::array<Card, 2>& cards) {
    addShade(node(), .72f);
    Node& ribbon = addRibbon(node(), heading);
    ribbon.setPlace(fixed(ribbon.size(), {0, 270}));  // it covers the machine's name
    for (std::size_t i = 0; i < cards.size(); ++i) {
        Button& button = addCard(cards[i], i == 0 ? -232 : 232);
        button.clicked.subscribe(*this, [this, i] { take(i); });
        buttons_[i] = button;
    }
}

Button& FreeSpinsChoiceDialog::addCard(const Card& card, float x) {
    const Place place = fixed({430, 500}, {x, -26});
    Image& picture = add<Image>(Node::create(card.button, &node(), place), card.picture);
    Button& button = makeButton(picture, {.normal = card.picture});
    Node& face = button.node();
    if (card.emblem)
        add<Image>(Node::create("Emblem", &face, fixed({300, 240}, {0, 76})), card.emblem).keepsAspect = true;
    addText(face, "Promise", card.promise, fixed({360, 56}, {0, -106}),
            {.font = "number", .size = 46, .fits = true});
    addText(face, "Feature", card.feature, fixed({350, 70}, {0, -170}),
            {.font = "text", .size = 31, .fits = true, .wraps = true});
    face.setScale(.6f);
    tweenScale(face, {1, 1}, {.seconds = .35, .ease = Ease::backOut, .delay = x > 0 ? .1 : 0});
    return button;
}

void FreeSpinsChoiceDialog::take(std::size_t card) {
    if (taken_) return;
    taken_ = card;
    playSoundEffect("Sounds/special_win");
    buttons_[1 - card]->setInteractable(false);
    punchScale(buttons_[card]->node(), {.08f, .08f}, .6, 2);
}
