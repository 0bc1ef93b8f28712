#pragma once
// Private to the engine: all running tweens.
#include <cstdint>
#include <memory>
#include <vector>

#include "engine/tween.h"

namespace engine {

class Tweens {
public:
    using Apply = std::function<void(float part)>;  // 0 = start, 1 = end
    using Begin = std::function<Apply()>;           // reads the start value when the tween begins to move

    void add(Object& target, Node& node, Tweening how, Begin begin);
    enum class Punch { none, scale, position };
    void punch(Node& node, Punch what, double seconds, Begin begin);
    void stop(const Node& node);
    void run(double seconds);  // step 3
    int count() const;

private:
    struct Tween {
        Weak<Object> target;
        const Node* node = nullptr;
        Weak<Scope> scope;
        Tweening how;
        Begin begin;
        Apply apply;
        double elapsed = 0;
        std::uint64_t madeInFrame = 0;
        Punch punch = Punch::none;
        bool ended = false;
        bool isLive() const { return !ended && target && (!how.scope || scope); }
    };
    Tween& make(Object& target, Node& node, Tweening how, Begin begin);
    static void advance(Tween& tween, double seconds);
    static void finish(Tween& tween);

    std::vector<std::unique_ptr<Tween>> all_;  // those started last write last
};

}  // namespace engine
