#include "paged_lobby/bars.h"

#include <algorithm>

#include "core/ui_utils.h"
#include "ui/placing.h"

namespace UI {

ProgressBar& ProgressBar::progressBarWithBgImageName(Node& parent, const std::string& bgImageName,
                                                     const std::string& barFillImageName,
                                                     const std::string& barCapImageName, float barStartX,
                                                     float barEndX) {
    Node& node = cornerNode(&parent, "progressBar");
    auto& bar = add<ProgressBar>(node);
    Node& back = addFrame(node, "BGImage", bgImageName).node();
    Image& fill = addFrame(node, "BarFillImage", barFillImageName);
    Image& cap = addFrame(node, "BarCapImage", barCapImageName);
    bar.fill_ = fill;
    bar.cap_ = cap;
    bar.startX_ = barStartX;
    bar.endX_ = barEndX;
    const float height = std::max(back.size().y, fill.node().size().y);
    node.setSize({back.size().x, height});
    putAt(back, {0, (back.size().y - height) / 2});
    putAt(fill.node(), {barStartX, (fill.node().size().y - height) / 2});
    bar.setValue(0, 0, 1);
    return bar;
}

ProgressBar& ProgressBar::progressBarWithPercentage(Node& parent, const std::string& imageName) {
    Node& node = cornerNode(&parent, "progressBar");
    auto& bar = add<ProgressBar>(node);
    node.setSize(addFrame(node, "BG", imageName + "-bg").node().size());
    bar.fill_ = addFrame(node, "BarFillImage", imageName + "-fg");
    bar.setPercentage(0);
    return bar;
}

void ProgressBar::setValue(double value, double minValue, double maxValue) {
    const double span = maxValue - minValue;
    const double part = span > 0 ? std::clamp((value - minValue) / span, 0., 1.) : 1;
    const float width = static_cast<float>(part) * (endX_ - startX_);
    Node& fill = fill_->node();
    fill.setSize({width, fill.size().y});
    setActive(fill, width > 0);
    Node& cap = cap_->node();
    putAt(cap, {startX_ + width, (cap.size().y - node().size().y) / 2});
}

void ProgressBar::setPercentage(double part) { fill_->fill = static_cast<float>(std::clamp(part, 0., 1.)); }

}  // namespace UI

ProgressMeter& ProgressMeter::progressMeterWithValue(Node& parent, int value,
                                                     const std::string& imageNamePrefix) {
    Node& node = cornerNode(&parent, "progressMeter");
    auto& meter = add<ProgressMeter>(node);
    meter.prefix_ = imageNamePrefix;
    Image& picture = addFrame(node, "MeterImage", imageNamePrefix + "-" + std::to_string(value));
    meter.picture_ = picture;
    node.setSize(picture.node().size());
    return meter;
}

void ProgressMeter::setValue(int value) {
    picture_->setSprite(UIUtils::getKeySprite(prefix_ + "-" + std::to_string(value)));
}
