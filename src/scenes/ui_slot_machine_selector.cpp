#include "scenes/ui_slot_machine_selector.h"

#include "core/game_handler.h"
#include "core/screen_parts.h"
#include "data/game_machines.h"
#include "data/live_ops.h"
#include "data/player_clock.h"
#include "data/player_machines.h"
#include "data/player_progress.h"
#include "engine/content.h"
#include "engine/errors.h"
#include "engine/event.h"
#include "machines/data/themes/machine_rows.h"
#include "scenes/base_lobby_scene.h"

void UISlotMachineSelector::started() {
    SlotmachineButton->clicked.subscribe(*this, [this] {
        if (auto* lobby = BaseLobbyScene::instance()) lobby->onSlotMachineClick(slotMachineIndex);
    });
}

void UISlotMachineSelector::LoadSlotMachineIcon(const std::string& key) {
    GameHandler::OnRefresh().subscribe(*this, [this] { refresh(); });
    content().load(key, AssetKind::sprite).then(*this, [this](const Asset& asset) {
        if (!asset.sprite()) {
            log(LogLevel::error, "Cannot find file sprite " + asset.key);
            return showCard();
        }
        SlotMachineIconImage->setSprite(*asset.sprite());
        ready_ = true;
    });
    refresh();
    CheckBonusTimer();
}

// Its name stands where the lock leaves it in sight.
void UISlotMachineSelector::showCard() {
    SlotMachineIconImage->setSprite(kitSprite("card"));
    Node& card = Node::create("Card", &node(), filling());
    card.moveTo(0);
    addPicture(card, "Sign", "crown", fixed({104, 104}, {0, 0}, {.5f, .64f})).keepsAspect = true;
    addText(card, "Name", GameMachines::instance().nameForSlotMachine(slotMachineIndex),
            {{0, 0}, {1, .4f}, {.5f, .5f}, {0, 4}, {-24, -16}},
            {.font = "title", .size = 30, .fits = true, .wraps = true});
}

void UISlotMachineSelector::refresh() {
    LockUnlockMachine();
    const double poolEnd = PlayerMachines::instance().IsbonusPoolTime(slotMachineIndex);
    setActive(bonusPoolIcon->node(),
              slotMachineIndex < classicMachineCount && poolEnd > PlayerClock::instance().currentTimeStamp());
}

void UISlotMachineSelector::LockUnlockMachine() {
    const int opensAt = GameMachines::instance().requiredPlayerLevelForSlotMachine(slotMachineIndex);
    const bool isLocked = PlayerProgress::instance().isSlotMachineLocked(slotMachineIndex),
               isOnSale = LiveOps::instance().activePurchaseToUnlockEventForSlotMachine(slotMachineIndex);
    showLock(!isLocked  ? ""
             : isOnSale ? "This Machine is Locked"
                        : "Locked Until\nLevel " + std::to_string(opensAt));
}

void UISlotMachineSelector::showLock(const std::string& opensAt) {
    setActive(lock.shade.get(), !opensAt.empty());
    setEnabled(*playNow, opensAt.empty());
    if (!opensAt.empty()) lock.opensAt->setText(opensAt);
}

void UISlotMachineSelector::CheckBonusTimer() {
    if (slotMachineIndex >= classicMachineCount) return;
    onMessage<ShowBonusPoolIcon>(*this, [this](const ShowBonusPoolIcon& pool) {
        if (pool.machineId == slotMachineIndex) setActive(bonusPoolIcon->node(), true);
    });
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
    auto& playNow = add<DisplayPlayNowImageOnHover>(tile);
    playNow.buttonMain = button;

    auto& selector = add<UISlotMachineSelector>(tile);
    selector.slotMachineIndex = slotMachineIndex;
    selector.SlotMachineIconImage = icon;
    selector.bonusPoolIcon = pool;
    selector.lock = addLock(tile, filling(9, 9, 9, 9));
    selector.playNow = playNow;
    selector.SlotmachineButton = button;
    return tile;
}
