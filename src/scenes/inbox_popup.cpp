#include "scenes/inbox_popup.h"

#include <set>

#include "core/common.h"
#include "core/game_controller.h"
#include "core/sound_controller.h"
#include "data/game_art.h"
#include "data/player.h"
#include "data/player_inbox.h"
#include "data/player_wallet.h"
#include "engine/templates.h"
#include "scenes/backdrop.h"
#include "ui/placing.h"

void InboxPopup::started() {
    closeButton = window.close;
    BasePopup::started();
    window.followWallet(*this);
    GameController::modalNotifyChips().subscribe(*this, [this] {
        after(*this, .2,
              [this] { Common::SetCoinsWithAnim(PlayerWallet::instance().chips(), 2, window.chips); });
    });
    PlayerInbox::gotInboxItems.subscribe(*this, [this] { displayInboxItems(); });
    GameArt::gotFacebookPicture.subscribe(*this, [this](const std::string& ident, const std::string& path) {
        for (const Row& row : rows_) {
            if (senderOf(row.item) == ident) showFriendPicture(*row.parts.friendPicture, ident, path);
        }
    });
    const bool canLoad =
        Player::instance().isSignedInToFacebook() && !PlayerInbox::instance().isInboxRequestLoading();
    if (canLoad) PlayerInbox::instance().loadInboxItems();
    displayInboxItems();
}

void InboxPopup::displayInboxItems() {
    for (const Row& row : rows_) destroy(row.parts.node);
    rows_.clear();
    const Json& items = PlayerInbox::instance().inboxItems();
    if (items.is_array()) {
        for (const Json& item : items) rows_.push_back({buildInboxRow(*window.rows, item), item});
    }
    for (std::size_t i = 0; i < rows_.size(); ++i) {
        loadItemPicture(*rows_[i].parts.itemPicture, rows_[i].item);
        rows_[i].parts.action->clicked.subscribe(*this, [this, i] { onActionClick(i); });
    }
    const bool isWaiting = rows_.empty() && PlayerInbox::instance().isInboxRequestLoading();
    window.showCount(rows_.size());
    setActive(window.loader.get(), isWaiting);
    setActive(window.empty.get(), rows_.empty() && !isWaiting);
    setTakingTaps(true);
    askForPictures();
}

void InboxPopup::askForPictures() {
    std::set<std::string> asked{""};
    for (const Row& row : rows_) {
        const std::string sender = senderOf(row.item);
        if (asked.insert(sender).second) GameArt::instance().requestPictureForIdent(sender, "normal", "");
    }
}

void InboxPopup::setTakingTaps(bool on) {
    for (const auto* button : {&closeButton, &window.buy}) (*button)->setInteractable(on);
    for (const Row& row : rows_) row.parts.action->setInteractable(on);
}

void InboxPopup::onActionClick(std::size_t row) {
    playSoundEffect("Sounds/generic_button");
    setTakingTaps(false);
    rows_[row].parts.showWaiting(true);
    acceptInboxItem(rows_[row].item, *rows_[row].parts.action, [self = Weak(*this)](bool) {
        if (self) self->displayInboxItems();  // without the entry, or as it was
    });
}

void registerInboxPopup() {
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
