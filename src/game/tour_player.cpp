// The same installation in the hands of a signed-in player: gifts, settings, out and in again.
#include "core/common.h"
#include "data/player_data.h"
#include "game/tour_guide.h"
#include "server/game_server.h"

namespace {

constexpr double giftChips = 2500;

void signIn(Guide& guide) {
    auto& hand = guide.hand();
    guide.tapWhenReady("SettingsButton");
    hand.waitForNode("ConnectButton");
    hand.play(.8);
    hand.tap("ConnectButton");
    hand.waitFor("the settings to go", [&] { return !guide.isThere("ConnectButton"); });
    reachLobby(guide);
    guide.stop("lobby-signed-in");
}

// Two gifts wait already, the house adds the third.
void acceptGifts(Guide& guide) {
    auto& hand = guide.hand();
    guide.tapWhenReady("InboxButton");
    hand.waitForNode("AcceptGift");
    hand.play(1.2);
    guide.stop("inbox");
    expect(PlayerData::instance().inboxItems().size() == 3, "the inbox does not hold three gifts");
    for (std::size_t left = 3; left > 0; --left) {
        const double before = chipsNow();
        guide.tapWhenReady("AcceptGift");
        hand.waitFor("a gift to be taken", [&] { return PlayerData::instance().inboxItems().size() < left; });
        expect(chipsNow() >= before + giftChips, "a gift brings nothing");
        hand.play(.5);
    }
    guide.stop("inbox-empty");
    hand.tap("CloseButton");
    hand.play(.5);
}

void signOutAndIn(Guide& guide) {
    auto& hand = guide.hand();
    const double before = chipsNow();
    guide.tapWhenReady("SettingsButton");
    hand.waitForNode("PlayerDetails");
    hand.play(1);
    guide.stop("settings");
    expect(guide.isThere(std::string(tourPlayer) + " (User ID : " + tourPlayer + ")"),
           "the settings do not name the player");
    hand.tap("ConnectButton");
    hand.waitForNode("SocialButton");
    hand.play(1);
    guide.stop("signed-out");
    hand.tap("SocialButton");
    reachLobby(guide);
    expectChips(before, 0, "signing out and in again");
}

}  // namespace

void visitAsPlayer(Guide& guide) {
    const std::string ident = std::string("fb:") + tourPlayer;
    for (const char* message : {"Ann sent you chips!", "Ben thanks you for your gift!"}) {
        guide.server().sendToInbox(ident, {{"Resource.CasinoChips", std::to_string(int(giftChips))}},
                                   {{"message", message}});
    }
    signIn(guide);
    acceptGifts(guide);
    signOutAndIn(guide);
}
