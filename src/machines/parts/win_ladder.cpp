#include "machines/parts/win_ladder.h"

#include <algorithm>
#include <cmath>

#include "core/common.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "engine/routine.h"
#include "engine/tween.h"
#include "fx/visual_effect_manager.h"
#include "machines/parts/win_overlays.h"

namespace {

struct Step {
    std::string effect;  // "_on" goes on after it, "_light" behind it, "_coins" fly from its blow on
    const char* sound;
    double lasts, passedAfter;  // seconds from the start: when it is the last one, and when another follows
    double blow;  // seconds from its own start until its letters land: sound and coins wait for it
};
const std::vector<Step> steps{{"win_big", "Sounds/Big_Win", 4, 2.8, .15},
                              {"win_super", "Sounds/Super_Win", 7, 6, .2},
                              {"win_mega", "Sounds/Mega_Win", 12, 12, .6},
                              {"win_jackpot", "Sounds/jackpot_win", 11, 11, 1.5}};
constexpr int megaStep = 2, jackpotStep = 3;
constexpr double restSeconds = 1.5;  // with the whole amount
constexpr double riseSeconds = 1;    // while the count nears a mega win, its stage closes over the scene
constexpr double fadeSeconds = .12;

VQ_VisualEffect& replace(Weak<VQ_VisualEffect>& shown, VQ_VisualEffect& next) {
    if (shown) shown->destroyEffect();
    shown = next;
    return next;
}

// A blow turns the light.
void replaceLight(Weak<VQ_VisualEffect>& shown, VQ_VisualEffect& next) {
    if (shown) after(*shown, fadeSeconds, [&old = *shown] { old.destroyEffect(); });
    next.loops = true;
    auto& fader = add<GroupFader>(next.holder());
    fader.alpha = 0;
    tweenGroupAlpha(fader, 1, {.seconds = fadeSeconds});
    shown = next;
}

}  // namespace

std::vector<Sprite> prepareWinLadder() {
    std::vector<std::string> names;
    for (int step = 0; step <= megaStep; ++step) {
        for (const char* part : {"", "_on", "_light", "_coins"})
            names.push_back(steps[std::size_t(step)].effect + part);
    }
    names.push_back("win_mega_rise");
    names.push_back("win_total");
    std::vector<Sprite> pictures = prepareEffects(names);
    pictures.push_back(kitSprite("amount_plate"));
    return pictures;
}

void WinLadder::created() {
    const auto layer = [this](const char* name) { return Weak(Node::create(name, &node(), filling())); };
    light_ = layer("Light");
    coins_ = layer("Coins");
    letters_ = layer("Letters");
    scene_ = {light_, coins_};
    const Node* below = node().parent();  // reels lie under the machine's effects
    if (Node* screen = below ? below->parent() : nullptr) scene_.push_back(screen->child(below->index() - 1));
    Image& plate = addPictureAt(node(), "AmountPlate", "amount_plate", {0, -92});
    amount_ = addText(plate.node(), "WinAmount", "", fixed({560, 96}, {0, 4}),
                      {.font = "number", .size = 78, .fits = true});
    plate.node().setScale(0);
    tweenScale(plate.node(), {1, 1},
               {.seconds = .4, .ease = Ease::backOut, .delay = steps[std::size_t(firstStep())].blow + .3});
    if (auto* sounds = SoundController::instance())
        for (int step = firstStep(); step <= lastStep(); ++step)
            sounds->prepareSound(steps[std::size_t(step)].sound);
    climb(firstStep());
}

// A win that just reaches a step leaves something for it to count.
double WinLadder::amountFrom(int step) const {
    const double from = step == firstStep() ? 0 : step == 1 ? amounts_.superFrom : amounts_.megaFrom;
    return std::max(std::min(from, .85 * amounts_.won), amounts_.shownBefore);
}
int WinLadder::firstStep() const { return amounts_.isJackpot ? jackpotStep : 0; }
int WinLadder::lastStep() const {
    if (amounts_.isJackpot) return jackpotStep;
    return amounts_.won >= amounts_.megaFrom ? megaStep : amounts_.won >= amounts_.superFrom ? 1 : 0;
}
double WinLadder::lastsFor() const { return steps[std::size_t(lastStep())].lasts; }
double WinLadder::countsUntil(int step) const {
    if (step < firstStep()) return 0;
    return step == lastStep() ? lastsFor() - restSeconds : steps[std::size_t(step)].passedAfter;
}

void WinLadder::update(double seconds) {
    time_ += seconds;
    if (step_ == megaStep - 1 && lastStep() == megaStep && time_ >= countsUntil(step_) - riseSeconds &&
        !rise_)
        rise_ = playEffect("win_mega_rise", *coins_);
    while (step_ < lastStep() && time_ >= countsUntil(step_)) climb(step_ + 1);
    if (!hasStruck_ && time_ >= strikesAt_) strike();
    const double from = amountFrom(step_), to = step_ == lastStep() ? amounts_.won : amountFrom(step_ + 1);
    const double start = countsUntil(step_ - 1), part = (time_ - start) / (countsUntil(step_) - start);
    showAmount(part >= 1 ? to : std::floor(std::lerp(from, to, std::max(0., part))));
    if (!isWhole_ && time_ >= countsUntil(lastStep())) showWhole();
    if (time_ >= lastsFor()) endCelebration(node());
}

bool WinLadder::jumpToEnd() {
    const double rest = countsUntil(lastStep());
    if (time_ >= rest) return false;
    if (step_ < lastStep()) climb(lastStep());
    if (!hasStruck_) {
        shownLetters_->setNormalizedProgress(
            float(steps[std::size_t(step_)].blow / shownLetters_->visualEffectNodeData->duration));
        strike();
    }
    time_ = rest;
    return true;
}

void WinLadder::showAmount(double amount) {
    if (amount == shown_) return;
    shown_ = amount;
    amount_->setText(Common::stringWithChips(amount));
    counted.raise(amount);
}

void WinLadder::showWhole() {
    isWhole_ = true;
    punchScale(amount_->node(), {.16f, .16f}, .6);
    playEffect("win_total", *letters_).shaken = scene_;
}

void WinLadder::climb(int step) {
    step_ = step;
    const Step& now = steps[std::size_t(step)];
    strikesAt_ = time_ + now.blow;
    hasStruck_ = false;
    stop(std::exchange(music_, {}), .3);
    if (shownCoins_) shownCoins_->loops = false;  // what flies falls
    if (rise_) rise_->destroyEffect();
    if (passedLetters_) passedLetters_->destroyEffect();
    passedLetters_ = shownLetters_;  // the blow knocks them away
    VQ_VisualEffect& slam = playEffect(now.effect, *letters_);
    shownLetters_ = slam;
    slam.shaken = scene_;
    slam.completionBlock = [this, name = now.effect + "_on"](VQ_VisualEffect&) {
        VQ_VisualEffect& next = replace(shownLetters_, playEffect(name, *letters_));
        next.loops = true;
        next.shaken = scene_;
    };
}

void WinLadder::strike() {
    const Step& now = steps[std::size_t(step_)];
    hasStruck_ = true;
    if (passedLetters_) passedLetters_->destroyEffect();
    music_ = playSoundEffect(now.sound);
    replaceLight(shownLight_, playEffect(now.effect + "_light", *light_));
    shownCoins_ = playEffect(now.effect + "_coins", *coins_);
    shownCoins_->loops = true;
}
