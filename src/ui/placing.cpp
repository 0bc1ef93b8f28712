#include "ui/placing.h"

#include "core/ui_utils.h"

Image& addFrame(Node& parent, std::string name, const std::string& frame) {
    Image& image = UIUtils::createImageWithFile(&parent, frame);
    image.node().setName(std::move(name));
    return image;
}

Button& addFrameButton(Node& parent, std::string name, const std::string& key,
                       std::function<void()> clicked) {
    Button& button = UIUtils::createButton(&parent, key);
    button.node().setName(std::move(name));
    button.clicked.subscribe(button, std::move(clicked));
    return button;
}

Text& addLabel(Node& parent, std::string name, std::string text, const Place& place, const Lettering& how) {
    constexpr int smallest = 16;
    Text& label = addText(parent, std::move(name), std::move(text), place, how);
    label.setFontSize(std::max(how.size, smallest));
    if (how.fits) {
        label.bestFitFrom = smallest;
        label.bestFitTo = std::max(how.size, smallest);
    }
    return label;
}
