/*
 * Runs the inbox window from a tap to the answer. At start it connects the wallet, the inbox and
 * the picture events to the window, asks for fresh items where that is possible, and shows the
 * items already there. A tap on a row switches the buttons off until the gift has been answered,
 * so one gift is handled at a time. Two templates put the same component over different roots.
 */
#include "paged_lobby/inbox_popup.h"

#include "core/common.h"
#include "core/game_controller.h"
#include "core/sound_controller.h"
#include "data/game_art.h"
#include "data/player.h"
#include "data/player_inbox.h"
#include "data/player_wallet.h"
#include "engine/templates.h"
#include "scenes/backdrop.h"
#include "scenes/inbox_gifts.h"
#include "ui/placing.h"

void InboxPopup::started() {
    // closeButton belongs to the base class and is set before its start-up runs, so that the base
    // finds the window's own button there.
    closeButton = window.close;
    BasePopup::started();
    window.followWallet(*this);
    GameController::modalNotifyChips().subscribe(*this, [this] {
        // The chip count is read when the delay ends, not when the event comes, so a change within
        // those .2 seconds is counted in.
        after(*this, .2,
              [this] { Common::SetCoinsWithAnim(PlayerWallet::instance().chips(), 2, window.chips); });
    });
    PlayerInbox::gotInboxItems.subscribe(*this, [this] { displayInboxItems(); });
    GameArt::gotFacebookPicture.subscribe(*this, [this](const std::string& ident, const std::string& path) {
        for (const InboxRow& row : window.rows->all())
            if (row.sender() == ident) row.showFriendPicture(path);
    });
    // This hook has to be in place before displayInboxItems() below fills the window, or the first
    // rows would have no click handler. asked_ starts with the empty name in it, so a row without
    // a sender asks for no picture, and a second gift from the same sender finds its name taken.
    window.rows->made = [this](const InboxRow& row) {
        row.action->clicked.subscribe(*this, [this, row] { onActionClick(row); });
        if (const std::string sender = row.sender(); asked_.insert(sender).second)
            GameArt::instance().requestPictureForIdent(sender, "normal", "");
    };
    // Without a sign-in, or while a request is still running, nothing new is loaded and the stored
    // items have to do. A finished load comes back through gotInboxItems and draws the rows again.
    const bool canLoad =
        Player::instance().isSignedInToFacebook() && !PlayerInbox::instance().isInboxRequestLoading();
    if (canLoad) PlayerInbox::instance().loadInboxItems();
    displayInboxItems();
}

void InboxPopup::displayInboxItems() {
    window.showInbox();
    setTakingTaps(true);
}

void InboxPopup::setTakingTaps(bool on) {
    for (const auto* button : {&closeButton, &window.buy}) (*button)->setInteractable(on);
    for (const InboxRow& row : window.rows->all()) row.action->setInteractable(on);
}

void InboxPopup::onActionClick(const InboxRow& row) {
    playSoundEffect("Sounds/generic_button");
    setTakingTaps(false);
    row.showWaiting(true);
    // The answer may come after the popup has gone, hence the weak self. The bool is ignored:
    // whether the row's node still exists tells if there is a waiting sign to take away.
    acceptInboxItem(row.item, *row.action, [self = Weak(*this), row](bool) {
        if (!self) return;
        if (row.node) row.showWaiting(false);  // refused
        self->setTakingTaps(true);
    });
}

void registerInboxPopup() {
    // started() reads window.close first, so window must be filled right after the component is
    // added. The same holds for the scene below.
    registerTemplate("Prefabs/Popups/pfInboxPopup", [](Node& root, const Json&) {
        root.setPlace(filling());
        add<InboxPopup>(root).window = buildInboxWindow(root);
    });
    registerTemplate("InboxScene", [](Node& root, const Json&) {
        makeCanvas(root, CanvasOrder::window);
        addBackdrop(root);
        add<InboxPopup>(root).window = buildInboxWindow(root);
        Node& gifts = addFrameButton(root, "SendFreeGiftsButton", "CommonScene-SendFreeGiftsButton",
                                     &GameController::requestGifts)
                          .node();
        gifts.setPlace(fixed(gifts.size(), {24, 16}, {0, 0}, {0, 0}));
    });
}
