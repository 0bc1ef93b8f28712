// What the engine costs. The last line is one JSON object.
#include "engine/engine.h"

#include <fmt/format.h>

#include <chrono>
#include <filesystem>
#include <iostream>

#include "engine/routine.h"

namespace {

class Bystander : public Component {};

Routine blink(double seconds) {
    for (;;) co_await wait(seconds);
}

// Milliseconds that 5,000 objects and as many live routines add to a frame in which little happens.
double idleMilliseconds(Engine& engine) {
    constexpr int objects = 5000, frames = 3000;
    constexpr double frameSeconds = 1. / 60;
    Node& top = Node::create("top");
    for (int i = 0; i < objects; ++i) {
        Component& host = add<Bystander>(Node::create("object", &top));
        start(host, blink(0.5 + 0.01 * (i % 100)));
    }
    engine.step(frameSeconds);
    const auto begin = std::chrono::steady_clock::now();
    for (int i = 0; i < frames; ++i) engine.step(frameSeconds);
    const std::chrono::duration<double, std::milli> passed = std::chrono::steady_clock::now() - begin;
    destroy(top);
    return passed.count() / frames;
}

}  // namespace

int main() {
    const std::string folder = (std::filesystem::temp_directory_path() / "engine-bench/").string();
    std::filesystem::create_directories(folder);
    double idle = 0;
    {
        Engine engine({.dataFolder = folder, .assetFolder = folder, .headless = true, .virtualClock = true});
        idle = idleMilliseconds(engine);
    }
    std::filesystem::remove_all(folder);
    std::cout << fmt::format(R"({{"idleMilliseconds":{:.3f}}})", idle) << '\n';
}
