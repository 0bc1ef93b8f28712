#include "machines/framework/thirdparty_layer.h"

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
