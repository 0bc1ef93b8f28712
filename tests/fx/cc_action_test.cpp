#include <gmock/gmock.h>

#include "engine/graphics.h"
#include "engine/stage.h"
#include "fx/actor.h"
#include "fx/cc_ease.h"
#include "fx/cc_transform.h"

using testing::ElementsAre;
using testing::FloatNear;
using testing::Pointwise;

namespace {

// Writes down how it was driven: "+" started, a number for each progress, "-" stopped.
struct Probe : CC::ActionInterval {
    Probe(std::vector<float>& seen, float seconds) : ActionInterval(seconds), seen(seen) {}
    void LerpAction(float progress) override { seen.push_back(progress); }
    void StartWithTarget(Node& target) override {
        ActionInterval::StartWithTarget(target);
        seen.push_back(started);
    }
    void Stop() override {
        ActionInterval::Stop();
        seen.push_back(stopped);
    }
    CC::ActionPtr Clone() const override { return Probe(seen, duration_); }
    CC::ActionPtr Reverse() const override { return Probe(seen, duration_); }
    static constexpr float started = 100, stopped = -100;
    std::vector<float>& seen;
};
constexpr float on = Probe::started, off = Probe::stopped;

class Actions : public testing::Test {
protected:
    Actions() { stage.player.frameSeconds = .25; }
    void frames(int count) { stage.player.frames(count); }
    void expect(const std::vector<float>& seen, std::vector<float> wanted) {
        EXPECT_THAT(seen, Pointwise(FloatNear(1e-4f), wanted));
    }
    Stage stage;
    Node& node = Node::create("Target");
    std::vector<float> seen, other;
};

}  // namespace

TEST_F(Actions, AnIntervalCountsFromItsSecondFrameAndIsDroppedAfterItsEnd) {
    CC::Action::Run(node, Probe(seen, 1));
    expect(seen, {});
    frames(5);
    expect(seen, {on, 0, .25f, .5f, .75f, 1});
    EXPECT_TRUE(get<CC::ActionRunner>(node));
    frames(1);
    EXPECT_EQ(seen.back(), off);
    EXPECT_FALSE(get<CC::ActionRunner>(node));

    // What has run is not run again; something new is.
    seen.clear();
    CC::Action::Run(node, Probe(seen, 0));
    frames(3);
    expect(seen, {on, 0, 1, off});
}

TEST_F(Actions, ASequenceEndsItsFirstPartBeforeTheSecondBegins) {
    CC::Action::Run(node, CC::Sequence(Probe(seen, .3f), Probe(seen, .9f)));
    frames(3);  // 0, 0.25 and 0.5 of 1.2 seconds
    expect(seen, {on, 0, .25f / .3f, 1, off, on, .2f / .9f});
    frames(4);
    EXPECT_EQ(seen.back(), off);
}

TEST_F(Actions, NoPartIsSkippedWhenAFrameJumpsOverIt) {
    CC::Action::Run(
        node, CC::Sequence(Probe(seen, .01f), Probe(other, .01f), CC::Call([this] { seen.push_back(7); })));
    frames(2);
    expect(seen, {on, 0, 1, off, 7});
    expect(other, {on, 1, off});
}

TEST_F(Actions, PartsSideBySideLastAsLongAsTheLongest) {
    const auto both = std::make_shared<CC::Spawn>(Probe(seen, .25f), Probe(other, .75f));
    EXPECT_FLOAT_EQ(both->GetDuration(), .75f);
    CC::Action::Run(node, both);
    frames(5);
    expect(seen, {on, 0, 1, off});
    expect(other, {on, 0, 1.f / 3, 2.f / 3, 1, off});
}

TEST_F(Actions, RepeatsStartAnewAndCarryTheOvershootOver) {
    CC::Action::Run(node, CC::Repeat(Probe(seen, .5f), 2));
    frames(6);
    expect(seen, {on, 0, .5f, 1, 1, off, on, .5f, 1, off, off});
    EXPECT_FALSE(get<CC::ActionRunner>(node));

    const auto endless = std::make_shared<CC::RepeatForever>(Probe(other, .4f));
    CC::Action::Run(node, endless);
    frames(3);  // 0, 0.25, 0.5: the second run has gone on for 0.1
    expect(other, {on, 0, .625f, 1, on, 0, .25f});
    EXPECT_THROW(endless->LerpAction(0), std::logic_error);
    EXPECT_NO_THROW(endless->Clone());
}

TEST_F(Actions, InstantsActInOrderAndReachWhatTheyAdd) {
    std::string order;
    CC::Action::Run(node, CC::Call([&](Node& target) {
                        order += "first ";
                        CC::Action::Run(target, CC::Call([&] { order += "added "; }));
                    }));
    CC::Action::Run(node, CC::Call([&] { order += "second "; }));
    frames(1);
    EXPECT_EQ(order, "first second added ");
    frames(5);
    EXPECT_EQ(order, "first second added ");
}

