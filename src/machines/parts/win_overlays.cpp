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

// What every celebration is made of: another light, coins. Answers where to put what is to be read.
Node& addStagecraft(Node& root) {
    fadeIn(root);
    for (const char* name : {"win_big_light", "win_big_coins"}) playEffect(name, root).loops = true;
    return Node::create("Centre", &root, fixed({800, 400}, {0, 20}));
}

void popIn(Node& node) {
    node.setScale(.2f);
    tweenScale(node, {1, 1}, {.seconds = .45, .ease = Ease::backOut, .delay = .05});
}

}  // namespace

void prepareCelebrations() {
    for (const char* name : {"rays", "coin", "confetti_1", "confetti_2", "confetti_3", "confetti_4",
                             "button_red", "button_red_pressed", "button_grey", "panel", "star"}) {
        kitSprite(name);
    }
    prepareEffects({"symbol_win", "level_up"});
    prepareWinLadder();
}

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
}
void ScatterWinVFX::Init(std::function<void()> onComplete) { InitVFX(std::move(onComplete), 1); }

// ---- How they look

namespace {

Node& addWords(Node& parent, const std::string& words, float y = 40) {
    Node& title =
        addText(parent, words, words, fixed({900, 160}, {0, y}), {.font = "title", .size = 110, .fits = true})
            .node();
    popIn(title);
    return title;
}

void buildBigWin(Node& root) {
    auto& win = add<BigWinVFX>(root);
    Node& centre = addStagecraft(root);
    addWords(centre, "BIG WIN", 80);
    win.winAmount = addText(centre, "WinAmount", "", fixed({760, 100}, {0, -70}),
                            {.font = "number", .size = 84, .fits = true});
}

void buildOfAKind(Node& root) {
    auto& win = add<OfAKindWinVFX>(root);
    Node& centre = addStagecraft(root);
    win.fourOfAKind = {addWords(centre, "4 OF A KIND")};
    win.fiveOfAKind = {addWords(centre, "5 OF A KIND")};
}

void buildScatterWin(Node& root) {
    add<ScatterWinVFX>(root);
    addWords(addStagecraft(root), "FREE SPINS");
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
