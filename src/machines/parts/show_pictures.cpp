#include "machines/parts/show_pictures.h"

#include "core/screen_parts.h"
#include "fx/visual_effect_manager.h"
#include "machines/parts/machine_level_up.h"
#include "machines/parts/win_ladder.h"

void ShowPictures::prepare() {
    small_ =
        prepareEffects({"symbol_win", "scatter_lands", "kind_light", "kind_four", "kind_five", "free_spins",
                        "free_spins_light", "free_spins_last", "free_spins_total", "free_spins_paid"});
    for (const char* name : {"glow", "star", "panel", "button_green", "button_green_pressed", "button_grey"})
        small_.push_back(kitSprite(name));
    prepareMachineLevelUp();
    ladder_ = prepareWinLadder();
}

bool ShowPictures::wakeFor(const SpinCharge& spin, bool isLarge, const MachineVisit& visit,
                           const std::vector<Sprite>& symbols) {
    awake_.letGo();
    const bool awardsSpins = spin.after.remaining > spin.before.remaining - (spin.isOwed() ? 1 : 0);
    const bool endsSeries = spin.isFree() && spin.after.remaining == 0;
    const bool lightsUp = spin.payout > 0 || spin.owesPrize || awardsSpins;
    if (lightsUp) {
        awake_.wake(symbols);
        awake_.wake(visit.pictures(ArtRole::highlightActive));
    }
    if (lightsUp || endsSeries) awake_.wake(small_);
    if (isLarge) awake_.wake(ladder_);
    if (spin.levelledUp) awake_.wake(prepareMachineLevelUp());
    if (awardsSpins)
        wakeSeries(visit, {ArtRole::freeSpinsStartDialog, ArtRole::freeSpinsAddedDialog,
                           ArtRole::freeSpinsBackground, ArtRole::freeSpinsFrame, ArtRole::counterDigit});
    if (endsSeries) wakeSeries(visit, {ArtRole::freeSpinsEndDialog, ArtRole::startDialogDollar});
    return lightsUp;
}

void ShowPictures::wakeSeries(const MachineVisit& visit, std::initializer_list<ArtRole> roles) {
    for (const ArtRole role : roles) awake_.wake(visit.pictures(role));
    awake_.wake(visit.pictures(ArtRole::startDialogDigit));
}
