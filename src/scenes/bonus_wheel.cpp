#include "scenes/bonus_wheel.h"

#include <algorithm>
#include <cmath>

#include "core/common.h"
#include "core/game_controller.h"
#include "core/game_handler.h"
#include "core/prefab_canvas.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "data/game_bonuses.h"
#include "data/game_store.h"
#include "data/live_ops.h"
#include "data/player_clock.h"
#include "data/player_counters.h"
#include "data/player_data.h"
#include "data/spin_journal.h"
#include "engine/clock.h"
#include "engine/errors.h"
#include "engine/tween.h"
#include "machines/parts/coin_shower.h"
#include "net/reporting.h"
#include "net/store_manager.h"
#include "scenes/base_lobby_scene.h"
#include "scenes/buy_chips_popup.h"
#include "scenes/coin_flight.h"
#include "scenes/game_manager.h"
#include "scenes/lobby_touches.h"

namespace {

AnalyticsLogger::Properties whoAndWhere() {
    return {{"environment", Common::buildTypeName()}, {"facebookPlayerID", AnalyticsLogger::playerId()}};
}

}  // namespace

void BonusWheel::sceneWithSuperSpinUpsell(bool superSpinUpsell) {
    const PlayerCounters& player = PlayerCounters::instance();
    superSpinUpsell_ = superSpinUpsell;
    isPaidByEvent_ = !superSpinUpsell && PlayerClock::instance().isBonusDue() &&
                     LiveOps::instance().activeSuperSpinEvent();
    superSpin_ = superSpinUpsell || isPaidByEvent_ || isSuperSpinLeft();
    wheel->useLook(superSpin_);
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
}

void BonusWheel::showOnly(const Weak<Button>& button) {
    for (const auto* each : {&actionButtonRegularSpin, &actionButtonSuperSpin, &actionButtonBuySpin}) {
        setActive((*each)->node(), *each == button);
    }
}

void BonusWheel::showWedges() {
    std::vector<std::string> prizes;
    for (const double amount : GameBonuses::instance().bonusWheelWedgeAmountsForSuperSpin(superSpin_))
        prizes.push_back(Common::stringWithChips(amount));
    wheel->showPrizes(prizes);
}

void BonusWheel::showProgress() { progressBar->fill = wayToSuperWheel(); }

// Spins on two telephones may count past the super wheel: then the way to the next one begins.
float BonusWheel::wayToSuperWheel() {
    const int interval = GameBonuses::instance().bonusWheelSuperInterval();
    const int counter = PlayerCounters::instance().bonusWheelSuperCounter();
    return counter > interval ? 0 : static_cast<float>(counter) / static_cast<float>(interval + 1);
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
    const bool mayBeUsed = superSpin_ && !isPaidByEvent_ && PlayerState::instance().haveRemotePlayerData();
    mayBeUsed ? void(start(*this, spinIfLeft())) : spin();
}

// Another device of the player may have used the super spin while the wheel stood open here.
Routine BonusWheel::spinIfLeft() {
    constexpr double longestSeconds = 2;
    const double latest = time() + longestSeconds;
    PlayerState::instance().sync();
    co_await until([latest] { return !PlayerData::instance().isSyncing() || time() >= latest; });
    if (isSuperSpinLeft()) co_return spin();
    spinning_ = false;
    showOnly({});
    youWonText->setText("USED ON YOUR OTHER DEVICE");
    if (auto* lobby = BaseLobbyScene::instance()) lobby->setBonusWheelValues();
}

bool BonusWheel::isSuperSpinLeft() const {
    const PlayerCounters& player = PlayerCounters::instance();
    return player.bonusWheelSuperSpins() > 0 ||
           (!superSpinUpsell_ && PlayerClock::instance().isBonusDue() &&
            player.bonusWheelSuperCounter() == GameBonuses::instance().bonusWheelSuperInterval());
}

void BonusWheel::spin() {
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
    const bool isOwned = superSpin_ && !isPaidByEvent_ && counters.bonusWheelSuperSpins() > 0;
    isOwned ? counters.decrementBonusWheelSuperSpins() : useDueSpin();
    counters.clearSpinsSinceBonusWheel();
    SpinJournal::oweReward(chosenWedgeAmount_);
    counters.save();
}

void BonusWheel::useDueSpin() {
    PlayerCounters& counters = PlayerCounters::instance();
    const bool isWayOver =
        counters.bonusWheelSuperCounter() > GameBonuses::instance().bonusWheelSuperInterval();
    if (!isPaidByEvent_ && (superSpin_ || isWayOver)) counters.clearBonusWheelSuperCounter();
    if (!superSpin_) counters.incrementBonusWheelSuperCounter();
    PlayerClock::instance().setTimeOfNextBonus();
}

Routine BonusWheel::turn() {
    co_await wheel->turnTo(chosenWedgeIndex_);
    co_await wait(1.3);
    credit();
    showPrize();
    co_await wait(1);
    spinning_ = false;
    flyCoins(youWonText->node());
    closeWindow(node());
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
    if (!spinning_ || !PlayerState::exists()) return;
    credit();
    GameHandler::RefreshOnly();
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
    auto& wheel = add<PrizeWheel>(Node::create("PrizeWheel", &root, filling()));
    wheel.build({-228, -24});
    script.wheel = wheel;
    addControls(root, script);
    script.closeButton = addPictureButton(root, "CloseButton", "close", fixed({66, 66}, {-52, -52}, {1, 1}));
}

}  // namespace

void registerBonusWheel() { registerTemplate("BonusWheel", buildBonusWheel); }
