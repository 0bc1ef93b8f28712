#include "scenes/collections_panel.h"

#include <algorithm>

#include "core/common.h"
#include "core/game_controller.h"
#include "core/game_handler.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "data/game_machines.h"
#include "data/player_progress.h"
#include "engine/content.h"
#include "engine/errors.h"
#include "engine/templates.h"
#include "engine/tween.h"
#include "scenes/lobby_touches.h"

void CollectionsScript::started() {
    BasePopup::started();
    prevSlotMachineButton->clicked.subscribe(*this, [this] { page(-1); });
    nextSlotMachineButton->clicked.subscribe(*this, [this] { page(1); });
    redeemButton->clicked.subscribe(*this, [this] { onRedeemClick(); });
    listMachines();
    updateDialogBox();
}

void CollectionsScript::listMachines() {
    slotMachineIndices_ = machinesWithCollections();
    const auto shown = std::ranges::find(slotMachineIndices_, slotMachineIndex);
    if (shown != slotMachineIndices_.end()) {
        displayIndex_ = static_cast<int>(shown - slotMachineIndices_.begin());
    } else if (!slotMachineIndices_.empty()) {
        slotMachineIndex = slotMachineIndices_.front();  // the lobby asks for no machine in particular
        displayIndex_ = 0;
    }
}

void CollectionsScript::updateDialogBox() {
    if (slotMachineIndices_.empty()) {
        setActive(notMaxedOutRewards.get(), false);
        getBelow<Text>(*maxedOutRewards)->setText("No machine has a collection yet.");
        return;
    }
    loadIcon();
    machineName->setText(GameMachines::instance().nameForSlotMachine(slotMachineIndex));
    const CollectionLevel next = nextCollectionLevel(slotMachineIndex);
    setActive(maxedOutRewards.get(), next.isComplete());
    setActive(notMaxedOutRewards.get(), !next.isComplete());
    for (int i = 0; i < starCount; ++i) {
        stars[static_cast<std::size_t>(i)]->setSprite(kitSprite(i < next.level ? "star" : "star_empty"));
    }
    setActive(unlockLevelOverlay.get(), PlayerProgress::instance().isSlotMachineLocked(slotMachineIndex));
    setActive(redeemButton->node(), false);
    if (!next.isComplete()) showNextLevel(next);
    setActive(prevSlotMachineButton->node(), neighbour(-1) >= 0);
    setActive(nextSlotMachineButton->node(), neighbour(1) >= 0);
}

void CollectionsScript::loadIcon() {
    const std::string key = "machine_" + std::to_string(slotMachineIndex + 1) + "_icon_1-ipad";
    content()
        .load(key, AssetKind::sprite)
        .then(*this, [this, machine = slotMachineIndex](const Asset& asset) {
            if (!asset.sprite()) return log(LogLevel::error, "Cannot find file sprite " + asset.key);
            if (machine != slotMachineIndex) return;  // paged on meanwhile
            slotMachineIcon->setSprite(*asset.sprite());
            setActive(slotMachineIcon->node(), true);
        });
}

void CollectionsScript::showNextLevel(const CollectionLevel& next) {
    const GameMachines& game = GameMachines::instance();
    backgroundBox->colour =
        Colour::hex(static_cast<std::uint32_t>(game.themeColorForSlotMachine(slotMachineIndex)));
    unlockLevelLabel->setText("Locked Until\nLevel " +
                              std::to_string(game.requiredPlayerLevelForSlotMachine(slotMachineIndex)));
    jackpotLabel->setText(Common::stringWithChips(next.jackpot));
    freeSpinsLabel->setText(std::to_string(next.freeSpins));
    bonusChipsLabel->setText(Common::stringWithChips(next.bonusChips));
    showItems(next.items);
    setActive(redeemButton->node(), next.canRedeem());
    setActive(howToHint.get(), !next.canRedeem());
    redeemButton->setInteractable(!PlayerProgress::instance().isSlotMachineLocked(slotMachineIndex));
}

void CollectionsScript::page(int direction) {
    const int next = neighbour(direction);
    if (next < 0) return;
    playSoundEffect("Sounds/generic_button");
    displayIndex_ = next;
    slotMachineIndex = slotMachineIndices_[static_cast<std::size_t>(next)];
    setActive(slotMachineIcon->node(), false);
    updateDialogBox();
}

// Machines that the operators have locked are passed over.
int CollectionsScript::neighbour(int direction) const {
    for (int at = displayIndex_ + direction; at >= 0 && at < static_cast<int>(slotMachineIndices_.size());
         at += direction) {
        const int machine = slotMachineIndices_[static_cast<std::size_t>(at)];
        if (!GameController::IsMachineLockedByRemoteConfig(machine, false)) return at;
    }
    return -1;
}

void CollectionsScript::onRedeemClick() {
    if (!redeemCollection(slotMachineIndex)) return;
    playSoundEffect("Sounds/special_win");
    GameHandler::RefreshOnly();
    updateDialogBox();
    punchScale(slotMachineIcon->node(), {.15f, .15f}, .5);
}

void CollectionBox::show(const CollectionItem& item) {
    countLabel->setText(std::to_string(item.owned) + "/" + std::to_string(item.needed));
    setActive(countLabel->node(), item.missing() > 0);
    setActive(checkIcon->node(), !item.missing());
    setActive(readyLabel.get(), !item.missing());
    loadCollectionItem(*resourceImage, item.id);
}

