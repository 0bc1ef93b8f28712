#include "scenes/slot_machine_selector.h"

#include "core/screen_parts.h"
#include "data/game_machines.h"
#include "data/live_ops.h"
#include "data/player_clock.h"
#include "data/player_collections.h"
#include "data/player_machines.h"
#include "data/player_progress.h"
#include "engine/clock.h"
#include "ui/machine_icon.h"

namespace {

constexpr Vec2 upperLeft{0, 1};
constexpr float badgeSize = 56;

Place at(Vec2 size, Vec2 position) { return fixed(size, position, upperLeft, upperLeft); }

}  // namespace

SlotMachineSelector& SlotMachineSelector::create(Node& parent, SelectorType type, int slotMachineIndex,
                                                 Actions actions, Vec2 place) {
    Node& node = Node::create("SlotMachineSelector", &parent, at(tileSize, place));
    auto& tile = add<SlotMachineSelector>(node);
    tile.type_ = type;
    tile.slotMachineIndex_ = slotMachineIndex;
    tile.actions_ = std::move(actions);
    tile.build();
    tile.update();
    return tile;
}

void SlotMachineSelector::build() {
    Node& icon = Node::create("SlotMachineButton_" + std::to_string(slotMachineIndex_), &node(), filling());
    Image& picture = add<Image>(icon, kitSprite("card"));
    picture.takesTaps = true;
    button_ = add<Button>(icon);
    button_->clicked.subscribe(*this, [this] {
        if (progress_) progress_->fill = 0;
        if (actions_.onSlotMachineClick) actions_.onSlotMachineClick(slotMachineIndex_);
    });
    loadIcon();
    if (type_ == SLOT_MACHINE_SELECTOR) buildMachineParts();
    if (type_ != SLOT_MACHINE_SELECTOR) {
        addBox(node(), "BackgroundOverlay", {.5f, .5f, .5f, .5f}, filling());
        addText(node(), "ComingSoonText", "Coming Soon", at({tileSize.x, 40}, {0, -150}), {.size = 20});
    }
    lock_ = addPicture(node(), "LockBadge", "lock", at({64, 64}, {tileSize.x - 60, 12}));
    Node& bar =
        addPicture(node(), "DownloadBar", "bar_back", at({tileSize.x, 26}, {0, -tileSize.y - 4})).node();
    progress_ = addPicture(bar, "Fill", "bar_fill", filling(3, 3, 3, 3));
    setActive(bar, false);
}

void SlotMachineSelector::buildMachineParts() {
    const GameMachines& game = GameMachines::instance();
    level_ = addPicture(node(), "UnlockLevelBackground", "well_square", at({170, 64}, {10, -154}));
    addText(
        level_->node(), "UnlockLevel",
        "Locked Until\nLevel " + std::to_string(game.requiredPlayerLevelForSlotMachine(slotMachineIndex_)),
        filling(6, 4, 6, 4), {.size = 21, .fits = true});
    bonusPool_ = addPicture(node(), "BonusPoolTimer", "clock", at({54, 54}, {tileSize.x / 2 - 27, -6}));
    Button& upgrade = addButton(node(), std::to_string(slotMachineIndex_), "green", "UPGRADE",
                                at({150, 44}, {20, -tileSize.y - 2}), 20);
    upgrade.clicked.subscribe(*this, [this] {
        if (actions_.onUpgradeClick) actions_.onUpgradeClick(slotMachineIndex_);
    });
    upgradeButton_ = upgrade;
    const auto sash = [this](const char* name, const char* text, float y) -> Image& {
        Image& image = addPicture(node(), name, "badge_red", at({150, 34}, {20, y}));
        addText(image.node(), "Words", text, filling(8, 2, 8, 3), {.size = 17, .fits = true});
        return image;
    };
    if (game.showHighStakesSashForSlotMachine(slotMachineIndex_)) {
        highStakes_ = sash("lobby_high_stakes_sash", "HIGH STAKES", -196);
    }
    sale_ = sash("machine_icon_unlock_now", "UNLOCK NOW", -100);
}

void SlotMachineSelector::loadIcon() {
    if (slotMachineIndex_ >= 0) loadMachineIcon(*get<Image>(button_->node()), slotMachineIndex_);
}

