#include "scenes/machine_launch.h"

#include <algorithm>

#include "core/common.h"
#include "core/game_controller.h"
#include "core/screen_parts.h"
#include "data/game_art.h"
#include "data/game_machines.h"
#include "data/player_machines.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/errors.h"
#include "engine/storage.h"
#include "engine/tween.h"
#include "engine/widgets.h"
#include "machines/data/gen2_game_scene.h"
#include "machines/data/themes/classic_five_reels_slot_machine_data.h"
#include "net/machine_manifest.h"
#include "net/reporting.h"
#include "ui/machine_icon.h"

namespace {

constexpr double growSeconds = .35;

// False: this version of the game lacks something that the machine needs, or the game data the machine.
bool isSupported(int machine) {
    const GameMachines& game = GameMachines::instance();
    return game.slotMachinePosition(machine) >= 0 && (game.mechanicForSlotMachine(machine) != "gen2machine" ||
                                                      Gen2GameScene::currentInstance().isPlayable(machine));
}

void arriveFrom(Node* part, Vec2 way, Ease ease, double delay) {
    if (!part) return;
    const Vec2 place = part->anchoredPosition();
    part->setAnchoredPosition(place + way);
    tweenAnchored(*part, place, {.seconds = .45, .ease = ease, .delay = delay});
}

// The frame drops in, the title unrolls above it, and the bar slides up.
void letArrive(const Node& machine) {
    arriveFrom(machine.findBelow("ReelFrame"), {0, 330}, Ease::backOut, .1);
    arriveFrom(machine.findBelow("MachineBar"), {0, -150}, Ease::cubicOut, .25);
    for (const char* name : {"MachineTitle", "MachinePlate"}) {
        Node* title = machine.findBelow(name);
        if (!title) continue;
        title->setScale({0, 1});
        tweenScale(*title, {1, 1}, {.seconds = .35, .ease = Ease::backOut, .delay = .5});
    }
}

}  // namespace

void MachineLaunch::created() {
    onBackKey(*this, [this] { return leave(); });
}

// Back to the lobby while a machine is loading.
bool MachineLaunch::leave() {
    if (!loading_) return false;
    stop(running_);
    endLoading();
    return true;
}

// None when another room is open, or the room was scrolled.
const Node* MachineLaunch::tileOf(int index) const {
    const Node* tile = node().findBelow("Machine " + std::to_string(index));
    const auto* fader = tile && tile->isActiveInTree() ? get<GroupFader>(*tile) : nullptr;
    return fader && fader->alpha > 0 ? tile : nullptr;
}

void MachineLaunch::growFromTile(int index) {
    Node& picture = *loading_->findBelow("Picture");
    Image& icon = *getBelow<Image>(picture);
    loadMachineIcon(icon, index);
    const Node* tile = tileOf(index);
    if (!tile) return;
    icon.setSprite(get<Image>(*tile)->sprite());
    const Vec2 place = picture.localPosition();
    picture.setLocalPosition(middleOf(*tile, *loading_));
    picture.setScale(tile->size().x / picture.size().x);
    tweenLocalPosition(picture, place, {.seconds = growSeconds, .ease = Ease::quadInOut});
    tweenScale(picture, {1, 1}, {.seconds = growSeconds, .ease = Ease::backOut});
}

// It gives way to what lies beneath it, which can be used already.
void MachineLaunch::endLoading() {
    if (!loading_) return;
    Node& leaving = *std::exchange(loading_, {});
    get<Canvas>(leaving)->takesTaps = false;
    tweenGroupAlpha(
        *get<GroupFader>(leaving), 0,
        {.seconds = .3, .ease = Ease::quadInOut, .delay = .05, .done = [&leaving] { destroy(leaving); }});
}

void MachineLaunch::showWayBack(int slotMachineIndex) {
    const Node* tile = tileOf(slotMachineIndex);
    if (!tile) return;
    const Screenshot seen = takeScreenshot();
    Node& machine = Node::create("WayBack", &node(), filling());
    Image& picture =
        add<Image>(machine, Sprite::fromPixels(seen.width, seen.height, seen.rgba, {.name = "machine"}));
    tweenLocalPosition(machine, middleOf(*tile, node()), {.seconds = growSeconds, .ease = Ease::quadInOut});
    tweenScale(machine, {tile->size().x / machine.size().x, tile->size().y / machine.size().y},
               {.seconds = growSeconds, .ease = Ease::quadInOut, .done = [&machine] { destroy(machine); }});
    tweenAlpha(picture, 0, {.seconds = growSeconds, .ease = Ease::quadIn});
}

void MachineLaunch::open(int slotMachineIndex) {
    if (running_.isRunning() || loading_ || machine_ || trouble_) return;
    if (!isSupported(slotMachineIndex)) {
        return failed(slotMachineIndex, Gen2GameScene::currentInstance().whyNotPlayable(slotMachineIndex));
    }
    loading_ = instantiate(loadingCanvas);
    growFromTile(slotMachineIndex);
    running_ = start(*this, run(slotMachineIndex));
}

Routine MachineLaunch::run(int index) {
    std::string reason;
    const double grownAt = time() + growSeconds;
    try {
        const auto screen = content().load("Machine-" + std::to_string(index), AssetKind::template_);
        co_await prepare(index);
        co_await loadArt();
        co_await until([grownAt] { return time() >= grownAt; });
        co_await showMachine(index, screen);
    } catch (const std::exception& error) {
        reason = error.what();
    }
    if (!reason.empty()) failed(index, reason);
}

