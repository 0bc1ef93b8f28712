#include "engine/routine.h"

#include <gtest/gtest.h>

#include "engine/component.h"
#include "engine/engine.h"

namespace engine {
namespace {

struct Bare : Component {};

TEST(Routine, DelayedCallComesAtItsTime) {
    Engine engine({.headless = true, .virtualClock = true});
    Node& node = Node::create("a");
    Bare& bare = add<Bare>(node);
    int n = 0;
    after(bare, 0.5, [&] { ++n; });
    engine.step(0.3);
    EXPECT_EQ(n, 0);
    engine.step(0.3);
    EXPECT_EQ(n, 1);
}

}  // namespace
}  // namespace engine