TEST_F(Actions, ACallActsOnceForEachRun) {
    int calls = 0;
    const CC::Call call([&calls] { ++calls; });
    const auto callsOf = [&](CC::ActionPtr action) {
        calls = 0;
        CC::Action::Run(node, std::move(action));
        frames(20);
        return calls;
    };
    EXPECT_EQ(callsOf(CC::Repeat(call, 3)), 3);
    EXPECT_EQ(callsOf(CC::Repeat(CC::Sequence(CC::DelayTime(.3f), call), 3)), 3);
    EXPECT_EQ(callsOf(CC::EaseBackIn(CC::Sequence(call, CC::DelayTime(2)))), 1);
    EXPECT_EQ(callsOf(CC::EaseBackOut(CC::Sequence(CC::DelayTime(2), call))), 1);
    EXPECT_EQ(callsOf(CC::EaseElasticOut(CC::Sequence(CC::DelayTime(2), call), .3f)), 1);
    const CC::DelayTime half(1);
    EXPECT_EQ(callsOf(CC::EaseBounceOut(CC::Sequence(half, call, half))), 1);
    EXPECT_EQ(callsOf(CC::EaseBounceOut(CC::Sequence(CC::Sequence(half, call), half))), 1);
    EXPECT_EQ(callsOf(CC::EaseBounceOut(CC::Sequence(half, CC::Repeat(call, 3), CC::Spawn(call, half)))), 4);
}

TEST_F(Actions, AnErrorEndsItsActionOnly) {
    int later = 0;
    CC::Action::Run(node, CC::Call([]() { throw std::runtime_error("broken"); }));
    CC::Action::Run(node, CC::Call([&] { ++later; }));
    frames(4);
    EXPECT_EQ(later, 1);
    EXPECT_EQ(std::ranges::count_if(
                  stage.takeLog(), [](const auto& line) { return line.find("broken") != std::string::npos; }),
              1);
}

TEST_F(Actions, RemovingItsNodeEndsTheRest) {
    const Weak<Node> target = node;
    bool ran = false;
    CC::Action::Run(node, CC::RemoveSelf());
    CC::Action::Run(node, CC::Call([&] { ran = true; }));
    frames(3);
    EXPECT_FALSE(target);
    EXPECT_FALSE(ran);
}

TEST_F(Actions, MovementsOfANodeAddUp) {
    node.setWorldPosition({10, 10});
    const Vec2 start = node.worldPosition();
    CC::Action::Run(node, CC::MoveBy(1, {100, 0}));
    CC::Action::Run(node, CC::JumpBy(1, {0, 40}, 20, 2));
    frames(2);  // a quarter: the top of the first hop
    EXPECT_NEAR(node.worldPosition().y, start.y + 10 + 20, .01);
    frames(4);
    EXPECT_NEAR(node.worldPosition().x, start.x + 100, .01);
    EXPECT_NEAR(node.worldPosition().y, start.y + 40, .01);
}

TEST_F(Actions, TurnsScalesAndFades) {
    Image& image = add<Image>(node);
    node.setRotation(30);
    CC::Action::Run(node, CC::RotateBy(1, 90));
    CC::Action::Run(node, CC::ScaleTo(1, 2, 3));
    CC::Action::Run(node, CC::UIFadeIn());
    CC::Action::Run(node, CC::UImageFadeTo(1, .5f));
    frames(3);
    EXPECT_NEAR(node.rotation(), 75, .01);
    EXPECT_NEAR(image.renderAlpha, .5, .01);
    EXPECT_NEAR(image.colour.alpha, .75, .01);
    frames(3);
    EXPECT_EQ(node.scale(), Vec2(2, 3));
    EXPECT_FLOAT_EQ(image.renderAlpha, 1);

    CC::Action::Run(node, CC::RotateTo(1, -170));  // by the shorter way: 120, 155, 190
    frames(3);
    EXPECT_NEAR(node.worldRotation(), 155, .01);

    auto& fader = add<GroupFader>(Node::create("Group", &node));
    CC::Action::Run(fader.node(), CC::UIFadeTo(.25f, .2f));
    frames(3);
    EXPECT_FLOAT_EQ(fader.alpha, .2f);
}

TEST_F(Actions, HidingShowsNothingAndFlippingMirrors) {
    auto& canvas = add<Canvas>(node);
    canvas.reference = screenSize();
    const std::uint32_t pixels[] = {0xff0000ff, 0xff00ff00};  // red, green
    Image& image =
        add<Image>(Node::create("Picture", &node, fixed({200, 100})), Sprite::fromPixels(2, 1, pixels, {}));
    const auto leftIsRed = [] {
        const Screenshot shot = takeScreenshot();
        const Colour left = shot.at(shot.width / 2 - 90, shot.height / 2);
        return left.red > .9f && left.green < .1f;
    };
    frames(1);
    EXPECT_TRUE(leftIsRed());
    CC::Action::Run(image.node(), CC::FlipX(true));
    frames(1);
    EXPECT_FALSE(leftIsRed());
    CC::Action::Run(image.node(), CC::FlipX(true).Reverse());
    frames(1);
    EXPECT_TRUE(leftIsRed());
    CC::Action::Run(image.node(), CC::Hide());
    frames(1);
    EXPECT_FALSE(leftIsRed());
    CC::Action::Run(image.node(), CC::ToggleVisiblilty());
    frames(1);
    EXPECT_TRUE(leftIsRed());
}

