// How the screen of a classic machine is built: scenery, reels with their plate, bars, bonus pool, panels.
#include "core/screen_parts.h"
#include "engine/templates.h"
#include "machines/drivers/classic_cheats.h"
#include "machines/drivers/classic_machine.h"
#include "machines/parts/bet_chooser.h"
#include "machines/parts/free_spin_panel.h"
#include "machines/parts/machine_controls.h"
#include "machines/parts/machine_level_up.h"
#include "machines/parts/test_menu.h"
#include "machines/parts/win_overlays.h"

namespace {

constexpr float controlY = -6;

void addSigns(ClassicScreen& screen, float margin) {
    Node& frame = screen.frame->node();
    const Place window = filling(margin, margin, margin, margin);
    screen.winningPaylines = add<PayLineBoard>(Node::create("WinningPaylines", &frame, window));
    screen.title = addTitle(frame);
}

void addWinTally(ClassicScreen& screen) {
    Node& tally = addOverWinWell(*screen.win, "WinTally", 62);
    screen.winTally = addText(tally, "WinTallyText", "", filling(16, 6, 16, 6),
                              {.font = "number", .size = 38, .fits = true});
    setActive(tally, false);
}

struct Control {
    std::string name, title;
    float x, width;
    std::string_view colour;
};

// A button that shows the number it changes.
std::pair<Weak<Button>, Weak<Text>> addNumberButton(Node& bar, const Control& control) {
    Button& button = addButton(bar, control.name, control.colour, "",
                               fixed({control.width, 72}, {control.x, controlY}, {0, .5f}));
    Text& caption = *captionOf(button);
    caption.setText(control.title);
    caption.bestFitFrom = caption.bestFitTo = 0;
    caption.setFontSize(16);
    caption.node().setPlace(fixed({control.width - 8, 20}, {0, 19}));
    Text& value = addText(button.node(), "Value", "", fixed({control.width - 16, 36}, {0, -8}),
                          {.font = "button", .size = 32, .fits = true});
    return {button, value};
}

void addControls(Node& bar, ClassicScreen& screen) {
    screen.collections = addPictureButton(bar, "CollectionsButton", "round_violet",
                                          fixed({70, 70}, {48, controlY}, {0, .5f}), "puzzle");
    std::tie(screen.lines, screen.betLines) = addNumberButton(bar, {"LinesButton", "LINES", 136, 90, "blue"});
    std::tie(screen.coins, screen.betCoins) =
        addNumberButton(bar, {"CoinsButton", "LINE BET", 238, 104, "blue"});
    std::tie(screen.chooseBet, screen.totalBet) =
        addNumberButton(bar, {"TotalBetButton", "TOTAL BET", 366, 142, "violet"});
    screen.win = addWinWell(bar);
    addWinTally(screen);

    // Over the bet, which cannot be changed while free spins run.
    Image& panel =
        addPicture(bar, "FreeSpinsPanel", "well_square", fixed({440, 100}, {222, controlY}, {0, .5f}));
    panel.takesTaps = true;
    Node& free = panel.node();
    const Lettering title{.font = "plain", .size = 16, .colour = Colour::hex(0xd8b8ff)};
    addText(free, "SpinsTitle", "FREE SPINS LEFT", fixed({170, 20}, {96, 22}, {0, .5f}), title);
    screen.freeSpinsCount = addText(free, "FreeSpinsCount", "0", fixed({150, 48}, {96, -12}, {0, .5f}),
                                    {.font = "text", .size = 44, .fits = true});
    addText(free, "TotalTitle", "TOTAL WIN", fixed({200, 20}, {-120, 22}, {1, .5f}), title);
    screen.seriesTotal = addText(free, "SeriesTotal", "", fixed({220, 48}, {-120, -12}, {1, .5f}),
                                 {.font = "number", .size = 40, .fits = true});
    setActive(free, false);
    screen.freeSpins = free;
}

}  // namespace

void buildClassicScreen(Node& root, ClassicMachineScript& machine, const Json& parameters) {
    makeCanvas(root, CanvasOrder::machine);
    ClassicScreen& screen = machine.screen;
    screen.scenery = addScenery(root, "Scenery", {});
    screen.evening = addScenery(root, "FreeSpinsScenery", {});
    addReelStage(root, screen, parameters);
    for (const Weak<Image>& scenery : {screen.scenery, screen.evening}) addFigures(scenery->node(), screen);
    addSigns(screen, readFloat(parameters, "frameMargin"));
    screen.effects = Node::create("Effects", &root, filling());
    screen.freeSpinsWonAmount = addFreeSpinPanel(root, "FreeSpinsTotal", fixed({620, 380}), true);
    screen.treasures = Node::create("Treasures", &root, filling(0, machineBarHeight, 0, 0));
    addControls(addBars(root, machine, screen), screen);
    screen.bonusPool = addBonusPool(root, screen.frame->node());
    screen.bonusPool->title = screen.title->node();
    screen.lowChips = addLowChipsPanel(root);
    Button* debug = addTestButton(root);
    if (!debug) return;
    debug->clicked.subscribe(machine, [&machine] { machine.onDebugButtonClicked(); });
    screen.debugMenu = addCheatMenu(root, machine);
}

void registerClassicMachine() {
    registerTemplate("ClassicMachine", [](Node& root, const Json& parameters) {
        buildClassicScreen(root, add<ClassicMachineScript>(root), parameters);
    });
    registerBetChooser();
    registerMachineLevelUp();
    registerWinOverlays();
}
