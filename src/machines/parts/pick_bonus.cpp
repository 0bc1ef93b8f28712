#include "machines/parts/pick_bonus.h"

#include <utility>

#include "core/screen_parts.h"
#include "engine/tween.h"

namespace {
constexpr Vec2 shadow{9, 9};  // around a card, which hides the symbol below it
}

void PickBonus::offer(const ReelWindow& reels, const CellSet& presents, Prize prize) {
    prize_ = std::move(prize);
    for (int reel = 0; reel < reels.reelCount(); ++reel) {
        const std::vector<int> rows = presents.rowsOn(reel);
        if (rows.empty()) continue;
        const Place place = fixed(reels.cellSize() + shadow * 2, reels.cellCentre(reel, rows.back()));
        Button& button = addPictureButton(node(), "Pick " + std::to_string(reel), "card", place, "gift");
        addText(button.node(), "PickBonusWonText", "PICK!", filling(8, 6, 8, 6),
                {.font = "text", .size = 30, .align = Align::lower, .wraps = true});
        punchScale(button.node(), {.15f, .15f}, .5, 2);
        button.clicked.subscribe(*this, [this, picked = Weak(button.node())] { open(*picked); });
        presents_.emplace_back(button);
    }
}

void PickBonus::open(Node& picked) {
    if (std::exchange(isOpened_, true)) return;
    for (const auto& button : presents_) {
        button->clicked.clear();
        if (&button->node() != &picked) leaveClosed(*button);
    }
    setActive(picked.childNamed("Icon"), false);
    setActive(picked.childNamed("PickBonusWonText"), false);
    const bool isMultiplied = !prize_.multiplier.empty();
    if (isMultiplied)
        addText(picked, "Multiplier", prize_.multiplier,
                {.anchorMin = {0, .7f}, .anchorMax = {1, 1}, .sizeDelta = {-20, -12}},
                {.font = "text", .size = 30, .fits = true});
    addText(picked, "Prize", prize_.amount,
            {.anchorMin = {0, 0}, .anchorMax = {1, isMultiplied ? .74f : 1}, .sizeDelta = {-20, -8}},
            {.font = "number", .size = 120, .fits = true});
    punchScale(picked, {.25f, .25f}, .6, 2);
}

void PickBonus::leaveClosed(Button& present) {
    constexpr Colour dark{.3f, .3f, .3f, 1};
    present.image->colour = dark;
    get<Image>(*present.node().childNamed("Icon"))->colour = dark;
    setActive(present.node().childNamed("PickBonusWonText"), false);
}
