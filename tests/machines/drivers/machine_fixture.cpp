#include "machines/drivers/machine_fixture.h"

#include <filesystem>

#include "base/files.h"
#include "core/game_controller.h"
#include "data/game_data.h"
#include "data/lone_process.h"
#include "data/periodic_bonus.h"
#include "data/player_data.h"
#include "dialogs/dialog_box_queue.h"
#include "engine/storage.h"
#include "engine/templates.h"
#include "machines/data/gen2_game_scene.h"
#include "machines/drivers/high_roller_machine.h"
#include "machines/framework/game_layer.h"
#include "scenes/game_manager.h"

namespace {

// One machine of each family. The tests' own, so that balancing the shipped ones changes no test.
Json sampleGameData() {
    const std::string name = "tests/machines/drivers/sample_game_data.json";
    for (const std::string& path : {"../" + name, name}) {
        if (fileExists(path)) return parseObject(readFile(path));
    }
    throw std::runtime_error("run the tests from the repository or its build folder");
}

// The real pictures and lettering where they have been made; a test needs none of them.
std::string packagedFolder() {
    const std::filesystem::path folder = "content/packaged/";
    return std::filesystem::exists(folder) ? std::filesystem::absolute(folder).string() : "";
}

class OtherSide : public WebTransport {
public:
    using Server = std::function<void(const WebCall&, WebRequest)>;
    explicit OtherSide(const Server& server) : server_(server) {}
    WebRequest send(WebCall call) override {
        const WebRequest answer;
        if (server_) {
            server_(call, answer);
        } else {
            deliver([answer] { answer.finish({.error = "nobody there"}); });
        }
        return answer;
    }

private:
    const Server& server_;
};

}  // namespace

Sprite plainPicture(const std::string& name) {
    return Sprite::fromPixels(2, 2, std::vector<std::uint32_t>(4, 0xff8040c0), {.name = name});
}

engine::Setup MachineTest::setup() {
    return {.assetFolder = packagedFiles.empty() ? packagedFolder() : packagedFiles,
            .window = window_,
            .random = std::make_unique<Random>(++seed_),
            .web = std::make_unique<OtherSide>(server)};
}

MachineTest::MachineTest(Vec2 window)
    : window_(window), document(sampleGameData()), stage(std::make_unique<Stage>(setup())) {
    playAlone();
    dataLinks().isSoundEnabled = dataLinks().isMusicEnabled = [] { return true; };
    registerHighRollerMachines();
    registerThemedMachines();
    openGame();
}

MachineTest::~MachineTest() {
    dropGame();
    stage.reset();
    dataLinks() = DataLinks();
    PlayerFiles::currentDisk() = Disk::device();
}

void MachineTest::openGame() {
    isAlive = startProcess();
    useDocument();
    add<GameController>(Node::create("Controller"));
    add<GameManager>(Node::create("Manager"));
    DialogBoxQueue::instance().setParentLayer(Node::create("Lobby"));
}

void MachineTest::useDocument() { GameData::instance().useDocument(document); }

void MachineTest::dropGame() {
    *isAlive = false;
    Gen2GameScene::Reset();
    PeriodicBonusManager::reset();
    PlayerData::Reset();
    GameData::Reset();
}

// The settings, too: what has not been flushed is gone.
void MachineTest::kill() {
    const std::string path = engine::dataFolder() + "settings.json";
    const std::string stored = fileExists(path) ? readFile(path) : "{}";
    dropGame();
    writeFile(path, stored);
    stage->restart(setup());
    openGame();
}

void MachineTest::useSheet(int index, std::string_view sheet) {
    document["slotMachines"]["m.SlotMachine" + std::to_string(index)]["gen2data"]["gen2pars"] =
        parseObject(sheet);
    useDocument();
}

RegistryScreen& MachineTest::open(int index) { return open(index, ""); }

RegistryScreen& MachineTest::open(int index, std::string_view screen) {
    const auto opening = Gen2GameScene::currentInstance().gen2SceneWithSlotMachineData(
        GameData::instance().gen2SlotMachineDataForSlotMachine(index), index, manifest);
    if (!opening) throw std::runtime_error(opening.error);
    const auto& data = opening.record;
    Node& node = instantiate(machineTemplate(std::string(screen.empty() ? data->screen() : screen),
                                             data->reelCount(), data->rowCount()));
    machine = getBelow<RegistryScreen>(node);
    machine->visit = {.slotMachineIndex = index, .slotMachineData = data};
    for (int symbol = 0; symbol < data->symbolDefCount(); ++symbol) {
        machine->visit.art[ArtRole::symbol].push_back(
            plainPicture(std::string(symbolName(data->family(), symbol))));
    }
    for (const ArtPiece& piece : data->art()) {
        using enum ArtRole;
        if (piece.role == title || piece.role == titleMessage || piece.role == freeSpinsTitleMessage)
            machine->visit.art[piece.role].push_back(plainPicture(piece.key));
    }
    player().frames(2);
    return *machine;
}

ForcedSpin MachineTest::findSpin(const std::function<bool(const SpinResult&)>& wanted,
                                 const SpinState& state) {
    const auto sheet = machine->visit.slotMachineData->spinSheet();
    Random random(5);
    for (int tries = 0; tries < 1'000'000; ++tries) {
        const SpinResult result = spin(*sheet, state, random);
        if (!wanted(result)) continue;
        return {.stops = result.stops,
                .reelSet = result.reelSet,
                .mystery = result.mystery,
                .feature = result.feature,
                .changedReels = result.changedReels};
    }
    throw std::runtime_error("the sheet has no such spin");
}

void MachineTest::expectOutcomeToPlay(const std::string& button) {
    const double before = wallet().chips();
    player().tap("Btn_Debug");
    play(.5);
    player().tap(button);
    player().waitFor("the win", [&] { return wallet().chips() > before; }, 30);
    EXPECT_FALSE(player().find(button));
}

bool MachineTest::isReady() const {
    return machine && !machine->runningSpin() && machine->screen.spin.button->isInteractable() &&
           machine->screen.info->isInteractable();
}

bool MachineTest::isLit(int reel, int row) const {
    const Node* cell = machine->screen.reels->reel(reel).node().childNamed("Cell " + std::to_string(row));
    return cell->childNamed("Frame")->isActiveInTree();
}

void MachineTest::waitForButtons(double timeoutSeconds) {
    const auto isOver = [this] {
        for (const char* button : {"CollectReward", "StartFreeSpins", "CollectFreeSpins"})
            if (player().canTap(button)) player().tap(button);
        return isReady();
    };
    player().waitFor("the buttons of the machine", isOver, timeoutSeconds);
}
