#pragma once
// Tumbling classic machines: the cells of winning lines leave, the rest falls, and each further window pays
// one time more than the last, up to five times.
#include "machines/spin/classic.h"

struct TumbleSheet {
    ClassicSheet landing;  // draws the first window
    ClassicPars tumbling;  // draws what falls in, and pays every window
};

// `parsName` names the landing tables; the others have the same name with "_tumble".
TumbleSheet readTumbleSheet(const Json& document, std::string_view parsName);

// The result holds a step for each window. Its treasures and bogas are those of all windows.
ClassicResult spinTumble(const TumbleSheet& sheet, bool freeSpin, Random& random);

// The same with a given window, and for each reel what falls in, the first to fall first.
using TumbleRefill = std::array<std::vector<SymbolId>, classicReels>;
ClassicResult playTumble(const TumbleSheet& sheet, const Window& window, const TumbleRefill& refill);
