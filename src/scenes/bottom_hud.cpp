#include "scenes/bottom_hud.h"

#include <algorithm>

#include "core/common.h"
#include "core/screen_parts.h"
#include "engine/clock.h"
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
    setActive(wheelGlow.get(), ready);
    setEnabled(*wheelRocking, ready);
    setActive(buySuperSpinButton->node(), !ready);
    setActive(bonusWheelTimerLabel->node().parent(), !ready);
}

void BottomHudHandler::setWheelProgress(float fill) {
    stopTweens(bonusWheelProgressBar->node());
    tweenFill(*bonusWheelProgressBar, fill, {.seconds = .6});
}

void BottomHudHandler::updateInboxBadge(int count) {
    Node* badge = inboxBadge->node().parent();
    inboxBadge->setText(std::to_string(count));
    if (count > 0 && !badge->isActive()) punchScale(*badge, {.4f, .4f}, .6);
    setActive(badge, count > 0);
}

namespace {

// On the way between two strong colours the plain middle is mud: it is lifted to their own strength.
Colour between(Colour from, Colour to, float part) {
    const auto strength = [](Colour c) { return std::max({c.red, c.green, c.blue}); };
    const auto mix = [part](float a, float b) { return a + (b - a) * part; };
    const Colour plain{mix(from.red, to.red), mix(from.green, to.green), mix(from.blue, to.blue)};
    const float lift = mix(strength(from), strength(to)) / std::max(strength(plain), .01f);
    return {plain.red * lift, plain.green * lift, plain.blue * lift};
}

}  // namespace

Routine ColourCycle::SmoothColorChange(double duration) {
    constexpr const char* collectBonusColors[] = {"0x3297DC", "0xEB53CA", "0xF66547", "0x15AF40"};
    for (std::size_t currentBonusColor = 0; image; currentBonusColor = (currentBonusColor + 1) % 4) {
        const Colour from = image->colour, to = Common::hexToColor(collectBonusColors[currentBonusColor]);
        for (double at = 0; at < duration; at += frameTime()) {
            image->colour = between(from, to, static_cast<float>(std::clamp(at / duration, 0., 1.)));
            co_await nextFrame();
            if (!image) co_return;
        }
        image->colour = to;
    }
}

// ---- How it looks

namespace {

constexpr float barHeight = 112;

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

Button& addEntry(Node& bar, const char* name, const char* icon, const char* caption, float x, float side) {
    Button& entry = addPictureButton(bar, name, icon, fixed({60, 60}, {x, 48}, {side, 0}));
    addText(entry.node(), "Caption", caption, fixed({150, 22}, {0, -34}), {.font = "text", .size = 17});
    return entry;
}

void addInboxBadge(Node& entry, BottomHudHandler& handler) {
    Node& badge = addPicture(entry, "InboxBadge", "badge_red", fixed({36, 28}, {-2, -6}, {1, 1})).node();
    handler.inboxBadge = addText(badge, "InboxBadgeCount", "0", filling(4, 2, 4, 2),
                                 {.font = "text", .size = 17, .fits = true});
    setActive(badge, false);
}

void addProgress(Node& bar, BottomHudHandler& handler) {
    constexpr float x = -186;
    handler.bonusWheelText =
        addText(bar, "WheelReady", "WHEEL IS READY!", fixed({200, 22}, {x, 63}, {.5f, 0}),
                {.font = "text", .size = 18, .colour = Colour::hex(0xffe27a)});
    Node& progress = addPicture(bar, "SuperSpinBar", "bar_back", fixed({200, 34}, {x, 34}, {.5f, 0})).node();
    Image& fill = addPicture(progress, "Fill", "bar_fill_gold", filling(4, 4, 4, 4));
    fill.fill = 0;
    handler.bonusWheelProgressBar = fill;
    addText(progress, "SuperSpinText", "SUPER SPIN", filling(8, 2, 8, 3), {.font = "text", .size = 17});
    Node& tip = addPicture(bar, "SuperSpinTip", "tooltip", fixed({330, 66}, {x, 116}, {.5f, 0})).node();
    addText(tip, "Tip", "Each spin of the wheel fills it, and the last one is a super spin!",
            filling(14, 6, 14, 6), {.font = "dark", .size = 17, .wraps = true});
    add<ToolTip>(progress).toolTip = tip;
    get<Image>(progress)->takesTaps = true;
}

void addWheel(Node& bar, BottomHudHandler& handler) {
    constexpr Vec2 middle{.5f, 0};
    Image& glow = addPicture(bar, "WheelGlow", "rays", fixed({230, 230}, {0, 62}, middle));
    glow.colour = Colour::hex(0xffd95a, .5f);
    auto& turn = add<SlowTurn>(glow.node());
    turn.degreesPerSecond = 15;
    turn.stepSeconds = .05;
    handler.wheelGlow = glow.node();
    Button& wheel = addPictureButton(bar, "WheelIcon", "wheel_icon", fixed({132, 132}, {0, 64}, middle));
    wheel.clicked.subscribe(wheel, [] {
        if (auto* lobby = BaseLobbyScene::instance()) lobby->OpenBonusWheel(!lobby->isWheelReady());
    });
    handler.bonusWheelIcon = wheel.image;
    handler.wheelRocking = add<Rocking>(wheel.node());
    Button& collect =
        addButton(bar, "CollectButton", "green", "COLLECT", fixed({190, 60}, {180, 46}, middle));
    collect.setLooks({.normal = kitSprite("button_face")});
    addPicture(collect.node(), "Rim", "button_rim", filling());
    add<ColourCycle>(collect.node()).image = collect.image;
    add<Breathing>(collect.node());
    opensWheel(collect, false);
    handler.collectBonusButton = collect;
    handler.bonusWheelTimerLabel = addWell(bar, "WheelTimer", "", fixed({150, 42}, {158, 34}, middle), 23);
    addText(*handler.bonusWheelTimerLabel->node().parent(), "NextWheel", "NEXT WHEEL IN",
            fixed({150, 20}, {0, 32}), {.font = "text", .size = 16});
    handler.buySuperSpinButton =
        addButton(bar, "SuperSpinButton", "violet", "SUPER SPIN", fixed({158, 54}, {322, 42}, middle), 21);
    opensWheel(*handler.buySuperSpinButton, true);
}

}  // namespace

BottomHudHandler& buildBottomBar(Node& root) {
    Image& back = addPicture(root, "BottomBar", "bottom_bar",
                             {{0, 0}, {1, 0}, {.5f, 0}, {0, -barHeight * 2}, {0, barHeight}});
    back.takesTaps = true;
    Node& bar = back.node();
    auto& handler = add<BottomHudHandler>(bar);
    Button& inbox = addEntry(bar, "InboxButton", "mail", "INBOX", 64, 0);
    opens(inbox, &BaseLobbyScene::OpenInboxDialog);
    addInboxBadge(inbox.node(), handler);
    opens(addEntry(bar, "CollectionsButton", "puzzle", "COLLECTIONS", 178, 0),
          static_cast<void (BaseLobbyScene::*)()>(&BaseLobbyScene::OpenCollectionsDialog));
    handler.inviteFriendsButton = addEntry(bar, "ChipsButton", "bag", "GET CHIPS", -66, 1);
    addProgress(bar, handler);
    addWheel(bar, handler);
    bar.childNamed("SuperSpinTip")->moveTo(bar.childCount());  // over the wheel
    return handler;
}
