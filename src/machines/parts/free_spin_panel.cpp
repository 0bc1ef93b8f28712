#include "machines/parts/free_spin_panel.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "base/number_text.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "engine/clock.h"
#include "engine/tween.h"
#include "fx/visual_effect_manager.h"

class CirclingStars : public Component {
public:
    void add(int places) {
        const int place = static_cast<int>(stars_.size());
        if (place >= places) return;
        Image& star = addPicture(node(), "Star", "star", fixed({78, 78}));
        star.node().setScale(0);
        stars_.push_back({star.node(), 90 - 360 * static_cast<float>(place) / static_cast<float>(places)});
    }
    void clear() {
        for (const Star& star : stars_) destroy(star.node);
        stars_.clear();
        areLeaving_ = false;
    }
    void flyTo(const Node& goal) {
        areLeaving_ = true;
        const Vec2 end = middleOf(goal, node());
        double delay = 0;
        for (const Star& star : stars_) {
            tweenAnchored(*star.node, end, {.seconds = .3, .ease = Ease::quadIn, .delay = delay});
            tweenScale(*star.node, {.4f, .4f}, {.seconds = .3, .ease = Ease::quadIn, .delay = delay});
            delay += .18 / static_cast<double>(stars_.size());
        }
    }

protected:
    void update(double seconds) override {
        if (areLeaving_) return;
        for (Star& star : stars_) {
            star.age = std::min(1.f, star.age + static_cast<float>(seconds) * 4);
            star.angle -= static_cast<float>(seconds) * 50;
            const float out = eased(Ease::backOut, star.age),
                        turn = star.angle * std::numbers::pi_v<float> / 180;
            star.node->setAnchoredPosition(
                {358 * out * rounded(std::cos(turn)), 214 * out * rounded(std::sin(turn))});
            star.node->setScale(out);
            star.node->setRotation(2 * star.angle);
        }
    }

private:
    // Along a panel with round corners.
    static float rounded(float part) { return std::copysign(std::pow(std::abs(part), .6f), part); }
    struct Star {
        Weak<Node> node;
        float angle, age = 0;
    };
    std::vector<Star> stars_;
    bool areLeaving_ = false;
};

void FreeSpinCounterAndRewards::setPanelActive(bool shouldActivate) {
    if (shouldActivate) {
        shownAt_ = time();
        isAnswered_ = false;
        if (!node().isActive()) enter();
    }
    shouldActivate ? setActive(node(), true) : hideWindow(node());
    if (!shouldActivate) stop(counting_);
}

// On the lower edge, below what the panel says.
void FreeSpinCounterAndRewards::giveButton(const std::string& name, const std::string& caption) {
    button_ = addButton(node(), name, "green", caption, fixed({240, 74}, {0, -16}, {.5f, 0}), 40);
    button_->clicked.subscribe(*this, [this] {
        playSoundEffect("Sounds/generic_button");
        isAnswered_ = true;
    });
}
void FreeSpinCounterAndRewards::offerButton(bool isOffered) {
    if (button_) setActive(button_->node(), isOffered);
}
bool FreeSpinCounterAndRewards::isSeen() const {
    if (button_ && button_->node().isActive()) return isAnswered_;
    return time() >= shownAt_ + shownSeconds - 1e-6;
}

void FreeSpinCounterAndRewards::enter() {
    node().setScale(1);
    if (!behind_) return popIn(node());
    constexpr double seconds = .24;
    const bool isTotal = shown_.starts_with('$');
    Image& dim = *get<Image>(*node().childNamed("Dim"));
    const float dark = .55f;
    dim.colour.alpha = 0;
    tweenAlpha(dim, dark, {.seconds = .2});
    node().setAnchoredPosition({0, isTotal ? -560.f : 560.f});
    tweenAnchoredY(node(), 0, {.seconds = seconds, .ease = isTotal ? Ease::backOut : Ease::quadIn});
    for (Node* old : behind_->children()) destroy(old);
    if (!isTotal) {
        after(*this, seconds, [this] { punchScale(node(), {.04f, -.08f}, .45, 2); });
        playEffect("free_spins_light", *behind_).loops = true;
    } else if (shown_ != "$0") {
        playEffect("free_spins_total", *behind_);
        after(*this, seconds, [this] { punchScale(*panelDigitsContainer, {.35f, .35f}, .6, 2); });
    }
}