TEST_F(Actions, EasesBendTheProgress) {
    CC::Action::Run(node, CC::EaseIn(Probe(seen, .5f), 2));
    frames(4);
    expect(seen, {on, 0, .25f, 1, off});
    CC::EaseBezierAction smooth(Probe(other, .5f));
    smooth.SetBezierParamer(0, 0, 1, 1);
    CC::Action::Run(node, smooth);
    frames(4);
    expect(other, {on, 0, .5f, 1, off});
    EXPECT_THROW(CC::EaseBackIn{CC::Show{}}, std::invalid_argument);

    // Backwards: the parts in turned order, the rate turned round.
    seen.clear();
    CC::Action::Run(node, CC::EaseIn(Probe(seen, .5f), 2).Reverse());
    frames(2);
    frames(1);
    EXPECT_NEAR(seen[2], std::sqrt(.5f), 1e-4);
}

TEST_F(Actions, AnActorRunsOneAtATimeAndCanBeWaitedFor) {
    const RoutineHandle first = Actor::GetActor(node).MoveTo(.5f, {3, 4});
    const RoutineHandle refused = Actor::GetActor(node).PerformAction(Probe(seen, 1));
    EXPECT_TRUE(first.isRunning());
    EXPECT_FALSE(refused.isRunning());
    frames(6);
    EXPECT_FALSE(first.isRunning());
    expect(seen, {});
    EXPECT_NEAR(node.worldPosition().x, 3, .01);
    // A broken action doesn't keep the actor busy for ever.
    RunAction(Actor::GetActor(node), CC::Call([]() { throw std::runtime_error("broken"); }));
    frames(3);
    EXPECT_TRUE(Actor::GetActor(node).PerformAction(Probe(seen, 1)).isRunning());
}

TEST(TweenFunctions, FollowTheirCurves) {
    using namespace CC::tweenfunc;
    struct Case {
        TweenType type;
        float at, wanted;
    };
    for (const Case& one : {Case{Linear, .3f, .3f},
                            Case{Sine_EaseIn, .5f, .29289f},
                            Case{Quad_EaseInOut, .75f, .875f},
                            Case{Cubic_EaseOut, .5f, .875f},
                            Case{Quart_EaseInOut, .25f, .03125f},
                            Case{Quint_EaseIn, .5f, .03125f},
                            Case{Expo_EaseIn, 0, 0},
                            Case{Expo_EaseIn, 1, .999f},
                            Case{Expo_EaseOut, 1, 1},
                            Case{Expo_EaseInOut, 0, .00048828f},
                            Case{Expo_EaseInOut, 1, .99951172f},
                            Case{Circ_EaseIn, .6f, .2f},
                            Case{Circ_EaseInOut, .7f, .9f},
                            Case{Elastic_EaseOut, 0, 0},
                            Case{Elastic_EaseOut, .3f, .875f},
                            Case{Back_EaseIn, .42f, -.1f},
                            Case{Back_EaseOut, .58f, 1.1f},
                            Case{Back_EaseInOut, 1, 1},
                            Case{Bounce_EaseOut, .5f, .765625f},
                            Case{Bounce_EaseOut, 1, 1},
                            Case{Bounce_EaseIn, 0, 0},
                            Case{static_cast<TweenType>(99), .5f, .5f}}) {
        EXPECT_NEAR(tweenTo(one.at, one.type), one.wanted, 2e-3) << one.type << " at " << one.at;
    }
    for (int type = Linear; type <= Bounce_EaseInOut; ++type) {
        EXPECT_NEAR(tweenTo(0, static_cast<TweenType>(type)), 0, 2e-3) << type;
        EXPECT_NEAR(tweenTo(1, static_cast<TweenType>(type)), 1, 2e-3) << type;
    }
    EXPECT_FLOAT_EQ(easeOut(.5f, 2), .70710677f);
    EXPECT_FLOAT_EQ(elasticEaseInOut(.3f, 0), elasticEaseInOut(.3f, .45f));
    EXPECT_FLOAT_EQ(customEase(.4f, {}), .4f);
    const float straight[] = {0, 0, 0, 1.f / 3, 0, 2.f / 3, 0, 1};
    EXPECT_NEAR(tweenTo(.4f, CUSTOM_EASING, straight), .4f, 1e-5);
    EXPECT_THROW(customEase(.4f, std::span(straight, 3)), std::invalid_argument);
}
