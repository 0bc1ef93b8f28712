#include "scenes/lobby_template.h"

#include "core/screen_parts.h"
#include "engine/templates.h"
#include "machines/drivers/top_hud.h"
#include "scenes/base_lobby_scene.h"
#include "scenes/bottom_hud.h"
#include "scenes/ui_slot_machines.h"

namespace {

constexpr Vec2 tileSize{190, 230}, tileGap{16, 18};
constexpr float top = 150, bottom = 104, side = 74;

// A room: a window over its tiles, two rows that run to the right.
UISlotMachines::Room buildRoom(Node& root, const char* name) {
    Node& window = Node::create(name, &root, filling(side, bottom, side, top));
    add<Clip>(window);
    Node& tiles = Node::create("Tiles", &window, {{0, 0}, {0, 1}, {0, .5f}, {0, 0}, {0, 0}});
    auto& grid = add<GridLayout>(tiles);
    grid.cell = tileSize;
    grid.gap = tileGap;
    grid.rows = 2;
    grid.options.left = grid.options.right = 4;
    grid.options.align = Align::left;
    add<FitContent>(tiles).height = false;
    auto& area = add<ScrollArea>(window);
    area.content = tiles;
    return {.area = area, .tiles = tiles};
}

Weak<Button> buildTab(Node& root, const char* name, const char* caption, float x) {
    Button& tab = addPictureButton(root, name, "tab_off", fixed({250, 50}, {x, -116}, {.5f, 1}));
    tab.setLooks({.normal = kitSprite("tab_off"), .disabled = kitSprite("tab_on")});  // the open room's
    addText(tab.node(), "Caption", caption, filling(16, 6, 16, 6), {.font = "text", .size = 25});
    return tab;
}

Weak<Button> buildArrow(Node& root, const char* name, const char* sprite, float x, Vec2 anchor) {
    return addPictureButton(root, name, sprite, fixed({62, 62}, {x, -20}, anchor));
}

void buildLobby(Node& root, const Json&) {
    makeCanvas(root, 1);
    Image& background = addPicture(root, "Background", "lobby_background", filling(-200, -150, -200, -150));
    background.takesTaps = true;
    Node& panel = Node::create("Panel", &root, filling());

    auto& machines = add<UISlotMachines>(panel);
    machines.classic = buildRoom(panel, "ClassicRoom");
    machines.highRoller = buildRoom(panel, "HighRollerRoom");
    machines.classic.button = buildTab(panel, "ClassicTab", "CLASSIC", -125);
    machines.highRoller.button = buildTab(panel, "HighRollerTab", "HIGH ROLLER", 125);

    auto& pages = add<UICanvasComponents>(panel);
    pages.machines = machines;
    pages.previousPageButton = buildArrow(panel, "PreviousPage", "arrow_left", 38, {0, .5f});
    pages.nextPageButton = buildArrow(panel, "NextPage", "arrow_right", -38, {1, .5f});

    buildTopBar(root, {});
    auto& lobby = add<BaseLobbyScene>(root);
    lobby.bottomHUDHandler = buildBottomBar(root);
    machines.collectBonusButton = lobby.bottomHUDHandler->collectBonusButton;
    lobby.UIPanel = panel;
    lobby.machineLaunch = add<MachineLaunch>(root);
    lobby.machineLaunch->loadingCanvas = Template{"MachineLoading"};
    lobby.BonusWheelCanvas = Template{"BonusWheel"};
    lobby.SettingsCanvas = Template{"SettingsDialog"};
    lobby.InboxCanvas = Template{"Inbox"};
    lobby.CollectionsCanvasPF = Template{"Collections"};
}

void buildMachineLoading(Node& root, const Json&) {
    makeCanvas(root, 30);
    addShade(root, .8f);
    addPictureAt(root, "Rays", "rays", {0, 40}).colour = Colour::hex(0xffd95a, .25f);
    addPictureAt(root, "Gem", "gem", {0, 40});
    addText(root, "Status", "", fixed({800, 40}, {0, -130}), {.font = "text", .size = 26});
}

}  // namespace

void registerLobby() {
    registerTemplate("LobbyScene", buildLobby);
    registerTemplate("MachineLoading", buildMachineLoading);
}
