#pragma once
// One item of a collection in its dialog: picture, how many there are, and the ways to more.
#include <functional>

#include "engine/widgets.h"
#include "ui/collection_items.h"

class CollectionResourceBox : public Component {
public:
    static constexpr Vec2 size{156, 214};
    using OnTap = std::function<void(const CollectionItem&)>;
    static CollectionResourceBox& boxWithResourceID(Node& parent, const CollectionItem& item,
                                                    const OnTap& onAskClick, const OnTap& onBuyClick);
    // NOLINTBEGIN(bugprone-virtual-near-miss)
    void enable() { setTakingTaps(true); }
    void disable() { setTakingTaps(false); }
    // NOLINTEND(bugprone-virtual-near-miss)

private:
    void addCount(const CollectionItem& item);
    void setTakingTaps(bool on);
    Weak<Button> askButton_, buyButton_;  // none when nothing is missing; only friends can be asked
};
