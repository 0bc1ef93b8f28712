#include "machines/parts/treasure_chest.h"

#include "core/common.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "data/player_collections.h"
#include "engine/tween.h"
#include "fx/visual_effect_manager.h"
#include "ui/collection_items.h"
#include "ui/collection_popup.h"

namespace {

constexpr float chestSize = 250, itemSize = 110, itemPitch = itemSize + 14;
constexpr Vec2 chipsPlace{290, -20}, lowestItem{-210, -90};
constexpr double moveSeconds = .5;

void comeOut(Node& part, Vec2 to) {
    part.setScale(.1f);
    tweenScale(part, {1, 1}, {.seconds = moveSeconds, .ease = Ease::backOut});
    tweenAnchored(part, to, {.seconds = moveSeconds, .ease = Ease::quadOut});
}

}  // namespace

TreasureChest& TreasureChest::open(Node& layer, Image& symbol, Treasure treasure, int slotMachineIndex) {
    auto& chest = add<TreasureChest>(Node::create("TreasureChest", &layer, filling()));
    chest.slotMachineIndex_ = slotMachineIndex;
    chest.treasure_ = std::move(treasure);
    chest.symbol_ = symbol;
    chest.showing_ = start(chest, chest.run());
    return chest;
}

void TreasureChest::destroyed() {
    if (!symbol_) return;
    symbol_->setSprite(kitSprite("chest_open"));
    symbol_->renderAlpha = 1;
}

Routine TreasureChest::run() {
    co_await wait(.25);
    leaveCell();
    co_await wait(1.6);
    punchScale(chest_->node(), {.2f, -.1f}, 1);
    co_await wait(.1);
    showContent();
    co_await wait(1.5);
    co_await collectItems();
    tweenGroupAlpha(add<GroupFader>(node()), 0, {.seconds = moveSeconds});
    co_await wait(moveSeconds);
}

void TreasureChest::leaveCell() {
    Image& dim = addBox(node(), "Dim", Colour{.03f, 0, .1f, 0}, filling(-1000, -1000, -1000, -1000));
    tweenAlpha(dim, .6f, {.seconds = moveSeconds});
    chest_ = addPicture(node(), "Chest", "GameScene-TreasureChestLargeClosed", fixed({chestSize, chestSize}));
    Node& chest = chest_->node();
    chest.setWorldPosition(symbol_->node().worldPosition());
    chest.setScale(symbol_->node().size().y / chestSize);
    symbol_->renderAlpha = 0;
    tweenAnchored(chest, {}, {.seconds = moveSeconds, .ease = Ease::sineInOut});
    tweenScale(chest, {1, 1}, {.seconds = moveSeconds, .ease = Ease::sineInOut});
}

void TreasureChest::showContent() {
    playSoundEffect("Sounds/special_win");
    chest_->setSprite(kitSprite("GameScene-TreasureChestLargeOpen"));
    Node& chips = Node::create("Chips", &node(), fixed({300, 90}));
    addPicture(chips, "Icon", "coins", fixed({84, 84}, {0, 0}, {0, .5f}, {0, .5f}));
    addText(chips, "TreasureWin", "+" + Common::stringWithChips(treasure_.chips), filling(92, 0, 0, 0),
            {.font = "number", .size = 56, .align = Align::left, .fits = true});
    comeOut(chips, chipsPlace);
    Vec2 place = lowestItem;
    for (const std::string& id : treasure_.items) {
        Node& item = Node::create("Item " + id, &node(), fixed({itemSize, itemSize}));
        addPicture(item, "Glow", "glow", filling(-50, -50, -50, -50));
        Image& picture = addPicture(item, "Picture", "CollectionItemPlaceholder", filling());
        picture.keepsAspect = true;
        loadCollectionItem(picture, id);
        comeOut(item, place);
        place.y += itemPitch;
        items_.emplace_back(item);
    }
    opened.raise();
}

Routine TreasureChest::collectItems() {
    if (items_.empty()) co_return;
    if (nextCollectionLevel(slotMachineIndex_).isComplete()) {
        for (const auto& item : items_) tweenGroupAlpha(add<GroupFader>(*item), 0, {.seconds = moveSeconds});
        co_return co_await wait(moveSeconds);
    }
    CollectionPopup& collection = CollectionPopup::initWithSlotMachineIndex(node(), slotMachineIndex_);
    Node& popup = collection.node();
    popup.setPlace(fixed(popup.size(), {12, 0}, {0, 0}, {0, 1}));
    collection.setResourceIDs(treasure_.items, treasure_.owned);
    collection.slideUpWithDelegate({});
    co_await wait(moveSeconds);
    for (std::size_t i = 0; i < items_.size(); ++i) {
        items_[i]->moveTo(node().childCount());  // over the collection
        tweenScale(*items_[i], {.8f, .8f}, {.seconds = moveSeconds});
        tweenWorldPosition(*items_[i], collection.positionOfIconWithResourceID(treasure_.items[i]),
                           {.seconds = moveSeconds, .ease = Ease::quadInOut});
    }
    co_await wait(1);
    for (const auto& item : items_) destroy(item);
    collection.slideDown();
}
