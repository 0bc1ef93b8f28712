// How the screen of a registry machine is built: scenery, reels in their frame, title, bars, panels.
#include "core/screen_parts.h"
#include "machines/parts/machine_controls.h"
#include "machines/parts/registry_screen.h"
#include "machines/parts/test_menu.h"

namespace {

void addPanels(Node& root, Node& stage, RegistryControls& screen) {
    screen.freeSpinsRemaining =
        addFreeSpinPanel(stage, "FreeSpinsLeft", fixed({170, 110}, {88, -48}, {0, 1}));
    const Place dialog = fixed({620, 380});
    screen.freeSpins = addFreeSpinPanel(stage, "FreeSpinsWon", dialog, true);
    screen.freeSpins->shownSeconds = 3;
    screen.freeSpins->counter = screen.freeSpinsRemaining->node();
    screen.freeSpinsWonAmount = addFreeSpinPanel(stage, "FreeSpinsTotal", dialog, true);
    screen.payTables = addPayTablePages(root);
    screen.lowChips = addLowChipsPanel(root);
}

}  // namespace

// The pictures are there only when the machine starts: the driver dresses the nodes that stand ready here.
void buildRegistryScreen(Node& root, RegistryScreen& machine, const Json& parameters) {
    RegistryControls& screen = machine.screen;
    screen.scenery = addScenery(root, "Scenery", {});
    screen.freeSpinsScenery = addScenery(root, "FreeSpinsScenery", {}).node();
    Node& stage = addReelStage(root, screen, parameters);
    for (Node* scenery : {&screen.scenery->node(), screen.freeSpinsScenery.get()})
        addFigures(*scenery, screen);
    Node& frame = screen.frame->node();
    screen.overlay = add<Image>(Node::create("ReelOverlay", &frame, filling()));
    screen.title = addTitle(frame);
    screen.effects = Node::create("Effects", &root, filling());
    Node& bar = addBars(root, machine, screen);
    screen.info = addInfoButton(bar);
    screen.bet = addBetControl(bar);
    screen.win = addWinWell(bar);
    if (Button* debug = addTestButton(root))
        debug->clicked.subscribe(machine, [&machine] { machine.onDebugButtonClicked(); });
    addPanels(root, stage, screen);
}
