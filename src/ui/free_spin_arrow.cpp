#include "ui/free_spin_arrow.h"

#include "data/player_wallet.h"
#include "engine/tween.h"
#include "ui/placing.h"

FreeSpinTokenIndicatorArrow& FreeSpinTokenIndicatorArrow::createInstance(Node& parent) {
    Node& node = cornerNode(&parent, "FreeSpinTokenIndicatorArrow");
    auto& self = add<FreeSpinTokenIndicatorArrow>(node);
    Node& arrow = addFrame(node, "_arrowSprite", "periodic_bonus_fs_arrow").node();
    node.setSize(arrow.size());
    putAbove(arrow, 0);
    Node& badge = addFrame(arrow, "_badgeSprite", "periodic_bonus_fs_badge").node();
    putAbove(badge, arrow.size().y - 15);
    self.arrow_ = arrow;
    self.badge_ = badge;
    Text& number = addLabel(badge, "Tokens", std::to_string(PlayerWallet::instance().freeSpinTokens()),
                            filling(6, 4, 6, 6), {.font = "text", .size = 48, .fits = true});
    PlayerWallet::FreeSpinTokensChanged.subscribe(self, [&number, &node](int tokens, int) {
        number.setText(std::to_string(tokens));
        if (tokens <= 0) destroy(node);
    });
    return self;
}

Routine FreeSpinTokenIndicatorArrow::bounce() {
    constexpr double stepSeconds = .2, restSeconds = 3.4;
    struct Step {
        Vec2 scale;
        float arrow, badge;  // above where they rest
    };
    constexpr Step steps[] = {{{1.2f, .8f}, 0, -20}, {{.8f, 1.2f}, 15, 20}, {{1, 1}, 0, 0}};
    const float badgeRest = badge_->anchoredPosition().y;
    for (;;) {
        for (const Step& step : steps) {
            tweenScale(*arrow_, step.scale, {.seconds = stepSeconds});
            tweenAnchoredY(*arrow_, step.arrow, {.seconds = stepSeconds});
            tweenAnchoredY(*badge_, badgeRest + step.badge, {.seconds = stepSeconds});
            co_await wait(stepSeconds);
        }
        co_await wait(restSeconds);
    }
}
