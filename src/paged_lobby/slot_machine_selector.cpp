/*
 * Makes one tile of the paged lobby and keeps its look in step with the player's progress.
 * Building lays out the parts once, and update() then only switches them on and off, so it can be
 * called again after any change. Tiles that are no playable machine get a grey cover and a lock
 * and have none of the machine parts, so code that touches those parts checks the type first. The
 * strip under the tile is shared by the download bar, the jackpot, the upgrade button and the
 * stars.
 */
#include "paged_lobby/slot_machine_selector.h"

#include "core/screen_parts.h"
#include "data/game_machines.h"
#include "data/live_ops.h"
#include "data/player_clock.h"
#include "data/player_collections.h"
#include "data/player_machines.h"
#include "data/player_progress.h"
#include "engine/clock.h"
#include "ui/jackpot_counter.h"
#include "ui/level_indicator.h"
#include "ui/machine_icon.h"

namespace {

constexpr Vec2 upperLeft{0, 1};
// Places count from the tile's upper left corner with y growing upwards, so this footer starts 4
// below the tile's lower edge.
constexpr float badgeSize = 56, footer = -SlotMachineSelector::tileSize.y - 4;

Place at(Vec2 size, Vec2 position) { return fixed(size, position, upperLeft, upperLeft); }
// For a tile 220 wide, a part of 150 would start at (220 - 150) / 2 = 35.
Place centredAt(Vec2 size, float y) { return at(size, {(SlotMachineSelector::tileSize.x - size.x) / 2, y}); }

}  // namespace

SlotMachineSelector& SlotMachineSelector::create(Node& parent, SelectorType type, int slotMachineIndex,
                                                 Actions actions, Vec2 place) {
    Node& node = Node::create("SlotMachineSelector", &parent, at(tileSize, place));
    auto& tile = add<SlotMachineSelector>(node);
    // Type, index and actions must be set before build(), which reads them, and update() must come
    // last because it uses the parts that build() makes.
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
    // progress_ is made further down in build(), so it is looked up when the tap comes. A tap
    // empties the bar first, so that a new download does not begin with the fill of an earlier
    // one.
    button_->clicked.subscribe(*this, [this] {
        if (progress_) progress_->fill = 0;
        if (actions_.onSlotMachineClick) actions_.onSlotMachineClick(slotMachineIndex_);
    });
    loadIcon();
    if (type_ == SLOT_MACHINE_SELECTOR) buildMachineParts();
    // Both placeholders and remotely locked machines get the cover and the words; a locked machine
    // still has its own picture beneath, as loadIcon() only asks for an index.
    if (type_ != SLOT_MACHINE_SELECTOR) {
        addBox(node(), "BackgroundOverlay", {.5f, .5f, .5f, .5f}, filling());
        addText(node(), "ComingSoonText", "Coming Soon", at({tileSize.x, 40}, {0, 48 - tileSize.y}),
                {.size = 20});
    }
    lock_ = addPicture(node(), "LockBadge", "lock", at({64, 64}, {tileSize.x - 60, 12}));
    // The bar is the parent of the fill, and whether it is active is what showFooter() takes as
    // the sign of a running download. It starts hidden.
    Node& bar = addPicture(node(), "DownloadBar", "bar_back", at({tileSize.x, 26}, {0, footer})).node();
    progress_ = addPicture(bar, "Fill", "bar_fill", filling(3, 3, 3, 3));
    setActive(bar, false);
}

