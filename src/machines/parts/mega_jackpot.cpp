#include "machines/parts/mega_jackpot.h"

#include <cmath>

#include "base/number_text.h"
#include "core/common.h"
#include "core/screen_parts.h"
#include "data/game_feeds.h"
#include "data/player_clock.h"
#include "engine/engine.h"
#include "machines/parts/game_handler.h"
#include "machines/parts/top_hud.h"

void MegaPJCounter::started() {
    GameHandler::OnBetChoose().subscribe(*this, [this](int jackpot, int, double) { changeJackpot(jackpot); });
    GameHandler::OnChangeIncreaseOrDecreaseBet().subscribe(*this,
                                                           [this](int jackpot) { changeJackpot(jackpot); });
    if (!ticking_.isRunning()) changeJackpot(MEGA_JACKPOT);
}

void MegaPJCounter::changeJackpot(int jackpotLevel) {
    const auto level = static_cast<JackpotLevel>(jackpotLevel == NO_JACKPOT ? MEGA_JACKPOT : jackpotLevel);
    updateProgressiveJackpotValue(
        GameFeeds::instance().megaProgressiveJackpotKeyForLevel(level).value_or(""));
    stop(ticking_);
    ticking_ = start(*this, scheduleNextFakeUpdate());
}

void MegaPJCounter::updateProgressiveJackpotValue(const std::string& jackpotKey) {
    jackpotKey_ = jackpotKey;
    progressiveJackpotValue_ = GameFeeds::instance().progressiveJackpotValueForKey(jackpotKey);
    publish();
}

void MegaPJCounter::publish() const {
    const double shown = parseNumber(fixedNumber(progressiveJackpotValue_, 1)).value_or(0);
    GameHandler::OnCounterUpdate().raise(Common::stringWithChips(std::trunc(shown)));
}

Routine MegaPJCounter::scheduleNextFakeUpdate() {
    while (true) {
        co_await wait(randomSource().randomFloat(.5, 1));
        progressiveJackpotValue_ +=
            .5 * GameFeeds::instance().progressiveJackpotEstimatedRateForKey(jackpotKey_);
        publish();
    }
}

void MPJackpotToolTip::enabled() {
    const Json winners = GameFeeds::instance().megaProgressiveJackpotLeaderboard();
    if (winners.is_array() && !winners.empty()) {
        const Json& latest = winners.front();
        const double ago = PlayerClock::instance().currentTimeStamp() - readDouble(latest, "timestamp", 0);
        winnerText->setText(Common::stringWithDouble(readDouble(latest, "won", 0),
                                                     FractionMode::NEVER_SHOW_FRACTION, 0, "$", false) +
                            " won by " + readText(latest, "playerName", "") + " " +
                            Common::formattedStringForTimeInterval(static_cast<std::int64_t>(ago), true) +
                            " ago");
    }
    after(*this, 3, [this] { setActive(node(), false); });
}

void addMegaJackpot(TopHud& hud) {
    if (!hud.megaPJText) return;
    add<MegaPJCounter>(hud.node());
    Image& place = addBox(hud.megaPJText->node(), "JackpotButton", Colour{0, 0, 0, 0}, filling());
    place.takesTaps = true;
    Button& button = add<Button>(place.node());
    Node& tip = addPicture(place.node(), "JackpotWinner", "tooltip", fixed({330, 64}, {0, -62})).node();
    setActive(tip, false);
    add<MPJackpotToolTip>(tip).winnerText = addText(tip, "Winner", "No winner yet", filling(14, 8, 14, 12),
                                                    {.font = "plain", .size = 20, .fits = true});
    hud.toolTipButton = button;
    button.clicked.subscribe(hud, [&hud] { hud.ToggleToolTip(); });
}
