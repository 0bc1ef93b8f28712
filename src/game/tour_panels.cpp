// The panels behind the lobby's buttons, as a guest sees them.
#include <algorithm>

#include "core/common.h"
#include "data/game_store.h"
#include "data/spin_journal.h"
#include "game/tour_guide.h"
#include "scenes/bonus_wheel.h"

namespace {

// `button` opens the panel and `name` is for its picture. `part` is a node that only the open
// panel may have: it tells both that the panel has come and that it has gone.
struct Panel {
    const char *button, *name, *part;
    bool closesByBackKey;
};

// Looks at a panel, and closes it by its own button or the back key; a second press must not close the game.
void visitPanel(Guide& guide, const Panel& panel) {
    auto& hand = guide.hand();
    guide.tapWhenReady(panel.button);
    hand.waitForNode(panel.part);
    hand.play(1.2);
    guide.stop(panel.name);
    // One way of closing per panel, so that both ways are tried in the course of the tour.
    panel.closesByBackKey ? hand.backKey() : hand.tap("CloseButton");
    hand.play(.4);
    expect(!guide.isThere(panel.part), std::string(panel.name) + " does not close");
}

// Nothing is sold on a server that is not the game's own: neither pays the player, nor does anything arrive.
void findStoreClosed(Guide& guide, double before) {
    // The second gives a wrong payment time to arrive before the wallet is compared. The store is
    // still open then and has to be closed by hand.
    guide.hand().play(1);
    expectChips(before, 0, "a purchase on a foreign server");
    guide.tapWhenReady("CloseButton");
    guide.hand().play(.7);
}

void buyChips(Guide& guide) {
    auto& hand = guide.hand();
    const std::string sku = GameStore::instance().GetBuyPageData().skus.back();
    const SkuRow* pack = GameStore::instance().skuTable.find(sku);
    // Has to end the tour when there is no such pack, since the next line reads from it.
    expect(pack, "the store offers a pack without chips");
    const double before = chipsNow(), chips = pack->chips();
    guide.tapWhenReady("ChipsButton");
    hand.waitForNode("Buy " + sku);
    hand.play(1.2);
    guide.stop("store");
    guide.scrollToAndTap("Buy " + sku);
    // On a foreign server no question follows the tap, so waiting for one would only run out of
    // time.
    if (guide.isOnForeignServer()) return findStoreClosed(guide, before);
    hand.waitForNode("ConfirmPurchase");
    hand.play(.6);
    guide.stop("store-question");
    // The purchase is refused first: the back key may close the question but not the store behind
    // it, and no chips may move. Then the same pack is bought.
    hand.backKey();
    hand.play(.4);
    expect(guide.isThere("Buy " + sku), "the back key closed more than the question");
    expectChips(before, 0, "a purchase that was not confirmed");
    hand.tap("Buy " + sku);
    hand.waitForNode("ConfirmPurchase");
    hand.play(.4);
    hand.tap("ConfirmPurchase");
    // Waits for any change and not for the right one, so a wrong amount is reported as such and
    // not as a wait that ran out.
    hand.waitFor("the bought chips", [&] { return chipsNow() != before; });
    expectChips(before, chips, "a bought pack");
    hand.play(.7);
    expect(!guide.isThere("Buy " + sku), "the store stays open after a purchase");
    guide.stop("store-bought");
}

// The wedge under the pointer is the highest one.
std::string wedgeUnderPointer() {
    const auto& wedges = findFirst<PrizeWheel>()->wedgeText;
    const auto height = [](const Weak<Text>& wedge) { return screenCentre(wedge->node()).y; };
    // Heights are taken on the screen, so the turn of the wheel is included; the largest y is the
    // top.
    return (*std::ranges::max_element(wedges, {}, height))->text();
}

void expectPrize(Guide& guide, double before, double drawn) {
    // The wallet is compared as a number, wheel and message as text, so both must write the amount
    // as this function does.
    const std::string prize = Common::stringWithChips(drawn);
    expectChips(before, drawn, "the bonus wheel");
    expect(wedgeUnderPointer() == prize, "the wheel stops at another wedge than " + prize);
    expect(guide.isThere("YOU WON " + prize), "the wheel tells another prize than " + prize);
}

void spinBonusWheel(Guide& guide) {
    auto& hand = guide.hand();
    const double before = chipsNow();
    guide.tapWhenReady("CollectButton");
    hand.waitForNode("SpinWheel");
    hand.play(1);
    guide.stop("bonus-wheel");
    hand.tap("SpinWheel");
    hand.play(2.5);
    guide.stop("bonus-wheel-turning");
    // The prize is already owed while the wheel turns. It must be read now, before it is paid out,
    // and nothing else may be owed at this time.
    const double drawn = SpinJournal::owedRewards();
    hand.waitFor("the wheel's prize", [&] { return chipsNow() > before; }, 30);
    hand.play(.6);
    guide.stop("bonus-wheel-won");
    expectPrize(guide, before, drawn);
    hand.play(2);
    // The wheel has to close by itself; nothing is tapped between the prize and here.
    expect(!guide.isThere("SpinWheel"), "the bonus wheel does not close");
    expect(guide.isThere("WheelTimer"), "the wheel's countdown does not run");
    guide.stop("lobby-countdown");
    // While the countdown runs, the icon leads to the wheel that is for sale.
    hand.tap("WheelIcon");
    hand.waitForNode("BuySuperSpin");
    hand.play(1);
    guide.stop("super-wheel-for-sale");
    hand.backKey();
    hand.play(.5);
}

}  // namespace

// The purchase and the wheel each read the chips at their own start, so neither depends on what
// the other has brought.
void visitPanels(Guide& guide) {
    visitPanel(guide, {"InboxButton", "inbox-of-a-guest", "EmptyText", true});
    visitPanel(guide, {"CollectionsButton", "collections", "MachineName", false});
    visitPanel(guide, {"SettingsButton", "settings-of-a-guest", "BuildInfo", true});
    buyChips(guide);
    spinBonusWheel(guide);
}