void SlotMachineSelector::buildMachineParts() {
    const GameMachines& game = GameMachines::instance();
    level_ =
        addPicture(node(), "UnlockLevelBackground", "well_square", centredAt({160, 64}, 76 - tileSize.y));
    // The required level is written once here; update() only shows or hides the plate.
    addText(
        level_->node(), "UnlockLevel",
        "Locked Until\nLevel " + std::to_string(game.requiredPlayerLevelForSlotMachine(slotMachineIndex_)),
        filling(6, 4, 6, 4), {.size = 21, .fits = true});
    bonusPool_ = addPicture(node(), "BonusPoolTimer", "clock", centredAt({54, 54}, -6));
    Button& upgrade = addButton(node(), std::to_string(slotMachineIndex_), "green", "UPGRADE",
                                centredAt({150, 40}, footer), 20);
    upgrade.clicked.subscribe(*this, [this] {
        if (actions_.onUpgradeClick) actions_.onUpgradeClick(slotMachineIndex_);
    });
    upgradeButton_ = upgrade;
    // Makes a red ribbon with words, centred on the tile at the given height.
    const auto sash = [this](const char* name, const char* text, float y) -> Image& {
        Image& image = addPicture(node(), name, "badge_red", centredAt({150, 34}, y));
        addText(image.node(), "Words", text, filling(8, 2, 8, 3), {.size = 17, .fits = true});
        return image;
    };
    if (game.showHighStakesSashForSlotMachine(slotMachineIndex_)) {
        highStakes_ = sash("lobby_high_stakes_sash", "HIGH STAKES", 38 - tileSize.y);
    }
    // Made for every machine, on offer or not, since an offer can come later; update() decides
    // whether it shows. The high stakes ribbon above depends on the machine alone and is never
    // switched.
    sale_ = sash("machine_icon_unlock_now", "UNLOCK NOW", -100);
    buildFooter();
}

void SlotMachineSelector::buildFooter() {
    const GameMachines& game = GameMachines::instance();
    stars_ = LevelIndicator::levelIndicatorWithSlotMachineIndex(node(), slotMachineIndex_, 26);
    stars_->node().setPlace(centredAt(stars_->node().size(), footer));
    // For other machines jackpot_ stays empty, and showFooter() uses that to choose between the
    // jackpot and the stars.
    if (game.mechanicForSlotMachine(slotMachineIndex_) != "classicProgressiveJackpot") return;
    Node& bar = addPicture(node(), "PJValueBar", "well", centredAt({216, 38}, footer)).node();
    ProgressiveJackpotCounter::progressiveJackpotCounterWithKey(
        bar, game.progressiveJackpotKeyForSlotMachine(slotMachineIndex_).value_or(""), filling(12, 4, 12, 5),
        {.font = "number", .size = 22, .fits = true});
    jackpot_ = bar;
}

void SlotMachineSelector::loadIcon() {
    // Padding tiles have the index -1 and keep the plain card.
    if (slotMachineIndex_ >= 0) loadMachineIcon(*get<Image>(button_->node()), slotMachineIndex_);
}

void SlotMachineSelector::update() {
    const bool isMachine = type_ == SLOT_MACHINE_SELECTOR;
    // A tile that is no machine counts as locked, and the player's progress is not asked about it.
    const bool isLocked = !isMachine || PlayerProgress::instance().isSlotMachineLocked(slotMachineIndex_);
    const Json* sale = isMachine
                           ? LiveOps::instance().activePurchaseToUnlockEventForSlotMachine(slotMachineIndex_)
                           : nullptr;
    // A locked machine on offer can be tapped: it is dimmed to .4 and wears the sale ribbon
    // instead of the lock and the level plate. Locked without an offer, it takes no taps and shows
    // both. Once unlocked, it has none of these and its full colour.
    button_->setInteractable(!isLocked || sale);
    setActive(lock_->node(), isLocked && !sale);
    // The parts used below exist for real machines only.
    if (!isMachine) return;
    get<Image>(button_->node())->colour.alpha = isLocked && sale ? .4f : 1;
    setActive(sale_->node(), isLocked && sale);
    setActive(level_->node(), isLocked && !sale);
    showFooter(isLocked);
    // The clock shows while the end of the bonus pool is still ahead; once the time is reached it
    // goes at the next update.
    setActive(bonusPool_->node(), PlayerMachines::instance().bonusPoolEndTimeForSlotMachine(
                                      slotMachineIndex_) > PlayerClock::instance().currentTimeStamp());
    updatePromoAndLiveOpsEventIcons();
}

void SlotMachineSelector::showFooter(bool isLocked) {
    const GameMachines& game = GameMachines::instance();
    // The footer is free for the other parts only if the machine is unlocked and the download bar
    // is hidden.
    const bool isFree = !isLocked && !progress_->node().parent()->isActive();
    const bool canUpgrade =
        !game.isGen2SlotMachine(slotMachineIndex_) && !game.noCollectionsForSlotMachine(slotMachineIndex_) &&
        PlayerCollections::instance().readyToRedeemCollectionForSlotMachine(slotMachineIndex_);
    // A jackpot machine shows its jackpot and neither stars nor upgrade button. A Gen2 machine
    // without a jackpot leaves the footer empty. For the rest, exactly one of button and stars
    // shows while the footer is free.
    const bool hasLevels = isFree && !jackpot_ && !game.isGen2SlotMachine(slotMachineIndex_);
    if (jackpot_) setActive(jackpot_.get(), isFree);
    setActive(upgradeButton_->node(), hasLevels && canUpgrade);
    setActive(stars_->node(), hasLevels && !canUpgrade);
    stars_->update();
}

