#pragma once
// Tumbling classic machines: the cells of winning lines leave, the rest falls, and each further window pays
// one time more than the last, up to five times.
#include "machines/spin/classic.h"

inline constexpr int highestTumbleMultiplier = 5;
int tumbleMultiplier(std::size_t window);  // of a spin's first window, and so on

struct TumbleSheet {
    ClassicSheet landing;  // draws the first window
    ClassicPars tumbling;  // draws what falls in, and pays every window
};

// `parsName` names the landing tables; the others have the same name with "_tumble".
TumbleSheet readTumbleSheet(const Json& document, std::string_view parsName);

// The result holds a step for each window. Its treasures and bogas are those of all windows.
ClassicResult spinTumble(const TumbleSheet& sheet, bool freeSpin, Random& random);

// The same as a machine plays it: on its active lines, with the player's upgrades. `input` has the tables of
// the landing. What is given comes first, the rest is drawn.
using TumbleRefill = std::array<std::vector<SymbolId>, classicReels>;  // the first to fall first
struct GivenTumble {
    const Window* window = nullptr;
    TumbleRefill refill;
};
ClassicResult spinTumble(const ClassicSpinInput& input, const ClassicPars& tumbling, Random& random,
                         const GivenTumble& given = {});

// Nothing is drawn: a window, and all that falls in.
ClassicResult playTumble(const TumbleSheet& sheet, const Window& window, const TumbleRefill& refill);