void MachineLaunch::failed(int index, const std::string& reason) {
    log(LogLevel::error, "machine " + std::to_string(index) + " cannot open: " + reason);
    endLoading();
    const bool mayOpenLater = isSupported(index);
    const ErrorDialog resting{.title = "This machine is resting",
                              .message = mayOpenLater ? "It could not be opened just now. Please try again."
                                                      : "This version of the game cannot play it yet.",
                              .showActionBtn = mayOpenLater};
    trouble_ = Common::ShowErrorDialog(
        [self = Weak(*this), index] {
            if (self) self->open(index);
        },
        {}, mayOpenLater && isDiskFull() ? ErrorDialog::deviceIsFull() : resting);
}

Routine MachineLaunch::prepare(int index) {
    CrashReportingController::SetCustomKey("SlotMachineIndex", std::to_string(index));
    PlayerMachines::instance().setLastSlotMachinePlayed(index);
    visit_ = {.slotMachineIndex = index};
    if (GameMachines::instance().mechanicForSlotMachine(index) == "gen2machine") {
        co_await openRegistryMachine(index);
    } else {
        openClassicMachine(index);
    }
}

Routine MachineLaunch::openRegistryMachine(int index) {
    co_await loadManifest(index);
    const Json* data = GameMachines::instance().gen2SlotMachineDataForSlotMachine(index);
    const auto opening =
        Gen2GameScene::currentInstance().gen2SceneWithSlotMachineData(data, index, manifest_);
    if (!opening) throw LaunchError(opening.error);
    if (!co_await opening.record->symbolsReady()) throw LaunchError("its symbols cannot be had");
    visit_.slotMachineData = opening.record;
    pieces_ = opening.record->art();
}

Routine MachineLaunch::loadManifest(int index) {
    Pending<bool> arrived;
    loadMachineManifest(index, [self = Weak(*this), arrived](const Json* manifest) {
        if (self && manifest) self->manifest_ = *manifest;
        arrived.finish(manifest != nullptr);
    });
    if (!co_await arrived) throw LaunchError("its manifest cannot be had");
}

void MachineLaunch::openClassicMachine(int index) {
    const std::string background = GameArt::instance().assetWithName("bg.png", index, true);
    const std::string prefix = background.substr(0, background.find('-', background.find('-') + 1));
    const auto data = std::make_shared<ClassicFiveReelsSlotMachineData>(prefix);
    // The game brings this picture, and not every content host has it.
    data->addToIgnoreSymbolList(data->getSymbolName(PClassic_SymbolIDs_New::TREASURE));
    visit_.classicFiveReelsSlotMachineData = data;
    pieces_ = {{artKey(background), ArtRole::background},
               {prefix + "-evening-ipad", ArtRole::freeSpinsBackground},
               {prefix + "-reelframe-ipad", ArtRole::reelFrame},
               {prefix + "-title-ipad", ArtRole::title}};
    for (const std::string& name : data->getAllSymbolNames()) {
        pieces_.push_back({artKey(name), ArtRole::symbol});
    }
}

// All at once; each picture goes to its place in the list, whatever arrives first. One that cannot be had
// leaves its place empty, and the machine opens without it.
Routine MachineLaunch::loadArt() {
    loaded_ = 0;
    showProgress();
    std::vector<Pending<Asset>> loads;
    for (const ArtPiece& piece : pieces_) {
        loads.push_back(content().load(piece.key, AssetKind::sprite));
        loads.back().then(*this, [this](const Asset&) {
            ++loaded_;
            showProgress();
        });
    }
    co_await until(
        [&loads] { return std::ranges::all_of(loads, [](const auto& load) { return load.isDone(); }); });
    for (std::size_t i = 0; i < pieces_.size(); ++i) {
        const Asset& asset = loads[i].result();
        if (!asset.sprite())
            log(LogLevel::error, "machine picture " + pieces_[i].key + " is missing: " + asset.error);
        visit_.art[pieces_[i].role].push_back(asset.sprite() ? *asset.sprite() : Sprite{});
    }
}

void MachineLaunch::showProgress() {
    const Node* bar = loading_ ? loading_->findBelow("Fill") : nullptr;
    if (!bar || pieces_.empty()) return;
    get<Image>(*bar)->fill = static_cast<float>(loaded_) / static_cast<float>(pieces_.size());
}

Routine MachineLaunch::showMachine(int index, Pending<Asset> screen) {
    const Asset asset = co_await screen;
    if (!asset.template_()) throw LaunchError("its screen cannot be had: " + asset.error);
    Template layout = *asset.template_();
    if (visit_.slotMachineData) layout.builder = visit_.slotMachineData->screen();
    Node& node = instantiate(layout);
    setActive(node, false);
    auto* machine = getBelow<MachineScreen>(node);
    if (!machine) {
        destroy(node);
        throw LaunchError("its template has no driver");
    }
    machine->visit = std::move(visit_);
    if (auto* controller = GameController::instance()) controller->selectedMachineID = index;
    machine_ = node;
    setActive(node, true);
    letArrive(node);
    endLoading();
}