void SlotMachineSelector::showProgressBar() {
    button_->setInteractable(false);
    // The bar has to be active before showFooter() is called: that, and not the false passed for
    // the lock, is what clears the other footer parts away.
    setActive(progress_->node().parent(), true);
    if (type_ == SLOT_MACHINE_SELECTOR) showFooter(false);
}

void SlotMachineSelector::updateProgressBar(float percentDownloaded) {
    // From percent to a fraction: 45 fills .45 of the bar.
    progress_->fill = percentDownloaded / 100;
}

void SlotMachineSelector::hideProgressBar() {
    progress_->fill = 0;
    // Hidden before update(), since showFooter() would otherwise still see a download and keep the
    // footer empty. The update also gives the button back the state that showProgressBar() took
    // from it.
    setActive(progress_->node().parent(), false);
    update();
}

void SlotMachineSelector::updatePromoAndLiveOpsEventIcons() {
    if (type_ != SLOT_MACHINE_SELECTOR) return;
    // A locked machine shows no event badges; when it is unlocked, the calls below make them anew.
    if (PlayerProgress::instance().isSlotMachineLocked(slotMachineIndex_)) {
        for (const Weak<Image>& icon : eventIcons_)
            if (icon) destroy(icon->node());
        return;
    }
    const GameMachines& game = GameMachines::instance();
    const LiveOps& events = LiveOps::instance();
    // Badges stand side by side without gaps: each call takes the next free x and returns the one
    // after it. With a promo, an XP event and a jackpot event they stand at -8, 48 and 104.
    float x = -8;
    const std::string promo = game.promoIconNameForSlotMachine(slotMachineIndex_).value_or("");
    if (!promo.empty()) {
        // Made once and then kept; later updates only leave room for it.
        if (!promo_) promo_ = addPicture(node(), "Promo", promo, at({badgeSize, badgeSize}, {x, 19.2f}));
        x += badgeSize;
    }
    const bool isGen2 = game.isGen2SlotMachine(slotMachineIndex_);
    // A Gen2 machine passes null here, which the callee treats like an event that has ended.
    x = updateLiveOpsEventIcon(UNLOCK_EVENT_ICON, x,
                               isGen2 ? nullptr : events.activeUnlockEventForSlotMachine(slotMachineIndex_));
    x = updateLiveOpsEventIcon(XP_EVENT_ICON, x, events.activeXPEvent());
    x = updateLiveOpsEventIcon(PARS_EVENT_ICON, x, events.activeParsEventForSlotMachine(slotMachineIndex_));
    updateLiveOpsEventIcon(JACKPOT_EVENT_ICON, x, events.activeJackpotEventForSlotMachine(slotMachineIndex_));
}

// Answers where the next badge goes. The end of its event may lock the machine, too.
float SlotMachineSelector::updateLiveOpsEventIcon(EventIcon slot, float x, const Json* event) {
    Weak<Image>& icon = eventIcons_[slot];
    // The badge goes and x comes back unchanged, so the badges after it close up.
    if (!event) {
        if (icon) destroy(icon->node());
        icon = {};
        return x;
    }
    const Place place = at({badgeSize, badgeSize}, {x, 8});
    if (!icon) {
        const std::string picture = readText(*event, "icon", "");
        // An event that names no picture gets no badge and takes no room.
        if (picture.empty()) return x;
        icon = addPicture(node(), "Event", picture, place);
        const double left = readDouble(*event, "end", 0) - PlayerClock::instance().currentTimeStamp();
        // Set only when a badge is made, so moving it in later updates starts no further timers.
        // The whole tile is updated, not just this badge, because its lock and the places of the
        // other badges may change too.
        after(*this, left, [this] { update(); });
    }
    // An existing badge keeps its picture and only moves, as badges before it may have come or
    // gone.
    icon->node().setPlace(place);
    return x + badgeSize;
}