// ---- How it looks

namespace {

constexpr Vec2 boxSize{138, 152};

CollectionBox& buildBox(Node& parent, std::size_t number) {
    Image& back = addPicture(parent, "Item " + std::to_string(number), "well_square", fixed(boxSize));
    Node& node = back.node();
    auto& box = add<CollectionBox>(node);
    Image& picture = addPicture(node, "Picture", "CollectionItemPlaceholder", fixed({84, 84}, {0, 18}));
    picture.keepsAspect = true;
    box.resourceImage = picture;
    box.countLabel = addText(node, "Count", "", fixed({120, 32}, {0, -50}), {.font = "number", .size = 25});
    box.readyLabel =
        addText(node, "Ready", "READY", fixed({120, 28}, {0, -50}), {.font = "text", .size = 20}).node();
    box.checkIcon = addPicture(node, "Check", "check", fixed({40, 40}, {-14, -14}, {1, 1}));
    return box;
}

Weak<Text> addReward(Node& parent, const char* icon, const char* caption, float y) {
    addPicture(parent, std::string(caption) + "Icon", icon, fixed({58, 58}, {-112, y})).keepsAspect = true;
    addText(parent, std::string(caption) + "Caption", caption, fixed({190, 24}, {24, y + 17}),
            {.font = "text", .size = 17, .align = Align::left});
    return addText(parent, caption, "", fixed({190, 36}, {24, y - 11}),
                   {.font = "number", .size = 29, .align = Align::left, .fits = true});
}

void buildMachineSide(Node& panel, CollectionsScript& script) {
    Node& side = Node::create("Machine", &panel, fixed({300, 440}, {-310, -10}));
    script.backgroundBox = addPicture(side, "Theme", "glow", fixed({330, 330}, {0, 66}));
    Image& icon = addPicture(side, "MachineIcon", "question", fixed({190, 230}, {0, 76}));
    icon.keepsAspect = true;
    script.slotMachineIcon = icon;
    script.machineName = addText(side, "MachineName", "", fixed({290, 34}, {0, -66}),
                                 {.font = "text", .size = 25, .fits = true});
    for (int i = 0; i < CollectionsScript::starCount; ++i) {
        script.stars[static_cast<std::size_t>(i)] =
            addPicture(side, "Star " + std::to_string(i), "star",
                       fixed({46, 46}, {static_cast<float>(i - 2) * 50, -112}));
    }
    const LockLook lock = addLock(side, fixed({172, 212}, {0, 76}));
    script.unlockLevelLabel = lock.opensAt;
    script.unlockLevelOverlay = lock.shade;
}

void buildLevelSide(Node& panel, CollectionsScript& script) {
    Node& level = Node::create("NextLevel", &panel, filling());
    Node& rewards = Node::create("Rewards", &level, fixed({320, 440}, {300, 0}));
    addText(rewards, "RewardsTitle", "NEXT LEVEL GIVES", fixed({310, 30}, {0, 178}),
            {.font = "text", .size = 22});
    script.jackpotLabel = addReward(rewards, "crown", "JACKPOT", 118);
    script.freeSpinsLabel = addReward(rewards, "wheel_icon", "FREE SPINS", 34);
    script.bonusChipsLabel = addReward(rewards, "coins", "BONUS CHIPS", -50);
    Node& boxes = Node::create("Items", &level, fixed({300, 330}, {-4, 16}));
    auto& grid = add<GridLayout>(boxes);
    grid.cell = boxSize;
    grid.gap = {12, 12};
    grid.columns = 2;
    grid.options.align = Align::centre;
    script.boxes = boxes;
    script.howToHint = addText(level, "Hint", "Treasure on the reels brings the missing items.",
                               fixed({620, 60}, {170, -206}), {.font = "text", .size = 20, .wraps = true})
                           .node();
    script.notMaxedOutRewards = level;
    script.redeemButton =
        addButton(level, "RedeemButton", "green", "REDEEM", fixed({240, 70}, {300, -152}), 36);
}

void buildCollections(Node& root, const Json&) {
    makeCanvas(root, CanvasOrder::window);
    auto& script = add<CollectionsScript>(root);
    Node& panel = addWindow(root, {.title = "COLLECTIONS", .size = {1000, 560}});
    script.closeButton = addCloseButton(panel);
    buildMachineSide(panel, script);
    buildLevelSide(panel, script);
    script.maxedOutRewards =
        addText(panel, "MaxedOut", "This machine has reached its highest level!", fixed({460, 120}, {150, 0}),
                {.font = "title", .size = 38, .wraps = true})
            .node();
    script.prevSlotMachineButton =
        addPictureButton(panel, "PreviousMachine", "arrow_left", fixed({62, 62}, {-10, 0}, {0, .5f}));
    script.nextSlotMachineButton =
        addPictureButton(panel, "NextMachine", "arrow_right", fixed({62, 62}, {10, 0}, {1, .5f}));
}

}  // namespace

void CollectionsScript::showItems(const std::vector<CollectionItem>& items) {
    for (Node* old : boxes->children()) destroy(old);
    for (std::size_t i = 0; i < items.size(); ++i) buildBox(*boxes, i).show(items[i]);
}

void registerCollections() { registerTemplate("Collections", buildCollections); }
