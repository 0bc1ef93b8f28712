#include "machines/parts/win_overlays.h"

#include "core/screen_parts.h"
#include "engine/routine.h"
#include "engine/templates.h"
#include "engine/tween.h"
#include "fx/visual_effect_manager.h"

namespace {

constexpr double fadeSeconds = .3;

void fadeIn(Node& root) {
    auto& fader = add<GroupFader>(root);
    fader.alpha = 0;
    tweenGroupAlpha(fader, 1, {.seconds = .2});
}

// Another light, and where to put what is to be read.
Node& addStage(Node& root, std::initializer_list<const char*> effects) {
    fadeIn(root);
    for (const char* name : effects) playEffect(name, root).loops = true;
    return Node::create("Centre", &root, fixed({800, 400}));
}

// One letter after the other hops in.
Node& addWords(Node& parent, const std::string& words, float y, double delay = .1) {
    constexpr float width = 940;
    const Lettering look{.font = "title", .size = 150};
    Node& title = Node::create(words, &parent, fixed({width, 160}, {0, y}));
    Text& ruler = addText(title, "Ruler", words, filling(), look);
    const auto widthOf = [&ruler](const std::string& text) {
        ruler.setText(text);
        return ruler.preferredSize().x;
    };
    const float whole = widthOf(words);
    for (std::size_t i = 0; i < words.size(); ++i) {
        if (words[i] == ' ') continue;
        const std::string letter = words.substr(i, 1);
        const float x = widthOf(words.substr(0, i + 1)) - widthOf(letter) / 2 - whole / 2;
        Text& text = addText(title, "Letter", letter, fixed({200, 200}, {x, -60}), look);
        const double start = delay + .025 * static_cast<double>(i);
        text.colour.alpha = 0;
        tweenAlpha(text, 1, {.seconds = .05, .delay = start});
        Node& place = text.node();
        place.setScale(.15f);
        tweenScale(place, {1, 1}, {.seconds = .3, .ease = Ease::backOut, .delay = start});
        tweenAnchoredY(place, 0, {.seconds = .34, .ease = Ease::backOut, .delay = start});
    }
    destroy(ruler.node());
    title.setScale(std::min(1.f, width / whole));
    return title;
}

}  // namespace

Node& celebrate(Node& parent, const WinAmounts& amounts) {
    Node& root = Node::create("WinOverlay", &parent, filling());
    fadeIn(root);
    add<WinLadder>(root, amounts);
    return root;
}

bool hurryCelebration(const Weak<Node>& overlay) {
    auto* ladder = overlay ? get<WinLadder>(*overlay) : nullptr;
    return ladder && ladder->jumpToEnd();
}

void endCelebration(const Weak<Node>& overlay) {
    if (!overlay || overlay->name() == "WinOverlay leaving") return;
    overlay->setName("WinOverlay leaving");
    tweenGroupAlpha(*get<GroupFader>(*overlay), 0,
                    {.seconds = fadeSeconds, .done = [overlay] { destroy(overlay); }});
}

void VFX::InitVFX(std::function<void()> onComplete, double duration) {
    onAnimationComplete = std::move(onComplete);
    after(*this, duration, [this] { AnimationComplete(); });
}
void VFX::AnimationComplete() {
    if (std::exchange(completed_, true)) return;
    const auto done = std::move(onAnimationComplete);
    if (done) done();
}

void BigWinVFX::Init(std::function<void()> onComplete, const std::string& amount) {
    InitVFX(std::move(onComplete), 1);
    winAmount->setText(amount);
}
void OfAKindWinVFX::Init(std::function<void()> onComplete, bool isFourKindOfWin) {
    InitVFX(std::move(onComplete), 1);
    for (const auto& part : fourOfAKind) setActive(part.get(), isFourKindOfWin);
    for (const auto& part : fiveOfAKind) setActive(part.get(), !isFourKindOfWin);
    playEffect(isFourKindOfWin ? "kind_four" : "kind_five", node()).holder().moveTo(1);  // behind the words
}
void OfAKindWinVFX::gather(const std::vector<Symbol>& symbols) {
    constexpr float pitch = 172, y = -70;
    Node& row = Node::create("Row", &node(), filling());
    for (std::size_t i = 0; i < symbols.size(); ++i) {
        const auto& [cell, picture] = symbols[i];
        Node& copy = Node::create("Symbol", &row, fixed(cell->size(), middleOf(*cell, row)));
        add<Image>(copy, picture).keepsAspect = true;
        const float place = static_cast<float>(i) - static_cast<float>(symbols.size() - 1) / 2;
        const double delay = .12 * static_cast<double>(i);
        tweenAnchored(copy, {place * pitch, y}, {.seconds = .36, .ease = Ease::quadInOut, .delay = delay});
        after(*this, delay + .36, [copy = Weak(copy)] {
            if (copy) punchScale(*copy, {.2f, .2f}, .5);
        });
    }
}
void ScatterWinVFX::Init(std::function<void()> onComplete, int freeSpins) {
    InitVFX(std::move(onComplete), 1);
    addWords(*node().childNamed("Centre"), std::to_string(freeSpins) + " FREE SPINS", 40);
}

// ---- How they look

namespace {

void buildBigWin(Node& root) {
    auto& win = add<BigWinVFX>(root);
    Node& centre = addStage(root, {"win_big_light", "win_big_coins"});
    addWords(centre, "BIG WIN", 100);
    win.winAmount = addText(centre, "WinAmount", "", fixed({760, 100}, {0, -50}),
                            {.font = "number", .size = 84, .fits = true});
}

void buildOfAKind(Node& root) {
    auto& win = add<OfAKindWinVFX>(root);
    Node& centre = addStage(root, {"kind_light"});
    win.fourOfAKind = {addWords(centre, "4 OF A KIND", 110)};
    win.fiveOfAKind = {addWords(centre, "5 OF A KIND", 110)};
}

void buildScatterWin(Node& root) {
    add<ScatterWinVFX>(root);
    addStage(root, {});
    playEffect("free_spins", root).holder().moveTo(0);
}

}  // namespace

void registerWinOverlays() {
    const auto add = [](const std::string& name, auto build) {
        registerTemplate("Prefabs/VFX/" + name, [build](Node& root, const Json&) {
            root.setPlace(filling());
            build(root);
        });
    };
    add("BigWinVFX", buildBigWin);
    add("OfAKindWinVFX", buildOfAKind);
    add("ScatterWinVFX", buildScatterWin);
}
