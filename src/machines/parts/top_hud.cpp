#include "machines/parts/top_hud.h"

#include "core/count_up.h"
#include "core/game_handler.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "data/game_economy.h"
#include "data/player_progress.h"
#include "data/player_wallet.h"
#include "engine/routine.h"
#include "engine/storage.h"
#include "engine/tween.h"
#include "scenes/base_lobby_scene.h"
#include "scenes/game_manager.h"

void TopHud::created() {
    GameHandler::OnRefresh().subscribe(*this, [this] { LoadValues(); });
}

void TopHud::started() {
    LoadValues();
    if (settingButton) settingButton->clicked.subscribe(*this, [this] { OnSettingButtonClick(); });
    if (canvasGroup) {
        canvasGroup->alpha = 0;
        tweenGroupAlpha(*canvasGroup, 1, {.seconds = 1.5});
    }
}

void TopHud::LoadValues() {
    PlayerProgress& player = PlayerProgress::instance();
    const int level = player.level();
    if (!areChipsHeld_) showChips(countsUp ? 1.2 : 0, "");
    levelText->setText(std::to_string(level));
    const GameEconomy& game = GameEconomy::instance();
    setValue(std::trunc(player.XP()), game.requiredXPForPlayerLevel(level),
             game.requiredXPForPlayerLevel(level + 1));
}

void TopHud::showWallet(double seconds) {
    areChipsHeld_ = false;
    showChips(seconds, "Sounds/coins_increase");
}

void TopHud::showChips(double seconds, const char* sound) {
    const double chips = PlayerWallet::instance().chips();
    CountUp& count = CountUp::on(*coinBalance);
    if (std::exchange(wantedChips_, chips) == chips) return;
    count.sound = sound;
    if (!std::exchange(hasShownChips_, true) || seconds <= 0) return count.show(chips);
    count.countTo(chips, seconds);
    if (count.isCounting()) punchScale(coinBalance->node(), {.12f, .12f}, .5);
}

void TopHud::enableButtons(bool on) {
    for (const auto& button : {settingButton, buyButton})
        if (button) button->setInteractable(on);
}

// Beyond the last threshold the bar stays full.
void TopHud::setValue(double value, double minValue, double maxValue) {
    const double span = maxValue - minValue;
    xpLevelBar->fill = span > 0 ? static_cast<float>(std::clamp((value - minValue) / span, 0., 1.)) : 1;
}

void TopHud::OnSettingButtonClick() {
    if (auto* sounds = SoundController::instance()) sounds->PlaySoundByLable("button");
    Node& gear = settingButton->node();
    gear.setRotation(0);
    tweenRotation(gear, 90, {.seconds = .3});
    // At once: a spin that began meanwhile would go on beneath the panel.
    if (auto* lobby = BaseLobbyScene::instance()) lobby->OpenSettingsDialog();
}

namespace {

constexpr float barHeight = 78;

void addLevel(Node& bar, TopHud& hud) {
    Node& track = addPicture(bar, "LevelBar", "bar_back", fixed({240, 36}, {190, 6}, {0, .5f})).node();
    Image& fill = addPicture(track, "Fill", "bar_fill", filling(4, 4, 4, 4));
    hud.xpLevelBar = fill;
    Node& star = addPicture(bar, "Star", "star", fixed({68, 68}, {66, 6}, {0, .5f})).node();
    hud.levelText =
        addText(star, "Level", "1", fixed({48, 34}, {0, -2}), {.font = "text", .size = 24, .fits = true});
}

void addChips(Node& bar, TopHud& hud) {
    Node& well = addPicture(bar, "ChipsWell", "well", fixed({330, 50}, {-50, 6})).node();
    hud.coinBalance =
        addText(well, "Chips", "", filling(46, 4, 20, 4), {.font = "number", .size = 32, .fits = true});
    addPicture(well, "Coin", "coin", fixed({58, 58}, {4, 0}, {0, .5f}));
    Button& buy = addButton(bar, "BuyButton", "green", "BUY", fixed({132, 56}, {166, 6}), 30);
    hud.buyButton = buy;
    buy.clicked.subscribe(buy, [] {
        if (auto* manager = GameManager::instance()) manager->ShowBuyChipsPopup();
    });
}

}  // namespace

TopHud& buildTopBar(Node& root, const TopBarOptions& options) {
    Place place{{0, 1}, {1, 1}, {.5f, 1}, {0, 0}, {0, barHeight}};
    Image& back = addPicture(root, "TopBar", "top_bar", place);
    back.takesTaps = true;
    Node& bar = back.node();
    TopHud& hud = add<TopHud>(bar);
    addLevel(bar, hud);
    addChips(bar, hud);
    hud.countsUp = !options.onMachine;
    if (options.onMachine) hud.canvasGroup = add<GroupFader>(bar);
    if (options.back) {
        Button& home = addPictureButton(bar, "BackButton", "home", fixed({54, 54}, {-136, 6}, {1, .5f}));
        home.clicked.subscribe(home, options.back);
    }
    hud.settingButton = addPictureButton(bar, "SettingsButton", "gear", fixed({54, 54}, {-54, 6}, {1, .5f}));
    return hud;
}
