#include "data/player_inbox.h"

#include <algorithm>

#include "data/data_links.h"
#include "data/player_identity.h"
#include "engine/documents.h"
#include "engine/errors.h"
#include "engine/names.h"

void PlayerInbox::loadInboxItems() {
    log(LogLevel::information, "loadInboxItems");
    isInboxRequestLoading_ = true;
    const PlayerIdentity& player = PlayerIdentity::instance();
    dataLinks().requests.getInboxForPlayerWithToken(
        player.remotePlayerToken(), player.facebookAccessToken(),
        [this, here = Weak(scope_)](const std::string& response) {
            if (!here) return;
            readListAside(response, "inbox_items").then(scope_, [this](const std::shared_ptr<Json>& items) {
                gotInboxItemsFromServer(items.get());
            });
        });
}
void PlayerInbox::gotInboxItemsFromServer(Json* items) {
    isInboxRequestLoading_ = false;
    couldBeAsked_ = items;
    if (items) inboxItems_ = std::move(*items);
    gotInboxItems.raise();
}
void PlayerInbox::removeInboxItemWithRequestID(const std::string& requestID) {
    if (!inboxItems_.is_array()) return;
    const auto item = std::find_if(inboxItems_.begin(), inboxItems_.end(), [&](const Json& candidate) {
        return readText(candidate, "id", "") == requestID;
    });
    if (item == inboxItems_.end()) return;
    inboxItems_.erase(item);
    gotInboxItems.raise();
}
