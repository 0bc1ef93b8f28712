#include "scenes/ui_slot_machine_selector.h"

#include "core/screen_parts.h"
#include "data/game_data.h"
#include "data/live_ops.h"
#include "data/player_data.h"
#include "engine/content.h"
#include "engine/errors.h"
#include "engine/event.h"
#include "engine/tween.h"
#include "machines/parts/game_handler.h"
#include "scenes/base_lobby_scene.h"

namespace {

constexpr int classicMachines = 30;
constexpr int highestCollectionLevel = 5;

void showBonusPool(UISlotMachineSelector& tile) {
    const PlayerData& player = PlayerData::instance();
    setActive(tile.bonusPoolIcon->node(),
              tile.slotMachineIndex < classicMachines &&
                  player.IsbonusPoolTime(tile.slotMachineIndex) > player.currentTimeStamp());
}

}  // namespace

void UISlotMachineSelector::started() {
    SlotmachineButton->clicked.subscribe(*this, [this] { OnMachineSelected(); });
}

void UISlotMachineSelector::LoadSlotMachineIcon(const std::string& key) {
    GameHandler::OnRefresh().subscribe(*this, [this] {
        LockUnlockMachine();
        showBonusPool(*this);
    });
    content().load(key, AssetKind::sprite).then(*this, [this](const Asset& asset) {
        if (!asset.sprite()) return log(LogLevel::error, "Cannot find file sprite " + asset.key);
        SlotMachineIconImage->setSprite(*asset.sprite());
        iconAnim->setSprite(*asset.sprite());
        ready_ = true;
    });
    LockUnlockMachine();
    CheckBonusTimer();
}

void UISlotMachineSelector::LockUnlockMachine() {
    const PlayerData& player = PlayerData::instance();
    const int requiredLevel = GameData::instance().requiredPlayerLevelForSlotMachine(slotMachineIndex);
    if (player.levelForSlotMachine(slotMachineIndex) <= highestCollectionLevel) {
        const bool locked = player.isSlotMachineLocked(slotMachineIndex) || player.level() < requiredLevel;
        setActive(lockedHolder.get(), locked);
        if (locked) UnlockLevel->setText("Locked Until\nLevel " + std::to_string(requiredLevel));
    }
    if (LiveOps::instance().activePurchaseToUnlockEventForSlotMachine(slotMachineIndex)) {
        setActive(lockedHolder.get(), true);
        UnlockLevel->setText("This Machine is Locked");
    }
}

void UISlotMachineSelector::CheckBonusTimer() {
    if (slotMachineIndex >= classicMachines) return;
    onMessage<ShowBonusPoolIcon>(*this, [this](const ShowBonusPoolIcon& pool) {
        if (pool.machineId == slotMachineIndex) setActive(bonusPoolIcon->node(), true);
    });
    showBonusPool(*this);
}

void UISlotMachineSelector::OnMachineSelected() {
    Node& picture = iconAnim->node();
    stopTweens(picture);
    setActive(picture, true);
    setParent(picture, &node().root(), Keep::placeOnScreen);
    tweenScale(picture, {5, 5}, {.seconds = .3, .scope = &scope()});
    tweenAlpha(*iconAnim, 0,
               {.seconds = .3,
                .done =
                    [this] {
                        Node& zoomed = iconAnim->node();
                        setActive(zoomed, false);
                        setParent(zoomed, &node());
                        zoomed.setScale(1);
                        zoomed.setPlace(filling());
                        iconAnim->colour = {};
                        if (auto* lobby = BaseLobbyScene::instance()) {
                            lobby->onSlotMachineClick(slotMachineIndex);
                        }
                    },
                .scope = &scope()});
}

Node& buildMachineTile(Node& parent, int slotMachineIndex) {
    Node& tile = Node::create("Machine " + std::to_string(slotMachineIndex), &parent);
    add<GroupFader>(tile);
    Image& icon = add<Image>(tile, Sprite{});
    icon.takesTaps = true;
    Button& button = add<Button>(tile);
    button.image = icon;

    Image& pool = addPictureAt(tile, "BonusPool", "clock", {-4, -4}, {1, 1}, {1, 1});
    setActive(pool.node(), false);
    Image& shade = addPicture(tile, "Locked", "tile_locked", filling(9, 9, 9, 9));
    shade.colour.alpha = .55f;
    addPictureAt(shade.node(), "Lock", "lock", {0, 34});
    addPicture(shade.node(), "Plate", "well_square", filling(10, 12, 10, 134));
    Text& level = addText(shade.node(), "UnlockLevel", "", filling(14, 14, 14, 134),
                          {.font = "text", .size = 21, .fits = true});
    setActive(shade.node(), false);
    Image& zoomed = add<Image>(Node::create("Zoom", &tile, filling()), Sprite{});
    zoomed.maskable = false;
    setActive(zoomed.node(), false);

    auto& selector = add<UISlotMachineSelector>(tile);
    selector.slotMachineIndex = slotMachineIndex;
    selector.SlotMachineIconImage = icon;
    selector.iconAnim = zoomed;
    selector.bonusPoolIcon = pool;
    selector.lockedHolder = shade.node();
    selector.UnlockLevel = level;
    selector.SlotmachineButton = button;
    return tile;
}
