// What a frame of 1366 x 768 costs while machines show what happens in every visit: lines that win, scatters,
// free spins, four of a kind, a new level. For each the frame in the middle, the one that only five of a
// hundred exceed, and the slowest, in processor time of the main thread. The slowest ones open something:
// none may take longer than a frame lasts. The last line is one JSON object.
//
//     ./bench shows --film FOLDER [WORD]     saves them instead, a picture every 1/10 s, to look at
#include <fmt/format.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <filesystem>
#include <iostream>
#include <thread>

#include "benchmarks/aims.h"
#include "benchmarks/screen_setup.h"
#include "core/game_controller.h"
#include "data/game_art.h"
#include "data/game_data.h"
#include "data/game_economy.h"
#include "data/player_progress.h"
#include "engine/awake_pictures.h"
#include "engine/content.h"
#include "engine/engine.h"
#include "engine/names.h"
#include "engine/stage.h"
#include "engine/storage.h"
#include "game/tour_guide.h"
#include "machines/data/themes/classic_five_reels_slot_machine_data.h"
#include "machines/drivers/classic_cheats.h"
#include "machines/drivers/classic_machine.h"
#include "machines/drivers/high_roller_machine.h"
#include "machines/parts/machine_level_up.h"
#include "machines/parts/win_overlays.h"
#include "machines/spin/spin.h"
#include "tests/data/lone_process.h"
#include "tests/engine/seconds_worked.h"
#include "tests/machines/drivers/shipped_content.h"

namespace fs = std::filesystem;

namespace {

constexpr int registryIndex = 42, classicIndex = 0;
constexpr double frameSeconds = 1. / 60;
constexpr Aim aims[]{{"slowShowFrameMilliseconds", 0, 10}, {"slowestOpeningFrameMilliseconds", 0, 16}};

class Camera {
public:
    Camera(const fs::path& content, const fs::path& folder, std::vector<std::string> words)
        : shipped_(content / "host"), words_(std::move(words)) {
        shipped_.keepIn(folder);
        Setup setup = screenSetup(content, folder);
        setup.virtualClock = films();  // else with threads, as the game runs
        engine_.emplace(std::move(setup));
        playAlone();
        registerHighRollerMachines();
        registerClassicMachine();
        GameData::instance().useDocument(parseObject(readFile((content / "game_data.json").string())));
        add<GameController>(Node::create("Controller"));
        engine::content().initialise();
    }

    int showAll() {
        showRegistryMachine();
        showClassicMachine();
        if (films()) return 0;
        return report({{"slowShowFrameMilliseconds", worst_}, {"slowestOpeningFrameMilliseconds", slowest_}},
                      aims);
    }

private:
    bool films() const { return words_.size() > 1 && words_[0] == "--film"; }
    bool wants(const std::string& name) const {
        return words_.size() < 3 || name.starts_with(words_[2]) || words_[2].starts_with(name);
    }

    // Other threads get some of the time that they have beside a frame of the game.
    void step() {
        const auto next = std::chrono::steady_clock::now() + std::chrono::milliseconds(films() ? 0 : 4);
        const double before = secondsWorked();
        engine_->step(frameSeconds);
        frames_.push_back(1000 * (secondsWorked() - before));
        std::this_thread::sleep_until(next);
    }
    void play(double seconds) {
        for (double passed = 0; passed < seconds; passed += frameSeconds) step();
    }
    template <class Condition>
    void playUntil(Condition condition) {
        for (int frame = 0; !condition(); ++frame) {
            if (frame > 60 * 600) throw std::runtime_error("a show does not come");
            step();
            if (frame % 60 == 0) answerDialog(player_);
        }
    }

    void enter() {
        play(2);
        answerDialog(player_);
        play(1);
    }

