#include "scenes/inbox.h"

#include "core/common.h"
#include "core/game_controller.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "data/game_data.h"
#include "data/player.h"
#include "data/player_data.h"
#include "engine/errors.h"
#include "engine/storage.h"
#include "engine/templates.h"
#include "machines/drivers/game_handler.h"
#include "net/url_request.h"
#include "scenes/game_manager.h"

Event<bool>& UIInboxItem::enableDisableAllButtonsInInboxDialog() {
    static Event<bool> event;
    return event;
}
Event<double>& UIInboxItem::updateChipsCountEverywhere() {
    static Event<double> event;
    return event;
}

// ---- Accepting

namespace {

// Credits what the reply brings. Runs whether or not the row or the dialog still lives.
void award(const std::string& requestId, const std::string& response) {
    guarded("inbox reply", [&] {
        const Json reply = parseObject(response);
        const Json* changed = findMember(reply, "resourcesChanged");
        PlayerData& player = PlayerData::instance();
        if (changed && changed->is_object()) {
            player.awardResources(*changed);
            UIInboxItem::updateChipsCountEverywhere().raise(2);
            player.save();
            GameHandler::RefreshOnly();
        }
        player.removeInboxItemWithRequestID(requestId);
    });
}

URLRequest::Answer accept(const Json& item, const std::string& requestId) {
    PlayerData& player = PlayerData::instance();
    if (readText(item, "action", "") != "requestCollectionItem") {
        return URLRequest::acceptInboxItemForPlayerWithToken(player.remotePlayerToken(),
                                                             player.facebookAccessToken(), item);
    }
    return URLRequest::acceptRequest(player.remotePlayerToken(), requestId, readText(item, "payload", ""),
                                     readText(item, "payloadToken", ""));
}

}  // namespace

void UIInboxItem::started() {
    GameController::disableInActiveInboxItem().subscribe(
        *this, [this](const std::string& active, bool disable) { disableInActiveInbox(active, disable); });
    Action_Btn->clicked.subscribe(*this, [this] { onActionButtonClick(); });
}

void UIInboxItem::LoadInboxItemData(const Json& inboxItem) {
    item_ = inboxItem;
    Gift_ID_ = readText(item_, "id", "");
    FB_ExtID_ = readText(readObject(item_, "from", Json::object()), "extID", "");
    ActionBtn_Txt->setText(readText(item_, "cta", "Accept"));
    InboxItem_Txt->setText(readText(item_, "message", ""));
    const std::string picture = readText(readObject(item_, "item", Json::object()), "imageURL", "");
    if (!picture.empty()) {
        URLRequest::getImage(picture, *Item_Img, [](Image& image, const Sprite& sprite) {
            if (sprite) image.setSprite(sprite);
        });
    }
    if (FB_ExtID_.empty()) return;
    GameData::gotFacebookPicture.subscribe(*this, [this](const std::string& ident, const std::string& path) {
        if (ident != FB_ExtID_ || !fileExists(path)) return;
        if (const Sprite sprite = Sprite::decode(readFile(path), {.name = ident}))
            Friend_Img->setSprite(sprite);
    });
    GameData::instance().requestPictureForIdent(FB_ExtID_, "normal", "");
}

void UIInboxItem::disableInActiveInbox(const std::string& activeInboxItemId, bool shouldDisable) {
    if (Gift_ID_ == activeInboxItemId) return enableDisableAllButtonsInInboxDialog().raise(shouldDisable);
    Action_Btn->setInteractable(!shouldDisable);
}

void UIInboxItem::onActionButtonClick() {
    playSoundEffect("Sounds/generic_button");
    setActive(Action_Btn->node(), false);
    setActive(ActionMsg_Txt->node(), true);
    GameController::DisableInActiveInboxItems(Gift_ID_, true);
    accept(item_, Gift_ID_).then([self = Weak(*this), id = Gift_ID_](const std::string& response) {
        if (response != URLRequest::FAILED_MSG) award(id, response);
        GameController::DisableInActiveInboxItems(id, false);
        if (self) destroy(self->node());
    });
}

// ---- The dialog

void InboxScript::started() {
    BasePopup::started();
    GameHandler::OnRefresh().subscribe(
        *this, [this] { Common::SetCoinsWithAnim(PlayerData::instance().chips(), 2, TF_Chips); });
    PlayerData::gotInboxItems.subscribe(*this, [this] { displayInboxItems(); });
    UIInboxItem::enableDisableAllButtonsInInboxDialog().subscribe(
        *this, [this](bool off) { enableDisableAllButtons(off); });
    UIInboxItem::updateChipsCountEverywhere().subscribe(*this, [this](double seconds) {
        Common::SetCoinsWithAnim(PlayerData::instance().chips(), seconds, TF_Chips);
    });
    Common::setShownCoins(PlayerData::instance().chips());
    TF_Chips->setText(Common::stringWithChips(PlayerData::instance().chips()));
    BtnBuyChips->clicked.subscribe(*this, [] { GameManager::instance()->ShowBuyChipsPopup(); });
    if (Player::instance().isSignedInToFacebook()) return signedInToFacebook();
    showEmpty();
}

void InboxScript::signedInToFacebook() {
    if (!PlayerData::instance().isInboxRequestLoading()) PlayerData::instance().loadInboxItems();
    displayInboxItems();  // what is known, until the reply comes
}

