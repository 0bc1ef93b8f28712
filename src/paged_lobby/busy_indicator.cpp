/*
 * Builds a small animated picture that its owner turns on and off, sized to the first frame and
 * hidden at the start.
 */
#include "paged_lobby/busy_indicator.h"

#include "paged_lobby/animated_sprite.h"
#include "ui/placing.h"

BusyIndicator& BusyIndicator::create(Node& parent) {
    Node& node = cornerNode(&parent, "BusyIndicator");
    auto& indicator = add<BusyIndicator>(node);
    Image& picture = addFrame(node, "BusyImage", "CommonScene-LoadingIcon-01");
    indicator.busyImage_ = picture;
    node.setSize(picture.node().size());
    const Animation turning = Animation::animationWithImageName("CommonScene-LoadingIcon-", 2, 12, .1);
    FrameCycle::on(picture, turning.frameNames, turning.frameDelay);
    // Only the picture is turned off; the indicator's own node stays active.
    indicator.hide();
    return indicator;
}
