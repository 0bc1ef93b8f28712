// Free spins and respins on a registry machine.
#include "core/screen_parts.h"
#include "engine/tween.h"
#include "machines/parts/registry_screen.h"
#include "machines/spin/spin.h"

Routine RegistryScreen::resumeFreeSpins() {
    if (isRunningFreeSpins()) {
        showFreeSpinsScenery();
        showSpinsLeft(account.series().remaining);
        showWinNow(account.series().winnings);
    }
    co_await wait(delayToStartFreeSpins);
}

Routine RegistryScreen::announceFreeSpins() {
    if (account.nextPayment() == SpinPaidBy::Respin) co_return co_await wait(respinDelay);
    const Sprite started = visit.picture(ArtRole::freeSpinsStartDialog),
                 added = visit.picture(ArtRole::freeSpinsAddedDialog);
    const int awarded = spin().freeSpinsAwarded();
    if (!isRunningFreeSpins()) {
        if (!isThemed()) enableOrDisableAutoSpin(false);
        showFreeSpinsScenery();
        co_return co_await countFreeSpins(account.series().remaining, started, "FREE SPINS");
    }
    if (awarded > 0) co_await countFreeSpins(awarded, added ? added : started, "EXTRA SPINS");
    showSpinsLeft(account.series().remaining);
    co_await wait(spin().payout > 0 || awarded > 0 ? restBetweenFreeSpins() : restAfterLoss);
}

Routine RegistryScreen::countFreeSpins(int awarded, Sprite background, std::string heading) {
    const auto isCounted = std::make_shared<bool>(false);
    FreeSpinCounterAndRewards& panel = *screen.freeSpins;
    const bool areFirst = !isRunningFreeSpins();
    panel.updateBG(background, heading);
    placeFreeSpinDigits(areFirst);
    panel.offerButton(areFirst);
    panel.setPanelActive(true);
    panel.countToSpinsWithAnimation(account.series().remaining, awarded,
                                    visit.pictures(ArtRole::startDialogDigit),
                                    [isCounted](int) { *isCounted = true; });
    co_await until([isCounted] { return *isCounted; });
    screen.freeSpins->setPanelActive(false);
}

Routine RegistryScreen::showSeriesWon() {
    screen.freeSpinsRemaining->setPanelActive(false);
    co_await RegistryMachine::showSeriesWon();
}

void RegistryScreen::showSpinsLeft(int count) {
    FreeSpinCounterAndRewards& counter = *screen.freeSpinsRemaining;
    counter.updateBG(visit.picture(ArtRole::freeSpinsFrame), "SPINS LEFT");
    counter.setSpinsCountwithoutAnimation(count, visit.pictures(ArtRole::counterDigit));
    counter.setPanelActive(true);
    showFreeSpinMultiplier(freeSpinMultiplier(*data().spinSheet(), account.series().multiplier));
}

// Beside the count for as long as it holds.
void RegistryScreen::showFreeSpinMultiplier(int multiplier) {
    destroy(freeSpinMultiplier_);
    if (multiplier < 2) return;
    Node& counter = screen.freeSpinsRemaining->node();
    Node& badge =
        addPicture(counter, "FreeSpinMultiplier", "card", fixed({84, 64}, {46, 28}, {1, .5f})).node();
    addText(badge, "Times", "x" + std::to_string(multiplier), filling(6, 4, 6, 4),
            {.font = "number", .size = 44, .fits = true});
    freeSpinMultiplier_ = badge;
}

void RegistryScreen::showFreeSpinsScenery() { showEvening(*get<Image>(*screen.freeSpinsScenery)); }

void RegistryScreen::hideFreeSpins() {
    for (const auto& panel : {screen.freeSpins, screen.freeSpinsRemaining, screen.freeSpinsWonAmount}) {
        panel->setPanelActive(false);
    }
    setActive(*screen.freeSpinsScenery, false);
}
