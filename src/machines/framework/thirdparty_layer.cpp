#include "machines/framework/thirdparty_layer.h"

#include "core/sound_controller.h"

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

Routine ThirdPartyNoSkinMechanicGameLayer::turnReels() {
    const ReelMask& changed = spin().result.changedReels;
    destroy(changedReels_);
    changedReels_ = Node::create("ChangedReels", &screen.reels->node(), filling());
    for (int reel = 0; reel < data().reelCount(); ++reel)
        if (changed[static_cast<std::size_t>(reel)]) addGlow(*changedReels_, reel);
    if (std::ranges::count(changed, true) > 0) playSoundEffect("Sounds/symbol_walking_wild");
    co_await DevuveruzGameLayer::turnReels();
    destroy(changedReels_);
}
