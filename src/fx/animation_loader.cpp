/*
 * Turns the keyframes of a motion file into a list of timed steps, either tweens or CC actions,
 * and gives that list to the node. Both builders go through the keyframes in file order with a
 * KeyframeWalk, which remembers the keyframe before: its index gives the duration, its ease, alpha
 * and turning direction shape the way to the next one. Building already changes the node, as it is
 * put in its start state first. The two entry points catch the errors of reading and building and
 * log them with the path.
 */
#include "fx/animation_loader.h"

#include "base/json.h"
#include "engine/errors.h"
#include "engine/graphics.h"
#include "fx/cc_ease.h"
#include "fx/cc_transform.h"
#include "fx/motion_file.h"
#include "fx/tween_animation.h"

namespace {

// What the two players share: the times between keyframes, and the way round of a turn.
class KeyframeWalk {
public:
    // The rate in the file wins over the caller's. The test is written as "not above 0" so that it
    // also refuses NaN.
    KeyframeWalk(const MotionFile& motion, double frameRate)
        : frameRate_(motion.frameRate.value_or(frameRate)) {
        if (!(frameRate_ > 0)) throw DocumentError("the frame rate is not above 0");
    }
    // From index 10 to index 25 at a rate of 30 this gives 0.5 seconds. An index that goes back
    // gives 0, not a negative time.
    double secondsTo(const MotionKeyframe& key) const {
        return std::max(0., (double(key.index) - last_.index) / frameRate_);
    }
    double ease() const { return last_.ease; }
    float lastAlpha() const { return last_.alpha.value_or(1); }
    // None: straight to the angle, not round a given way.
    std::optional<float> turnTo(float degrees) const {
        // The direction comes from the keyframe before. With "ccw" 90 becomes -270, with "cw" -90
        // becomes 270; an angle that already has the right sign stays.
        if (last_.rotateDirection.empty()) return std::nullopt;
        if (degrees > 0 && last_.rotateDirection == "ccw") return degrees - 360;
        if (degrees < 0 && last_.rotateDirection == "cw") return degrees + 360;
        return degrees;
    }
    // Only to be called once the steps of this keyframe are built, since the other methods compare
    // it with the one before.
    void goOn(const MotionKeyframe& key) { last_ = key; }

private:
    double frameRate_;
    MotionKeyframe last_;
};

void placeAtStart(Node& node, const MotionFile& motion) {
    node.setScale(motion.scale);
    node.setRotation(motion.rotation);
    if (motion.pivot) node.setPivot(*motion.pivot);
}

class StepBuilder {
public:
    StepBuilder(Node& node, const MotionFile& motion, const MotionOptions& options)
        : node_(node), motion_(motion), options_(options), walk_(motion, options.frameRate) {
        // The file's y is turned round and both are doubled: x 10 and y 20 start at (20, -40).
        start_ = {2 * motion.x.value_or(0), -2 * motion.y.value_or(0)};
        position_ = start_;
        scale_ = motion.scale;
    }

    std::vector<Tween::TweenHolder> build() {
        node_.setLocalPosition(start_);
        placeAtStart(node_, motion_);
        for (const MotionKeyframe& key : motion_.keyframes) {
            addKeyframe(key);
            walk_.goOn(key);
        }
        // Moves the steps out, so a builder is good for one build.
        return std::move(steps_);
    }

private:
    void addKeyframe(const MotionKeyframe& key) {
        const std::size_t before = steps_.size();
        const double seconds = walk_.secondsTo(key);
        // Measured from the start, not from the keyframe before: with a start x of 20, a key x of
        // 5 gives 30. A coordinate that isn't named keeps its last value.
        if (key.x) position_.x = start_.x + 2 * *key.x;
        if (key.y) position_.y = start_.y + 2 * *key.y;
        if (key.x || key.y) addEased(Tween::MoveTo(seconds, position_));
        // A factor on the scale of the motion: 2 with a key value of 0.5 gives 1.
        if (key.scaleX) scale_.x = motion_.scale.x * *key.scaleX;
        if (key.scaleY) scale_.y = motion_.scale.y * *key.scaleY;
        if (key.scaleX || key.scaleY) addEased(Tween::ScaleTo(seconds, scale_));
        if (key.rotation) addTurn(seconds, *key.rotation);
        addFade(seconds, key);
        addPicture(key);
        // Without a pause, a keyframe that changes nothing would take no time and the later ones
        // would come too early.
        if (steps_.size() == before && seconds > 0) steps_.push_back(Tween::DelayTime(seconds));
    }

    void addTurn(double seconds, float degrees) {
        const auto turn = walk_.turnTo(degrees);
        addEased(turn ? Tween::RotateBy(seconds, *turn)
                      : Tween::RotateTo(seconds, motion_.rotation + degrees));
    }

    void addFade(double seconds, const MotionKeyframe& key) {
        auto* image = get<Image>(node_);
        if (!image) return;
        // No alpha counts as 1, so a keyframe without one after one with 0.5 fades back to full.
        const float alpha = key.alpha.value_or(1);
        if (key.alpha && key.index == 0) image->colour.alpha = alpha;
        if (alpha != walk_.lastAlpha()) steps_.push_back(Tween::FadeTo(seconds, alpha));
    }

