// How the screen of a high-roller machine is built: scenery, reels in their frame, title, bars, panels.
#include "core/screen_parts.h"
#include "engine/templates.h"
#include "machines/drivers/five_by_four_machine.h"
#include "machines/drivers/high_roller_machine.h"
#include "machines/parts/bet_chooser.h"
#include "machines/parts/gift_bonus_game.h"
#include "machines/parts/machine_level_up.h"
#include "machines/parts/mega_jackpot.h"
#include "machines/parts/test_menu.h"
#include "machines/parts/win_overlays.h"

namespace {

constexpr float topBarHeight = 78;

// Sizes that the machine's frame was drawn for.
struct ReelSizes {
    explicit ReelSizes(const Json& parameters)
        : reels(readInt(parameters, "reels")),
          rows(readInt(parameters, "rows")),
          cell{readFloat(parameters, "cellWidth"), readFloat(parameters, "cellHeight")},
          gap(readFloat(parameters, "reelGap")),
          margin(readFloat(parameters, "frameMargin")) {}
    int reels, rows;
    Vec2 cell;
    float gap, margin;
    Vec2 frame() const {
        return {static_cast<float>(reels) * (cell.x + gap) - gap + 2 * margin,
                static_cast<float>(rows) * cell.y + 2 * margin};
    }
};

HIghRollerMachineScript& addDriver(Node& root, const ReelSizes& sizes) {
    if (sizes.reels == 5 && sizes.rows == 4) return add<FiveIntoFourReelMachineScript>(root);
    if (sizes.reels == 5) return add<FiveReelHighRollerScript>(root);
    return add<HIghRollerMachineScript>(root);
}

void addBars(Node& root, HIghRollerMachineScript& machine) {
    HighRollerScreen& screen = machine.screen;
    screen.topHud = buildTopBar(root, {.onMachine = true, .back = [driver = Weak(machine)] {
                                           if (driver) driver->OnBackButtonPressed();
                                       }});
    Node* back = root.findBelow("BackButton");
    screen.back = back ? get<Button>(*back) : nullptr;
    addMegaJackpot(*screen.topHud);
    Node& bar = addMachineBar(root);
    screen.info = addInfoButton(bar);
    screen.bet = addBetControl(bar);
    screen.win = addWinWell(bar);
    screen.maxBet = addMaxBetButton(bar);
    screen.spin = addSpinButton(bar);
}

void addPanels(Node& root, Node& stage, HighRollerScreen& screen) {
    screen.freeSpinsRemaining =
        addFreeSpinPanel(stage, "FreeSpinsLeft", fixed({170, 110}, {96, -64}, {0, 1}));
    const Place dialog = fixed({620, 380});
    screen.freeSpins = addFreeSpinPanel(stage, "FreeSpinsWon", dialog, true);
    screen.freeSpinsWonAmount = addFreeSpinPanel(stage, "FreeSpinsTotal", dialog, true);
    screen.payTables = addPayTablePages(root);
    screen.lowChips = addLowChipsPanel(root);
}

// The pictures are there only when the machine starts: the driver dresses the nodes that stand ready here.
void buildHighRollerMachine(Node& root, const Json& parameters) {
    makeCanvas(root, CanvasOrder::machine);
    const ReelSizes sizes(parameters);
    HIghRollerMachineScript& machine = addDriver(root, sizes);
    HighRollerScreen& screen = machine.screen;
    screen.cell = sizes.cell;
    screen.reelGap = sizes.gap;
    screen.scenery = addScenery(root, "Scenery", {});
    screen.freeSpinsScenery = addScenery(root, "FreeSpinsScenery", {}).node();
    Node& stage = Node::create("Stage", &root, filling(0, machineBarHeight, 0, topBarHeight));
    Node& frame = Node::create("ReelFrame", &stage, fixed(sizes.frame(), {0, -10}));
    screen.frame = add<Image>(frame);
    screen.reels = add<ReelWindow>(Node::create("Reels", &frame, fixed(sizes.frame())));
    screen.overlay = add<Image>(Node::create("ReelOverlay", &frame, filling()));
    screen.title = add<Image>(Node::create("MachineTitle", &frame, fixed({540, 104}, {0, -2}, {.5f, 1})));
    screen.effects = Node::create("Effects", &root, filling());
    addBars(root, machine);
    if (Button* debug = addTestButton(root))
        debug->clicked.subscribe(machine, [&machine] { machine.onDebugButtonClicked(); });
    addPanels(root, stage, screen);
}

}  // namespace

void registerHighRollerMachines() {
    registerTemplate("HighRollerMachine", buildHighRollerMachine);
    registerBetChooser();
    registerMachineLevelUp();
    registerWinOverlays();
    registerGiftBonusGame();
}
