// How smoothly a machine runs without a graphics card: twenty spins with wins, at 1024 x 768 or in the size
// that `--window WIDTHxHEIGHT` gives; `--themed` plays it on the themed machines' screen; a folder holds
// other content than build/content. The last line is one JSON object; "frameMilliseconds" is the frame in the
// middle, "slowFrameMilliseconds" the one that only five of a hundred exceed, "restingPercent" what a minute
// at rest takes of one core.
#include <algorithm>
#include <chrono>
#include <cstdio>
#include <ctime>
#include <filesystem>
#include <iostream>

#include "base/number_text.h"
#include "core/game_controller.h"
#include "data/game_data.h"
#include "engine/content.h"
#include "engine/engine.h"
#include "engine/names.h"
#include "engine/stage.h"
#include "engine/storage.h"
#include "game/tour_guide.h"
#include "machines/drivers/high_roller_machine.h"
#include "machines/framework/game_layer.h"
#include "machines/spin/spin.h"
#include "tests/data/lone_process.h"
#include "tests/machines/drivers/shipped_content.h"

namespace {

constexpr int machineIndex = 42, spins = 20;
constexpr double frameSeconds = 1. / 60;

// Every fifth win is a big one.
ForcedSpin winningSpin(const SpinSheet& sheet, Random& random, bool isBig) {
    const double least = isBig ? 6 : .2, most = isBig ? 30 : 5;
    while (true) {
        const SpinResult result = spin(sheet, {}, random);
        const double bets = result.payout / std::max(1, sheet.lineCount());
        if (bets >= least && bets <= most && result.freeSpins == 0) return {.stops = result.stops};
    }
}

class Watch {
public:
    void step(Engine& engine) {
        const auto start = std::chrono::steady_clock::now();
        engine.step(frameSeconds);
        const std::chrono::duration<double, std::milli> took = std::chrono::steady_clock::now() - start;
        frames_.push_back(took.count());
    }
    double share(double part) {
        std::sort(frames_.begin(), frames_.end());
        return frames_[static_cast<std::size_t>(part * static_cast<double>(frames_.size() - 1))];
    }

private:
    std::vector<double> frames_;
};

double restingPercent(Engine& engine) {
    constexpr double seconds = 60;
    const std::clock_t start = std::clock();
    for (double passed = 0; passed < seconds; passed += frameSeconds) engine.step(frameSeconds);
    return 100 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / seconds;
}

struct Options {
    std::filesystem::path content = "build/content";
    Vec2 window{1024, 768};
    bool isThemed = false;
};

void measure(const Options& options, const std::filesystem::path& folder) {
    const auto& [contentFolder, window, isThemed] = options;
    const ShippedContent shipped(contentFolder / "host");
    shipped.keepIn(folder);
    Engine engine({.dataFolder = folder.string() + "/",
                   .assetFolder = (contentFolder / "packaged").string() + "/",
                   .window = window,
                   .headless = true,
                   .virtualClock = true,
                   .random = std::make_unique<Random>(3)});
    playAlone();  // the measurement is of the screen
    registerHighRollerMachines();
    registerThemedMachines();
    GameData::instance().useDocument(parseObject(readFile(contentFolder / "game_data.json")));
    add<GameController>(Node::create("Controller"));
    content().initialise();
    Template screen = shipped.screen(machineIndex);
    if (isThemed) screen.builder = themedScreen;
    auto* machine = getBelow<RegistryScreen>(instantiate(screen));
    machine->visit =
        shipped.visit(machineIndex, GameData::instance().gen2SlotMachineDataForSlotMachine(machineIndex));
    for (int i = 0; i < 60; ++i) engine.step(frameSeconds);
    const double resting = restingPercent(engine);
    Watch watch;
    Random random(9);
    for (int i = 0; i < spins; ++i) {
        const ForcedSpin win = winningSpin(*machine->visit.slotMachineData->spinSheet(), random, i % 5 == 4);
        machine->spinWithTest(&win);
        AutoPlayer player;
        while (machine->runningSpin()) {
            watch.step(engine);
            answerDialog(player);
        }
        for (int frame = 0; frame < 45; ++frame) watch.step(engine);
        answerDialog(player);
    }
    std::cout << "{\"frameMilliseconds\":" << fixedNumber(watch.share(.5), 3)
              << ",\"slowFrameMilliseconds\":" << fixedNumber(watch.share(.95), 3)
              << ",\"restingPercent\":" << fixedNumber(resting, 2) << "}\n";
}

}  // namespace

int main(int argc, char** argv) {
    Options options;
    for (int i = 1; i < argc; ++i) {
        const std::string_view argument = argv[i];
        if (argument == "--themed") {
            options.isThemed = true;
        } else if (argument != "--window") {
            options.content = argument;
        } else if (++i == argc || std::sscanf(argv[i], "%fx%f", &options.window.x, &options.window.y) != 2) {
            std::cerr << "--window needs a size such as 3840x2160\n";
            return 2;
        }
    }
    const auto folder = std::filesystem::temp_directory_path() / ("machine-" + newGuid());
    std::filesystem::create_directories(folder);
    int result = 0;
    try {
        measure(options, folder);
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        result = 1;
    }
    std::filesystem::remove_all(folder);
    return result;
}
