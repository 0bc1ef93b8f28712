#include "data/player_inbox.h"

#include <algorithm>

#include "data/data_links.h"
#include "data/player_identity.h"
#include "engine/errors.h"
#include "engine/names.h"

void PlayerInbox::loadInboxItems() {
    log(LogLevel::information, "loadInboxItems");
    isInboxRequestLoading_ = true;
    const PlayerIdentity& player = PlayerIdentity::instance();
    dataLinks().requests.getInboxForPlayerWithToken(player.remotePlayerToken(), player.facebookAccessToken(),
                                                    [this, here = Weak(scope_)](const std::string& response) {
                                                        if (here) gotInboxItemsFromServer(response);
                                                    });
}
void PlayerInbox::gotInboxItemsFromServer(const std::string& response) {
    isInboxRequestLoading_ = false;
    inboxItems_ = Json::array();
    if (response != "FAILED_MSG") {
        guarded("inbox", [&] { inboxItems_ = readList(parseObject(response), "inbox_items", Json()); });
    }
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
