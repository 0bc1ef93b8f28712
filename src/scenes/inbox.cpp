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
}

void UIInboxItem::LoadInboxItemData(const Json& inboxItem) {
    item_ = inboxItem;
    Gift_ID_ = readText(item_, "id", "");
    FB_ExtID_ = senderOf(item_);
    loadItemPicture(*row.itemPicture, item_);
    if (FB_ExtID_.empty()) return;
    GameArt::gotFacebookPicture.subscribe(*this, [this](const std::string& ident, const std::string& path) {
        if (ident == FB_ExtID_) showFriendPicture(*row.friendPicture, ident, path);
    });
    GameArt::instance().requestPictureForIdent(FB_ExtID_, "normal", "");
}

void UIInboxItem::disableInActiveInbox(const std::string& activeInboxItemId, bool shouldDisable) {
    if (Gift_ID_ == activeInboxItemId) return enableDisableAllButtonsInInboxDialog().raise(shouldDisable);
    row.action->setInteractable(!shouldDisable);
}

// A refused gift loses its row until the inbox is read again; the entry itself stays.
void UIInboxItem::onActionButtonClick() {
    playSoundEffect("Sounds/generic_button");
    row.showWaiting(true);
    GameController::DisableInActiveInboxItems(Gift_ID_, true);
    acceptInboxItem(item_, *row.action, [self = Weak(*this), id = Gift_ID_](bool) {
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
    if (Player::instance().isSignedInToFacebook()) return signedInToFacebook();
    showEmpty();
}

void InboxScript::signedInToFacebook() {
    if (!PlayerInbox::instance().isInboxRequestLoading()) PlayerInbox::instance().loadInboxItems();
    displayInboxItems();  // what is known, until the reply comes
}

void InboxScript::displayInboxItems() {
    for (Node* row : window.rows->children()) destroy(row);
    showEmpty();
    const Json& items = PlayerInbox::instance().inboxItems();
    const bool hasItems = items.is_array() && !items.empty();
    const bool isWaiting = !hasItems && PlayerInbox::instance().isInboxRequestLoading();
    enableDisableAllButtons(isWaiting);  // also after an accepted gift, whose row is gone by now
    setActive(window.loader.get(), isWaiting);
    setActive(window.empty.get(), !hasItems && !isWaiting);
    setActive(window.items.get(), hasItems);
    if (!hasItems) return;
    window.showCount(items.size());
    for (const Json& item : items) {
        const InboxRow row = buildInboxRow(*window.rows, item);
        auto& script = add<UIInboxItem>(*row.node);
        script.row = row;
        script.LoadInboxItemData(item);
    }
}

void InboxScript::showEmpty() {
    window.showCount(0);
    setActive(window.loader.get(), false);
    setActive(window.items.get(), false);
    setActive(window.empty.get(), true);
}

void InboxScript::enableDisableAllButtons(bool shouldDisable) {
    closeButton->setInteractable(!shouldDisable);
    window.buy->setInteractable(!shouldDisable);
}

void registerInbox() {
    registerTemplate("Inbox", [](Node& root, const Json&) {
        makeCanvas(root, CanvasOrder::window);
        auto& inbox = add<InboxScript>(root);
        inbox.window = buildInboxWindow(root);
        inbox.window.emptyText->setText("No messages. Gifts from your friends arrive here.");
    });
}
