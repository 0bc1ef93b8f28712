#include "scenes/bottom_hud.h"

#include "core/screen_parts.h"
#include "engine/tween.h"
#include "scenes/base_lobby_scene.h"
#include "scenes/game_manager.h"

void BottomHudHandler::started() {
    inviteFriendsButton->clicked.subscribe(*this, [] { GameManager::instance()->ShowBuyChipsPopup(); });
    bonusWheelIcon->colour.alpha = 0;
    tweenAnchoredY(node(), 0, {.seconds = .5, .ease = Ease::backOut, .delay = .4, .done = [this] {
                                   tweenAlpha(*bonusWheelIcon, 1, {.seconds = .5});
                               }});
}

void BottomHudHandler::showWheelReady(bool ready) {
    setActive(collectBonusButton->node(), ready);
    setActive(bonusWheelText->node(), ready);
    setActive(buySuperSpinButton->node(), !ready);
    setActive(bonusWheelTimerLabel->node().parent(), !ready);
}

namespace {

constexpr float barHeight = 84;

void opens(Button& button, void (BaseLobbyScene::*action)()) {
    button.clicked.subscribe(button, [action] {
        if (auto* lobby = BaseLobbyScene::instance()) (lobby->*action)();
    });
}

void opensWheel(Button& button, bool isUpsell) {
    button.clicked.subscribe(button, [isUpsell] {
        if (auto* lobby = BaseLobbyScene::instance()) lobby->OpenBonusWheel(isUpsell);
    });
}

Button& addEntry(Node& bar, const char* name, const char* icon, const char* caption, Vec2 position,
                 Vec2 anchor) {
    Button& entry = addPictureButton(bar, name, icon, fixed({58, 58}, position, anchor));
    addText(entry.node(), "Caption", caption, fixed({150, 22}, {0, -37}), {.font = "text", .size = 17});
    return entry;
}

}  // namespace

BottomHudHandler& buildBottomBar(Node& root) {
    Image& back = addPicture(root, "BottomBar", "bottom_bar",
                             {{0, 0}, {1, 0}, {.5f, 0}, {0, -barHeight * 2}, {0, barHeight}});
    back.takesTaps = true;
    Node& bar = back.node();
    auto& handler = add<BottomHudHandler>(bar);

    opens(addEntry(bar, "InboxButton", "mail", "INBOX", {80, 8}, {0, .5f}), &BaseLobbyScene::OpenInboxDialog);
    opens(addEntry(bar, "CollectionsButton", "puzzle", "COLLECTIONS", {220, 8}, {0, .5f}),
          &BaseLobbyScene::OpenCollectionsDialog);
    handler.inviteFriendsButton = addEntry(bar, "ChipsButton", "bag", "GET CHIPS", {-90, 8}, {1, .5f});

    Node& progress = addPicture(bar, "SuperSpinBar", "bar_back", fixed({210, 26}, {-205, 0})).node();
    Image& fill = addPicture(progress, "Fill", "bar_fill_gold", filling(3, 3, 3, 3));
    handler.bonusWheelProgressBar = fill;
    addText(progress, "SuperSpinText", "SUPER SPIN", filling(), {.font = "text", .size = 14});

    Button& wheel = addPictureButton(bar, "WheelIcon", "wheel_icon", fixed({128, 128}, {0, 26}));
    opensWheel(wheel, false);
    handler.bonusWheelIcon = wheel.image;
    handler.bonusWheelText =
        addText(bar, "WheelReady", "BONUS WHEEL", fixed({190, 22}, {185, 20}), {.font = "text", .size = 17});
    handler.collectBonusButton =
        addButton(bar, "CollectButton", "green", "COLLECT", fixed({180, 46}, {185, -15}), 25);
    opensWheel(*handler.collectBonusButton, false);
    handler.bonusWheelTimerLabel = addWell(bar, "WheelTimer", "", fixed({170, 40}, {165, 0}), 22);
    handler.buySuperSpinButton =
        addButton(bar, "SuperSpinButton", "violet", "SUPER SPIN", fixed({170, 48}, {345, 0}), 22);
    opensWheel(*handler.buySuperSpinButton, true);
    return handler;
}
