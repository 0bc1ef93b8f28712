#include "scenes/bonus_wheel.h"

#include <algorithm>
#include <cmath>

#include "core/common.h"
#include "core/game_controller.h"
#include "core/prefab_canvas.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "data/game_bonuses.h"
#include "data/game_store.h"
#include "data/live_ops.h"
#include "data/player_clock.h"
#include "data/player_counters.h"
#include "data/spin_journal.h"
#include "engine/clock.h"
#include "engine/errors.h"
#include "engine/tween.h"
#include "machines/parts/coin_shower.h"
#include "machines/parts/game_handler.h"
#include "net/reporting.h"
#include "net/store_manager.h"
#include "scenes/base_lobby_scene.h"
#include "scenes/buy_chips_popup.h"
#include "scenes/coin_flight.h"
#include "scenes/game_manager.h"
#include "scenes/lobby_touches.h"

namespace {

constexpr float degreesPerWedge = 15;
constexpr float fastest = 500, slowest = 3;  // degrees a second

AnalyticsLogger::Properties whoAndWhere() {
    return {{"environment", "RetailBuild"}, {"facebookPlayerID", AnalyticsLogger::playerId()}};
}

}  // namespace

void BonusWheel::sceneWithSuperSpinUpsell(bool superSpinUpsell) {
    const PlayerCounters& player = PlayerCounters::instance();
    superSpinUpsell_ = superSpinUpsell;
    superSpin_ = superSpinUpsell ||
                 player.bonusWheelSuperCounter() == GameBonuses::instance().bonusWheelSuperInterval() ||
                 player.bonusWheelSuperSpins() > 0 || LiveOps::instance().activeSuperSpinEvent();
    setActive(normalWheelHolder.get(), !superSpin_);
    setActive(superWheelHolder.get(), superSpin_);
    setActive(counter.get(), !superSpin_);
    if (superSpin_) title->setText("SUPER WHEEL");
    actionButtonRegularSpin->clicked.subscribe(*this, [this] { onSpinClick(); });
    actionButtonSuperSpin->clicked.subscribe(*this, [this] { onSpinClick(); });
    actionButtonBuySpin->clicked.subscribe(*this, [this] { onBuySpinClick(); });
    const bool owned = player.bonusWheelSuperSpins() > 0;
    showOnly(!superSpin_                 ? actionButtonRegularSpin
             : superSpinUpsell && !owned ? actionButtonBuySpin
                                         : actionButtonSuperSpin);
    showProgress();
    showWedges();
    start(*this, runLights());
}

void BonusWheel::showOnly(const Weak<Button>& button) {
    for (const auto* each : {&actionButtonRegularSpin, &actionButtonSuperSpin, &actionButtonBuySpin}) {
        setActive((*each)->node(), *each == button);
    }
}

void BonusWheel::showWedges() {
    const auto amounts = GameBonuses::instance().bonusWheelWedgeAmountsForSuperSpin(superSpin_);
    for (std::size_t i = 0; i < wedgeText.size() && i < amounts.size(); ++i) {
        wedgeText[i]->setText(Common::stringWithChips(amounts[i]));
    }
}

void BonusWheel::showProgress() {
    const int interval = GameBonuses::instance().bonusWheelSuperInterval();
    const int counter = PlayerCounters::instance().bonusWheelSuperCounter();
    progressBar->fill = std::clamp(static_cast<float>(counter) / static_cast<float>(interval + 1), 0.f, 1.f);
}

void BonusWheel::onSpinClick() {
    if (spinning_) return;
    GameManager::instance()->checkInternet([self = Weak(*this)] {
        if (self && !self->spinning_) self->OnSpinStart();
    });
}

void BonusWheel::OnSpinStart() {
    spinning_ = true;
    setActive(spinItIcon.get(), false);
    for (const auto* button : {&actionButtonRegularSpin, &actionButtonSuperSpin, &actionButtonBuySpin}) {
        (*button)->setInteractable(false);
    }
    const GameBonuses& game = GameBonuses::instance();
    chosenWedgeIndex_ = game.randomBonusWheelWedgeIndexForSuperSpin(superSpin_);
    chosenWedgeAmount_ =
        game.bonusWheelWedgeAmountsForSuperSpin(superSpin_).at(static_cast<std::size_t>(chosenWedgeIndex_));
    useSpin();
    showProgress();
    start(*this, turn());
}

// Counters, waiting time and the debt of the prize are one write: nobody can refuse a prize and spin again.
void BonusWheel::useSpin() {
    PlayerCounters& counters = PlayerCounters::instance();
    PlayerClock& clock = PlayerClock::instance();
    const bool event = LiveOps::instance().activeSuperSpinEvent();
    if (!superSpin_) {
        counters.incrementBonusWheelSuperCounter();
    } else if (counters.bonusWheelSuperSpins() >= 1 && (superSpinUpsell_ || !event)) {
        counters.decrementBonusWheelSuperSpins();
    } else if (!event) {
        counters.clearBonusWheelSuperCounter();
    }
    counters.clearSpinsSinceBonusWheel();
    if (!superSpinUpsell_) clock.setTimeOfNextBonus();
    SpinJournal::oweReward(chosenWedgeAmount_);
    counters.save();
}

