#include "ui/mega_pj_tooltip.h"

#include "data/game_feeds.h"
#include "data/game_machines.h"
#include "data/player_clock.h"
#include "engine/routine.h"
#include "ui/placing.h"

namespace {

constexpr float margin = 24;
constexpr Lettering dark{.font = "dark", .size = 20, .fits = true, .wraps = true};

Image& addBubble(Node& parent, const char* frame, Vec2 size, MegaPJTooltip::Dismiss dismiss) {
    constexpr double shownSeconds = 10;
    Image& bubble = addFrame(parent, "megaPJTooltipWithType", frame);
    bubble.node().setSize(size);
    if (dismiss) after(bubble, shownSeconds, std::move(dismiss));
    return bubble;
}

Text& addLine(Node& bubble, const char* name, std::string text, float below, float height, int size) {
    const Place place = {{0, 1}, {1, 1}, {.5f, 1}, {0, -below}, {-2 * margin, height}};
    Lettering how = dark;
    how.size = size;
    return addLabel(bubble, name, std::move(text), place, how);
}

std::string chipsWon(const Json& winner) { return Common::stringWithChips(readDouble(winner, "won", 0)); }

}  // namespace

std::string latestJackpotWinner() {
    const Json winners = GameFeeds::instance().megaProgressiveJackpotLeaderboard();
    if (!winners.is_array() || winners.empty()) return "";
    const Json& latest = winners.front();
    const double ago = PlayerClock::instance().currentTimeStamp() - readDouble(latest, "timestamp", 0);
    return chipsWon(latest) + " won by " + readText(latest, "playerName", "") + " " +
           Common::formattedStringForTimeInterval(static_cast<std::int64_t>(ago), true) + " ago";
}

Node& MegaPJTooltip::megaPJTooltipWithType(Node& parent, MegaPJTooltipType type, Dismiss dismiss) {
    constexpr const char* whyNot[] = {
        "",
        "Progressive Jackpot machines in the Classic lobby are not eligible for the Global Jackpot. "
        "Go to the lobby to find an eligible machine.",
        "This machine is only eligible for the Global Jackpot after level 9. "
        "All machines in the High Roller lobby are eligible for the Global Jackpot at any level."};
    const bool isInfo = type == MEGA_PJ_TOOLTIP_INFO;
    const std::string winner = isInfo ? latestJackpotWinner() : "";
    const Vec2 size{480, isInfo && winner.empty() ? 126.f : 168.f};
    Node& bubble =
        addBubble(parent, isInfo ? "mpj_tooltip_info" : "mpj_tooltip_invalid", size, std::move(dismiss))
            .node();
    if (!isInfo) {
        addLabel(bubble, "label", whyNot[type], filling(margin, 16, margin, 16),
                 {.font = "dark", .size = 25, .fits = true, .wraps = true});
        return bubble;
    }
    addLine(bubble, "topLabel", "Win the jackpot by playing any machine!", 20, 32, 25);
    addLine(bubble, "bottomLabel", "Jackpot pays out on eligible spins, no symbols necessary!", 58, 52, 20);
    if (!winner.empty()) addLine(bubble, "winnerLabel", winner, 118, 28, 20);
    return bubble;
}

Node& MegaPJTooltip::megaPJWinnerTooltip(Node& parent, const Json& winner, Dismiss dismiss) {
    const GameMachines& game = GameMachines::instance();
    Node& bubble = addBubble(parent, "mpj_tooltip_win_notif", {480, 138}, std::move(dismiss)).node();
    addLine(bubble, "winAmountLabel", chipsWon(winner), 14, 56, 50);
    const int machine = game.slotMachineIndexFromKey(readText(winner, "machineID", ""));
    const std::string name = readText(game.slotMachineForIndex(machine), "name", "");
    addLine(bubble, "winnerLabel",
            readText(winner, "playerName", "") + " just won the Jackpot" +
                (name.empty() ? "!" : " on " + name + "!"),
            74, 50, 20);
    return bubble;
}
