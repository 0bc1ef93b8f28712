#include "machines/framework/thirdparty_layer.h"

#include "machines/parts/host_sounds.h"

Routine ThirdPartyNoSkinMechanicGameLayer::turnReels() {
    co_await DevuveruzGameLayer::turnReels();
    const int scatters = spin().result.scatters.reelCount();
    if (spin().isFree() ? spin().freeSpinsAwarded() > 0 : scatters > 2)
        playHostSound(data(), spin().isFree() ? "extraSpin" : "bonusTrigger");
}

void ThirdPartyNoSkinMechanicGameLayer::showFreeSpinsScenery() {
    playHostSound(data(), "bonusLoop");
    DevuveruzGameLayer::showFreeSpinsScenery();
}

Window ThirdPartyNoSkinMechanicGameLayer::landingWindow() const {
    const SpinResult& result = spin().result;
    const auto& sheet = std::get<ThirdPartySheet>(spin().sheet->game);
    const ThirdPartySheet::SpinKind& kind = spin().isFree() ? sheet.free : sheet.paid;
    Window window = result.window;
    for (int reel = 0; reel < window.reels; ++reel)
        cutColumn(kind.stripOf(reel, result.changedReels), result.stops[reel], window.rows,
                  window.cells[reel]);
    return window;
}
