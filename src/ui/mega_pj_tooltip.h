#pragma once
// The bubble that explains the shared jackpot, or names its latest winner. After ten seconds it asks its host
// to close it; a bubble that is gone asks nobody.
#include <functional>

#include "base/json.h"
#include "engine/component.h"
#include "engine/names.h"

enum MegaPJTooltipType {
    MEGA_PJ_TOOLTIP_INFO,
    MEGA_PJ_TOOLTIP_INVALID_MACHINE,
    MEGA_PJ_TOOLTIP_INVALID_LEVEL
};

struct MegaPJTooltip {
    using Dismiss = std::function<void()>;
    static Node& megaPJTooltipWithType(Node& parent, MegaPJTooltipType type, Dismiss dismiss);
    // `winner` as the feed's leaderboards have it.
    static Node& megaPJWinnerTooltip(Node& parent, const Json& winner, Dismiss dismiss);
};

// "$5,000 won by Ann 3 hour(s) ago"; "" when nobody has won yet.
std::string latestJackpotWinner();
