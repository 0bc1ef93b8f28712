/*
 * Fills the collections dialog with a view of one machine at a time and lets the player page, ask,
 * buy and redeem. `open` sets the machine and its place in the list, and `showMachine` builds
 * everything from the current data under a single content node. Paging, a purchase and a redeemed
 * set end in `showMachine` again, so no part is updated singly. Callbacks that may come late hold
 * the view weakly, since the dialog can be closed before them.
 */
#include "paged_lobby/collections_dialog_box.h"

#include <algorithm>

#include "core/game_controller.h"
#include "core/game_handler.h"
#include "core/sound_controller.h"
#include "data/game_machines.h"
#include "data/player_collections.h"
#include "data/player_progress.h"
#include "dialogs/dialog_box_queue.h"
#include "dialogs/share_dialogs.h"
#include "paged_lobby/chip_counter.h"
#include "paged_lobby/collection_box.h"
#include "ui/machine_icon.h"
#include "ui/placing.h"

namespace {

constexpr Vec2 panelSize{980, 590};
constexpr float leftWide = 236;  // the machine's side

// What the dialog shows of one machine; all of it is made anew for the next one.
class CollectionsView : public Component {
public:
    void open(int slotMachineIndex);

private:
    void showMachine();
    void addMachine(Node& content, const CollectionLevel& next) const;
    void addRewards(Node& content, const CollectionLevel& next) const;
    void addItems(Node& content, const CollectionLevel& next);
    void addRedeem(Node& content, const CollectionLevel& next);
    void addArrow(int direction);
    void page(int direction);
    void ask(const CollectionItem& item) const;
    void buy(const CollectionItem& item);
    void redeem(const CollectionLevel& next);
    void celebrate(double bonusChips);
    std::string collectionId() const;
    bool isLocked() const { return PlayerProgress::instance().isSlotMachineLocked(machine_); }

