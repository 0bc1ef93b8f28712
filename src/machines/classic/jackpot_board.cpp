#include "machines/classic/jackpot_board.h"

#include <fmt/format.h>

#include "core/common.h"
#include "core/screen_parts.h"
#include "data/game_feeds.h"
#include "engine/tween.h"
#include "machines/parts/machine_bar.h"
#include "ui/jackpot_counter.h"

namespace {

constexpr float stripSpeed = 40;  // units a second

std::string amountOf(const Json& winner) { return Common::stringWithChips(readDouble(winner, "won", 0)); }
std::string nameOf(const Json& winner) { return readText(winner, "playerName", ""); }

}  // namespace

void JackpotBoard::build(Node& frame, const Text& win, const std::string& jackpotKey) {
    key_ = jackpotKey;
    Node& plate =
        addPicture(frame, "JackpotPlate", "jackpot_plate", fixed({470, 72}, {236, -2}, {.5f, 1})).node();
    addText(plate, "JackpotTitle", "JACKPOT", fixed({124, 50}, {84, 2}, {0, .5f}),
            {.font = "title", .size = 30, .fits = true});
    Text& value = addText(addPicture(plate, "Well", "well_square", filling(150, 13, 16, 13)).node(),
                          "Jackpot", "", filling(12, 4, 12, 6), {.font = "number", .size = 42, .fits = true});
    ProgressiveJackpotCounter::on(value, key_);
    buildStrip(win);
    GameFeeds::progressiveJackpotDataUpdated.subscribe(*this, [this] { updateWinners(); });
    start(*this, runStrip());
}

// ---- The latest winners, one after the other through the strip

void JackpotBoard::buildStrip(const Text& win) {
    Node& strip = addOverWinWell(win, "Winners", 40);  // the tally of a win covers it
    Node& window = Node::create("Window", &strip, filling(14, 0, 14, 0));
    add<Clip>(window);
    winners_ = addText(window, "WinnerLabel", "", fixed({0, 30}, {0, 0}, {0, .5f}, {0, .5f}),
                       {.font = "plain", .size = 20, .align = Align::left});
    strip_ = strip;
}

std::string JackpotBoard::lastWinners() const {
    std::string text;
    int place = 0;
    for (const Json& winner : GameFeeds::instance().progressiveJackpotLeaderboardForKey(key_))
        text += fmt::format("|{}| {} Won {}   ", ++place, nameOf(winner), amountOf(winner));
    return text;
}

Routine JackpotBoard::runStrip() {
    for (;;) {
        winners_->setText(lastWinners());
        setActive(strip_.get(), !winners_->text().empty());
        if (winners_->text().empty()) {
            co_await wait(1);
            continue;
        }
        const float width = winners_->preferredSize().x, room = strip_->size().x;
        winners_->node().setSize({width, 30});
        stopTweens(winners_->node());  // the last pass may end a frame later than its wait
        winners_->node().setAnchoredPosition({room, 0});
        const double seconds = (width + room) / stripSpeed;
        tweenAnchoredX(winners_->node(), -width, {.seconds = seconds, .ease = Ease::linear});
        co_await wait(seconds);
    }
}

// ---- A new one

void JackpotBoard::updateWinners() {
    if (const Json* winner = GameFeeds::instance().newestProgressiveJackpotWinnerForKey(key_))
        showWinner(*winner);
}

void JackpotBoard::showWinner(const Json& winner) {
    destroy(notice_);
    Node& notice = addPicture(node(), "JackpotWinner", "panel", fixed({560, 210}, {0, 20})).node();
    notice_ = notice;
    addText(notice, "WinnerName", nameOf(winner) + " just won", fixed({500, 44}, {0, 56}),
            {.font = "text", .size = 34, .fits = true});
    addText(notice, "WinnerAmount", "the Jackpot at " + amountOf(winner), fixed({500, 56}, {0, 6}),
            {.font = "number", .size = 42, .fits = true});
    addText(notice, "JackpotReset", "Jackpot Reset!", fixed({500, 40}, {0, -54}),
            {.font = "plain", .size = 28});
    notice.setScale(0);
    tweenScale(notice, {1, 1}, {.seconds = .35, .ease = Ease::backOut});
    after(*this, winnerSeconds, [shown = Weak(notice)] { closeWindow(shown); });
}
