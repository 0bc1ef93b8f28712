#include "paged_lobby/top_hud.h"

#include <cmath>

#include "core/sound_controller.h"
#include "core/ui_utils.h"
#include "data/game_economy.h"
#include "data/player_progress.h"
#include "dialogs/dialog_box_queue.h"
#include "paged_lobby/settings_dialog_box.h"
#include "ui/placing.h"

LevelAndXPBar& LevelAndXPBar::levelAndXPBarWithLevel(Node& parent, int level, double XP, double minXP,
                                                     double maxXP) {
    Node& node = cornerNode(&parent, "LevelAndXPBar");
    auto& bar = add<LevelAndXPBar>(node);
    auto& progress = UI::ProgressBar::progressBarWithBgImageName(node, "mpj_xp_back", "mpj_xp_fill_repeat",
                                                                 "mpj_xp_cap", 10, 90);
    Node& icon = addFrame(node, "LevelBG", "mpj_xp_icon").node();
    const Vec2 size = icon.size(), track = progress.node().size();
    putAt(progress.node(), {size.x / 2, (track.y - size.y) / 2});
    node.setSize({size.x / 2 + track.x, size.y});
    bar.XPBar_ = progress;
    bar.level_ = addLabel(icon, "Level", "", fixed({size.x * .7f, size.y * .5f}, {0, -2}),
                          {.font = "text", .size = 24, .fits = true});
    bar.setLevel(level, XP, minXP, maxXP);
    return bar;
}

void LevelAndXPBar::setLevel(int level, double XP, double minXP, double maxXP) {
    level_->setText(std::to_string(level));
    XPBar_->setValue(XP, minXP, maxXP);
}

TopHUD& TopHUD::topHUDWithInitialChipCount(Node& parent, double initialChipCount) {
    const float height = UIUtils::getKeySprite("hud_bg").size().y;
    auto& hud = add<TopHUD>(Node::create("TopHUD", &parent, {{0, 1}, {1, 1}, {.5f, 1}, {}, {0, height}}));
    Image& strip = addFrame(hud.node(), "BG", "hud_bg");
    strip.node().setPlace(filling());
    strip.takesTaps = true;
    hud.build(Node::create("Bar", &hud.node(), fixed({DialogBox::frameSize.x, height})), initialChipCount);
    return hud;
}

// All parts are centred on the strip's body, a little above its middle.
void TopHUD::build(Node& bar, double chips) {
    const Vec2 size = bar.size();
    const auto putAcross = [&size](Node& part, float x) {
        putAt(part, {x, (part.size().y - size.y) / 2 + 5});
    };
    Button& back = addFrameButton(bar, "BackBtn", "button_back", [] {});
    backButton = back;
    putAcross(back.node(), 5);
    setActive(back.node(), false);
    chipCounter = ChipCounter::chipCounterWithChips(bar, chips);
    putAcross(chipCounter->node(), 66);
    levelBar_ = LevelAndXPBar::levelAndXPBarWithLevel(bar, 1, 0, 0, 1);
    putAcross(levelBar_->node(), 66 + chipCounter->node().size().x + 30);
    updatePlayerLevelAndXP();
    Button& settings = addFrameButton(bar, "SettingsBtn", "button_settings", [] {
        if (auto* sounds = SoundController::instance()) sounds->PlaySoundByLable("button");
        DialogBoxQueue::instance().showOrQueueDialogBox(SettingsDialogBox::dialogBoxWithDelegate({}));
    });
    settingsButton_ = settings;
    const float right = size.x - settings.node().size().x - 5;
    putAcross(settings.node(), right);
    megaPJDisplay = MegaPJDisplay::showMegaPJDisplay(bar);
    putAcross(megaPJDisplay->node(), right - megaPJDisplay->node().size().x);
}

void TopHUD::updatePlayerLevelAndXP() {
    const PlayerProgress& player = PlayerProgress::instance();
    const GameEconomy& game = GameEconomy::instance();
    const int level = player.level();
    levelBar_->setLevel(level, std::trunc(player.XP()), game.requiredXPForPlayerLevel(level),
                        game.requiredXPForPlayerLevel(level + 1));
}

void TopHUD::setTakingTaps(bool on) {
    on ? chipCounter->enable() : chipCounter->disable();
    for (const auto& button : {backButton, settingsButton_}) button->setInteractable(on);
}
