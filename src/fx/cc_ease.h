/*
 * Wraps an action that takes time and bends its progress: ActionEase gets 0..1 from the clock of
 * ActionInterval, sends it through the virtual curve() and gives the result to the inner action's
 * LerpAction. The inner action is started and stopped by the ease, so it needs no runner and its
 * own clock isn't used. The templates have their curve function fixed at compile time, some with
 * one stored number beside it, while EaseBezierAction keeps four control values.
 */
#pragma once
// Eases: another action, with another course of its progress. Positions follow a curve that overshoots; what
// moves "to" something holds still meanwhile.
#include "fx/cc_interval.h"
#include "fx/tweenfunc.h"

namespace CC {

class ActionEase : public ActionInterval {
public:
    const ActionPtr& getInnerAction() const { return inner_; }
    void StartWithTarget(Node& target) override;
    void Resume(Node& target) override;
    void Stop() override;
    // The clock limits progress to 0..1, but the result of curve() is passed on as it is: with 1.1
    // the inner action goes past its end, and below 0 it goes back behind its start.
    void LerpAction(float progress) override { inner_->LerpAction(curve(progress)); }

protected:
    explicit ActionEase(ActionPtr inner);
    virtual float curve(float progress) const = 0;

private:
    // Copying an ease copies this pointer, so both copies would drive the same inner action; Clone
    // makes a separate one.
    ActionPtr inner_;
};

// The function is part of the type, so eases with different curves are different types and none of
// them stores a pointer to it.
template <float (*function)(float)>
class PlainEase : public ActionEase {
public:
    explicit PlainEase(ActionPtr action) : ActionEase(std::move(action)) {}
    // Only the inner action is turned round, the curve stays: an ease that is slow at first is so
    // on the way back too. If the inner action can't run backwards, its error comes out here.
    ActionPtr Reverse() const override { return PlainEase(getInnerAction()->Reverse()); }
    ActionPtr Clone() const override { return PlainEase(getInnerAction()->Clone()); }

protected:
    float curve(float progress) const override { return function(progress); }
};
using EaseExponentialIn = PlainEase<tweenfunc::expoEaseIn>;
using EaseExponentialOut = PlainEase<tweenfunc::expoEaseOut>;
using EaseExponentialInOut = PlainEase<tweenfunc::expoEaseInOut>;
using EaseBounceIn = PlainEase<tweenfunc::bounceEaseIn>;
using EaseBounceOut = PlainEase<tweenfunc::bounceEaseOut>;
using EaseBounceInOut = PlainEase<tweenfunc::bounceEaseInOut>;
using EaseBackIn = PlainEase<tweenfunc::backEaseIn>;
using EaseBackOut = PlainEase<tweenfunc::backEaseOut>;
using EaseBackInOut = PlainEase<tweenfunc::backEaseInOut>;
using EaseQuadraticActionIn = PlainEase<tweenfunc::quadEaseIn>;
using EaseQuadraticActionOut = PlainEase<tweenfunc::quadEaseOut>;
using EaseQuadraticActionInOut = PlainEase<tweenfunc::quadEaseInOut>;
using EaseCubicActionIn = PlainEase<tweenfunc::cubicEaseIn>;
using EaseCubicActionOut = PlainEase<tweenfunc::cubicEaseOut>;
using EaseCubicActionInOut = PlainEase<tweenfunc::cubicEaseInOut>;
using EaseQuarticActionIn = PlainEase<tweenfunc::quartEaseIn>;
using EaseQuarticActionOut = PlainEase<tweenfunc::quartEaseOut>;
using EaseQuarticActionInOut = PlainEase<tweenfunc::quartEaseInOut>;
using EaseQuinticActionIn = PlainEase<tweenfunc::quintEaseIn>;
using EaseQuinticActionOut = PlainEase<tweenfunc::quintEaseOut>;
using EaseQuinticActionInOut = PlainEase<tweenfunc::quintEaseInOut>;
using EaseCircleActionIn = PlainEase<tweenfunc::circEaseIn>;
using EaseCircleActionOut = PlainEase<tweenfunc::circEaseOut>;
using EaseCircleActionInOut = PlainEase<tweenfunc::circEaseInOut>;

// With a rate: 1 is straight, more is slower at first.
template <float (*function)(float, float)>
class EaseRateAction : public ActionEase {
public:
    EaseRateAction(ActionPtr action, float rate) : ActionEase(std::move(action)), rate_(rate) {}
    // The rate is inverted: 2 becomes 0.5, and reversing once more gives 2 again. A rate that is
    // to be reversed must therefore not be 0.
    ActionPtr Reverse() const override { return EaseRateAction(getInnerAction()->Reverse(), 1 / rate_); }
    ActionPtr Clone() const override { return EaseRateAction(getInnerAction()->Clone(), rate_); }

protected:
    float curve(float progress) const override { return function(progress, rate_); }

private:
    float rate_;
};
using EaseIn = EaseRateAction<tweenfunc::easeIn>;
using EaseOut = EaseRateAction<tweenfunc::easeOut>;
using EaseInOut = EaseRateAction<tweenfunc::easeInOut>;

// Like the eases with a rate, but the stored number is a period, which Reverse keeps as it is.
template <float (*function)(float, float)>
class EaseElastic : public ActionEase {
public:
    explicit EaseElastic(ActionPtr action, float period = 5)
        : ActionEase(std::move(action)), period_(period) {}
    ActionPtr Reverse() const override { return EaseElastic(getInnerAction()->Reverse(), period_); }
    ActionPtr Clone() const override { return EaseElastic(getInnerAction()->Clone(), period_); }

protected:
    float curve(float progress) const override { return function(progress, period_); }

private:
    float period_;
};
using EaseElasticIn = EaseElastic<tweenfunc::elasticEaseIn>;
using EaseElasticOut = EaseElastic<tweenfunc::elasticEaseOut>;
using EaseElasticInOut = EaseElastic<tweenfunc::elasticEaseInOut>;

// A curve of its own; without control values nothing moves.
class EaseBezierAction : public ActionEase {
public:
    explicit EaseBezierAction(ActionPtr action) : ActionEase(std::move(action)) {}
    // To be called before the ease is put by value into another action or given to Run: what is
    // held from then on is an object of its own, which later calls on this one don't reach.
    void SetBezierParamer(float p0, float p1, float p2, float p3);
    ActionPtr Reverse() const override;
    ActionPtr Clone() const override;

protected:
    float curve(float progress) const override;

private:
    float p0_ = 0, p1_ = 0, p2_ = 0, p3_ = 0;
};

}  // namespace CC
