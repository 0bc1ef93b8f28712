#include "ui/pane.h"

#include "ui/placing.h"

Node& Pane::makeCanvas() {
    Canvas& canvas = UIUtils::createCanvas(false, CanvasOrder::pane, true);
    canvas.layer = Canvas::Layer::overlay;
    canvas.node().setName("paneCanvas");
    return canvas.node();
}

void Pane::created() {
    Image& shade = addBox(node(), "Panel", Colour{0, 0, 0, .1f}, filling(-2000, -2000, -2000, -2000));
    shade.takesTaps = true;
    panel = shade.node();
    holder = Node::create("Pane", panel.get(), fixed({1024, 768}));
    popIn(*holder);
    onBackKey(*this, [this] { return onExit(), true; });
}

void Pane::onExit() { closeWindow(node()); }

void Pane::initWithBgSpriteFrameName(const std::string& bgImageName) {
    if (bgImageName.empty()) return;
    Image& picture = addFrame(*holder, "BgImage", bgImageName);
    holder->setSize(picture.node().size());
    bgImage = picture;
}

DebugPane& DebugPane::paneWithDebugButtonLabels(const std::vector<std::string>& labels,
                                                std::function<void(const std::string&)> callback) {
    auto& pane = open<DebugPane>();
    pane.callback_ = std::move(callback);
    pane.initWithBgSpriteFrameName("dialog_bkg");
    pane.holder->setName("DebugPane");
    pane.holder->setSize({1004, 700});
    pane.bgImage->node().setPlace(filling());
    Button& close =
        addFrameButton(*pane.holder, "closeButton", "DebugPane-CloseButton", [&pane] { pane.onExit(); });
    const Vec2 size = close.node().size();
    close.node().setPlace(fixed(size, {-size.x / 4, 0}, {1, 1}, {.5f, .5f}));
    for (int i = 0; i < static_cast<int>(labels.size()); ++i)
        pane.addTestButton(i, labels[static_cast<std::size_t>(i)]);
    return pane;
}

void DebugPane::addTestButton(int index, const std::string& label) {
    Button& button = addFrameButton(*holder, label, "DebugPane-DebugButton", [this, label] {
        if (callback_) callback_(label);
        onExit();
    });
    const Vec2 pitch = button.node().size() + Vec2{10, 10};
    const Vec2 place(static_cast<float>(index % MAX_DEBUG_BUTTON_COLUMNS),
                     static_cast<float>(index / MAX_DEBUG_BUTTON_COLUMNS));
    putAt(button.node(), {40 + place.x * pitch.x, -95 - place.y * pitch.y});
    addLabel(button.node(), "debugButtonLabel", label, filling(10, 4, 10, 8),
             {.size = 20, .fits = true, .wraps = true});
}
