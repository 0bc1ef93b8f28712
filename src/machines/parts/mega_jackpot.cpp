#include "machines/parts/mega_jackpot.h"

#include "core/screen_parts.h"
#include "data/game_data.h"
#include "machines/parts/game_handler.h"
#include "machines/parts/top_hud.h"
#include "ui/jackpot_counter.h"
#include "ui/mega_pj_tooltip.h"

void MegaPJCounter::started() {
    counter_ = add<ProgressiveJackpotCounter>(
        node(), [](const std::string& value) { GameHandler::OnCounterUpdate().raise(value); });
    GameHandler::OnBetChoose().subscribe(*this, [this](int jackpot, int, double) { changeJackpot(jackpot); });
    GameHandler::OnChangeIncreaseOrDecreaseBet().subscribe(*this,
                                                           [this](int jackpot) { changeJackpot(jackpot); });
    changeJackpot(MEGA_JACKPOT);
}

void MegaPJCounter::changeJackpot(int jackpotLevel) {
    const auto level = static_cast<JackpotLevel>(jackpotLevel == NO_JACKPOT ? MEGA_JACKPOT : jackpotLevel);
    counter_->changeProgressiveJackpotKey(
        GameData::instance().megaProgressiveJackpotKeyForLevel(level).value_or(""));
}

void MPJackpotToolTip::enabled() {
    const std::string winner = latestJackpotWinner();
    if (!winner.empty()) winnerText->setText(winner);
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
