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

void LevelUpDialogBox::LoadHighRollerValues(const std::string& highestBet) {
    levelText->setText(std::to_string(level_));
    newMaxBetText->setText(highestBet);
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
Machine::LevelUpDialogBox& showMachineLevelUp(const std::string& highestBet) {
    if (auto* former = findFirst<Machine::LevelUpDialogBox>()) destroy(former->node().root());
    auto& dialog = *getBelow<Machine::LevelUpDialogBox>(instantiate("MachineLevelUp"));
    dialog.LoadHighRollerValues(highestBet);
    playSoundEffect("Sounds/level_up");
    return dialog;
}

namespace {

Text& addGain(Node& panel, const std::string& name, std::string title, std::string_view icon, float x) {
    Node& well = addPicture(panel, name + "Well", "well_square", fixed({284, 180}, {x, -36})).node();
    addText(well, name + "Title", std::move(title), fixed({250, 24}, {0, 64}),
            {.font = "plain", .size = 20, .colour = Colour::hex(0xd8b8ff)});
    addPicture(well, name + "Icon", icon, fixed({76, 76}, {0, 10})).keepsAspect = true;
    return addText(well, name, "", fixed({256, 46}, {0, -56}), {.font = "number", .size = 40, .fits = true});
}

void buildLevelUp(Node& root, const Json&) {
    makeCanvas(root, CanvasOrder::popup);
    addShade(root, .7f);
    auto& dialog = add<Machine::LevelUpDialogBox>(root);
    UI::playLevelUpVFX(root).node().setPlace(fixed({}, {0, 200}));
    playEffect("level_up", root);
    Node& panel = addPicture(root, "Panel", "panel", fixed({660, 460}, {0, -30})).node();
    Node& star = addPicture(panel, "Star", "star", fixed({190, 190}, {0, 20}, {.5f, 1})).node();
    dialog.levelText =
        addText(star, "Level", "", fixed({120, 80}, {0, -6}), {.font = "text", .size = 64, .fits = true});
    addText(panel, "Title", "LEVEL UP!", fixed({540, 80}, {0, 100}),
            {.font = "title", .size = 64, .fits = true});
    dialog.earneedReward = addGain(panel, "Reward", "YOUR REWARD", "LevelUpDialog-ChipStackIcon", -148);
    dialog.newMaxBetText = addGain(panel, "MaxBet", "MAX BET", "LevelUpDialog-PayLinesIcon", 148);
    dialog.closeButton =
        addButton(panel, "CollectReward", "green", "COLLECT", fixed({260, 76}, {0, -176}), 38);
    Node& coins = Node::create("Coins", &root, filling());
    add<CoinShower>(coins).pieces = 50;
    panel.setScale(.6f);
    tweenScale(panel, {1, 1}, {.seconds = .35, .ease = Ease::backOut});
}

}  // namespace

void registerMachineLevelUp() { registerTemplate("MachineLevelUp", buildLevelUp); }
