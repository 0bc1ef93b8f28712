// How long a new player waits: from an empty data folder to a lobby that can be tapped. The game's own server
// answers, the consent and the choice to play as a guest are tapped as soon as they can be, and frames come
// as fast as a player's screen shows them. Then a machine is opened twice. The last line is one JSON object;
// "machineSeconds" is from the tap on a machine that was seen before until it can be played.
#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <iostream>
#include <thread>

#include "base/random.h"
#include "engine/display_parts.h"
#include "engine/stage.h"
#include "game/own_process.h"
#include "game/session.h"
#include "game/tour_guide.h"

namespace {

using Clock = std::chrono::steady_clock;
constexpr double frameSeconds = 1. / 60;

double since(Clock::time_point start) { return std::chrono::duration<double>(Clock::now() - start).count(); }

struct Figures {
    double lobbySeconds = 0, longestFrame = 0;  // until the lobby stands
    double scrollFrame = 0;                     // of the slowest in a hundred while the lobby scrolls
    double machineSeconds = 0;                  // until it stands once more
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
        double longest = 0;
        while (!hand_.canTap(name)) longest = std::max(longest, frame());
        figures_.lobbySeconds = since(began_);
        std::cout << fmt::format("  {:<14} {:5.2f} s, longest frame {:3.0f} ms\n", name,
                                 figures_.lobbySeconds, longest * 1000)
                  << std::flush;
    }
    void tap(const std::string& name) {
        waitFor(name);
        tapWhenReady(name);
    }

    void scroll() {
        isThere_ = true;
        std::vector<double> frames;
        for (int i = 0; i < 300; ++i) {
            if (i % 20 == 0) engine::Display::current().wheel(engine::screenSize() / 2, i < 150 ? -3 : 3);
            frames.push_back(frame());
        }
        std::ranges::sort(frames);
        figures_.scrollFrame = frames[frames.size() * 99 / 100];
        std::cout << fmt::format("  {:<14} {:5.1f} ms a frame, at most {:.1f}\n", "scrolling",
                                 frames[frames.size() / 2] * 1000, frames.back() * 1000);
    }

    void visitMachine() {
        tapWhenReady("Machine 0");
        const Clock::time_point tapped = Clock::now();
        double longest = 0;
        while (!hand_.canTap("SpinButton")) {
            answerDialog(hand_);
            longest = std::max(longest, frame());
        }
        figures_.machineSeconds = since(tapped);
        std::cout << fmt::format("  {:<14} {:5.2f} s, longest frame {:3.0f} ms\n", "machine",
                                 figures_.machineSeconds, longest * 1000)
                  << std::flush;
        for (int i = 0; i < 30; ++i) frame();  // a dialog may greet the player
        tapWhenReady("BackButton");
    }
    void tapWhenReady(const std::string& name) {
        while (!hand_.canTap(name)) answerDialog(hand_), frame();
        while (hand_.canTap(name)) hand_.tap(name);  // it may still be moving into place
    }

private:
    double frame() {
        const auto start = Clock::now();
        session_->engine().step(std::max(frameSeconds, last_));
        const double worked = since(start);
        if (!isThere_) figures_.longestFrame = std::max(figures_.longestFrame, worked);
        std::this_thread::sleep_for(std::chrono::duration<double>(frameSeconds - worked));
        last_ = since(start);
        return worked;
    }
    Clock::time_point began_ = Clock::now();
    Figures& figures_;
    double last_ = 0;
    bool isThere_ = false;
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
        start.scroll();
        start.tapWhenReady("ClassicTab");
        for (int visit = 0; visit < 2; ++visit) start.visitMachine();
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
    std::cout << fmt::format("longest frame {:.0f} ms, scrolling {:.1f} ms a frame\n",
                             middle.longestFrame * 1000, middle.scrollFrame * 1000)
              << fmt::format(R"({{"lobbySeconds": {:.2f}, "machineSeconds": {:.2f}}})", middle.lobbySeconds,
                             middle.machineSeconds)
              << '\n';
}
