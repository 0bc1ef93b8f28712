#include "ui/bet_pane.h"

#include <algorithm>

#include "ui/placing.h"

namespace {
constexpr int rowCount = 5, mostOffered = 10;
constexpr float rowPitch = 84;
}  // namespace

MegaPJSelectionPane& MegaPJSelectionPane::paneWithBets(const std::vector<double>& bets, double included,
                                                       double currentBet, OnBet callback) {
    auto& pane = open<MegaPJSelectionPane>();
    pane.machineBets_ = bets;
    pane.bets_ = offeredBets(bets, jackpotTierMinimums(), included, mostOffered);
    pane.currentBet_ = currentBet;
    pane.callback_ = std::move(callback);
    Node& window = addWindow(
        *pane.panel, {.title = "CHOOSE YOUR BET", .size = {860, 560}, .close = [&pane] { pane.onExit(); }});
    pane.rows_ = Node::create("Rows", &window, filling(30, 30, 30, 50));
    const auto place = std::ranges::find(pane.bets_, included) - pane.bets_.begin();
    pane.scroll(static_cast<int>(place) - rowCount / 2);
    return pane;
}

void MegaPJSelectionPane::scroll(int by) {
    const int highest = std::max(0, static_cast<int>(bets_.size()) - rowCount);
    startBetIndex_ = std::clamp(startBetIndex_ + by, 0, highest);
    updateSelectionRows();
}

void MegaPJSelectionPane::updateSelectionRows() {
    for (Node* old : rows_->children()) destroy(old);
    const int rows = std::min(rowCount, static_cast<int>(bets_.size()));
    for (int row = 0; row < rows; ++row) {
        const double bet = bets_[static_cast<std::size_t>(startBetIndex_ + rows - 1 - row)];
        const JackpotLevel level = jackpotLevelOf(bet, machineBets_);
        addBetRow(*rows_, "Row " + std::to_string(row), {0, 172 - static_cast<float>(row) * rowPitch},
                  {bet, level, bet == currentBet_}, [this, bet, level] {
                      const OnBet callback = callback_;
                      onExit();
                      if (callback) callback(bet, level);
                  });
    }
    if (static_cast<int>(bets_.size()) <= rowCount) return;
    addArrow(1, startBetIndex_ + rows < static_cast<int>(bets_.size()));
    addArrow(-1, startBetIndex_ > 0);
}

void MegaPJSelectionPane::addArrow(int direction, bool canMove) {
    Button& arrow =
        addFrameButton(*rows_, direction > 0 ? "_upArrowButton" : "_downArrowButton",
                       direction > 0 ? "toggle_up" : "toggle_down", [this, direction] { scroll(direction); });
    arrow.node().setPlace(fixed(arrow.node().size(), {8, static_cast<float>(direction) * 44}, {1, .5f}));
    arrow.setInteractable(canMove);
}
