#include "scenes/inbox_gifts.h"

#include "core/game_handler.h"
#include "data/player_data.h"
#include "engine/errors.h"
#include "net/url_request.h"
#include "scenes/coin_flight.h"
#include "scenes/inbox.h"

namespace {

URLRequest::Answer ask(const Json& item) {
    const PlayerData& player = PlayerData::instance();
    if (readText(item, "action", "") != "requestCollectionItem") {
        return URLRequest::acceptInboxItemForPlayerWithToken(player.remotePlayerToken(),
                                                             player.facebookAccessToken(), item);
    }
    return URLRequest::acceptRequest(player.remotePlayerToken(), readText(item, "id", ""),
                                     readText(item, "payload", ""), readText(item, "payloadToken", ""));
}

// Chips fly from the tapped button to the inbox's own balance.
void tell(bool isRicher, const Weak<Button>& button) {
    if (!isRicher || !button) return GameHandler::RefreshOnly();
    flyCoins(button->node(), button->node().root().findBelow("InboxChips"));
}

void award(const std::string& requestId, const std::string& response, int record,
           const Weak<Button>& button) {
    PlayerData& player = PlayerData::instance();
    guarded("inbox reply", [&] {
        const Json reply = parseObject(response);
        const Json* changed = findMember(reply, "resourcesChanged");
        if (!changed || !changed->is_object()) return;
        const double before = player.chips();
        player.awardResources(*changed, record);
        UIInboxItem::updateChipsCountEverywhere().raise(2);
        player.save();
        tell(player.chips() > before, button);
    });
    player.removeInboxItemWithRequestID(requestId);
}

}  // namespace

void acceptInboxItem(const Json& item, Button& button, std::function<void(bool)> done) {
    ask(item).then([player = PlayerIdentity::instance().remotePlayerToken(), id = readText(item, "id", ""),
                    record = PlayerState::recordNumber(), button = Weak(button),
                    done = std::move(done)](const std::string& response) {
        // Else the next start brings the server's record.
        if (!PlayerState::exists() || PlayerIdentity::instance().remotePlayerToken() != player) return;
        const bool accepted = response != URLRequest::FAILED_MSG;
        if (accepted) award(id, response, record, button);
        // The server's record may hold the gift already, and does when only its answer was lost.
        PlayerState::instance().sync();
        done(accepted);
    });
}
