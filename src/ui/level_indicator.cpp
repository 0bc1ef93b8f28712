#include "ui/level_indicator.h"

#include "core/ui_utils.h"
#include "data/player_collections.h"
#include "ui/placing.h"

LevelIndicator& LevelIndicator::levelIndicatorWithSlotMachineIndex(Node& parent, int slotMachineIndex,
                                                                   float starSpacing) {
    Node& node = cornerNode(&parent, "LevelIndicator");
    auto& indicator = add<LevelIndicator>(node);
    indicator.slotMachineIndex_ = slotMachineIndex;
    for (std::size_t i = 0; i < indicator.stars_.size(); ++i) {
        Image& star = addFrame(node, "Star", "CommonScene-GreyStar");
        star.node().setSize(Vec2{1, 1} * starSpacing * 1.2f);
        putAt(star.node(), {static_cast<float>(i) * starSpacing, 0});
        indicator.stars_[i] = star;
    }
    node.setSize({5 * starSpacing, indicator.stars_[0]->node().size().y});
    indicator.update();
    return indicator;
}

void LevelIndicator::update() {
    const int level = PlayerCollections::instance().levelForSlotMachine(slotMachineIndex_);
    for (int i = 0; i < static_cast<int>(stars_.size()); ++i) {
        const char* frame = i < level ? "CommonScene-GoldStar" : "CommonScene-GreyStar";
        stars_[static_cast<std::size_t>(i)]->setSprite(UIUtils::getKeySprite(frame));
    }
}