void SlotMachineSelector::update() {
    const bool isMachine = type_ == SLOT_MACHINE_SELECTOR;
    const bool isLocked = !isMachine || PlayerProgress::instance().isSlotMachineLocked(slotMachineIndex_);
    const Json* sale = isMachine
                           ? LiveOps::instance().activePurchaseToUnlockEventForSlotMachine(slotMachineIndex_)
                           : nullptr;
    button_->setInteractable(!isLocked || sale);
    setActive(lock_->node(), isLocked && !sale);
    if (!isMachine) return;
    get<Image>(button_->node())->colour.alpha = isLocked && sale ? .4f : 1;
    setActive(sale_->node(), isLocked && sale);
    setActive(level_->node(), isLocked && !sale);
    setActive(upgradeButton_->node(), false);
    if (!isLocked) showUpgradeButton();
    setActive(bonusPool_->node(), PlayerMachines::instance().bonusPoolEndTimeForSlotMachine(
                                      slotMachineIndex_) > PlayerClock::instance().currentTimeStamp());
    updatePromoAndLiveOpsEventIcons();
}

void SlotMachineSelector::showUpgradeButton() {
    const GameMachines& game = GameMachines::instance();
    const bool canUpgrade =
        !game.isGen2SlotMachine(slotMachineIndex_) && !game.noCollectionsForSlotMachine(slotMachineIndex_) &&
        PlayerCollections::instance().readyToRedeemCollectionForSlotMachine(slotMachineIndex_);
    setActive(upgradeButton_->node(), canUpgrade);
}

void SlotMachineSelector::showProgressBar() {
    button_->setInteractable(false);
    setActive(progress_->node().parent(), true);
    if (upgradeButton_) setActive(upgradeButton_->node(), false);
}

void SlotMachineSelector::updateProgressBar(float percentDownloaded) {
    progress_->fill = percentDownloaded / 100;
}

void SlotMachineSelector::hideProgressBar() {
    progress_->fill = 0;
    setActive(progress_->node().parent(), false);
    update();
}

void SlotMachineSelector::updatePromoAndLiveOpsEventIcons() {
    if (type_ != SLOT_MACHINE_SELECTOR || PlayerProgress::instance().isSlotMachineLocked(slotMachineIndex_))
        return;
    const GameMachines& game = GameMachines::instance();
    const LiveOps& events = LiveOps::instance();
    float x = -8;
    const std::string promo = game.promoIconNameForSlotMachine(slotMachineIndex_).value_or("");
    if (!promo.empty()) {
        if (!promo_) promo_ = addPicture(node(), "Promo", promo, at({badgeSize, badgeSize}, {x, 19.2f}));
        x += badgeSize;
    }
    const bool isGen2 = game.isGen2SlotMachine(slotMachineIndex_);
    x = updateLiveOpsEventIcon(UNLOCK_EVENT_ICON, x,
                               isGen2 ? nullptr : events.activeUnlockEventForSlotMachine(slotMachineIndex_));
    x = updateLiveOpsEventIcon(XP_EVENT_ICON, x, events.activeXPEvent());
    x = updateLiveOpsEventIcon(PARS_EVENT_ICON, x, events.activeParsEventForSlotMachine(slotMachineIndex_));
    updateLiveOpsEventIcon(JACKPOT_EVENT_ICON, x, events.activeJackpotEventForSlotMachine(slotMachineIndex_));
}

// Answers where the next badge goes. A badge asks for a new look at all of them when its event ends.
float SlotMachineSelector::updateLiveOpsEventIcon(EventIcon slot, float x, const Json* event) {
    Weak<Image>& icon = eventIcons_[slot];
    if (!event) {
        if (icon) destroy(icon->node());
        icon = {};
        return x;
    }
    const Place place = at({badgeSize, badgeSize}, {x, 8});
    if (!icon) {
        const std::string picture = readText(*event, "icon", "");
        if (picture.empty()) return x;
        icon = addPicture(node(), "Event", picture, place);
        const double left = readDouble(*event, "end", 0) - PlayerClock::instance().currentTimeStamp();
        after(*this, left, [this] { updatePromoAndLiveOpsEventIcons(); });
    }
    icon->node().setPlace(place);
    return x + badgeSize;
}
