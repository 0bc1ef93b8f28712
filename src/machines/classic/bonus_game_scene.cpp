/*
 * Builds the canvas of a bonus game and the pieces that play on it. The scene carries a panel for
 * pictures and an executor for commands; the splash command puts a picture on that panel, waits
 * for a tap, slides it out and reports that it is over. The countdown runs by itself as a routine
 * and tells its owner through a callback. Falling things are moved frame by frame from their speed
 * and gravity.
 */
#include "machines/classic/bonus_game_scene.h"

#include <algorithm>

#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "core/ui_utils.h"
#include "engine/tween.h"

BonusGameScene& BonusGameScene::create() {
    Node& canvas = UIUtils::createCanvas(false, CanvasOrder::bonusGame).node();
    canvas.setName("BonusGameScene");
    auto& scene = add<BonusGameScene>(canvas);
    scene.panel_ = UIUtils::createPanel(&canvas);
    scene.commands_ = add<CommandExecutor>(canvas);
    return scene;
}

// ---- A splash picture

void BonusGameCenteredSplashScreenCommand::begin() {
    Image& picture =
        UIUtils::createImageWithFile(&scene_->panel(), imageName_, {.5f, .5f}, {.5f, .5f}, {.5f, .5f});
    picture.takesTaps = true;
    picture.node().setName(imageName_);
    add<Button>(picture.node()).clicked.subscribe(*scene_, [this] { userPressedCompletionButton(); });
    dialog_ = picture.node();
    // Below zero means that nobody has tapped yet; from the tap on it holds the seconds left of
    // the slide.
    leavesIn_ = -1;
}

void BonusGameCenteredSplashScreenCommand::userPressedCompletionButton() {
    // Further taps during the slide are ignored, or they would start the time and the movement
    // again.
    if (leavesIn_ >= 0 || !dialog_) return;
    playSoundEffect("Sounds/generic_button");
    leavesIn_ = exitSeconds;
    // Half the panel and a whole picture: with widths of 1000 and 400 the centre goes to -900, so
    // the right edge ends at -700, well beyond the panel's at -500.
    const float out = dialog_->parent()->size().x / 2 + dialog_->size().x;
    tweenAnchoredX(*dialog_, -out, {.seconds = exitSeconds});
}

bool BonusGameCenteredSplashScreenCommand::update(double seconds) {
    if (leavesIn_ < 0) return false;
    // Cut off at zero, so the comparison below is exact even when a frame is longer than the time
    // left.
    leavesIn_ = std::max(0., leavesIn_ - seconds);
    return leavesIn_ == 0;
}

void BonusGameCenteredSplashScreenCommand::end() { destroy(dialog_); }

// ---- A countdown

CountDownSpriteNode& CountDownSpriteNode::create(Node& parent, const std::string& headerSpriteFrame,
                                                 std::vector<std::string> counterSpriteFrames,
                                                 std::function<void()> over) {
    Node& holder = Node::create("CountDownNode", &parent);
    auto& countdown = add<CountDownSpriteNode>(holder);
    countdown.frames_ = std::move(counterSpriteFrames);
    countdown.over_ = std::move(over);
    Node& header = UIUtils::createImageWithFile(&holder, headerSpriteFrame, {.5f, 0}).node();
    header.setAnchoredPosition({0, -.1f * header.size().y});
    // The last frame is the highest number and stands there until the count begins, so the list
    // must not be empty.
    Image& counter = UIUtils::createImageWithFile(&holder, countdown.frames_.back(), {.5f, 1});
    counter.node().setAnchoredPosition({0, .1f * header.size().y});
    countdown.counter_ = counter;
    return countdown;
}

void CountDownSpriteNode::begin(int count) {
    // A count that still runs is stopped first, or two would change the same picture and both
    // would call back.
    stop(running_);
    running_ = start(*this, run(count));
}

Routine CountDownSpriteNode::run(int count) {
    // Starts no higher than there are pictures: a count of 5 with three frames shows the third,
    // second and first, a second each. With zero the callback comes at once.
    for (int left = std::min(count, static_cast<int>(frames_.size())); left > 0; --left) {
        counter_->setSprite(UIUtils::getKeySprite(frames_[static_cast<std::size_t>(left - 1)]));
        co_await wait(1);
    }
    if (over_) over_();
}

// ---- What falls

void BasicGravityBasedNode::update(double seconds) {
    const auto passed = static_cast<float>(seconds);
    // Moves with the speed from before this frame's gravity: from rest, the first frame only gains
    // speed and the second one moves.
    node().setAnchoredPosition(node().anchoredPosition() + speed_ * passed);
    speed_ = speed_ + gravity_ * passed;
}
