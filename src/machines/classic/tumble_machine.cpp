#include "machines/classic/tumble_machine.h"

#include <fmt/format.h>

#include <algorithm>

#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "data/game_art.h"
#include "data/game_settings.h"
#include "dialogs/dialog_box_queue.h"
#include "dialogs/forced_outcomes.h"
#include "engine/templates.h"
#include "fx/visual_effect_manager.h"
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

constexpr double reelDelay = .08, burstSeconds = .28;

// The first line of three bogas may form in any window.
bool hasBogaLine(const ClassicResult& result, const Window& window) {
    const CellSet& line = result.bogaLineCells;
    for (int reel = 0; reel < classicReels; ++reel)
        for (const int row : line.rowsOn(reel))
            if (window.at(reel, row) != Symbols::BOGA) return false;
    return !line.empty();
}

void tellMusic(bool areTurning) {
    if (auto* controller = SoundController::instance()) controller->turnReels(areTurning);
}

}  // namespace

void TumbleMachineScript::setUp() {
    ClassicMachineScript::setUp();
    const TumbleSkin& skin = skinOf(visit.slotMachineIndex);
    prepareEffects({skin.burst});
    multipliers->build(skin.litStep);
    bursts_ = Node::create("Bursts", &screen.reels->node(), filling());
    for (int reel = 0; reel < classicReels; ++reel) {
        auto& falling = add<ReelTumble>(screen.reels->reel(reel).node());
        falling.landed.subscribe(*this, [] { playSoundEffect("Sounds/tumble_land"); });
        reels_[static_cast<std::size_t>(reel)] = falling;
    }
}

// ---- One spin

Routine TumbleMachineScript::turnReels() {
    const std::vector<CascadeStep>& windows = spin().result.steps;
    shownWin_ = 0;
    chestsOpened_ = 0;
    multipliers->show(1);
    tellMusic(true);
    replaceAll(windows.front().window);
    co_await until([this] { return !isFalling(); });
    for (std::size_t next = 1; next < windows.size(); ++next) {
        showWindow(next - 1);
        co_await wait(windowSeconds);
        screen.winningPaylines->clear();
        screen.reels->lightsOff();
        burst(windows[next - 1].removed);
        multipliers->show(tumbleMultiplier(next));
        co_await wait(burstSeconds);
        fillGaps(windows[next - 1].removed, windows[next].window);
        co_await until([this] { return !isFalling(); });
    }
    tellMusic(false);
}

void TumbleMachineScript::replaceAll(const Window& window) {
    for (int reel = 0; reel < classicReels; ++reel)
        reels_[static_cast<std::size_t>(reel)]->replace(column(window, reel), reelDelay * reel);
}

void TumbleMachineScript::fillGaps(const CellSet& burst, const Window& window) {
    for (int reel = 0; reel < classicReels; ++reel)
        if (burst.countOn(reel) > 0)
            reels_[static_cast<std::size_t>(reel)]->fillGaps(burst.reels[reel], column(window, reel));
}

bool TumbleMachineScript::isFalling() const {
    return std::ranges::any_of(reels_, [](const auto& reel) { return reel->isMoving(); });
}

// Its own lines, and what the spin has won with it so far.
void TumbleMachineScript::showWindow(std::size_t window) {
    const ClassicResult& result = spin().result;
    const CascadeStep& step = result.steps[window];
    CellSet cells = step.removed;
    shownWin_ += step.payout * spin().bet.perLine;
    for (const WinLine& win : result.winLinesOf(window)) drawLine(win.index, {});
    if (hasBogaLine(result, step.window)) {
        drawLine(result.bogaLine, result.bogaLineCells);
        cells.add(result.bogaLineCells);
    }
    screen.reels->light(cells);
    if (const CellSet chest = findCells(step.window, Symbols::TREASURE); !chest.empty()) {
        const double chips = spin().treasures[chestsOpened_++];
        openTreasureChest(chest, chips);
        shownWin_ += chips;
    }
    playSoundEffect(fmt::format("Sounds/tumble_win_{}", "abcde"[tumbleMultiplier(window) - 1]));
    if (shownWin_ > 0) showWin(shownWin_);
}

void TumbleMachineScript::burst(const CellSet& cells) {
    const char* effect = skinOf(visit.slotMachineIndex).burst;
    playSoundEffect("Sounds/tumble_burst");
    for (int reel = 0; reel < classicReels; ++reel) {
        for (const int row : cells.rowsOn(reel)) {
            screen.reels->reel(reel).symbolAt(row).setSprite({});
            VQ_VisualEffect& burst = playEffect(effect, *bursts_);
            burst.holder().setAnchoredPosition(screen.reels->cellCentre(reel, row));
            burst.holder().setScale({(reel + row) % 2 ? -1.f : 1.f, 1});  // neighbours look different
            burst.startAnimatingWithAutoRemove();
        }
    }
}

// The windows have shown their lines already: what is left is the sum, and its celebration.
Routine TumbleMachineScript::showWins() {
    const ClassicResult& result = spin().result;
    const double payout = spin().payout;
    const bool hasBogas = hasBogaLine(result, result.steps.back().window);
    playWinSound();
    if (payout > 0) showWinTallyWithAmount(payout);
    if (!(payout > 0) && !result.scattersCount && !hasBogas) co_return;
    beginShow();
    if (hasBogas) {
        drawLine(result.bogaLine, result.bogaLineCells);
        co_await show.part(bogaLineSeconds);
    }
    if (hasLadder()) co_return co_await celebrateWin(payout);
    showSpecialWin();
    co_await show.part(payoutTallyAndVFXShowDuration);
}

// ---- For those who test the game

void TumbleMachineScript::onDebugButtonClicked() {
    if (!GameConfiguration::instance().debugFeaturesEnabled()) return;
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