void FreeSpinCounterAndRewards::strike(const char* effect, float swelling) {
    punchScale(*panelDigitsContainer, {swelling, swelling}, .4, 2);
    if (effect && behind_) playEffect(effect, *behind_);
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
    if (stars_) stars_->clear();
    counting_ = start(*this, count(totalSpinCount, freeSpinsCount, std::move(onComplete)));
}

constexpr int mostStars = 16;
constexpr double longestCount = 1.5;  // so that the last number can be read
constexpr double starsLeaveFor = .5;

// Two digits show both from the start: 00, 01, ... Hundreds are not counted, that would take too long.
Routine FreeSpinCounterAndRewards::count(int total, int to, std::function<void(int)> onComplete) {
    if (to > 99) {
        show(std::to_string(to));
    } else {
        const double step = std::min(incrementDelaySecs, longestCount / (to + 1));
        for (int value = 0; value <= to; ++value) {
            show(to > 9 && value < 10 ? "0" + std::to_string(value) : std::to_string(value));
            if (stars_ && value > 0) stars_->add(std::min(to, mostStars));
            if (value == to) strike("free_spins_last", .35f);
            co_await wait(isAnswered_ ? 0 : step);
        }
    }
    const bool waitsForAnswer = button_ && button_->node().isActive();
    const double leavesAt = shownAt_ + shownSeconds - starsLeaveFor;
    co_await until([=, this] { return waitsForAnswer ? isAnswered_ : time() >= leavesAt; });
    if (stars_ && counter) stars_->flyTo(*counter);
    co_await wait(starsLeaveFor);
    if (onComplete) onComplete(total);
}

void FreeSpinCounterAndRewards::setSpinsCountwithoutAnimation(int freeSpinsCount,
                                                              const std::vector<Sprite>& digits) {
    stop(counting_);
    digits_ = digits;
    if (shown_ != std::to_string(freeSpinsCount)) strike(nullptr, .2f);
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
    hasArt ? showPictures(number) : showLettering(number);
}

void FreeSpinCounterAndRewards::showLettering(const std::string& number) {
    const int size = static_cast<int>(panelDigitsContainer->size().y * .9f);
    const bool isMoney = number[0] == '$';
    addText(*panelDigitsContainer, "Number",
            isMoney ? "$" + grouped(parseNumber(number.substr(1)).value_or(0)) : number, filling(),
            {.font = "number", .size = size, .fits = true});
}

void FreeSpinCounterAndRewards::showPictures(const std::string& number) {
    constexpr float pitch = .86f;  // their outlines overlap
    std::vector<const Sprite*> pictures;
    float width = 0;
    for (const char sign : number) {
        pictures.push_back(sign == '$' ? &dollar_ : &digits_[static_cast<std::size_t>(sign - '0')]);
        width += pictures.back()->size().x * pitch;
    }
    // The machine's digits have no comma: the game's own stands between the thousands.
    const float gap = digits_.front().size().x * .42f;
    const std::size_t digitCount = number.size() - (number[0] == '$');
    width += gap * static_cast<float>((digitCount - 1) / 3);
    const Vec2 room = panelDigitsContainer->size();
    const float largest = number[0] == '$' ? 1.25f : 1;  // what counts keeps the size of its pictures
    const float scale = std::min({largest, room.x / width, room.y / digits_.front().size().y});
    float x = -width * scale / 2;
    for (std::size_t i = 0; i < pictures.size(); ++i) {
        const Sprite* picture = pictures[i];
        const std::size_t left = pictures.size() - i;
        if (left % 3 == 0 && left < digitCount) {
            const float height = digits_.front().size().y * scale;
            addText(*panelDigitsContainer, "Comma", ",",
                    fixed({height, height}, {x + gap * scale / 2, height * .04f}),
                    {.font = "number", .size = static_cast<int>(height * .85f)});
            x += gap * scale;
        }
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
    auto& panel = add<FreeSpinCounterAndRewards>(node);
    if (isDialog) {
        panel.behind_ = Node::create("Light", &node, filling());
        panel.stars_ = add<CirclingStars>(Node::create("Stars", &node, filling()));
    }
    Image& background = addPicture(node, "Background", "panel", filling());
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
