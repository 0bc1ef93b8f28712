#include "machines/framework/game_layer.h"

#include <algorithm>

#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "engine/templates.h"
#include "engine/tween.h"
#include "machines/framework/dezevivor_layer.h"
#include "machines/framework/doziviz_layer.h"
#include "machines/framework/dravin_layer.h"
#include "machines/framework/geisha_layer.h"
#include "machines/framework/thirdparty_layer.h"
#include "machines/framework/vedizavuz_layer.h"
#include "machines/framework/wheel_layer.h"
#include "ui/frame_cycle.h"
#include "ui/pane.h"

namespace {

constexpr double titleSeconds = 5;
constexpr double growSeconds = .22;  // for each row
constexpr double afterChoiceSeconds = .9;

}  // namespace

void BaseGameLayer::setUp() {
    RegistryScreen::setUp();
    turnTitles();
    setUpFreeSpinDialogs();
}

// They stay until a button is tapped where the machine's row names one.
void BaseGameLayer::setUpFreeSpinDialogs() {
    const auto isNamed = [this](const char* button) {
        return findMember(data().assets(), button) != nullptr;
    };
    if (isNamed("buttonStartNormal")) screen.freeSpins->giveButton("StartFreeSpins", "START");
    if (isNamed("buttonCollectNormal")) screen.freeSpinsWonAmount->giveButton("CollectFreeSpins", "COLLECT");
    screen.freeSpinsWonAmount->shownSeconds = 3;
}

Node& BaseGameLayer::offerTests(const std::vector<std::string>& names) {
    const auto play = [machine = Weak(*this)](const std::string& name) {
        if (machine) machine->clickedDebugButtonWithTestName(name);
    };
    return DebugPane::paneWithDebugButtonLabels(names, play).node();
}

// ---- Titles

void BaseGameLayer::turnTitles(int first) {
    if (!visit.picture(ArtRole::freeSpinsTitleMessage)) return;  // nothing but the name ever stands there
    std::vector<Sprite> titles = visit.pictures(ArtRole::titleMessage);
    titles.insert(titles.begin(), visit.picture(ArtRole::title));
    std::ranges::rotate(titles, titles.begin() + first % std::ssize(titles));
    FrameCycle::on(*screen.title, std::move(titles), titleSeconds);
}

void BaseGameLayer::showSpinsLeft(int count) {
    RegistryScreen::showSpinsLeft(count);
    if (const Sprite title = visit.picture(ArtRole::freeSpinsTitleMessage, kindOfFreeSpins()))
        FrameCycle::on(*screen.title, {title}, titleSeconds);
}
void BaseGameLayer::showFreeSpinsScenery() {
    const std::size_t kind = kindOfFreeSpins();
    get<Image>(*screen.freeSpinsScenery)->setSprite(visit.picture(ArtRole::freeSpinsBackground, kind));
    if (const Sprite frame = visit.picture(ArtRole::freeSpinsReelFrame, kind)) screen.frame->setSprite(frame);
    RegistryScreen::showFreeSpinsScenery();
}
void BaseGameLayer::hideFreeSpins() {
    screen.frame->setSprite(visit.picture(ArtRole::reelFrame));
    RegistryScreen::hideFreeSpins();
    turnTitles();
}

// ---- Wins

// The rest of a pay line is framed, too, but does not shine.
void BaseGameLayer::lightWin(const CellSet& cells) {
    RegistryScreen::lightWin(cells);
    for (const WinLine& win : spin().result.winLines) {
        if (win.index < 0 || win.cells != cells) continue;
        CellSet others = lineCells(spin().sheet->payLines()[std::size_t(win.index)], data().reelCount());
        for (std::size_t reel = 0; reel < others.reels.size(); ++reel)
            others.reels[reel] &= ~cells.reels[reel];
        return screen.reels->mark(others);
    }
}

// Scatters that pay or award something, then each win by itself.
std::vector<CellSet> BaseGameLayer::highlightSteps() const {
    const SpinResult& result = spin().result;
    std::vector<CellSet> steps;
    if (result.scatterPay > 0 || spin().freeSpinsAwarded() > 0) steps.push_back(result.scatters);
    for (const WinLine& win : winsInOrder()) steps.push_back(win.cells);
    return withoutRepeats(steps);
}

Routine BaseGameLayer::growWilds() {
    const Window landed = landingWindow(), paid = spin().result.window;
    if (landed == paid) co_return;
    co_await wait(ReelSpin::bounceSeconds);
    playSoundEffect("Sounds/symbol_sticky_wild");
    const auto columns = columnsOf(paid);
    for (std::size_t row = 0; row < columns[0].size(); ++row) {
        for (int reel = 0; reel < paid.reels; ++reel) {
            const int at = static_cast<int>(row);
            if (landed.at(reel, at) == paid.at(reel, at)) continue;
            CellSet cell;
            cell.add(reel, at);
            const int symbol = columns[static_cast<std::size_t>(reel)][row];
            screen.reels->hold(cell, visit.picture(ArtRole::symbol, static_cast<std::size_t>(symbol)));
        }
        co_await wait(growSeconds);
    }
    for (int reel = 0; reel < paid.reels; ++reel) showPaid(reel);
    screen.reels->release();
}

void BaseGameLayer::showPaid(int reel) {
    screen.reels->reel(reel).show(columnsOf(spin().result.window)[static_cast<std::size_t>(reel)]);
}

// ---- Free spins to choose

Routine BaseGameLayer::chooseFreeSpins() {
    const Weak<FreeSpinsChoiceDialog> dialog =
        add<FreeSpinsChoiceDialog>(Node::create("FreeSpinsChoice", &node(), filling()));
    offerFreeSpins(*dialog);
    co_await until([dialog] { return !dialog || dialog->taken(); });
    if (!dialog) co_return;
    takeCard(*dialog->taken());
    co_await wait(afterChoiceSeconds);
    if (dialog) closeWindow(dialog->node());
}

Routine BaseGameLayer::announceFreeSpins() {
    if (account.series().awaitsChoice()) co_await chooseFreeSpins();
    if (account.owesSpins()) co_await RegistryScreen::announceFreeSpins();
}

Routine BaseGameLayer::resumeFreeSpins() {
    if (account.series().awaitsChoice()) co_await chooseFreeSpins();
    if (account.owesSpins()) co_await RegistryScreen::resumeFreeSpins();
}

void buildThemedMachine(Node& root, BaseGameLayer& machine, const Json& parameters) {
    makeCanvas(root, CanvasOrder::machine);
    buildRegistryScreen(root, machine, parameters);
}

namespace {

template <class Layer>
void registerScreen(std::string_view name) {
    registerTemplate(std::string(name), [](Node& root, const Json& parameters) {
        buildThemedMachine(root, add<Layer>(root), parameters);
    });
}

}  // namespace

void registerThemedMachines() {
    registerScreen<BaseGameLayer>(themedScreen);
    registerScreen<RevizarGameLayer>(choosingScreen);
    registerScreen<DravinGameLayer>(cascadeScreen);
    registerScreen<GeishaGameLayer>(waysScreen);
    registerScreen<WheelGameLayer>(wheelScreen);
    registerScreen<DezeVivorGameLayer>(mirroringScreen);
    registerScreen<DevuveruzGameLayer>(mysteryScreen);
    registerScreen<ThirdPartyNoSkinMechanicGameLayer>(changingScreen);
}
