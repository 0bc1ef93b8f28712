#include "ui/collection_popup.h"

#include <algorithm>

#include "engine/tween.h"
#include "ui/collection_items.h"
#include "ui/placing.h"

namespace {
const float margin = H(10), pitch = H(60);
constexpr Vec2 pictureSize{85, 85};
}  // namespace

CollectionPopup& CollectionPopup::initWithSlotMachineIndex(Node& parent, int slotMachineIndex) {
    Node& node = cornerNode(&parent, "CollectionPopup");
    auto& popup = add<CollectionPopup>(node);
    popup.slotMachineIndex_ = slotMachineIndex;
    node.setSize(addFrame(node, "BG", "GameScene-CollectionPopup").node().size());
    return popup;
}

void CollectionPopup::setResourceIDs(const std::vector<std::string>& resourceIDs,
                                     std::map<std::string, int> owned) {
    owned_ = std::move(owned);
    resourceIDs_.clear();
    for (const std::string& id : resourceIDs)
        if (std::ranges::find(resourceIDs_, id) == resourceIDs_.end()) resourceIDs_.push_back(id);
}

// The first item lies lowest.
void CollectionPopup::fill() {
    destroy(items_);
    icons_.clear();
    Node& items = Node::create("Items", &node(), filling());
    items_ = items;
    std::vector<CollectionItem> needed = nextCollectionLevel(slotMachineIndex_).items;
    for (CollectionItem& item : needed)
        if (const auto count = owned_.find(item.id); count != owned_.end()) item.owned = count->second;
    float below = margin + static_cast<float>(resourceIDs_.size()) * pitch;
    for (const std::string& id : resourceIDs_) {
        below -= pitch;
        Image& picture = addPicture(items, "ResourceImage_" + id, "CollectionItemPlaceholder",
                                    fixed(pictureSize, {0, -below - pictureSize.y / 2}, {.5f, 1}));
        picture.keepsAspect = true;
        icons_[id] = picture.node();
        loadCollectionItem(picture, id);
        const auto item = std::ranges::find(needed, id, &CollectionItem::id);
        if (item == needed.end() || !item->missing()) {
            Node& check = addFrame(items, "CheckMark", "CommonScene-GreenCheck").node();
            check.setSize({40, 40});
            putBelow(check, below + pictureSize.y);
        } else {
            putBelow(
                addLabel(items, "Label", std::to_string(item->owned) + "/" + std::to_string(item->needed),
                         fixed({130, 36}), {.font = "number", .size = 26, .fits = true})
                    .node(),
                below + pictureSize.y);
        }
    }
}

void CollectionPopup::slideUpWithDelegate(std::function<void()> onSlideUpComplete) {
    if (!std::exchange(isUp_, true)) restY_ = node().anchoredPosition().y;
    fill();
    slideTo(restY_ + margin + static_cast<float>(resourceIDs_.size()) * pitch, std::move(onSlideUpComplete));
}

void CollectionPopup::slideDown() {
    isUp_ = false;
    slideTo(restY_, [this] {
        destroy(items_);
        icons_.clear();
    });
}

// A new slide takes over from one under way.
void CollectionPopup::slideTo(float y, std::function<void()> done) {
    stopTweens(node());
    tweenAnchoredY(node(), y,
                   {.seconds = .5, .ease = Ease::sineInOut, .done = std::move(done), .scope = &scope()});
}

Vec2 CollectionPopup::positionOfIconWithResourceID(const std::string& resourceID) const {
    const auto icon = icons_.find(resourceID);
    return icon != icons_.end() && icon->second ? icon->second->worldPosition() : node().worldPosition();
}