// Three whole turns less the drawn wedge, clockwise, ever slower, to exactly the wedge.
Routine BonusWheel::turn() {
    auto* sounds = SoundController::instance();
    if (sounds) rattle_ = sounds->playSound("Sounds/wheel_spin", true);
    const float total = -static_cast<float>(3 * wedges - chosenWedgeIndex_) * degreesPerWedge;
    float speed = 1;
    for (float at = -1; at > total; at -= speed * static_cast<float>(frameTime())) {
        turnTo(at, speed);
        speed = fastest + (slowest - fastest) * std::clamp(at / total, 0.f, 1.f);
        co_await nextFrame();
    }
    turnTo(total, 0);
    stop(rattle_);
    playSoundEffect("Sounds/wheel_stop");
    showWonWedge();
    co_await wait(1.3);
    credit();
    showPrize();
    co_await wait(1);
    spinning_ = false;
    flyCoins(youWonText->node());
    closeWindow(node());
}

// The pegs between the wedges push the pointer aside.
void BonusWheel::turnTo(float degrees, float speed) {
    wedgeHolder->setRotation(degrees);
    const float sinceLastPeg = std::fmod(degreesPerWedge / 2 - degrees, degreesPerWedge) / degreesPerWedge;
    const float push = speed > 0 ? std::max(0.f, 1 - 2.2f * sinceLastPeg) : 0;
    pointer->setRotation(-22 * push);
}

void BonusWheel::showWonWedge() {
    Text& won = *wedgeText[static_cast<std::size_t>(chosenWedgeIndex_)];
    won.colour = Colour::hex(0xfff27a);
    tweenScale(won.node(), {1.35f, 1.35f}, {.seconds = .4, .ease = Ease::backOut});
    punchScale(*wedgeHolder, {.03f, .03f}, .6);
}

void BonusWheel::credit() {
    if (std::exchange(credited_, true)) return;
    PlayerClock& player = PlayerClock::instance();
    SpinJournal::payReward(chosenWedgeAmount_);
    player.save();
    player.sync();
    if (auto* lobby = BaseLobbyScene::instance()) lobby->setBonusWheelValues();
}

void BonusWheel::showPrize() {
    youWonText->setText("YOU WON " +
                        Common::stringWithChips(chosenWedgeAmount_, FractionMode::SHOW_FRACTION_IF_PRESENT));
    youWonText->node().setScale(.3f);
    tweenScale(youWonText->node(), {1, 1}, {.seconds = .35, .ease = Ease::backOut});
    playSoundEffect("Sounds/special_win");
    if (auto* controller = GameController::instance()) {  // it goes on over the lobby
        add<CoinShower>(Node::create("Coins", controller->prefab().vfx.get(), filling()));
    }
}

// Closed while it turned. Of a player who has left meanwhile the next start pays the prize.
void BonusWheel::destroyed() {
    stop(rattle_);
    if (!spinning_ || !PlayerState::exists()) return;
    credit();
    GameHandler::RefreshOnly();
}

Routine BonusWheel::runLights() {
    const double step = superSpin_ ? .15 : .05;
    const int steps = superSpin_ ? 10 : TOTAL_LIGHTS;
    for (int at = superSpin_ ? 0 : 47;; at = (at + 1) % steps) {
        co_await wait(step);
        superSpin_ ? showSuperLights(at) : showRegularLights(at);
    }
}

// A run of six lamps circles the rim, dark while it passes the places beyond the last lamp.
void BonusWheel::showRegularLights(int step) {
    for (const auto& lamp : lightImages) setActive(lamp->node(), false);
    for (int k = 0; k < 6; ++k) {
        const int position = (step + k) % TOTAL_LIGHTS;
        if (position >= static_cast<int>(lightImages.size())) continue;
        const auto& lamp = lightImages[static_cast<std::size_t>(position)];
        lamp->setSprite(lights[static_cast<std::size_t>(k / 2)]);
        setActive(lamp->node(), true);
    }
}

// All lamps flash together, then odd and even ones in turn.
void BonusWheel::showSuperLights(int step) {
    for (std::size_t i = 0; i < lightImages.size(); ++i) {
        const int phase = step < 4 ? 0 : static_cast<int>(i % 2);
        lightImages[i]->setSprite(lights[step % 2 == phase ? 2 : 1]);
        setActive(lightImages[i]->node(), true);
    }
}

void BonusWheel::onBuySpinClick() {
    AnalyticsLogger::logEventProperties("SuperSpinClicked", whoAndWhere());
    const auto store = GameStore::instance().storeManager;
    if (!store) return;
    store->PurchaseProduct(
        GameStore::instance().superSpinSKU(),
        [self = Weak(*this)](const ProductData&, const std::string& transactionID, const std::string&) {
            creditSuperSpin(transactionID);  // whether or not the popup still lives
            AnalyticsLogger::logEventProperties("SuperSpinPurchased", whoAndWhere());
            if (self) self->onSuperSpinBought();
        },
        [](const ProductData*, const std::string&, PurchaseFailure reason) {
            log(LogLevel::error, "Payment failed for super spin");
            AnalyticsLogger::Properties properties = whoAndWhere();
            properties.emplace(properties.begin(), "Payment", "Failed");
            properties.emplace_back("Error", failureName(reason));
            AnalyticsLogger::logEventProperties("SuperSpin", properties);
        });
}

