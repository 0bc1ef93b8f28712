#include "scenes/inbox_window.h"

#include "core/common.h"
#include "core/count_up.h"
#include "core/game_handler.h"
#include "core/screen_parts.h"
#include "data/player_inbox.h"
#include "data/player_wallet.h"
#include "engine/storage.h"
#include "net/url_request.h"
#include "scenes/game_manager.h"

// ---- A row

namespace {

constexpr Vec2 rowSize{840, 96};
constexpr float rowGap = 12;

const Json& entries() {
    static const Json none = Json::array();
    const Json& items = PlayerInbox::instance().inboxItems();
    return items.is_array() ? items : none;
}

// What there is room for.
std::string shortened(const std::string& text, int letters) {
    for (std::size_t end = 0; end < text.size(); ++end) {
        const bool isNewLetter = (text[end] & 0xc0) != 0x80;
        if (isNewLetter && letters-- == 0) return text.substr(0, end) + "...";
    }
    return text;
}

// Until it comes, and if none does, the row keeps its own.
void loadItemPicture(Image& image, const Json& item) {
    const std::string url = readText(readObject(item, "item", Json::object()), "imageURL", "");
    if (url.empty()) return;
    URLRequest::getImage(url, image, [](Image& shown, const Sprite& picture) {
        if (picture) shown.setSprite(picture);
    });
}

InboxRow buildRow(Node& parent, const Json& item) {
    constexpr Vec2 pictureSize{66, 66};
    InboxRow row{item};
    Node& node = addPicture(parent, "InboxItem", "card", fixed(rowSize)).node();
    row.node = node;
    Image& sender = addPicture(node, "Friend", "person", fixed(pictureSize, {56, 0}, {0, .5f}));
    Image& gift = addPicture(node, "Gift", "gift", fixed(pictureSize, {132, 0}, {0, .5f}));
    sender.keepsAspect = gift.keepsAspect = true;
    row.friendPicture = sender;
    row.itemPicture = gift;
    addText(node, "Message", shortened(readText(item, "message", ""), 130),
            fixed({440, 76}, {404, 0}, {0, .5f}),
            {.font = "text", .size = 22, .align = Align::left, .fits = true, .wraps = true});
    const Place right = fixed({166, 60}, {-104, 0}, {1, .5f});
    row.action =
        addButton(node, "AcceptGift", "green", shortened(readText(item, "cta", "ACCEPT"), 15), right, 25);
    row.waiting = addText(node, "Waiting", "One moment ...", right, {.font = "plain", .size = 19});
    row.showWaiting(false);
    loadItemPicture(gift, item);
    return row;
}

}  // namespace

void InboxRow::showWaiting(bool on) const {
    setActive(action->node(), !on);
    setActive(waiting->node(), on);
}

void InboxRow::showFriendPicture(const std::string& path) const {
    if (!fileExists(path)) return;
    if (const Sprite picture = Sprite::decode(readFile(path), {.name = sender()}))
        friendPicture->setSprite(picture);
}

std::string InboxRow::sender() const {
    return readText(readObject(item, "from", Json::object()), "extID", "");
}

// ---- All rows

void InboxRows::show() {
    std::size_t kept = 0;
    while (kept < rows_.size() && kept < entries().size() && rows_[kept].node &&
           rows_[kept].item == entries()[kept])
        ++kept;
    for (std::size_t i = kept; i < rows_.size(); ++i) destroy(rows_[i].node);
    rows_.resize(kept);
    addNext();
}

// A window full of them is ready below the last that is seen.
void InboxRows::addNext() {
    const float scrolled = node().anchoredPosition().y, window = node().parent()->size().y;
    const auto needed = static_cast<std::size_t>((scrolled + 2 * window) / (rowSize.y + rowGap)) + 1;
    while (rows_.size() < std::min(needed, entries().size())) {
        rows_.push_back(buildRow(node(), entries()[rows_.size()]));
        made(rows_.back());
    }
}

// ---- The window

bool InboxWindow::showInbox() const {
    const std::size_t messages = entries().size();
    const bool isWaiting = messages == 0 && PlayerInbox::instance().isInboxRequestLoading();
    setActive(items.get(), messages > 0);
    setActive(loader.get(), isWaiting);
    setActive(empty.get(), messages == 0 && !isWaiting);
    count->setText(std::to_string(messages));
    setActive(count->node().parent(), messages > 0);
    tellWhetherAsked(messages > 0);
    rows->show();
    return !isWaiting;
}

void InboxWindow::tellWhetherAsked(bool hasItems) const {
    const bool isAsked = PlayerInbox::instance().couldBeAsked();
    emptyText->setText(isAsked ? noMessages : "Your inbox cannot be reached.\nPlease try again later.");
    setActive(notice->node(), hasItems && !isAsked);
    items->setPlace(filling(40, notice->node().isActive() ? 124 : 84, 40, 58));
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
    Node& rows =
        addColumn(panel, "Items", filling(40, 84, 40, 58), {.gap = rowGap, .top = 8, .align = Align::upper});
    window.rows = add<InboxRows>(rows);
    window.items = *rows.parent();
    window.notice =
        addText(panel, "NotAsked", "Your inbox cannot be reached. These are the gifts known before.",
                fixed({820, 30}, {0, 102}, {.5f, 0}), {.font = "plain", .size = 21});
    Node& empty = Node::create("Empty", &panel, filling());
    addPicture(empty, "Rays", "rays", fixed({380, 380}, {0, 60})).colour = Colour::hex(0xffd95a, .3f);
    addPicture(empty, "Picture", "mail", fixed({190, 190}, {0, 60})).keepsAspect = true;
    window.emptyText = addText(empty, "EmptyText", "", fixed({640, 70}, {0, -90}),
                               {.font = "text", .size = 26, .wraps = true});
    window.empty = empty;
    window.loader = addSpinner(panel);
    Node& badge = addPicture(panel, "Count", "badge_red", fixed({58, 40}, {60, -44}, {0, 1})).node();
    window.count =
        addText(badge, "InboxCount", "0", filling(6, 2, 6, 2), {.font = "text", .size = 22, .fits = true});
    window.chips = addWell(panel, "InboxChips", "", fixed({300, 50}, {-80, 50}, {.5f, 0}), 28);
    window.buy = addButton(panel, "InboxBuy", "green", "BUY", fixed({130, 54}, {150, 50}, {.5f, 0}), 27);
    return window;
}
