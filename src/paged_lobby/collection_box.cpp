/*
 * Builds one item's box in a single pass: frame, picture, then either a check mark or a count with
 * buttons for getting more. What is missing decides which of these are made, and nothing changes
 * afterwards except whether the buttons take taps. A new count therefore needs a new box.
 */
#include "paged_lobby/collection_box.h"

#include "data/player.h"
#include "ui/placing.h"

CollectionResourceBox& CollectionResourceBox::boxWithResourceID(Node& parent, const CollectionItem& item,
                                                                const OnTap& onAskClick,
                                                                const OnTap& onBuyClick) {
    Node& node = cornerNode(&parent, "CollectionResourceBox", size);
    auto& box = add<CollectionResourceBox>(node);
    addFrame(node, "BgImage", "CollectionsDialog-ItemBackground").node().setPlace(filling());
    Image& picture = addPicture(node, "ResourceImage", "CollectionItemPlaceholder",
                                fixed({98, 98}, {0, -16}, {.5f, 1}, {.5f, 1}));
    picture.keepsAspect = true;
    loadCollectionItem(picture, item.id);
    box.addCount(item);
    // A complete item gets no buttons, so both references stay empty and `setTakingTaps` has
    // nothing to do.
    if (!item.missing()) return box;
    const auto addWay = [&](const char* name, const char* frame, const OnTap& onTap, float above) {
        // Callback and item are copied, because the references passed in need not live as long as
        // the button.
        Button& button = addFrameButton(node, name, frame, [onTap, item] {
            if (onTap) onTap(item);
        });
        putAbove(button.node(), above);
        return Weak(button);
    };
    box.buyButton_ = addWay("BuyButton", "CollectionsDialog-BuyButton", onBuyClick, 8);
    // The ask button stands above the buy button, at 54 against 8, so leaving it out moves nothing
    // else.
    if (Player::instance().isSignedInToFacebook())
        box.askButton_ = addWay("AskButton", "CollectionsDialog-AskButton", onAskClick, 54);
    return box;
}

void CollectionResourceBox::addCount(const CollectionItem& item) {
    if (!item.missing()) {
        Node& check = addFrame(node(), "CheckIcon", "CommonScene-GreenCheck").node();
        check.setPlace(fixed({40, 40}, {-6, -6}, {1, 1}, {1, 1}));
        addLabel(node(), "ReadyLabel", "Ready", fixed({130, 40}, {0, 34}, {.5f, 0}), {.size = 26});
        return;
    }
    Node& counter = addFrame(node(), "CounterBackground", "CollectionsDialog-CounterBackground").node();
    counter.setPlace(fixed(counter.size(), {4, 6}, {1, 1}, {1, 1}));
    // Owned before needed: 3 of 5 reads "3/5".
    addLabel(counter, "CountLabel", std::to_string(item.owned) + "/" + std::to_string(item.needed),
             filling(6, 2, 6, 3), {.font = "number", .size = 20, .fits = true});
}

void CollectionResourceBox::setTakingTaps(bool on) {
    for (const auto& button : {askButton_, buyButton_})
        if (button) button->setInteractable(on);
}