void BonusWheel::onSuperSpinBought() { showOnly(actionButtonSuperSpin); }

// ---- How it looks

namespace {

constexpr float wheelSize = 600, lampRadius = 283;

Vec2 onCircle(float radius, float degrees) {
    const float angle = degrees * 3.14159265f / 180;
    return {radius * std::cos(angle), radius * std::sin(angle)};
}

// Wedge i stands at the top when the wheel is turned by 15 x i degrees.
void addWedgeLabels(Node& wheel, BonusWheel& script) {
    for (int i = 0; i < BonusWheel::wedges; ++i) {
        const float angle = 90 - degreesPerWedge * static_cast<float>(i);
        Text& label = addText(wheel, "Wedge " + std::to_string(i), "", fixed({132, 30}, onCircle(196, angle)),
                              {.font = "text", .size = 21, .fits = true});
        label.node().setRotation(angle);
        script.wedgeText[static_cast<std::size_t>(i)] = label;
    }
}

void addLamps(Node& root, Vec2 centre, BonusWheel& script) {
    for (const char* look : {"wheel_light_off", "wheel_light_half", "wheel_light_on"}) {
        script.lights.push_back(kitSprite(look));
    }
    for (int i = 0; i < BonusWheel::MAX_LIGHTS; ++i) {
        const float angle = 90 - 360.f / BonusWheel::MAX_LIGHTS * static_cast<float>(i);
        script.lightImages.push_back(addPicture(root, "Lamp " + std::to_string(i), "wheel_light_on",
                                                fixed({28, 28}, centre + onCircle(lampRadius, angle))));
    }
}

void addControls(Node& root, BonusWheel& script) {
    constexpr float x = 358;
    script.title = addText(root, "Title", "BONUS WHEEL", fixed({450, 80}, {x, 210}),
                           {.font = "title", .size = 62, .fits = true});
    Node& counter = Node::create("Counter", &root, fixed({0, 0}));
    script.counter = counter;
    addText(counter, "SuperText", "NEXT SUPER WHEEL", fixed({380, 28}, {x, 128}),
            {.font = "text", .size = 20});
    Node& track = addPicture(counter, "SuperBar", "bar_back", fixed({360, 36}, {x, 96})).node();
    Image& fill = addPicture(track, "Fill", "bar_fill_gold", filling(4, 4, 4, 4));
    script.progressBar = fill;
    script.youWonText =
        addText(root, "YouWon", "", fixed({450, 70}, {x, 14}), {.font = "number", .size = 50, .fits = true});
    const Place place = fixed({320, 92}, {x, -110});
    script.actionButtonRegularSpin = addButton(root, "SpinWheel", "green", "SPIN", place, 52);
    script.actionButtonSuperSpin = addButton(root, "SuperSpinWheel", "red", "SUPER SPIN", place, 42);
    script.actionButtonBuySpin =
        addButton(root, "BuySuperSpin", "violet",
                  "BUY SUPER SPIN\n" + priceText(GameStore::instance().superSpinSKU()), place, 30);
    for (const auto* button : {&script.actionButtonRegularSpin, &script.actionButtonSuperSpin}) {
        add<Breathing>((*button)->node());
    }
    script.spinItIcon = addText(root, "SpinIt", "Give it a whirl!", fixed({400, 30}, {x, -184}),
                                {.font = "plain", .size = 22})
                            .node();
}

void buildBonusWheel(Node& root, const Json&) {
    makeCanvas(root, CanvasOrder::wheel);
    addShade(root, .82f);
    auto& script = add<BonusWheel>(root);
    const Vec2 centre{-228, -24};
    addPictureAt(root, "Rays", "rays", centre).colour = Colour::hex(0xffd95a, .22f);
    Node& wheel = Node::create("Wheel", &root, fixed({wheelSize, wheelSize}, centre));
    script.wedgeHolder = wheel;
    script.normalWheelHolder = addPicture(wheel, "Normal", "wheel_normal", filling()).node();
    script.superWheelHolder = addPicture(wheel, "Super", "wheel_super", filling()).node();
    addWedgeLabels(wheel, script);
    addLamps(root, centre, script);
    script.pointer =
        addPictureAt(root, "Pointer", "wheel_pointer", centre + Vec2{0, 336}, {.5f, .5f}, {.5f, .85f}).node();
    addControls(root, script);
    script.closeButton = addPictureButton(root, "CloseButton", "close", fixed({66, 66}, {-52, -52}, {1, 1}));
}

}  // namespace

void registerBonusWheel() { registerTemplate("BonusWheel", buildBonusWheel); }
