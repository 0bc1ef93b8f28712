#pragma once
// A panel over the whole screen that is built in code: a canvas of its own, a light shade that swallows taps,
// and in the middle a holder of 1024 x 768 for what a subclass adds. The canvas owns the pane; `onExit`
// and the back key close both.
#include <concepts>
#include <functional>
#include <string>
#include <vector>

#include "core/ui_utils.h"

class Pane : public Component {
public:
    template <std::derived_from<Pane> Kind>
    static Kind& open() {
        return add<Kind>(makeCanvas());
    }

    Weak<Node> panel, holder;
    Weak<Image> bgImage;

    // The holder takes the picture's size. An empty name changes nothing.
    void initWithBgSpriteFrameName(const std::string& bgImageName);
    void initWithBgImageName(const std::string& bgImageName) { initWithBgSpriteFrameName(bgImageName); }
    void onExit();

protected:
    void created() override;

private:
    static Node& makeCanvas();
};

// One button for each name of a machine's tests.
class DebugPane : public Pane {
public:
    static constexpr int MAX_DEBUG_BUTTON_COLUMNS = 5;
    static DebugPane& paneWithDebugButtonLabels(const std::vector<std::string>& labels,
                                                std::function<void(const std::string&)> callback);

private:
    void addTestButton(int index, const std::string& label);
    std::function<void(const std::string&)> callback_;
};
