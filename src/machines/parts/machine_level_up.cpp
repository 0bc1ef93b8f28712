#include "machines/parts/machine_level_up.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <utility>

#include "core/common.h"
#include "core/game_handler.h"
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
    if (highestBet.empty()) {
        setActive(newMaxBetText->node().parent(), false);
        Node& reward = *earneedReward->node().parent();
        reward.setAnchoredPosition({0, reward.anchoredPosition().y});
    }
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

Machine::LevelUpDialogBox& showMachineLevelUp(const std::string& highestBet) {
    auto& dialog = *getBelow<Machine::LevelUpDialogBox>(instantiate("MachineLevelUp"));
    dialog.LoadHighRollerValues(highestBet);
    playSoundEffect("Sounds/level_up");
    return dialog;
}

namespace {

Text& addGain(Node& panel, const std::string& name, std::string title, std::string_view icon, float x) {
    Node& well = addPicture(panel, name + "Well", "well_square", fixed({284, 180}, {x, -10})).node();
    addText(well, name + "Title", std::move(title), fixed({250, 24}, {0, 64}),
            {.font = "plain", .size = 20, .colour = Colour::hex(0xd8b8ff)});
    addPicture(well, name + "Icon", icon, fixed({76, 76}, {0, 10})).keepsAspect = true;
    return addText(well, name, "", fixed({256, 46}, {0, -56}), {.font = "number", .size = 40, .fits = true});
}

constexpr double leapSeconds = .4;  // the effect strikes then

// The star of the upper bar leaps onto the panel, turning once, and lands with the effect's blow.
void leap(Node& star) {
    constexpr Vec2 from{-617, 350}, height{0, -110};
    constexpr float whole = 2 * std::numbers::pi_v<float>;
    const Vec2 to = star.anchoredPosition();
    const auto fly = [&star, to, from, height](float part) {
        const float arc = 4 * part * (1 - part), size = .3f + .7f * part + .45f * arc;
        star.setAnchoredPosition(from + (to - from) * part + height * arc);
        star.setScale({size * std::max(.08f, std::abs(std::cos(whole * part))), size});
    };
    fly(0);
    tweenValue(star, 0, 1, fly, {.seconds = leapSeconds, .ease = Ease::sineInOut, .done = [&star] {
                                     punchScale(star, {.3f, -.2f}, .6);
                                 }});
}

void fadeInAfter(Node& node, double delay) {
    auto& fader = add<GroupFader>(node);
    fader.alpha = .01f;  // drawn once before anything moves, since the first time takes longer
    tweenGroupAlpha(fader, 1, {.seconds = .08, .delay = delay});
}
void popInAfter(Node& node, double delay) {
    fadeInAfter(node, delay);
    node.setScale(.82f);  // legible from the start
    tweenScale(node, {1, 1}, {.seconds = .3, .ease = Ease::backOut, .delay = delay});
}

constexpr Vec2 lightAt{0, 200};

void buildLevelUp(Node& root, const Json&) {
    makeCanvas(root, CanvasOrder::popup);
    addShade(root, .7f);
    auto& dialog = add<Machine::LevelUpDialogBox>(root);
    Node& light = UI::playLevelUpVFX(root).node();
    light.setPlace(fixed({}, lightAt));
    fadeInAfter(light, leapSeconds + .1);
    VQ_VisualEffect& blow = playEffect("level_up", root);
    add<CoinShower>(Node::create("Coins", &root, filling())).pieces = 50;
    Node& panel = addPicture(root, "Panel", "panel", fixed({660, 490}, {0, -45})).node();
    blow.shaken = {panel};
    Node& title = addText(panel, "Title", "LEVEL UP!", fixed({560, 90}, {0, 134}),
                          {.font = "title", .size = 76, .fits = true})
                      .node();
    popInAfter(title, leapSeconds - .1);
    dialog.earneedReward = addGain(panel, "Reward", "YOUR REWARD", "LevelUpDialog-ChipStackIcon", -148);
    dialog.newMaxBetText = addGain(panel, "MaxBet", "MAX BET", "LevelUpDialog-PayLinesIcon", 148);
    popInAfter(*panel.childNamed("RewardWell"), leapSeconds + .05);
    popInAfter(*panel.childNamed("MaxBetWell"), leapSeconds + .15);
    dialog.closeButton =
        addButton(panel, "CollectReward", "green", "COLLECT", fixed({260, 76}, {0, -166}), 38);
    Node& star = addPicture(root, "Star", "star", fixed({230, 230}, {0, 226})).node();
    dialog.levelText =
        addText(star, "Level", "", fixed({140, 96}, {0, -8}), {.font = "text", .size = 76, .fits = true});
    leap(star);
    panel.setScale(.6f);
    tweenScale(panel, {1, 1}, {.seconds = .35, .ease = Ease::backOut});
}

}  // namespace

std::vector<Sprite> prepareMachineLevelUp() {
    std::vector<Sprite> pictures = prepareEffects({"level_up"});
    for (const char* name : {"rays", "coin", "confetti_1", "confetti_2", "confetti_3", "confetti_4", "panel",
                             "star", "well_square", "button_green", "button_green_pressed", "button_grey",
                             "LevelUpDialog-ChipStackIcon", "LevelUpDialog-PayLinesIcon"})
        pictures.push_back(kitSprite(name));
    pictures.push_back(UI::prepareLevelUpVFX());
    return pictures;
}

void registerMachineLevelUp() { registerTemplate("MachineLevelUp", buildLevelUp); }
