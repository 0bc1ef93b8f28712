#include "machines/parts/bet_chooser.h"

#include "core/game_handler.h"
#include "core/screen_parts.h"
#include "engine/templates.h"

namespace {
constexpr float rowPitch = 84;
}

void ChooseBetDialogBox::setBetsInit(const std::vector<double>& bets, double currentBet,
                                     double currentSelectedBet) {
    bets_ = offeredBets(bets, {}, currentBet);
    for (Node* old : rows->children()) destroy(old);
    const auto count = static_cast<int>(bets_.size());
    for (int row = 0; row < count; ++row) {
        const int position = count - 1 - row;
        const double bet = bets_[static_cast<std::size_t>(position)];
        addBetRow(*rows, "Row " + std::to_string(row), {0, 172 - static_cast<float>(row) * rowPitch},
                  {bet, {}, bet == currentSelectedBet},
                  [this, position, bet] { OnButtonClicked(position, bet); });
    }
}

void ChooseBetDialogBox::OnButtonClicked(int betIndex, double bet) {
    GameHandler::OnBetChoose().raise(NO_JACKPOT, betIndex, bet);
    closeWindow(node().root());
}

namespace {

void buildBetChooser(Node& root, const Json&) {
    makeCanvas(root, CanvasOrder::betChooser);
    auto& chooser = add<ChooseBetDialogBox>(root);
    Node& panel = addWindow(root, {.title = "CHOOSE YOUR BET", .size = {820, 540}});
    Node& rows = Node::create("Rows", &panel, filling(30, 30, 30, 50));
    chooser.rows = rows;
    chooser.closeButton = addCloseButton(panel);
}

}  // namespace

void registerBetChooser() { registerTemplate("ChooseBetDialog", buildBetChooser); }
