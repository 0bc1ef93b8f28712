/*
 * Builds the lobby's bottom bar in code and switches its middle between two states, a timer
 * running to the next bonus and a button that collects it. `initHUD` makes the parts of both
 * states once, then picks one from the player's clock; after that the two show and hide methods
 * only turn parts on and off. The waiting state ends by itself, because its countdown calls
 * `showCollectBonusButton`. Taps go by name to the callback of the owner, apart from the one for
 * inviting. Parts are held by weak references, as the node tree owns them.
 */
#include "paged_lobby/bottom_hud.h"

#include "data/game_bonuses.h"
#include "data/live_ops.h"
#include "data/player_clock.h"
#include "data/player_counters.h"
#include "engine/clock.h"
#include "engine/tween.h"
#include "fx/cc_transform.h"
#include "scenes/bottom_hud.h"
#include "scenes/game_manager.h"
#include "ui/countdown.h"
#include "ui/placing.h"

namespace {

constexpr Vec2 barSize{1024, 108};
constexpr Vec2 wheelButton{220, 60};
constexpr float left = 346;  // of what tells about the wheel

}  // namespace

BottomHUD& BottomHUD::initHUD(Node& parent, OnButton onButtonclick) {
    // Stretched over the whole width of the parent and anchored to its bottom edge, while `bar_`
    // below keeps a fixed width of 1024. On a wider screen the background still reaches both sides
    // and the buttons stay together.
    Node& root = Node::create("BottomHUD", &parent, {{0, 0}, {1, 0}, {.5f, 0}, {}, {0, barSize.y}});
    auto& hud = add<BottomHUD>(root);
    hud.onButtonclick_ = std::move(onButtonclick);
    hud.addWheelIcons();  // behind the bar
    Image& strip = addFrame(root, "BG", "CommonScene-BottomHUDBackground");
    strip.node().setPlace(filling(0, 0, 0, -8));
    // The strip takes taps itself, so one that misses a button doesn't go on to what lies behind
    // the bar.
    strip.takesTaps = true;
    hud.bar_ = Node::create("Bar", &root, fixed(barSize));
    hud.addPanelButtons();
    hud.addMeter();
    hud.addTimer();
    hud.collectBonusButton_ = hud.addWheelButton("CollectBonus", "COLLECT BONUS", "Bonus");
    Node& collect = *hud.collectBonusButton_;
    addPicture(collect, "Rim", "button_rim", filling());
    add<ColourCycle>(collect).image = get<Image>(collect);
    hud.buySuperSpinButton_ = hud.addWheelButton("BuySuperSpin", "SUPER SPIN", "SuperBonus");
    // Has to stay last: both branches use the icons, the meter, its radial, the labels and both
    // buttons made above.
    isBonusSpinAvailable() ? hud.showCollectBonusButton() : hud.hideCollectBonusButton();
    return hud;
}

void BottomHUD::addPanelButtons() {
    // One step is a button's width and a gap, measured on the first button and used for all four,
    // which therefore should be equally wide. The right pair is counted back from the bar's end:
    // the inbox starts at 1024 - step and so leaves the same W(5) margin as the left side. The
    // local `left` hides the file's constant of that name.
    const float left = W(5), step = addPanelButton("Collections", "CollectionsButton", left).size().x + W(5);
    addPanelButton("Invite", "InviteFriendsButton", left + step);
    addPanelButton("SendGifts", "SendFreeGiftsButton", barSize.x - 2 * step);
    Node& inbox = addPanelButton("Inbox", "InboxButton", barSize.x - step);
    Node& badge = addFrame(inbox, "InboxBadge", "CommonScene-NumberBadge").node();
    badge.setPlace(fixed({36, 28}, {-18, 0}, {1, 1}, {1, 1}));
    badgeCount_ = addLabel(badge, "BadgeCount", "", filling(4, 2, 4, 2), {.size = 17});
    updateInboxBadge(0);
}

// Inviting opens the chip store: nobody can be invited from here.
Node& BottomHUD::addPanelButton(const std::string& name, const std::string& frame, float x) {
    Node& button = addFrameButton(*bar_, frame, "CommonScene-" + frame, [this, name] {
                       if (name == "Invite") return GameManager::instance()->ShowBuyChipsPopup();
                       if (onButtonclick_) onButtonclick_(name);
                   }).node();
    // Centred in the height of the bar, with y running down from its top as negative numbers: a
    // button 80 high gets (80 - 108) / 2 = -14, which leaves 14 above and below.
    return putAt(button, {x, (button.size().y - barSize.y) / 2});
}

void BottomHUD::addWheelIcons() {
    // Both icons stand at the same place, and `showWheel` leaves just one of them active.
    for (const bool isSuper : {true, false}) {
        const std::string name = isSuper ? "BonusSuperWheelIcon" : "BonusWheelIcon";
        Node& icon = addFrame(node(), name, "MainScene-" + name).node();
        (isSuper ? superWheelIcon_ : wheelIcon_) = putAbove(icon, barSize.y - H(10));
    }
}

