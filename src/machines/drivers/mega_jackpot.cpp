#include "machines/drivers/mega_jackpot.h"

#include <cmath>

#include "base/number_text.h"
#include "core/common.h"
#include "data/game_data.h"
#include "data/player_data.h"
#include "engine/engine.h"
#include "machines/drivers/game_handler.h"

void MegaPJCounter::started() {
    GameHandler::OnBetChoose().subscribe(*this, [this](int jackpot, int, double) { changeJackpot(jackpot); });
    GameHandler::OnChangeIncreaseOrDecreaseBet().subscribe(*this,
                                                           [this](int jackpot) { changeJackpot(jackpot); });
    if (!ticking_.isRunning()) changeJackpot(MEGA_JACKPOT);
}

void MegaPJCounter::changeJackpot(int jackpotLevel) {
    const auto level = static_cast<JackpotLevel>(jackpotLevel == NO_JACKPOT ? MEGA_JACKPOT : jackpotLevel);
    updateProgressiveJackpotValue(GameData::instance().megaProgressiveJackpotKeyForLevel(level).value_or(""));
    stop(ticking_);
    ticking_ = start(*this, scheduleNextFakeUpdate());
}

void MegaPJCounter::updateProgressiveJackpotValue(const std::string& jackpotKey) {
    jackpotKey_ = jackpotKey;
    progressiveJackpotValue_ = GameData::instance().progressiveJackpotValueForKey(jackpotKey);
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
            .5 * GameData::instance().progressiveJackpotEstimatedRateForKey(jackpotKey_);
        publish();
    }
}

void MPJackpotToolTip::enabled() {
    const Json winners = GameData::instance().megaProgressiveJackpotLeaderboard();
    if (winners.is_array() && !winners.empty()) {
        const Json& latest = winners.front();
        const double ago = PlayerData::instance().currentTimeStamp() - readDouble(latest, "timestamp", 0);
        winnerText->setText(Common::stringWithDouble(readDouble(latest, "won", 0),
                                                     FractionMode::NEVER_SHOW_FRACTION, 0, "$", false) +
                            " won by " + readText(latest, "playerName", "") + " " +
                            Common::formattedStringForTimeInterval(static_cast<std::int64_t>(ago), true) +
                            " ago");
    }
    after(*this, 3, [this] { setActive(node(), false); });
}
