#pragma once
// The events that tie the pieces of all screens together: bet chooser, drivers, top bar, jackpot badge,
// tiles.
#include "engine/event.h"
#include "engine/names.h"

struct GameHandler {
    // The wallet, the level or the unlocks may have changed: reload what you show.
    static Event<>& OnRefresh();
    static void RefreshOnly() { OnRefresh().raise(); }
    // The player picked a bet in the chooser: its jackpot tier, its row, the bet.
    static Event<int, int, double>& OnBetChoose();
    // The machine's bet changed and now qualifies for this jackpot tier.
    static Event<int>& OnChangeIncreaseOrDecreaseBet();
    static Event<>& OnMaxBetClick();  // the disable-max-bet setting changed
};
