#pragma once
// Bars and meters of the code-built screens.
#include <string>

#include "engine/graphics.h"
#include "engine/names.h"

namespace UI {

// Either a fill between two places with a cap at its end, or a picture that is uncovered from the left.
class ProgressBar : public Component {
public:
    static ProgressBar& progressBarWithBgImageName(Node& parent, const std::string& bgImageName,
                                                   const std::string& barFillImageName,
                                                   const std::string& barCapImageName, float barStartX,
                                                   float barEndX);
    // Of the frames imageName + "-bg" and "-fg"; empty at first.
    static ProgressBar& progressBarWithPercentage(Node& parent, const std::string& imageName);

    void setValue(double value, double minValue, double maxValue);  // no room between the two: full
    void setPercentage(double part);                                // 0 to 1

private:
    Weak<Image> fill_, cap_;
    float startX_ = 0, endX_ = 0;
};

}  // namespace UI

// Shows one picture for each value: prefix + "-3".
class ProgressMeter : public Component {
public:
    static ProgressMeter& progressMeterWithValue(Node& parent, int value, const std::string& imageNamePrefix);
    void setValue(int value);  // the picture keeps its size

private:
    std::string prefix_;
    Weak<Image> picture_;
};
