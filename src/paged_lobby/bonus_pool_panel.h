#pragma once
// A classic machine's bonus pool on its screen: the chips in it, the time left, and one slot for each reel's
// symbol. Seen only while the pool runs. Its machine calls `update` when the pool has changed.
#include <array>
#include <vector>

#include "core/common.h"
#include "engine/component.h"

namespace UI {

class BonusPool : public Component {
public:
    // Without `icons` those of the machine's sheet: its prefix + "-bonus-icon-0" and on.
    static BonusPool& bonusPoolWithSlotMachineIndex(Node& parent, int slotMachineIndex,
                                                    const std::vector<Sprite>& icons = {});
    void update();
    void updateBonusPoolChips();
    Vec2 positionOfBonusPoolSymbolWithReelIndex(int reelIndex) const;  // in the world

private:
    using Component::update;
    void build(const std::vector<Sprite>& icons);
    void updateBonusPoolSymbols();
    int slotMachineIndex_ = 0;
    Weak<Node> panel_;
    Weak<Text> counter_, timer_;
    std::array<Weak<Image>, Common::REELS> symbols_;
};

}  // namespace UI
