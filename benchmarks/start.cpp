// How long a new player waits: from an empty data folder to a lobby that can be tapped. The game's own server
// answers, the consent and the choice to play as a guest are tapped as soon as they can be, and frames come
// as fast as a player's screen shows them. The last line is one JSON object.
#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <iostream>
#include <thread>

#include "base/random.h"
#include "engine/stage.h"
#include "game/own_process.h"
#include "game/session.h"

namespace {

using Clock = std::chrono::steady_clock;
constexpr double frameSeconds = 1. / 60;

double since(Clock::time_point start) { return std::chrono::duration<double>(Clock::now() - start).count(); }

struct Figures {
    double lobbySeconds = 0, longestFrame = 0;
};

class Start {
public:
    explicit Start(const std::string& folder, Figures& figures) : figures_(figures) {
        GameOptions options;
        options.dataFolder = folder;
        engine::Setup setup;
        setup.headless = true;
        session_ = std::make_unique<GameSession>(options, std::move(setup));
        std::cout << fmt::format("  {:<14} {:5.2f} s\n", "engine", since(began_)) << std::flush;
    }
    void waitFor(const std::string& name) {
        while (!hand_.canTap(name)) frame();
        figures_.lobbySeconds = since(began_);
        std::cout << fmt::format("  {:<14} {:5.2f} s\n", name, figures_.lobbySeconds) << std::flush;
    }
    void tap(const std::string& name) {
        waitFor(name);
        while (hand_.canTap(name)) hand_.tap(name);  // it may still be moving into place
    }

private:
    void frame() {
        const auto start = Clock::now();
        session_->engine().step(std::max(frameSeconds, last_));
        const double worked = since(start);
        figures_.longestFrame = std::max(figures_.longestFrame, worked);
        std::this_thread::sleep_for(std::chrono::duration<double>(frameSeconds - worked));
        last_ = since(start);
    }
    Clock::time_point began_ = Clock::now();
    Figures& figures_;
    double last_ = 0;
    std::unique_ptr<GameSession> session_;
    engine::AutoPlayer hand_;
};

Figures startOnce() {
    const SharedRecord<Figures> figures;
    const auto folder = std::filesystem::temp_directory_path() / ("slots-start-" + newGuid());
    const bool reached = inOwnProcess([&] {
        Start start(folder.string() + "/", *figures);
        start.tap("AcceptButton");
        start.tap("GuestButton");
        start.waitFor("NextPage");
        return 0;
    });
    std::filesystem::remove_all(folder);
    if (!reached) throw std::runtime_error("the lobby was not reached");
    return *figures;
}

}  // namespace

int main() {
    constexpr int runs = 5;
    std::vector<Figures> all;
    for (int run = 0; run < runs; ++run) {
        std::cout << "start " << run + 1 << '\n';
        all.push_back(startOnce());
    }
    std::ranges::sort(all, {}, &Figures::lobbySeconds);
    const Figures& middle = all[runs / 2];
    std::cout << fmt::format(R"({{"lobbySeconds": {:.2f}, "longestFrameMilliseconds": {:.0f}}})",
                             middle.lobbySeconds, middle.longestFrame * 1000)
              << '\n';
}
