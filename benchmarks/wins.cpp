// What the celebrations of large wins cost a frame of 1366 x 768, over a machine at rest: for each of them
// the frame in the middle, the one that only five of a hundred exceed, and the slowest. Each is shown five
// times, and of each of its frames the quickest counts, since other programs take the cores away. The last
// line is one JSON object.
//
//     ./bench wins --film FOLDER [WORD]     saves them instead, a picture every 1/10 s, to look at
#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <iostream>

#include "benchmarks/screen_setup.h"
#include "core/game_controller.h"
#include "data/game_data.h"
#include "engine/content.h"
#include "engine/engine.h"
#include "engine/stage.h"
#include "engine/storage.h"
#include "game/tour_guide.h"
#include "machines/drivers/high_roller_machine.h"
#include "machines/parts/mega_jackpot.h"
#include "machines/parts/win_overlays.h"
#include "tests/data/lone_process.h"
#include "tests/machines/drivers/shipped_content.h"

namespace fs = std::filesystem;

namespace {

constexpr int machineIndex = 42;
constexpr double frameSeconds = 1. / 60;

struct Win {
    const char* name;
    double seconds, chips;
};
constexpr Win wins[]{
    {"big", 4, 37'500}, {"super", 7, 91'250}, {"mega", 12, 1'284'000}, {"jackpot", 11, 48'213'900}};

void show(const Win& win, Node& effects) {
    if (std::string_view(win.name) == "jackpot")
        celebrateJackpot(win.chips, [] {});
    else
        celebrate(effects, {.won = win.chips, .superFrom = 50'000, .megaFrom = 100'000});
}

void rest(Engine& engine) {
    for (int i = 0; i < 60; ++i) engine.step(frameSeconds);
}

// Milliseconds of each frame, in order.
std::vector<double> measure(Engine& engine, const Win& win, Node& effects) {
    std::vector<double> quickest(std::size_t(win.seconds / frameSeconds), 1e9);
    for (int showing = 0; showing < 5; ++showing) {
        show(win, effects);
        for (double& frame : quickest) {
            const auto start = std::chrono::steady_clock::now();
            engine.step(frameSeconds);
            const std::chrono::duration<double, std::milli> took = std::chrono::steady_clock::now() - start;
            frame = std::min(frame, took.count());
        }
        rest(engine);
    }
    return quickest;
}

void film(Engine& engine, const Win& win, Node& effects, const fs::path& folder) {
    fs::create_directories(folder);
    show(win, effects);
    for (int i = 0; i < int(win.seconds * 10) + 4; ++i) {
        takeScreenshot().savePng(folder / fmt::format("{}-{:03}.png", win.name, i));
        for (int frame = 0; frame < 6; ++frame) engine.step(frameSeconds);
    }
    rest(engine);
}

void measureAll(Engine& engine, Node& effects) {
    double worst = 0;
    for (const Win& win : wins) {
        std::vector<double> frames = measure(engine, win, effects);
        std::sort(frames.begin(), frames.end());
        const double slow = frames[frames.size() * 95 / 100];
        std::cout << fmt::format("{}: {:.2f} ms, slow ones {:.2f} ms, the slowest {:.2f} ms\n", win.name,
                                 frames[frames.size() / 2], slow, frames.back());
        worst = std::max(worst, slow);
    }
    std::cout << fmt::format("{{\"slowWinFrameMilliseconds\":{:.2f}}}\n", worst);
}

void run(const fs::path& content, const fs::path& folder, const std::vector<std::string>& words) {
    const ShippedContent shipped(content / "host");
    shipped.keepIn(folder);
    Engine engine(screenSetup(content, folder));
    playAlone();
    registerHighRollerMachines();
    GameData::instance().useDocument(parseObject(readFile((content / "game_data.json").string())));
    add<GameController>(Node::create("Controller"));
    engine::content().initialise();
    auto* machine = getBelow<RegistryScreen>(instantiate(shipped.screen(machineIndex)));
    machine->visit =
        shipped.visit(machineIndex, GameData::instance().gen2SlotMachineDataForSlotMachine(machineIndex));
    for (int i = 0; i < 120; ++i) engine.step(frameSeconds);
    AutoPlayer player;
    answerDialog(player);  // the timed bonuses
    rest(engine);
    Node& effects = *machine->screen.effects;
    if (words.size() < 2 || words[0] != "--film") return measureAll(engine, effects);
    for (const Win& win : wins)
        if (words.size() < 3 || words[2] == win.name) film(engine, win, effects, words[1]);
}

}  // namespace

int main(int count, char** words) {
    const fs::path folder = fs::temp_directory_path() / ("wins-" + newGuid());
    fs::create_directories(folder);
    run(fs::absolute(words[0]).parent_path() / "content", folder, {words + 1, words + count});
    fs::remove_all(folder);
}
