/*
 * Shows the player's chips with a button to buy more, and plays the counting layer for an award.
 * The counter reads the wallet whenever one of its update methods is called, and it also
 * subscribes to the event for periodic bonuses. Its button is replaced as a whole when a sale
 * ends, so state that must survive, such as whether it takes taps, is kept in the counter. The
 * award layer is independent of the counter and only counts, waits and reports back.
 */
#include "paged_lobby/chip_counter.h"

#include "data/game_store.h"
#include "data/periodic_bonus.h"
#include "data/player_wallet.h"
#include "engine/clock.h"
#include "ui/countdown.h"
#include "ui/placing.h"

ChipCounter& ChipCounter::chipCounterWithChips(Node& parent, double chips) {
    Node& node = cornerNode(&parent, "ChipCounter");
    auto& counter = add<ChipCounter>(node);
    Node& back = addFrame(node, "BG", "mpj_hud_coin_counter").node();
    node.setSize(back.size());
    counter.count_ = CountUp::on(
        addLabel(back, "ChipsTF", "", filling(60, 4, 106, 6), {.font = "number", .size = 26, .fits = true}));
    counter.count_->stepSeconds = .2;
    // `chips` is only the starting number; the next line counts on to what the wallet holds.
    counter.count_->show(chips);
    counter.updateChipsWithDefaultIncrement();  // in silence: these chips are not new
    counter.setIncrementSoundFileName("coins_increase");
    PeriodicBonusManager::chipsWalletUpdated.subscribe(
        counter, [&counter] { counter.updateChipsWithDefaultIncrement(); });
    counter.addBuyButton();
    return counter;
}

namespace {

// The running sale whose end the bar tells; 0: none.
double endOfSale() {
    const Sale* sale = GameStore::instance().saleData();
    const double end = sale && sale->hudCountdownEnabled ? static_cast<double>(sale->endTime) : 0;
    // An end that has passed gives 0 as well, so the rest of the code needs to test for 0 only.
    return end > utcNow() ? end : 0;
}

}  // namespace

// Made anew when its sale is over.
void ChipCounter::addBuyButton() {
    if (buyChipsButton_) destroy(buyChipsButton_->node());
    const double end = endOfSale();
    Button& button = addFrameButton(node(), "BuyBtn", end ? "mpj_coin_sale" : "button_buy",
                                    [this] { buyChipsClicked.raise(); });
    buyChipsButton_ = button;
    // The new button takes over the state last set by `enable` or `disable`; without this a
    // disabled counter would become tappable when a sale ends.
    button.setInteractable(takesTaps_);
    const Vec2 size = button.node().size();
    putAt(button.node(), {node().size().x - 100, (size.y - node().size().y) / 2});
    if (!end) return;
    addLabel(button.node(), "BannerTxt", "SALE!", fixed({size.x - 20, 22}, {0, 13}),
             {.font = "button", .size = 20});
    Text& timer = addLabel(button.node(), "TimerTxt", "", fixed({size.x - 20, 20}, {0, -8}),
                           {.font = "button", .size = 18, .fits = true});
    // `addBuyButton` asks for the sale again at that moment, so the new button is plain or carries
    // the next running sale.
    Countdown::on(timer).countTo(end, [self = Weak(*this)] {
        if (self) self->addBuyButton();
    });
}

void ChipCounter::updateChipsWithIncrement(double seconds, Done onComplete) {
    setTargetValue(PlayerWallet::instance().chips(), seconds, std::move(onComplete));
}

void ChipCounter::setTargetValue(double target, double seconds, Done onComplete) {
    if (count_) count_->countTo(target, seconds, std::move(onComplete));
}

void ChipCounter::setIncrementSoundFileName(const std::string& name) {
    count_->sound = name.empty() ? "" : "Sounds/" + name;
}

void ChipCounter::setTakingTaps(bool on) {
    takesTaps_ = on;
    if (buyChipsButton_) buyChipsButton_->setInteractable(on);
}

Node& ChipAwardOverlay::overlayWithChips(Node& parent, double chips, std::string words, Times times,
                                         std::function<void()> onIncrementComplete) {
    Node& holder = Node::create("ChipAwardOverlay", &parent, filling());
    // Reaches 2000 past the holder on each side, to dim the screen beyond the parent too. The
    // alpha of 191 / 255 is about three quarters.
    Image& dim = addBox(holder, "BgLayer", Colour{0, 0, 0, 191 / 255.f}, filling(-2000, -2000, -2000, -2000));
    dim.takesTaps = true;
    Text& label =
        addLabel(holder, "ChipsLabel", "", fixed({900, 200}), {.font = "title", .size = 64, .fits = true});
    CountUp& count = CountUp::on(label, [words = std::move(words)](double shown) {
        return words + Common::stringWithChips(shown, FractionMode::SHOW_FRACTION_IF_PRESENT);
    });
    count.show(0);
    const auto holdThen = [&dim, hold = times.hold, done = std::move(onIncrementComplete)] {
        after(dim, hold, done);
    };
    // Without chips there is nothing to count, but the hold still runs and the owner is still
    // called. With the default times that is after 2 + 1 = 3 seconds for an award and after 1
    // second for none.
    chips > 0 ? count.countTo(chips, times.increment, holdThen) : holdThen();
    return holder;
}
