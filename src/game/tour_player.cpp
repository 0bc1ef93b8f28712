// The same installation in the hands of a signed-in player: gifts, settings, out and in again.
#include "core/common.h"
#include "data/game_machines.h"
#include "data/player_collections.h"
#include "data/player_inbox.h"
#include "game/tour_guide.h"
#include "server/game_server.h"

namespace {

// Sent as a whole number, so a fraction here would be cut off on the way.
constexpr double giftChips = 2500;

void signIn(Guide& guide) {
    auto& hand = guide.hand();
    guide.tapWhenReady("SettingsButton");
    hand.waitForNode("ConnectButton");
    hand.play(.8);
    hand.tap("ConnectButton");
    // The button's going is the sign that the sign-in was taken up; only then is the lobby waited
    // for.
    hand.waitFor("the settings to go", [&] { return !guide.isThere("ConnectButton"); });
    reachLobby(guide);
}

// Two gifts wait already, the house adds the third.
void acceptGifts(Guide& guide) {
    auto& hand = guide.hand();
    guide.tapWhenReady("InboxButton");
    hand.waitForNode("AcceptGift");
    hand.play(1.2);
    guide.stop("inbox");
    expect(PlayerInbox::instance().inboxItems().size() == 3, "the inbox does not hold three gifts");
    const double before = chipsNow();
    for (std::size_t left = 3; left > 0; --left) {
        guide.tapWhenReady("AcceptGift");
        // Each gift must have left the inbox before the next tap: with three left, the wait ends
        // at two. Otherwise a second tap could meet the same gift.
        hand.waitFor("a gift to be taken",
                     [&] { return PlayerInbox::instance().inboxItems().size() < left; });
        hand.play(.5);
    }
    // Strictly more, because the house's gift must add chips of its own: exactly 2500 would be too
    // little.
    expect(chipsNow() > before + giftChips, "the gifts bring too little");
    guide.stop("inbox-empty");
    hand.tap("CloseButton");
    hand.play(.5);
}

int levelOfFirstMachine() { return PlayerCollections::instance().levelForSlotMachine(0); }

// One of the gifts held all that the first machine's next level asks for.
void redeemCollection(Guide& guide) {
    auto& hand = guide.hand();
    // Level 1 of machine 0, the same pair for which the gift's resources were chosen. The bonus is
    // read before redeeming and must then arrive to the chip.
    const double before = chipsNow(), bonus = GameMachines::instance().levelUpBonusChipsForSlotMachine(0, 1);
    guide.tapWhenReady("CollectionsButton");
    hand.waitForNode("RedeemButton");
    hand.play(1);
    guide.stop("collections-complete");
    hand.tap("RedeemButton");
    hand.play(.5);
    guide.stop("collections-next-level");
    expect(levelOfFirstMachine() == 1, "a redeemed collection raises no level");
    expectChips(before, bonus, "a redeemed collection");
    hand.backKey();
    hand.play(.5);
}

void signOutAndIn(Guide& guide) {
    auto& hand = guide.hand();
    const double before = chipsNow();
    guide.tapWhenReady("SettingsButton");
    hand.waitForNode("PlayerDetails");
    hand.play(1);
    guide.stop("settings");
    // The player's name serves as the ID too, so it appears twice in this line.
    expect(guide.isThere(std::string(tourPlayer) + " (User ID : " + tourPlayer + ")"),
           "the settings do not name the player");
    // The button that signed the player in now signs out, and leads to the choice between an
    // account and a guest.
    hand.tap("ConnectButton");
    hand.waitForNode("SocialButton");
    hand.play(1);
    guide.stop("signed-out");
    hand.tap("GuestButton");
    reachLobby(guide);
    // The guest must have exactly what the last run left in the notes; the player's gifts and
    // bonus must not show up in this wallet.
    expectChips(guide.notes().chips, 0, "the guest after a signed-in player");
    signIn(guide);
    expectChips(before, 0, "signing out and in again");
    expect(levelOfFirstMachine() == 1, "the collections are gone after signing in again");
}

}  // namespace

void visitAsPlayer(Guide& guide) {
    // The gifts are addressed to this ident before anybody signs in, so it must match the one that
    // the sign-in yields.
    const std::string ident = std::string("fb:") + tourPlayer;
    guide.server().sendToInbox(ident, {{"Resource.CasinoChips", std::to_string(int(giftChips))}},
                               {{"message", "Ann sent you chips!"}});
    guide.server().sendToInbox(ident, *GameMachines::instance().requiredResourcesForSlotMachine(0, 1),
                               {{"message", "Ben found these for your collection!"}});
    // The steps build on each other: the gifts complete the collection, redeeming it raises the
    // level, and signing in again must find that level.
    signIn(guide);
    guide.stop("lobby-signed-in");
    acceptGifts(guide);
    redeemCollection(guide);
    signOutAndIn(guide);
}
