#include "machines/parts/free_spin_panel.h"

#include <algorithm>
#include <cmath>

#include "base/number_text.h"
#include "core/screen_parts.h"
#include "engine/tween.h"

void FreeSpinCounterAndRewards::setPanelActive(bool shouldActivate) {
    if (shouldActivate && !node().isActive()) {
        node().setScale(.6f);
        tweenScale(node(), {1, 1}, {.seconds = .3, .ease = Ease::backOut});
    }
    shouldActivate ? setActive(node(), true) : hideWindow(node());
    if (!shouldActivate) stop(counting_);
}

void FreeSpinCounterAndRewards::updateBG(const Sprite& background, const std::string& heading) {
    panelBG->setSprite(background ? background : kitSprite("panel"));
    Node* words = node().childNamed("Heading");
    get<Text>(*words)->setText(background ? "" : heading);
}

void FreeSpinCounterAndRewards::countToSpinsWithAnimation(int totalSpinCount, int freeSpinsCount,
                                                          const std::vector<Sprite>& digits,
                                                          std::function<void(int)> onComplete) {
    digits_ = digits;
    stop(counting_);
    counting_ = start(*this, count(totalSpinCount, freeSpinsCount, std::move(onComplete)));
}

// Two digits show both from the start: 00, 01, ... Hundreds are not counted, that would take too long.
Routine FreeSpinCounterAndRewards::count(int total, int to, std::function<void(int)> onComplete) {
    if (to > 99) {
        show(std::to_string(to));
    } else {
        for (int value = 0; value <= to; ++value) {
            show(to > 9 && value < 10 ? "0" + std::to_string(value) : std::to_string(value));
            co_await wait(incrementDelaySecs);
        }
    }
    co_await wait(freeSpinStartDelaySecs);
    if (onComplete) onComplete(total);
}

void FreeSpinCounterAndRewards::setSpinsCountwithoutAnimation(int freeSpinsCount,
                                                              const std::vector<Sprite>& digits) {
    stop(counting_);
    digits_ = digits;
    show(std::to_string(freeSpinsCount));
}

void FreeSpinCounterAndRewards::setTotalFreeSpinRewards(double freeSpinsRewards,
                                                        const std::vector<Sprite>& digits) {
    digits_ = digits;
    show("$" + plainNumber(std::trunc(freeSpinsRewards)));
}

void FreeSpinCounterAndRewards::show(const std::string& number) {
    shown_ = number;
    for (Node* old : panelDigitsContainer->children()) destroy(old);
    const bool hasArt = digits_.size() == 10 && digits_.front() && (number[0] != '$' || dollar_);
    if (!hasArt) {
        const int size = static_cast<int>(panelDigitsContainer->size().y * .9f);
        const bool isMoney = number[0] == '$';
        addText(*panelDigitsContainer, "Number",
                isMoney ? "$" + grouped(parseNumber(number.substr(1)).value_or(0)) : number, filling(),
                {.font = "number", .size = size, .fits = true});
        return;
    }
    constexpr float pitch = .86f;  // their outlines overlap
    std::vector<const Sprite*> pictures;
    float width = 0;
    for (const char sign : number) {
        pictures.push_back(sign == '$' ? &dollar_ : &digits_[static_cast<std::size_t>(sign - '0')]);
        width += pictures.back()->size().x * pitch;
    }
    // The machine's digits have no comma: a gap parts the thousands.
    const float gap = digits_.front().size().x * .3f;
    const std::size_t digitCount = number.size() - (number[0] == '$');
    width += gap * static_cast<float>((digitCount - 1) / 3);
    const Vec2 room = panelDigitsContainer->size();
    const float scale = std::min({1.f, room.x / width, room.y / digits_.front().size().y});
    float x = -width * scale / 2;
    for (std::size_t i = 0; i < pictures.size(); ++i) {
        const Sprite* picture = pictures[i];
        const std::size_t left = pictures.size() - i;
        if (left % 3 == 0 && left < digitCount) x += gap * scale;
        const Vec2 size = picture->size() * scale;
        const float step = size.x * pitch;
        add<Image>(Node::create("Digit", panelDigitsContainer.get(), fixed(size, {x + step / 2, 0})),
                   *picture);
        x += step;
    }
}

FreeSpinCounterAndRewards& addFreeSpinPanel(Node& parent, const std::string& name, const Place& place,
                                            bool isDialog) {
    Node& node = Node::create(name, &parent, place);
    if (isDialog) addBox(node, "Dim", Colour{.03f, 0, .1f, .55f}, filling(-1600, -1200, -1600, -1200));
    Image& background = addPicture(node, "Background", "panel", filling());
    auto& panel = add<FreeSpinCounterAndRewards>(node);
    panel.panelBG = background;
    const Vec2 size = place.sizeDelta;
    const float height = isDialog ? .4f : .5f, below = isDialog ? .02f : .14f;  // the heading
    panel.panelDigitsContainer =
        Node::create("Digits", &node, fixed({size.x * .84f, size.y * height}, {0, -size.y * below}));
    addText(node, "Heading", "", fixed({size.x * .8f, size.y * .2f}, {0, size.y * .3f}),
            {.font = "title", .size = static_cast<int>(std::max(size.y * .15f, 20.f)), .fits = true});
    setActive(node, false);
    return panel;
}