Node& BottomHUD::addWheelButton(const std::string& name, const char* word, const char* tapped) {
    Node& button = addFrameButton(*bar_, name + "Button", "MainScene-" + name + "Button", [this, tapped] {
                       if (onButtonclick_) onButtonclick_(tapped);
                   }).node();
    button.setSize(wheelButton);
    addLabel(button, "Caption", word, filling(12, 6, 12, 10), {.font = "button", .size = 26, .fits = true});
    // Both wheel buttons share this place, since only one is active at a time. The height gives
    // (60 - 108) / 2 - 4 = -28: 28 above the button and 20 below it.
    return putAt(button, {W(390), (wheelButton.y - barSize.y) / 2 - 4});
}

// How many spins are still missing to the super spin; a star at its end.
void BottomHUD::addMeter() {
    auto& meter = ProgressMeter::progressMeterWithValue(
        *bar_, PlayerCounters::instance().bonusWheelSuperCounter(), "MainScene-BonusWheelProgressMeter");
    bonusWheelProgressMeter = meter;
    // Puts the meter's lower edge 10 above the bottom of the bar, whatever its height: one 30 high
    // starts at -68 and ends at -98 of -108.
    putAt(meter.node(), {left, -barSize.y + meter.node().size().y + 10});
    Node& star = addFrame(meter.node(), "BonusWheelStar", "MainScene-BonusWheelStar").node();
    star.setPlace(fixed(star.size(), {-W(6), 0}, {1, .5f}, {0, .5f}));
    Node& radial = addFrame(star, "BonusWheelRadial", "MainScene-BonusWheelRadial").node();
    radial.setPlace(fixed(radial.size()));
    tweenRotationBy(radial, -360, {.seconds = 7, .ease = Ease::linear, .forever = true});
    using namespace CC;
    // A round of the fade takes .5 + 5 + .5 + 1 = 7 seconds, as long as one turn of the radial;
    // change both together to keep them in step.
    Action::Run(radial, RepeatForever(Sequence(UIFadeIn(.5f), DelayTime(5), UIFadeOut(.5f), DelayTime(1))));
    radial_ = radial;
}

void BottomHUD::addTimer() {
    Node& back = addFrame(*bar_, "TimerBGImage", "MainScene-BonusWheelTimerBackground").node();
    timerBackground_ = putAt(back, {left, -18});
    bonusWheelTimerLabel_ =
        addLabel(back, "WheelTime", "00:00:00", filling(10, 2, 10, 3), {.size = 20, .fits = true});
    // Lies exactly where the timer's background is, because the one replaces the other.
    collectBonusLabel_ = addLabel(*bar_, "CollectBonusLabel", "", cornerPlace({left, -18}, back.size()),
                                  {.font = "title", .size = 24, .fits = true});
}

// At 0 the whole badge is hidden, not just its number.
void BottomHUD::updateInboxBadge(int count) {
    badgeCount_->setText(std::to_string(count));
    setActive(badgeCount_->node().parent(), count > 0);
}

bool BottomHUD::isBonusSpinAvailable() { return PlayerClock::instance().isBonusDue(); }

void BottomHUD::showCollectBonusButton() {
    const PlayerCounters& player = PlayerCounters::instance();
    const int interval = GameBonuses::instance().bonusWheelSuperInterval();
    const bool isFull = player.bonusWheelSuperCounter() == interval,
               hasEvent = LiveOps::instance().activeSuperSpinEvent();
    // Three things bring the super wheel: a full counter, a running event or super spins in store.
    // The star's radial lights up for the first two only.
    showWheel(isFull || hasEvent || player.bonusWheelSuperSpins() > 0);
    // With an interval of 5 and the counter at 5 the meter is set to 6, one past the interval.
    // During an event it keeps the value it had.
    if (isFull && !hasEvent) bonusWheelProgressMeter->setValue(interval + 1);
    setActive(radial_.get(), isFull || hasEvent);
    setActive(collectBonusButton_.get(), true);
    setActive(collectBonusLabel_->node(), true);
    setActive(buySuperSpinButton_.get(), false);
    setActive(timerBackground_.get(), false);
}

void BottomHUD::hideCollectBonusButton() {
    showWheel(false);
    for (const auto& part : {collectBonusButton_, radial_}) setActive(part.get(), false);
    setActive(collectBonusLabel_->node(), false);
    setActive(buySuperSpinButton_.get(), true);
    setActive(timerBackground_.get(), true);
    // The callback holds the bar weakly, so a countdown that ends after the bar is gone does
    // nothing.
    Countdown::on(*bonusWheelTimerLabel_)
        .countTo(PlayerClock::instance().timeOfNextBonus(), [self = Weak(*this)] {
            if (self) self->showCollectBonusButton();
        });
}

// Sets the words along with the icon, so that label and wheel can't disagree, even while the label
// is hidden.
void BottomHUD::showWheel(bool isSuper) {
    setActive(superWheelIcon_.get(), isSuper);
    setActive(wheelIcon_.get(), !isSuper);
    collectBonusLabel_->setText(isSuper ? "Super Spin!" : "Bonus Spin!");
}
