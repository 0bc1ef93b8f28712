#pragma once
// A machine's tile in the paged lobby: picture, lock or sale, bonus pool, badges for what goes on at the
// machine, and below it the jackpot's value, the player's level there or the download bar. The paged lobby
// places it and tells it when something has changed.
#include <array>
#include <functional>

#include "base/json.h"
#include "engine/component.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/routine.h"
#include "engine/widgets.h"

class LevelIndicator;

class SlotMachineSelector : public Component {
public:
    enum SelectorType { SLOT_MACHINE_SELECTOR, PLACEHOLDER_SELECTOR, LOCKED_SELECTOR };
    enum EventIcon { XP_EVENT_ICON, JACKPOT_EVENT_ICON, UNLOCK_EVENT_ICON, PARS_EVENT_ICON, EVENT_ICONS };
    struct Actions {
        std::function<void(int slotMachineIndex)> onSlotMachineClick, onUpgradeClick;
    };
    static constexpr Vec2 tileSize{164, 198};

    // A child of `parent` with its upper left corner at `place`. Index -1: an empty place, "coming soon".
    static SlotMachineSelector& create(Node& parent, SelectorType type, int slotMachineIndex, Actions actions,
                                       Vec2 place);

    int slotMachineIndex() const { return slotMachineIndex_; }
    void loadIcon();  // again, when a new one has arrived
    void update();
    void showProgressBar();
    void updateProgressBar(float percentDownloaded);
    void hideProgressBar();
    void updatePromoAndLiveOpsEventIcons();

private:
    using Component::update;
    void build();
    void buildMachineParts();
    void buildFooter();
    void showFooter(bool isLocked);
    float updateLiveOpsEventIcon(EventIcon slot, float x, const Json* event);

    SelectorType type_ = SLOT_MACHINE_SELECTOR;
    int slotMachineIndex_ = -1;
    Actions actions_;
    Weak<Button> button_, upgradeButton_;
    Weak<LevelIndicator> stars_;
    Weak<Node> jackpot_;
    Weak<Image> lock_, level_, bonusPool_, sale_, highStakes_, progress_, promo_;
    std::array<Weak<Image>, EVENT_ICONS> eventIcons_;
};
