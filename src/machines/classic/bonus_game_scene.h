#pragma once
// A layer over a machine for a game of its own: splash pictures, a countdown, things that fall.
#include <functional>
#include <string>
#include <vector>

#include "engine/routine.h"
#include "machines/classic/command_executor.h"

class BonusGameScene : public Component {
public:
    static BonusGameScene& create();
    Node& panel() const { return *panel_; }
    CommandExecutor& commands() const { return *commands_; }

private:
    Weak<Node> panel_;
    Weak<CommandExecutor> commands_;
};

// A picture in the middle; a tap lets it slide out to the left, and then it is done.
class BonusGameCenteredSplashScreenCommand : public BaseCommand {
public:
    static constexpr double exitSeconds = .3;
    BonusGameCenteredSplashScreenCommand(BonusGameScene& scene, std::string imageName)
        : scene_(scene), imageName_(std::move(imageName)) {}
    void begin() override;
    bool update(double seconds) override;
    void end() override;
    void userPressedCompletionButton();

private:
    Weak<BonusGameScene> scene_;
    std::string imageName_;
    Weak<Node> dialog_;
    double leavesIn_ = -1;  // seconds; below 0: it waits for the tap
};

// Shows a picture for each second that is left, the one for the last second first in the list; then `over`.
class CountDownSpriteNode : public Component {
public:
    static CountDownSpriteNode& create(Node& parent, const std::string& headerSpriteFrame,
                                       std::vector<std::string> counterSpriteFrames,
                                       std::function<void()> over);
    void begin(int count);

private:
    Routine run(int count);
    Weak<Image> counter_;
    std::vector<std::string> frames_;
    std::function<void()> over_;
    RoutineHandle running_;
};

// Moves its node by a force that gravity changes. Units and seconds.
class BasicGravityBasedNode : public Component {
public:
    explicit BasicGravityBasedNode(Vec2 gravity) : gravity_(gravity) {}
    void applyForce(Vec2 force) { speed_ = speed_ + force; }

protected:
    void update(double seconds) override;

private:
    Vec2 gravity_, speed_;
};