    // The frame before it has opened the show.
    void take(const std::string& name, double seconds) {
        if (!wants(name)) return play(seconds);
        if (films()) return film(name, seconds);
        frames_.erase(frames_.begin(), frames_.end() - 1);
        play(seconds);
        std::vector<double> frames = std::exchange(frames_, {});
        std::sort(frames.begin(), frames.end());
        const double slow = frames[frames.size() * 95 / 100];
        fmt::print("{}: {:.2f} ms, slow ones {:.2f} ms, the slowest {:.2f} ms\n", name,
                   frames[frames.size() / 2], slow, frames.back());
        worst_ = std::max(worst_, slow);
        slowest_ = std::max(slowest_, frames.back());
    }
    void film(const std::string& name, double seconds) {
        fs::create_directories(words_[1]);
        for (int i = 0; i < int(seconds / frameSeconds); ++i) {
            if (i % 6 == 0)
                takeScreenshot().savePng(fs::path(words_[1]) / fmt::format("{}-{:03}.png", name, i / 6));
            step();
        }
    }

    template <class Fits>
    ForcedSpin find(const SpinSheet& sheet, Fits fits) {
        while (true) {
            const SpinResult result = spin(sheet, {}, random_);
            if (fits(result, result.payout / std::max(1, sheet.lineCount()))) return {.stops = result.stops};
        }
    }

    void showRegistryMachine() {
        if (!wants("lines") && !wants("free") && !wants("level")) return;
        const Weak<RegistryScreen> machine =
            getBelow<RegistryScreen>(instantiate(shipped_.screen(registryIndex)));
        machine->visit = shipped_.visit(
            registryIndex, GameData::instance().gen2SlotMachineDataForSlotMachine(registryIndex));
        enter();
        const SpinSheet& sheet = *machine->visit.slotMachineData->spinSheet();
        const auto hasLanded = [&] { return !machine->screen.reels->isSpinning(); };
        const auto isOver = [&] { return !machine->runningSpin(); };

        const ForcedSpin lines = find(sheet, [](const SpinResult& result, double bets) {
            return result.freeSpins == 0 && result.winLines.size() >= 3 && bets > 1 && bets < 5;
        });
        machine->spinWithTest(&lines);
        playUntil(hasLanded);
        take("lines", 5);
        playUntil(isOver);
        if (wants("free")) showFreeSpins(*machine, sheet);
        if (wants("level")) {
            showLevel(*machine, sheet);
        }
        destroy(machine->node().root());
        play(.1);
    }

    void showLevel(RegistryScreen& machine, const SpinSheet& sheet) {
        PlayerProgress& player = PlayerProgress::instance();
        const double bet = machine.currentTotalBet();
        while (GameEconomy::instance().playerLevelForXP(player.XP() + bet / 2, 1) == player.level())
            player.addXP(bet / 4, registryIndex);
        const ForcedSpin lost = find(sheet, [](const SpinResult& result, double) {
            return result.payout == 0 && result.freeSpins == 0;
        });
        machine.spinWithTest(&lost);
        playUntil([this] { return player_.find("CollectReward") != nullptr; });
        take("level", 4);
        player_.tap("CollectReward");
        play(1);
    }

    void showFreeSpins(RegistryScreen& machine, const SpinSheet& sheet) {
        const ForcedSpin scatters =
            find(sheet, [](const SpinResult& result, double) { return result.freeSpins > 0; });
        machine.spinWithTest(&scatters);
        play(.6);
        const auto isShown = [](const auto& panel) { return panel->node().isActive(); };
        take("free_scatters", 4.4);
        playUntil([&] { return isShown(machine.screen.freeSpins); });
        take("free_won", 4);
        playUntil([&] { return machine.runningSpin() && !isShown(machine.screen.freeSpins); });
        AwakePictures awake;  // as by a spin that awards more
        awake.wake(machine.visit.pictures(ArtRole::freeSpinsAddedDialog));
        play(1);
        const Sprite added = machine.visit.picture(ArtRole::freeSpinsAddedDialog);
        FreeSpinCounterAndRewards& panel = *machine.screen.freeSpins;
        panel.updateBG(added ? added : machine.visit.picture(ArtRole::freeSpinsStartDialog), "EXTRA SPINS");
        panel.setPanelActive(true);
        panel.countToSpinsWithAnimation(12, 5, machine.visit.pictures(ArtRole::startDialogDigit),
                                        [&panel](int) { panel.setPanelActive(false); });
        take("free_added", 2);
        playUntil([&] { return isShown(machine.screen.freeSpinsWonAmount); });
        take("free_ended", 2.6);
        playUntil([&] { return !machine.runningSpin(); });
    }

