#include "scenes/inbox_gifts.h"

#include "core/common.h"
#include "core/count_up.h"
#include "core/screen_parts.h"
#include "data/player_data.h"
#include "engine/errors.h"
#include "engine/storage.h"
#include "machines/parts/game_handler.h"
#include "net/url_request.h"
#include "scenes/coin_flight.h"
#include "scenes/game_manager.h"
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

void award(const std::string& requestId, const std::string& response, const Weak<Button>& button) {
    PlayerData& player = PlayerData::instance();
    guarded("inbox reply", [&] {
        const Json reply = parseObject(response);
        const Json* changed = findMember(reply, "resourcesChanged");
        if (!changed || !changed->is_object()) return;
        const double before = player.chips();
        player.awardResources(*changed);
        UIInboxItem::updateChipsCountEverywhere().raise(2);
        player.save();
        tell(player.chips() > before, button);
    });
    player.removeInboxItemWithRequestID(requestId);
}

}  // namespace

void acceptInboxItem(const Json& item, Button& button, std::function<void(bool)> done) {
    ask(item).then([id = readText(item, "id", ""), button = Weak(button),
                    done = std::move(done)](const std::string& response) {
        if (!PlayerState::exists()) return;  // the next start brings the server's record
        const bool accepted = response != URLRequest::FAILED_MSG;
        if (accepted) award(id, response, button);
        // The server's record may hold the gift already, and does when only its answer was lost.
        PlayerState::instance().sync();
        done(accepted);
    });
}

void showFriendPicture(Image& image, const std::string& ident, const std::string& path) {
    if (!fileExists(path)) return;
    if (const Sprite picture = Sprite::decode(readFile(path), {.name = ident})) image.setSprite(picture);
}

void loadItemPicture(Image& image, const Json& item) {
    const std::string url = readText(readObject(item, "item", Json::object()), "imageURL", "");
    if (url.empty()) return;
    URLRequest::getImage(url, image, [](Image& shown, const Sprite& picture) {
        if (picture) shown.setSprite(picture);
    });
}

std::string senderOf(const Json& item) {
    return readText(readObject(item, "from", Json::object()), "extID", "");
}

void InboxRow::showWaiting(bool on) const {
    setActive(action->node(), !on);
    setActive(waiting->node(), on);
}

InboxRow buildInboxRow(Node& parent, const Json& item) {
    constexpr Vec2 size{840, 96}, pictureSize{66, 66};
    InboxRow row;
    Node& node = addPicture(parent, "InboxItem", "card", fixed(size)).node();
    row.node = node;
    Image& sender = addPicture(node, "Friend", "person", fixed(pictureSize, {56, 0}, {0, .5f}));
    Image& gift = addPicture(node, "Gift", "gift", fixed(pictureSize, {132, 0}, {0, .5f}));
    sender.keepsAspect = gift.keepsAspect = true;
    row.friendPicture = sender;
    row.itemPicture = gift;
    row.message =
        addText(node, "Message", readText(item, "message", ""), fixed({440, 76}, {404, 0}, {0, .5f}),
                {.font = "text", .size = 22, .align = Align::left, .wraps = true});
    const Place right = fixed({166, 60}, {-104, 0}, {1, .5f});
    Button& action = addButton(node, "AcceptGift", "green", readText(item, "cta", "Accept"), right, 25);
    row.action = action;
    row.buttonText = captionOf(action);
    row.waiting = addText(node, "Waiting", "One moment ...", right, {.font = "plain", .size = 19});
    row.showWaiting(false);
    return row;
}

void InboxWindow::showCount(std::size_t messages) const {
    count->setText(std::to_string(messages));
    setActive(count->node().parent(), messages > 0);
}

void InboxWindow::followWallet(Component& dialog) const {
    CountUp::on(*chips).show(PlayerWallet::instance().chips());
    GameHandler::OnRefresh().subscribe(
        dialog, [chips = chips] { Common::SetCoinsWithAnim(PlayerWallet::instance().chips(), 2, chips); });
    buy->clicked.subscribe(dialog, [] { GameManager::instance()->ShowBuyChipsPopup(); });
}

InboxWindow buildInboxWindow(Node& root) {
    InboxWindow window;
    Node& panel = addWindow(root, {.title = "INBOX", .size = {940, 570}});
    window.close = addCloseButton(panel);
    window.rows =
        addColumn(panel, "Items", filling(40, 92, 40, 62), {.gap = 12, .top = 8, .align = Align::upper});
    window.items = *window.rows->parent();
    Node& empty = Node::create("Empty", &panel, filling());
    addPicture(empty, "Rays", "rays", fixed({380, 380}, {0, 60})).colour = Colour::hex(0xffd95a, .3f);
    addPicture(empty, "Picture", "mail", fixed({190, 190}, {0, 60})).keepsAspect = true;
    window.emptyText = addText(empty, "EmptyText", "No messages", fixed({640, 70}, {0, -90}),
                               {.font = "text", .size = 26, .wraps = true});
    window.empty = empty;
    window.loader = addSpinner(panel);
    Node& badge = addPicture(panel, "Count", "badge_red", fixed({58, 40}, {60, -44}, {0, 1})).node();
    window.count = addText(badge, "InboxCount", "0", filling(6, 2, 6, 2), {.font = "text", .size = 22});
    window.chips = addWell(panel, "InboxChips", "", fixed({300, 50}, {-80, 50}, {.5f, 0}), 28);
    window.buy = addButton(panel, "InboxBuy", "green", "BUY", fixed({130, 54}, {150, 50}, {.5f, 0}), 27);
    return window;
}