    std::vector<int> machines_;
    int machine_ = 0, place_ = -1;  // in the list; -1: the machine has no collection
    Weak<Node> content_, arrows_;
};

void CollectionsView::open(int slotMachineIndex) {
    machines_ = machinesWithCollections();
    machine_ = slotMachineIndex;
    const auto found = std::ranges::find(machines_, slotMachineIndex);
    // A machine that isn't in the list is still shown, with `place_` left at -1. Then the left
    // arrow would lead to -2 and isn't made, while the right one leads to 0, the first machine
    // with a collection.
    if (found != machines_.end()) place_ = static_cast<int>(found - machines_.begin());
    showMachine();
}

void CollectionsView::showMachine() {
    destroy(content_);
    Node& content = Node::create("Content", &node(), filling());
    content_ = content;
    // Read once for each build, so stars, rewards, items and redeem button all tell of the same
    // state.
    const CollectionLevel next = nextCollectionLevel(machine_);
    addMachine(content, next);
    if (next.isComplete()) {
        addLabel(content, "CompletionImage", "This machine has reached its highest level!",
                 filling(leftWide + 60, 120, 60, 120),
                 {.font = "title", .size = 44, .fits = true, .wraps = true});
    } else {
        addRewards(content, next);
        addItems(content, next);
        addRedeem(content, next);
    }
    // The arrows go into the same content node, so they vanish with it, and a new pair is made to
    // suit the new place.
    addArrow(-1);
    addArrow(1);
}

void CollectionsView::addMachine(Node& content, const CollectionLevel& next) const {
    const GameMachines& game = GameMachines::instance();
    // The centre of the left side: 30 + 236 / 2 = 148. `under` hangs a box there by its upper
    // edge, `below` units from the top.
    const float middle = 30 + leftWide / 2;
    const auto under = [middle](float below, Vec2 size) {
        return fixed(size, {middle, -below}, {0, 1}, {.5f, 1});
    };
    Image& theme = addPicture(content, "BackgroundBox", "glow", under(50, {260, 240}));
    theme.colour = Colour::hex(static_cast<std::uint32_t>(game.themeColorForSlotMachine(machine_)));
    Image& icon = addPicture(content, "SlotMachineIcon", "question", under(66, {158, 192}));
    icon.keepsAspect = true;
    loadMachineIcon(icon, machine_);
    for (int i = 0; i < Common::MAX_SLOT_MACHINE_LEVEL; ++i) {
        const char* frame = i < next.level ? "CollectionsDialog-GoldStar" : "CollectionsDialog-GreyStar";
        Node& star = addFrame(content, "Star", frame).node();
        // Stars are 38 apart and counted from the third, which stands on the middle: the first is
        // at 148 - 76 = 72.
        star.setPlace(fixed({36, 36}, {middle + static_cast<float>(i - 2) * 38, -282}, {0, 1}));
    }
    // The lock covers just the icon. Rewards and items of a locked machine stay visible, but their
    // buttons are turned off in `addItems` and `addRedeem`.
    if (!isLocked()) return;
    Image& overlay = addPicture(content, "UnlockLevelOverlay", "tile_locked", under(66, {158, 192}));
    overlay.colour.alpha = .8f;
    addLabel(overlay.node(), "UnlockLevelLabel",
             "Locked Until\nLevel " + std::to_string(game.requiredPlayerLevelForSlotMachine(machine_)),
             filling(8, 40, 8, 40), {.size = 24, .fits = true});
}

void CollectionsView::addRewards(Node& content, const CollectionLevel& next) const {
    Image& well = addFrame(content, "RewardBackground", "CollectionsDialog-RewardBackground");
    well.node().setPlace(fixed({leftWide, 234}, {30, 30}, {0, 0}, {0, 0}));
    // A caption takes 22 and its value 38 right under it, 60 in all. With starts at 16, 86 and 156
    // that leaves 10 between the pairs, and the last ends at 216 of the background's 234.
    const auto addReward = [&well](const char* name, const char* caption, const std::string& text,
                                   float below) {
        addLabel(well.node(), std::string(name) + "Caption", caption,
                 {{0, 1}, {1, 1}, {.5f, 1}, {0, -below}, {-20, 22}}, {.size = 17});
        addLabel(well.node(), name, text, {{0, 1}, {1, 1}, {.5f, 1}, {0, -below - 22}, {-20, 38}},
                 {.font = "number", .size = 32, .fits = true});
    };
    addReward("JackpotLabel", "JACKPOT", Common::stringWithChips(next.jackpot), 16);
    addReward("FreeSpinsLabel", "FREE SPINS", std::to_string(next.freeSpins), 86);
    addReward("BonusChipsLabel", "BONUS CHIPS", Common::stringWithChips(next.bonusChips), 156);
}

// Four in a row; more rows than fit are drawn smaller.
void CollectionsView::addItems(Node& content, const CollectionLevel& next) {
    constexpr int columns = 4;
    constexpr float gap = 8;
    // Comes to 654 by 390. Four boxes of 156 with three gaps of 8 need 648, so the width fits and
    // only the height can force a smaller scale.
    constexpr Vec2 room{panelSize.x - leftWide - 90, panelSize.y - 200};
    Node& boxes = Node::create("Boxes", &content, fixed(room, {leftWide + 50, 20}, {0, .5f}, {0, .5f}));
    auto& grid = add<GridLayout>(boxes);
    grid.cell = CollectionResourceBox::size;
    grid.gap = {gap, gap};
    grid.columns = columns;
    grid.options.align = Align::centre;
    for (const CollectionItem& item : next.items) {
        auto& box = CollectionResourceBox::boxWithResourceID(
            boxes, item, [this](const CollectionItem& asked) { ask(asked); },
            [this](const CollectionItem& bought) { buy(bought); });
        if (isLocked()) box.disable();
    }
    // Rounds up to whole rows: 9 items give (9 + 3) / 4 = 3.
    const auto rows = static_cast<float>((next.items.size() + columns - 1) / columns);
    // Each row counts 214 + 8 = 222. One row stays at full size, two give 390 / 444, about .88,
    // and three about .59. The inner `max` prevents a division by zero when there are no items.
    boxes.setScale(std::min(1.f, room.y / std::max(1.f, rows * (grid.cell.y + gap))));
    // Hint and redeem button share the bottom of the dialog, so only one of them is made.
    if (next.canRedeem()) return;
    addLabel(content, "Hint", "Treasure on the reels brings the missing items.",
             fixed({600, 40}, {leftWide / 2, 40}, {.5f, 0}, {.5f, 0}), {.size = 22, .fits = true});
}

void CollectionsView::addRedeem(Node& content, const CollectionLevel& next) {
    if (!next.canRedeem()) return;
    // The lambda keeps its own copy of `next`, as the one in `showMachine` is gone by the time of
    // a tap.
    Button& button = addFrameButton(content, "RedeemButton", "CollectionsDialog-RedeemButton",
                                    [this, next] { redeem(next); });
    button.node().setPlace(fixed(button.node().size(), {leftWide / 2, 24}, {.5f, 0}, {.5f, 0}));
    button.setInteractable(!isLocked());
}

void CollectionsView::addArrow(int direction) {
    const int next = place_ + direction;
    // Arrows exist only where a neighbour does. `page` relies on this and doesn't check its index
    // again.
    if (next < 0 || next >= static_cast<int>(machines_.size())) return;
    Button& arrow = addPictureButton(
        *content_, direction < 0 ? "PrevSlotMachineButton" : "NextSlotMachineButton",
        direction < 0 ? "arrow_left" : "arrow_right",
        fixed({62, 62}, {static_cast<float>(direction) * -10, 0}, {direction < 0 ? 0.f : 1.f, .5f}));
    arrow.clicked.subscribe(arrow, [this, direction] { page(direction); });
}

void CollectionsView::page(int direction) {
    playSoundEffect("Sounds/generic_button");
    // `place_` and `machine_` have to change together: the arrows follow the first, all other
    // content the second.
    place_ += direction;
    machine_ = machines_[static_cast<std::size_t>(place_)];
    showMachine();
}

// The prefix of the machine followed by its present level, read at the moment of the call; both
// asking and buying send this id.
std::string CollectionsView::collectionId() const {
    return PlayerCollections::collectionIDPrefixForSlotMachine(machine_) +
           std::to_string(PlayerCollections::instance().levelForSlotMachine(machine_));
}

void CollectionsView::ask(const CollectionItem& item) const {
    const Json resource = {{"objID", item.id}, {"name", ""}, {"imageURL", collectionItemUrl(item.id)}};
    const Json collection = {
        {"objID", collectionId()},
        {"index", 0},
        {"machineID", GameMachines::instance().slotMachineKeyFromIndex(machine_).value_or("")}};
    GameController::askCollectionItem(compactJson(resource), compactJson(collection));
}

// Nothing can be tapped until the answer has come.
void CollectionsView::buy(const CollectionItem& item) {
    // The cover is invisible and hangs on the view itself, not on the content, and reaches far
    // past the dialog to catch taps there too.
    Image& cover = addBox(node(), "Waiting", Colour{0, 0, 0, 0}, filling(-2000, -2000, -2000, -2000));
    cover.takesTaps = true;
    // Buys all that is missing of this item at once: with 3 of 5 owned, 2 are requested.
    GameController::instance()->buyCollection(
        item.id, item.missing(), collectionId(),
        [self = Weak(*this), waiting = Weak(cover.node())](bool isBought) {
            // The cover goes whether or not the purchase succeeded, otherwise the dialog would
            // stay blocked. The game is refreshed after a success even if the view has been closed
            // meanwhile.
            destroy(waiting);
            if (isBought) GameHandler::RefreshOnly();
            if (self) self->showMachine();
        });
}

void CollectionsView::redeem(const CollectionLevel& next) {
    // When redeeming fails nothing else happens: no refresh and no dialog.
    if (!redeemCollection(machine_)) return;
    GameHandler::RefreshOnly();
    // `next` was read before redeeming, so it still holds the gains of the level just reached, not
    // those of the one after.
    const UpgradeShareDialogBox::Gains gains{next.jackpot, next.freeSpins, next.bonusChips};
    DialogBoxQueue::instance().pushDialogBox(UpgradeShareDialogBox::dialogBoxWithSlotMachineIndex(
        machine_, next.level, gains, [self = Weak(*this), chips = next.bonusChips] {
            if (self) self->celebrate(chips);
        }));
}

void CollectionsView::celebrate(double bonusChips) {
    // With the default times the chips count up for 2 seconds and stay for 1. The layer doesn't
    // remove itself, so it is looked up here by the name that `overlayWithChips` gives it; the two
    // names must match. Only then does the view show the machine's new state.
    ChipAwardOverlay::overlayWithChips(node(), bonusChips, "Bonus Coins!\n", {}, [self = Weak(*this)] {
        if (!self) return;
        destroy(self->node().childNamed("ChipAwardOverlay"));
        self->showMachine();
    });
}

}  // namespace

std::shared_ptr<DialogBox> CollectionsDialogBox::dialogBoxWithSlotMachineIndex(int slotMachineIndex,
                                                                               DialogBox::OnClose onClose) {
    const DialogForm form{"CollectionsDialogBox", "CollectionsDialog-Background-ipad", panelSize,
                          "COLLECTIONS"};
    const auto fill = [slotMachineIndex](BuiltDialog& dialog) {
        Node& view = Node::create("Collections", &dialog.panel(), filling());
        view.moveTo(0);  // below ribbon and close button
        add<CollectionsView>(view).open(slotMachineIndex);
    };
    return BuiltDialog::make(form, fill, std::move(onClose));
}
