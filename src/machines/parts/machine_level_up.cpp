#include "machines/parts/machine_level_up.h"

#include <utility>

#include "core/common.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "data/game_economy.h"
#include "data/player_progress.h"
#include "data/spin_journal.h"
#include "engine/templates.h"
#include "engine/tween.h"
#include "fx/sheet_effect.h"
#include "fx/visual_effect_manager.h"
#include "machines/parts/coin_shower.h"
#include "machines/parts/game_handler.h"
#include "scenes/coin_flight.h"

double levelUpReward() {
    return GameEconomy::instance().rewardForPlayerLevel(PlayerProgress::instance().level());
}

namespace Machine {

void LevelUpDialogBox::created() {
    level_ = PlayerProgress::instance().level();
    reward_ = levelUpReward();
}

void LevelUpDialogBox::LoadHighRollerValues(double maxBetPerLine) {
    levelText->setText(std::to_string(level_));
    newMaxBetText->setText(Common::stringWithChips(maxBetPerLine) + " per line");
    earneedReward->setText(Common::stringWithChips(reward_));
}

void LevelUpDialogBox::OnClosePopup() {
    if (payReward()) flyCoins(closeButton->node());
    BasePopup::OnClosePopup();
}
void LevelUpDialogBox::destroyed() {
    if (payReward()) GameHandler::RefreshOnly();
}

bool LevelUpDialogBox::payReward() {
    const double reward = std::exchange(reward_, 0);
    if (!(reward > 0) || !PlayerState::exists()) return false;
    SpinJournal::payReward(reward);
    PlayerState::instance().save();
    PlayerState::instance().sync();
    return true;
}

}  // namespace Machine

// One at a time: automatic spins may reach the next level before anyone has answered, and then the former
// reward is paid at once.
Machine::LevelUpDialogBox& showMachineLevelUp(double highestBet) {
    if (auto* former = findFirst<Machine::LevelUpDialogBox>()) destroy(former->node().root());
    auto& dialog = *getBelow<Machine::LevelUpDialogBox>(instantiate("MachineLevelUp"));
    dialog.LoadHighRollerValues(highestBet);
    playSoundEffect("Sounds/level_up");
    return dialog;
}

namespace {

void buildLevelUp(Node& root, const Json&) {
    makeCanvas(root, CanvasOrder::popup);
    addShade(root, .7f);
    auto& dialog = add<Machine::LevelUpDialogBox>(root);
    UI::playLevelUpVFX(root).node().setPlace(fixed({}, {0, 200}));
    playEffect("level_up", root);
    Node& panel = addPicture(root, "Panel", "panel", fixed({620, 440}, {0, -20})).node();
    Node& star = addPicture(panel, "Star", "star", fixed({190, 190}, {0, 20}, {.5f, 1})).node();
    dialog.levelText =
        addText(star, "Level", "", fixed({120, 80}, {0, -6}), {.font = "text", .size = 64, .fits = true});
    addText(panel, "Title", "LEVEL UP!", fixed({540, 80}, {0, 76}),
            {.font = "title", .size = 64, .fits = true});
    addText(panel, "RewardTitle", "YOUR REWARD", fixed({400, 26}, {0, 20}), {.font = "plain", .size = 22});
    dialog.earneedReward = addText(panel, "Reward", "", fixed({500, 66}, {0, -22}),
                                   {.font = "number", .size = 58, .fits = true});
    addText(panel, "MaxBetTitle", "NEW MAX BET", fixed({400, 24}, {0, -74}), {.font = "plain", .size = 20});
    dialog.newMaxBetText =
        addText(panel, "MaxBet", "", fixed({460, 34}, {0, -102}), {.font = "text", .size = 28, .fits = true});
    dialog.closeButton =
        addButton(panel, "CollectReward", "green", "COLLECT", fixed({260, 76}, {0, -168}), 38);
    Node& coins = Node::create("Coins", &root, filling());
    add<CoinShower>(coins).pieces = 50;
    panel.setScale(.6f);
    tweenScale(panel, {1, 1}, {.seconds = .35, .ease = Ease::backOut});
}

}  // namespace

void registerMachineLevelUp() { registerTemplate("MachineLevelUp", buildLevelUp); }
