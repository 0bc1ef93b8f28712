#include "machines/drivers/five_reel_machine.h"

#include <cmath>

#include "core/common.h"
#include "core/screen_parts.h"
#include "engine/tween.h"

namespace {

int zuraRuza(std::string_view name) { return getSymbolIndexFromName(SlotFamily::ZuraRuza, name); }

}  // namespace

// A wild has no picture of its own here: it shows what it does.
int FiveReelHighRollerScript::pictureOf(SymbolId symbol) const {
    if (data().family() != SlotFamily::ZuraRuza || symbol != wildSymbol(SlotFamily::ZuraRuza)) return symbol;
    if (spin().result.reelSet == ReelSet::Wild) return zuraRuza("WalkingWild");
    return spin().isFree() ? zuraRuza("StickyWild") : zuraRuza("Bonus");
}

int FiveReelHighRollerScript::heldPicture() const {
    if (data().family() != SlotFamily::ZuraRuza) return noSymbol;
    return zuraRuza(spin().paidBy == SpinPaidBy::Respin ? "WalkingWild" : "StickyWild");
}

// ---- The pick

Routine FiveReelHighRollerScript::showPickOneBonus() {
    enableOrDisableAutoSpin(false);
    disableEnableHudButtons(true);
    const RoutineHandle wins = start(*this, highlightWinLines(highlightSteps()));
    sounds.play("symbol_bonus", "special_win");
    co_await wait(highlightSeconds);
    isPicked_ = false;
    offerPick();
    co_await until([this] { return isPicked_; });
    stop(wins);
    co_await wait(1);
    creditPrize();
    if (spin().prize > 0) co_await showTotalWon(std::nearbyint(spin().prize), {}, "YOU WON");
    destroy(screen.reels->node().childNamed("Picks"));
}

// One button for each reel that shows a present.
void FiveReelHighRollerScript::offerPick() {
    Node& layer = Node::create("Picks", &screen.reels->node(), filling());
    pickBonus_.clear();
    for (int reel = 0; reel < data().reelCount(); ++reel) {
        const std::vector<int> rows = spin().result.scatters.rowsOn(reel);
        if (rows.empty()) continue;
        Button& button =
            addPictureButton(layer, "Pick " + std::to_string(reel), "card",
                             fixed(screen.cell, screen.reels->cellCentre(reel, rows.back())), "gift");
        addText(button.node(), "PickBonusWonText", "PICK!", filling(8, 6, 8, 6),
                {.font = "text", .size = 30, .align = Align::lower, .wraps = true});
        punchScale(button.node(), {.15f, .15f}, .5, 2);
        button.clicked.subscribe(*this, [this, picked = Weak(button.node())] { onBonusPicked(picked); });
        pickBonus_.emplace_back(button);
    }
}

void FiveReelHighRollerScript::onBonusPicked(Weak<Node> picked) {
    if (isPicked_) return;
    for (const auto& button : pickBonus_) {
        if (!button) continue;
        button->clicked.clear();
        if (&button->node() != picked.get()) button->image->colour = Colour{.45f, .45f, .45f, 1};
    }
    sounds.play("symbol_bonus", "special_win");
    setActive(picked->childNamed("Icon"), false);
    Text& words = *get<Text>(*picked->childNamed("PickBonusWonText"));
    words.align = Align::centre;
    words.setFont("number");
    words.bestFitFrom = 20;
    words.bestFitTo = 54;
    words.setText(prizeText());
    punchScale(*picked, {.25f, .25f}, .6, 2);
    isPicked_ = true;
}

std::string FiveReelHighRollerScript::prizeText() const {
    const PickPrize& pick = *spin().pick;
    if (!pick.isFreeSpins)
        return Common::stringWithDouble(spin().prize, FractionMode::SHOW_FRACTION_IF_PRESENT, 1, "$", true);
    const auto multiplier = static_cast<int>(pick.multiplier);
    const std::string count = std::to_string(pick.freeSpins);
    return multiplier < 2 ? count : std::to_string(multiplier) + "x Multiplier \n" + count;
}