void InboxScript::update(double seconds) {
    if (Loader_Icon && Loader_Icon->isActive()) {
        Loader_Icon->setRotation(Loader_Icon->rotation() - 150 * static_cast<float>(seconds));
    }
}

void InboxScript::displayInboxItems() {
    for (Node* row : rows->children()) destroy(row);
    const Json& items = PlayerData::instance().inboxItems();
    const bool isLoading = PlayerData::instance().isInboxRequestLoading();
    const bool isEmpty = !items.is_array() || items.empty();
    enableDisableAllButtons(isEmpty && isLoading);  // also after an accepted gift, whose row is gone by now
    if (!isEmpty) return showItems(items);
    showEmpty();
    if (!isLoading) return;
    setActive(Loader_Icon.get(), true);
    setActive(PanelEmptyInbox.get(), false);
}

void InboxScript::showEmpty() {
    TF_InboxCount->setText("0");
    setActive(Loader_Icon.get(), false);
    setActive(PanelInboxItems.get(), false);
    setActive(PanelEmptyInbox.get(), true);
}

void InboxScript::enableDisableAllButtons(bool shouldDisable) {
    closeButton->setInteractable(!shouldDisable);
    BtnBuyChips->setInteractable(!shouldDisable);
}

// ---- How it looks

namespace {

constexpr Vec2 rowSize{840, 96};

UIInboxItem& buildRow(Node& parent) {
    Node& node = addPicture(parent, "InboxItem", "card", fixed(rowSize)).node();
    auto& row = add<UIInboxItem>(node);
    Image& friendPicture = addPicture(node, "Friend", "person", fixed({66, 66}, {56, 0}, {0, .5f}));
    friendPicture.keepsAspect = true;
    row.Friend_Img = friendPicture;
    Image& gift = addPicture(node, "Gift", "gift", fixed({66, 66}, {132, 0}, {0, .5f}));
    gift.keepsAspect = true;
    row.Item_Img = gift;
    row.InboxItem_Txt = addText(node, "Message", "", fixed({440, 76}, {404, 0}, {0, .5f}),
                                {.font = "text", .size = 22, .align = Align::left, .wraps = true});
    Button& action =
        addButton(node, "AcceptGift", "green", "Accept", fixed({166, 60}, {-104, 0}, {1, .5f}), 25);
    row.Action_Btn = action;
    row.ActionBtn_Txt = captionOf(action);
    row.ActionMsg_Txt = addText(node, "Waiting", "One moment ...", fixed({170, 40}, {-104, 0}, {1, .5f}),
                                {.font = "plain", .size = 19});
    setActive(row.ActionMsg_Txt->node(), false);
    return row;
}

void buildInbox(Node& root, const Json&) {
    makeCanvas(root, 45);
    auto& inbox = add<InboxScript>(root);
    Node& panel = addWindow(root, {.title = "INBOX", .size = {940, 570}});
    inbox.closeButton = addPictureButton(panel, "CloseButton", "close", fixed({62, 62}, {-10, -10}, {1, 1}));
    Node& window = Node::create("Items", &panel, filling(40, 92, 40, 62));
    add<Clip>(window);
    Node& rows = Node::create("Rows", &window, {{0, 1}, {1, 1}, {.5f, 1}, {0, 0}, {0, 0}});
    add<ColumnLayout>(rows).options = {.gap = 12, .top = 8, .align = Align::upper};
    add<FitContent>(rows).width = false;
    auto& area = add<ScrollArea>(window);
    area.content = rows;
    area.horizontal = false;
    area.vertical = true;
    inbox.PanelInboxItems = window;
    inbox.rows = rows;
    Node& empty = Node::create("Empty", &panel, filling());
    addPicture(empty, "Picture", "mail", fixed({130, 130}, {0, 60})).keepsAspect = true;
    inbox.TF_EmptyInbox = addText(empty, "EmptyText", "No messages. Gifts from your friends arrive here.",
                                  fixed({640, 70}, {0, -50}), {.font = "text", .size = 26, .wraps = true});
    inbox.PanelEmptyInbox = empty;
    inbox.Loader_Icon = addPictureAt(panel, "Loader", "spinner", {0, 0}).node();
    Node& badge = addPicture(panel, "Count", "badge_red", fixed({58, 40}, {60, -44}, {0, 1})).node();
    inbox.TF_InboxCount =
        addText(badge, "InboxCount", "0", filling(6, 2, 6, 2), {.font = "text", .size = 22});
    inbox.TF_Chips = addWell(panel, "InboxChips", "", fixed({300, 50}, {-80, 50}, {.5f, 0}), 28);
    inbox.BtnBuyChips =
        addButton(panel, "InboxBuy", "green", "BUY", fixed({130, 54}, {150, 50}, {.5f, 0}), 27);
}

}  // namespace

void InboxScript::showItems(const Json& items) {
    TF_InboxCount->setText(std::to_string(items.size()));
    setActive(Loader_Icon.get(), false);
    setActive(PanelInboxItems.get(), true);
    setActive(PanelEmptyInbox.get(), false);
    for (const Json& item : items) buildRow(*rows).LoadInboxItemData(item);
}

void registerInbox() { registerTemplate("Inbox", buildInbox); }
