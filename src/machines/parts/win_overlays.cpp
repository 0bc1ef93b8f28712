#include "machines/parts/win_overlays.h"

#include "core/count_up.h"
#include "core/screen_parts.h"
#include "engine/routine.h"
#include "engine/templates.h"
#include "engine/tween.h"
#include "machines/parts/coin_shower.h"

namespace {

constexpr double fadeSeconds = .3;

// What every celebration is made of: shade, turning rays, coins, and before them what is to be read.
struct Stagecraft {
    Node& centre;
    GroupFader& fader;
};
Stagecraft addStagecraft(Node& root, const Sprite& rays, int coins) {
    auto& fader = add<GroupFader>(root);
    fader.alpha = 0;
    tweenGroupAlpha(fader, 1, {.seconds = .2});
    addBox(root, "Dim", Colour{.03f, 0, .1f, .55f}, filling(-400, -400, -400, -400));
    Image& turning =
        add<Image>(Node::create("Rays", &root, fixed({860, 860}, {0, 20})), rays ? rays : kitSprite("rays"));
    turning.colour = Colour::hex(0xffe07a, .5f);
    tweenRotationBy(turning.node(), -60, {.seconds = 6, .ease = Ease::linear});
    if (coins > 0) {
        Node& shower = Node::create("Coins", &root, filling());
        add<CoinShower>(shower).pieces = coins;
    }
    return {Node::create("Centre", &root, fixed({800, 400}, {0, 20})), fader};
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
}

Node& celebrate(Node& parent, const WinCelebration& win) {
    Node& root = Node::create("WinOverlay", &parent, filling());
    const Stagecraft stage = addStagecraft(root, win.rays, win.coins);
    Node& title = Node::create("WinTitle", &stage.centre, fixed({760, 200}, {0, 70}));
    if (win.title) {
        add<Image>(title, win.title).keepsAspect = true;
    } else {
        add<Text>(title, win.words, "title", 110).bestFitTo = 110;
    }
    popIn(title);
    if (win.amount > 0) {
        Text& amount = addText(stage.centre, "WinAmount", "", fixed({760, 110}, {0, -86}),
                               {.font = "number", .size = 92, .fits = true});
        CountUp::on(amount).show(0);
        CountUp::on(amount).countTo(win.amount, win.seconds * .6);
        popIn(amount.node());
    }
    after(stage.fader, win.seconds, [overlay = Weak(root)] { endCelebration(overlay); });
    return root;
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

template <class Win>
void buildAmountWin(Node& root, const std::string& words) {
    auto& win = add<Win>(root);
    const Stagecraft stage = addStagecraft(root, {}, 70);
    addWords(stage.centre, words, 80);
    win.winAmount = addText(stage.centre, "WinAmount", "", fixed({760, 100}, {0, -70}),
                            {.font = "number", .size = 84, .fits = true});
}

void buildOfAKind(Node& root) {
    auto& win = add<OfAKindWinVFX>(root);
    const Stagecraft stage = addStagecraft(root, {}, 40);
    win.fourOfAKind = {addWords(stage.centre, "4 OF A KIND")};
    win.fiveOfAKind = {addWords(stage.centre, "5 OF A KIND")};
}

void buildScatterWin(Node& root) {
    add<ScatterWinVFX>(root);
    addWords(addStagecraft(root, {}, 40).centre, "FREE SPINS");
}

}  // namespace

void registerWinOverlays() {
    const auto add = [](const std::string& name, auto build) {
        registerTemplate("Prefabs/VFX/" + name, [build](Node& root, const Json&) {
            root.setPlace(filling());
            build(root);
        });
    };
    add("BigWinVFX", [](Node& root) { buildAmountWin<BigWinVFX>(root, "BIG WIN"); });
    add("JackpotWinVFX", [](Node& root) { buildAmountWin<JackpotWinVFX>(root, "JACKPOT"); });
    add("OfAKindWinVFX", buildOfAKind);
    add("ScatterWinVFX", buildScatterWin);
}
