#include "machines/classic/tumble_machine.h"

#include <algorithm>

#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "data/game_art.h"
#include "data/game_settings.h"
#include "dialogs/dialog_box_queue.h"
#include "dialogs/forced_outcomes.h"
#include "engine/templates.h"
#include "machines/classic/forced_reels.h"
#include "machines/spin/strips.h"

namespace {

using Symbols = PClassic_SymbolIDs_New;

// What a machine's symbols burst into, and how its multipliers light up.
struct TumbleSkin {
    std::string_view assetPrefix;
    const char *burst, *litStep;
};
constexpr TumbleSkin skins[] = {
    {"slot-22", "burst_crumble", "tumble_step_red"},
    {"slot-23", "burst_flash", "tumble_step_gold"},
    {"slot-24", "burst_sparkle", "tumble_step_violet"},
    {"slot-26", "burst_leaves", "tumble_step_green"},
};

const TumbleSkin& skinOf(int slotMachineIndex) {
    const auto prefix = GameArt::instance().assetPrefixForSlotMachine(slotMachineIndex);
    const auto* skin = std::ranges::find(skins, prefix.value_or(""), &TumbleSkin::assetPrefix);
    return skin == std::end(skins) ? skins[0] : *skin;
}

// The first line of three bogas may form in any window.
bool hasBogaLine(const ClassicResult& result, const Window& window) {
    const CellSet& line = result.bogaLineCells;
    for (int reel = 0; reel < classicReels; ++reel)
        for (const int row : line.rowsOn(reel))
            if (window.at(reel, row) != Symbols::BOGA) return false;
    return !line.empty();
}

}  // namespace

void TumbleMachineScript::setUp() {
    StarMachineScript::setUp();
    const TumbleSkin& skin = skinOf(visit.slotMachineIndex);
    multipliers->build(skin.litStep);
    tumbling_ = add<TumblingReels>(screen.reels->node());
    tumbling_->columnsOf = [](const Window& window) {
        std::vector<std::vector<int>> columns;
        for (int reel = 0; reel < classicReels; ++reel) columns.push_back(column(window, reel));
        return columns;
    };
    tumbling_->showWindow = [this](std::size_t window) { return showWindow(window); };
    tumbling_->build(skin.burst);
}

// ---- One spin

Routine TumbleMachineScript::turnReels() {
    const std::vector<CascadeStep>& windows = spin().result.steps;
    shownWin_ = spin().wonBefore();
    chestsOpened_ = 0;
    multipliers->show(1);
    prepareShow(tumbling_->columnsOfAll(windows));
    co_await tumbling_->tumble(windows);
    screen.winningPaylines->clear();
    multipliers->show(tumbleMultiplier(windows.size() - 1));
}

// Its own lines, and what the spin has won with it so far.
Routine TumbleMachineScript::showWindow(std::size_t window) {
    const ClassicResult& result = spin().result;
    const CascadeStep& step = result.steps[window];
    CellSet cells = step.removed;
    if (const CellSet chest = findCells(step.window, Symbols::TREASURE); !chest.empty()) {
        const Treasure& treasure = spin().treasures[chestsOpened_++];
        co_await openTreasure(chest, treasure, shownWin_);
        shownWin_ += treasure.chips;
    }
    shownWin_ += step.payout * spin().bet.perLine;
    drawBareLines(result.winLinesOf(window));
    if (hasBogaLine(result, step.window)) {
        drawLine(result.bogaLine, result.bogaLineCells);
        cells.add(result.bogaLineCells);
    }
    screen.reels->light(cells);
    callWindow(window);
    showWin(shownWin_);
    co_await wait(std::min(windowSeconds, secondsForWindow(result.steps.size() - 1)));
    screen.winningPaylines->clear();
    multipliers->show(tumbleMultiplier(window + 1));
}

// The windows have shown their treasure and their lines already: what is left is the sum, and its
// celebration.
Routine TumbleMachineScript::showWins() {
    const ClassicResult& result = spin().result;
    const double payout = spin().payout;
    const bool hasBogas = hasBogaLine(result, result.steps.back().window);
    if (payout > 0 && !isCountedUp()) showWinTally();
    if (!(payout > 0) && !result.scattersCount && !hasBogas) co_return;
    beginShow();
    if (isPassing()) show.limit(secondsForLines());
    if (hasBogas) {
        drawLine(result.bogaLine, result.bogaLineCells);
        co_await show.part(bogaLineSeconds);
        if (show.isCut()) co_return;
    }
    if (isCountedUp()) co_return co_await celebrateWin(payout);
    if (!showSpecialWin()) playWinSound();
    co_await show.part(payoutTallyAndVFXShowDuration);
}

// ---- For those who test the game

void TumbleMachineScript::onDebugButtonClicked() {
    if (!GameConfiguration::debugFeaturesEnabled()) return;
    playSoundEffect("Sounds/generic_button");
    const auto play = [machine = Weak(*this)](const ForcedReels& reels, bool bogaTumbles) {
        if (!machine) return;
        TumbleRefill refill;
        if (bogaTumbles) refill.fill(std::vector<SymbolId>(classicRows, Symbols::BOGA));
        const Window window = windowOf(reels);
        machine->startSpin(&window, refill);
    };
    DialogBoxQueue::instance().pushDialogBox(
        ForceTumbleOutcomeDialogBox::dialogBoxWithSlotMachineIndex(visit.slotMachineIndex, play));
}

void registerTumbleMachine() {
    registerTemplate("TumbleMachine", [](Node& root, const Json& parameters) {
        Json own = parameters;
        own["besideFrame"] = TumbleBar::width;
        auto& machine = add<TumbleMachineScript>(root);
        buildClassicScreen(root, machine, own);
        Node& frame = machine.screen.frame->node();
        machine.multipliers =
            add<TumbleBar>(Node::create("Multipliers", &frame, fixed({}, {0, 0}, {1, .5f}, {0, .5f})));
    });
}
