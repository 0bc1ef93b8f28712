#pragma once
// Labels that show numbers and count them up.
#include <string>

#include "core/common.h"
#include "core/count_up.h"

// Writes with pictures, one for each character: the frames folder + "/7", "/dollar", "/comma", "/period".
// Characters without a picture are left out; a folder without any of them writes in the game's own letters.
// The node is as wide as the text, its pivot in the middle.
class CustomLabel : public Component {
public:
    static CustomLabel& labelWithFolderPathForGlyphs(Node* parent, const std::string& folder);

    int slotMachineIndex = 0;  // some machines' pictures need another place
    void setFixedHeight(float height) { fixedHeight_ = height; }  // else: of the tallest picture
    void setText(const std::string& text);

    // A larger amount counts up when there is a duration; any other shows at once.
    void setCurrencyAmount(double amount, double duration = 0);
    void setNumberAmount(double amount, double duration = 0);  // without "$", from now on
    std::string formattedStringForCurrencyAmount(double amount) const;

private:
    Vec2 addGlyphs(const std::string& text);
    void writePlainly(const std::string& text);

    std::string folder_;
    float fixedHeight_ = 0;
    bool forceNoCurrencySign_ = false;
    Weak<CountUp> count_;
};

// An ordinary text around a number: "WIN: %@".
class IncrementingLabel : public Component {
public:
    static IncrementingLabel& create(Node* parent);

    Weak<Text> label;
    std::string labelFormat;
    FractionMode fractionMode = FractionMode::NEVER_SHOW_FRACTION;

    void setCurrentValue(double value);
    // A value that is not larger shows at once; `onIncrementComplete` follows only a count.
    void setTargetValue(double target, double seconds, std::function<void()> onIncrementComplete = {});

private:
    std::string format(double value) const;
    Weak<CountUp> count_;
};