    void addPicture(const MotionKeyframe& key) {
        // Reported only when the number changes. As picture_ begins at 1, a first keyframe with
        // picture 1 calls nothing.
        if (!options_.onImageChange || key.firstFrame == picture_) return;
        picture_ = key.firstFrame;
        // The function is copied into the step, because options_ refers to a parameter of the
        // caller that is gone when the step runs.
        steps_.push_back(
            Tween::CallFunc([change = options_.onImageChange, number = picture_] { change(number); }));
    }

    void addEased(Tween::TweenHolder step) {
        // Only the sign counts; at 0 the step keeps the ease type it was made with.
        if (walk_.ease() < 0) step.easeType = Ease::sineIn;
        if (walk_.ease() > 0) step.easeType = Ease::sineOut;
        steps_.push_back(std::move(step));
    }

    Node& node_;
    const MotionFile& motion_;
    const MotionOptions& options_;
    KeyframeWalk walk_;
    std::vector<Tween::TweenHolder> steps_;
    Vec2 start_, position_, scale_;
    int picture_ = 1;
};

void reportMotion(const std::string& path, const std::exception& error) {
    log(LogLevel::error, "motion file \"" + path + "\": " + error.what());
}

}  // namespace

void TweenAnimationLoader::runAnimationOnNode(Node& node, const std::string& path, MotionOptions options) {
    std::vector<Tween::TweenHolder> steps;
    try {
        // The file read here is a temporary that lives until build() has returned, which is as
        // long as the builder's reference to it is used.
        steps = StepBuilder(node, MotionFile::read(path), options).build();
    } catch (const std::exception& error) {
        reportMotion(path, error);
        // After an error only the completion call is left as a step, and a loop would repeat it
        // for ever.
        options.loop = false;
    }
    if (options.onAnimationComplete) steps.push_back(Tween::CallFunc(std::move(options.onAnimationComplete)));
    if (!steps.empty()) add<Tween::TweenAnimation>(node, std::move(steps), options.loop);
}

// ---- As actions

namespace {

constexpr float unitsOfWorld = 100;

class ActionBuilder {
public:
    ActionBuilder(const MotionFile& motion, Vec2 origin, double frameRate)
        : motion_(motion),
          walk_(motion, frameRate),
          start_{motion.x ? origin.x * 2 * *motion.x : origin.x,
                 motion.y ? origin.y * -2 * *motion.y : origin.y},
          position_(start_),
          scale_(motion.scale),
          final_{2 * motion.x.value_or(0), -motion.y.value_or(0)} {}

    std::vector<CC::ActionPtr> build(Node& node) {
        placeAtStart(node, motion_);
        for (const MotionKeyframe& key : motion_.keyframes) {
            addKeyframe(key);
            walk_.goOn(key);
        }
        // Takes effect at once, before the first action runs. Its x comes from the motion, its y
        // from the last keyframe that names one, if there is such a keyframe.
        node.setAnchoredPosition(final_);
        return std::move(actions_);
    }

private:
    void addKeyframe(const MotionKeyframe& key) {
        const auto seconds = static_cast<float>(walk_.secondsTo(key));
        if (key.x) position_.x = start_.x + *key.x;
        if (key.y) position_.y = start_.y + *key.y, final_.y = -2 * *key.y;
        if (key.x || key.y) addEased(CC::MoveTo(seconds, position_ / unitsOfWorld));
        // Added to 1, unlike in the tween steps: a key value of 0.5 gives 1.5, whatever the scale
        // of the motion.
        if (key.scaleX) scale_.x = 1 + *key.scaleX;
        if (key.scaleY) scale_.y = 1 + *key.scaleY;
        if (key.scaleX || key.scaleY) addEased(CC::ScaleTo(seconds, scale_));
        if (key.rotation) {
            const auto turn = walk_.turnTo(*key.rotation);
            turn ? addEased(CC::RotateBy(seconds, *turn))
                 : addEased(CC::RotateTo(seconds, motion_.rotation + *key.rotation));
        }
        if (const float alpha = key.alpha.value_or(1); alpha != walk_.lastAlpha())
            addEased(CC::UIFadeTo(seconds, alpha));
    }

    void addEased(CC::ActionPtr action) {
        if (walk_.ease() < 0) action = CC::EaseBackIn(action);
        if (walk_.ease() > 0) action = CC::EaseBackOut(action);
        actions_.push_back(std::move(action));
    }

    const MotionFile& motion_;
    KeyframeWalk walk_;
    std::vector<CC::ActionPtr> actions_;
    // position_ is initialised from start_, so start_ has to stay declared before it.
    Vec2 start_, position_, scale_, final_;
};

}  // namespace

void AnimationLoader::runAnimationOnNode(Node& node, const std::string& path, Vec2 originPoint,
                                         double frameRate) {
    try {
        const MotionFile motion = MotionFile::read(path);
        // A failed read or a bad frame rate throws before build() touches the node.
        auto actions = ActionBuilder(motion, originPoint, frameRate).build(node);
        if (!actions.empty()) CC::Action::Run(node, CC::Sequence(std::move(actions)));
    } catch (const std::exception& error) {
        reportMotion(path, error);
    }
}
