#include "scenes/inbox.h"

#include "core/common.h"
#include "core/game_controller.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "data/game_art.h"
#include "data/player.h"
#include "data/player_inbox.h"
#include "data/player_wallet.h"
#include "engine/templates.h"
#include "scenes/inbox_gifts.h"

// ---- A row

Event<bool>& UIInboxItem::enableDisableAllButtonsInInboxDialog() {
    static Event<bool> event;
    return event;
}

Event<double>& UIInboxItem::updateChipsCountEverywhere() {
    static Event<double> event;
    return event;
}

void UIInboxItem::started() {
    GameController::disableInActiveInboxItem().subscribe(
        *this, [this](const std::string& active, bool disable) { disableInActiveInbox(active, disable); });
    row.action->clicked.subscribe(*this, [this] { onActionButtonClick(); });
    askForPicture();
}

void UIInboxItem::askForPicture() {
    const std::string sender = row.sender();
    if (sender.empty()) return;
    GameArt::gotFacebookPicture.subscribe(*this,
                                          [this, sender](const std::string& ident, const std::string& path) {
                                              if (ident == sender) row.showFriendPicture(path);
                                          });
    GameArt::instance().requestPictureForIdent(sender, "normal", "");
}

void UIInboxItem::disableInActiveInbox(const std::string& activeInboxItemId, bool shouldDisable) {
    if (giftId() == activeInboxItemId) return enableDisableAllButtonsInInboxDialog().raise(shouldDisable);
    row.action->setInteractable(!shouldDisable);
}

// A refused gift loses its row until the inbox is read again; the entry itself stays.
void UIInboxItem::onActionButtonClick() {
    playSoundEffect("Sounds/generic_button");
    row.showWaiting(true);
    GameController::DisableInActiveInboxItems(giftId(), true);
    acceptInboxItem(row.item, *row.action, [self = Weak(*this), id = giftId()](bool) {
        GameController::DisableInActiveInboxItems(id, false);
        if (self) destroy(self->node());
    });
}

// ---- The dialog

void InboxScript::started() {
    closeButton = window.close;
    BasePopup::started();
    window.followWallet(*this);
    PlayerInbox::gotInboxItems.subscribe(*this, [this] { displayInboxItems(); });
    UIInboxItem::enableDisableAllButtonsInInboxDialog().subscribe(
        *this, [this](bool off) { enableDisableAllButtons(off); });
    window.rows->made = [](const InboxRow& row) { add<UIInboxItem>(*row.node).row = row; };
    const bool canLoad =
        Player::instance().isSignedInToFacebook() && !PlayerInbox::instance().isInboxRequestLoading();
    if (canLoad) PlayerInbox::instance().loadInboxItems();
    displayInboxItems();  // what is known, until the reply comes
}

// Also after an accepted gift, whose row is gone by now.
void InboxScript::displayInboxItems() { enableDisableAllButtons(!window.showInbox()); }

void InboxScript::enableDisableAllButtons(bool shouldDisable) {
    closeButton->setInteractable(!shouldDisable);
    window.buy->setInteractable(!shouldDisable);
}

void registerInbox() {
    registerTemplate("Inbox", [](Node& root, const Json&) {
        makeCanvas(root, CanvasOrder::window);
        auto& inbox = add<InboxScript>(root);
        inbox.window = buildInboxWindow(root);
        inbox.window.noMessages = "No messages. Gifts from your friends arrive here.";
    });
}
