#pragma once
// Two-state controls of the code-built screens. Neither stores anything: its owner does, in its callback.
#include <functional>
#include <string>

#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/routine.h"
#include "engine/widgets.h"

// A box with a tick, of the frames imageName + "-bg" and "-checked". Unticked at first.
class Checkbox : public Component {
public:
    static Checkbox& checkboxWithImageName(Node& parent, const std::string& imageName,
                                           std::function<void(Checkbox&)> onClick);
    bool isChecked() const { return checkedImage_->node().isActive(); }
    void setChecked(bool toChecked) {
        setActive(checkedImage_->node(), toChecked);
    }  // `onClick` isn't called
    void toggleCheckBox();

private:
    std::function<void(Checkbox&)> onClick_;
    Weak<Image> checkedImage_;
};

// A knob on a track; behind it a strip with both words slides under a window. Frames: imageName + "-bg",
// "-mask",
// "-fg" and "-slider".
class SlidingToggleButton : public Component {
public:
    struct Words {
        std::string enabled = "ON", disabled = "OFF";
    };
    using OnToggle = std::function<void(SlidingToggleButton&)>;
    static SlidingToggleButton& buttonWithImageName(Node& parent, const std::string& imageName,
                                                    const Words& words, bool enabled, OnToggle onToggle);

    // Without callback and sound.
    // NOLINTBEGIN(bugprone-virtual-near-miss)
    void enable() { setEnabledAtOnce(true); }
    void disable() { setEnabledAtOnce(false); }
    // NOLINTEND(bugprone-virtual-near-miss)
    void enableWithAnimation() { slideTo(true); }
    void disableWithAnimation() { slideTo(false); }
    bool isEnabled() const { return enabled_; }
    void onTouchUp();

protected:
    void disabled() override { drawSliderAtPosition(enabled_); }  // a slide under way ends

private:
    void build(const std::string& imageName, const Words& words);
    void setEnabledAtOnce(bool on);
    void slideTo(bool on);
    Routine moveSlider();
    void drawSliderAtPosition(float position);  // 0 off, 1 on

    OnToggle onToggle_;
    Weak<Node> strip_, knob_;
    bool enabled_ = false;
    float position_ = 0;
    RoutineHandle sliding_;
};
