// How much memory the game takes at 1366 x 768, without a window: in the lobby and on machines after ten
// seconds at rest, since what was freed is given back late, and in a tour at its peak. Resident memory of the
// whole process, its own server included. The last line is one JSON object; "machineMegabytes" is the largest
// of a few machines, one of each kind of screen.
#include <fmt/format.h>
#include <sys/resource.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <fstream>
#include <iostream>
#include <string>
#include <thread>

#include "base/random.h"
#include "engine/stage.h"
#include "game/own_process.h"
#include "game/session.h"
#include "game/tour.h"
#include "game/tour_guide.h"
#include "scenes/base_lobby_scene.h"

namespace {

constexpr double frameSeconds = 1. / 60, megabyte = 1e6;

struct Figures {
    double lobby = 0, machine = 0;
};

double residentMegabytes() {
    std::ifstream status("/proc/self/status");
    std::string word;
    while (status >> word && word != "VmRSS:") continue;
    double kilobytes = 0;
    status >> kilobytes;
    return kilobytes * 1024 / megabyte;
}

class Game {
public:
    explicit Game(const std::string& folder) {
        GameOptions options;
        options.dataFolder = folder;
        engine::Setup setup;
        setup.headless = true;
        session_ = std::make_unique<GameSession>(options, std::move(setup));
        for (const char* name : {"AcceptButton", "GuestButton"}) {
            waitFor(name);
            hand_.tap(name);
        }
        waitFor("NextPage");
    }
    double atRest(const std::string& where) {
        play(10);
        const double megabytes = residentMegabytes();
        std::cout << fmt::format("  {:<12} {:4.0f} MB\n", where, megabytes) << std::flush;
        return megabytes;
    }
    double onMachine(int index) {
        BaseLobbyScene::instance()->gotoSlotMachine(index);
        waitFor("SpinButton");
        const double megabytes = atRest(fmt::format("machine {}", index));
        waitFor("BackButton");
        hand_.tap("BackButton");
        waitFor("NextPage");
        return megabytes;
    }

private:
    void play(double seconds) {
        for (double passed = 0; passed < seconds; passed += frameSeconds) frame();
    }
    void waitFor(const std::string& name) {
        do {
            while (!hand_.canTap(name)) answerDialog(hand_), frame();
            play(.5);  // it may still be moving into place, and a dialog over it
        } while (!hand_.canTap(name));
    }
    void frame() {
        session_->engine().step(frameSeconds);
        std::this_thread::sleep_for(std::chrono::duration<double>(frameSeconds));
    }
    std::unique_ptr<GameSession> session_;
    engine::AutoPlayer hand_;
};

std::string newFolder() {
    return (std::filesystem::temp_directory_path() / ("slots-memory-" + newGuid())).string() + "/";
}

Figures restingMegabytes() {
    const SharedRecord<Figures> figures;
    const std::string folder = newFolder();
    const bool isWhole = inOwnProcess([&] {
        Game game(folder);
        figures->lobby = game.atRest("lobby");
        for (const int machine : {0, 21, 42, 43, 48, 155})
            figures->machine = std::max(figures->machine, game.onMachine(machine));
        return 0;
    });
    std::filesystem::remove_all(folder);
    if (!isWhole) throw std::runtime_error("the machines were not reached");
    return *figures;
}

// Of the largest of its processes.
double tourMegabytes() {
    const std::string folder = newFolder();
    GameOptions options;
    options.tourFolder = folder;
    const int state = takeTour(options);
    std::filesystem::remove_all(folder);
    if (state != 0) throw std::runtime_error("the tour found a fault");
    rusage usage{};
    getrusage(RUSAGE_CHILDREN, &usage);
    return static_cast<double>(usage.ru_maxrss) * 1024 / megabyte;
}

}  // namespace

int main() {
    const Figures resting = restingMegabytes();
    const double tour = tourMegabytes();
    std::cout << fmt::format(
        R"({{"lobbyMegabytes": {:.0f}, "machineMegabytes": {:.0f}, "tourMegabytes": {:.0f}}})"
        "\n",
        resting.lobby, resting.machine, tour);
}