    MachineVisit classicVisit() const {
        const std::string background = GameArt::instance().assetWithName("bg.png", classicIndex, true);
        const std::string art = background.substr(0, background.find('-', background.find('-') + 1));
        const auto data = std::make_shared<ClassicFiveReelsSlotMachineData>(art);
        data->addToIgnoreSymbolList(data->getSymbolName(PClassic_SymbolIDs_New::TREASURE));
        MachineVisit visit{.slotMachineIndex = classicIndex, .classicFiveReelsSlotMachineData = data};
        const auto picture = [&](const std::string& key) { return shipped_.picture(key); };
        visit.art = {{ArtRole::background, {picture(artKey(background))}},
                     {ArtRole::reelFrame, {picture(art + "-reelframe-ipad")}},
                     {ArtRole::title, {picture(art + "-title-ipad")}}};
        for (const std::string& name : data->getAllSymbolNames())
            visit.art[ArtRole::symbol].push_back(picture(artKey(name)));
        return visit;
    }

    void showClassicMachine() {
        if (!wants("classic")) return;
        const Weak<ClassicMachineScript> machine =
            getBelow<ClassicMachineScript>(instantiate(shipped_.screen(classicIndex)));
        machine->visit = classicVisit();
        enter();
        const auto showSpin = [&](const std::string& name, const Window& window, double seconds) {
            if (!wants(name) && !wants("classic_ended")) return;
            machine->startSpin(&window);
            playUntil([&] { return !machine->screen.reels->isSpinning(); });
            take(name, seconds);
            playUntil([&] { return !machine->runningSpin() || machine->runningSpin()->isFree(); });
        };
        // The lowest symbol, which pays too little for a ladder.
        const Window four{
            {{{1, 4, 2}, {2, 4, 3}, {3, 4, 1}, {1, 4, 2}, {2, 3, 0}}}, classicReels, classicRows};
        showSpin("classic_four", four, 5);
        if (wants("classic_five")) showFive(*machine);
        showSpin("classic_free", *cheatWindow("forceScatterWinButton", {}), 8);
        if (!wants("classic_ended")) return;
        playUntil([&] { return machine->runningSpin() && machine->screen.freeSpinsCount->text() == "0"; });
        take("classic_ended", 9);
    }

    void showFive(ClassicMachineScript& machine) {
        Node& overlay = instantiate("Prefabs/VFX/OfAKindWinVFX", machine.screen.effects.get());
        machine.screen.reels->reel(classicReels - 1).show(machine.screen.reels->reel(0).shown());
        std::vector<OfAKindWinVFX::Symbol> symbols;
        for (int reel = 0; reel < classicReels; ++reel) {
            const Image& symbol = machine.screen.reels->reel(reel).symbolAt(1);
            symbols.push_back({symbol.node(), symbol.sprite()});
        }
        get<OfAKindWinVFX>(overlay)->Init({}, false);
        get<OfAKindWinVFX>(overlay)->gather(symbols);
        take("classic_five", 2);
        endCelebration(overlay);
        play(1);
    }

    ShippedContent shipped_;
    std::vector<std::string> words_;
    std::optional<Engine> engine_;
    AutoPlayer player_;
    Random random_{9};
    std::vector<double> frames_;  // milliseconds of those since the last show
    double worst_ = 0, slowest_ = 0;
};

}  // namespace

int run(const fs::path& content, const std::vector<std::string>& words) {
    const fs::path folder = fs::temp_directory_path() / ("shows-" + newGuid());
    fs::create_directories(folder);
    const int result = Camera(content, folder, words).showAll();
    fs::remove_all(folder);
    return result;
}

// Other programs take the cores away, so the quickest of three showings counts: each in a process of its own,
// since pictures stay prepared.
int main(int count, char** words) {
    const fs::path content = fs::absolute(words[0]).parent_path() / "content";
    int status = 1;
    for (int showing = 0; showing < 3 && status != 0; ++showing) {
        const pid_t child = fork();
        if (child == 0) std::exit(run(content, {words + 1, words + count}));
        if (child < 0 || waitpid(child, &status, 0) < 0) return 1;
    }
    return status != 0;
}
