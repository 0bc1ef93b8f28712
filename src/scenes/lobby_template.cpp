#include "scenes/lobby_template.h"

#include "core/screen_parts.h"
#include "engine/templates.h"
#include "engine/tween.h"
#include "machines/parts/top_hud.h"
#include "scenes/backdrop.h"
#include "scenes/base_lobby_scene.h"
#include "scenes/bottom_hud.h"
#include "scenes/lobby_touches.h"
#include "scenes/ui_slot_machines.h"

namespace {

constexpr float top = 134, bottom = 124, barHeight = 16;

// Its handle is easier to hit than it is high.
ScrollBar& buildScrollBar(Node& window) {
    Image& reach = addBox(window, "ScrollBar", Colour{0, 0, 0, 0}, fixed({420, 34}, {0, 10}, {.5f, 0}));
    reach.takesTaps = true;
    addPicture(reach.node(), "Track", "scroll_track",
               {{0, .5f}, {1, .5f}, {.5f, .5f}, {0, 0}, {0, barHeight}});
    Node& handle = Node::create("Handle", &reach.node(), filling());
    addPicture(handle, "Look", "scroll_handle", {{0, .5f}, {1, .5f}, {.5f, .5f}, {0, 0}, {0, barHeight}});
    auto& bar = add<ScrollBar>(reach.node());
    bar.handle = handle;
    return bar;
}

// A room: a window over its tiles, rows that run to the right, and the bar that moves them.
UISlotMachines::Room buildRoom(Node& root, const char* name) {
    Node& window = Node::create(name, &root, filling(0, bottom, 0, top));
    add<Clip>(window);
    Node& tiles = Node::create("Tiles", &window, {{0, 0}, {0, 1}, {0, .5f}, {0, 12}, {0, -24}});
    auto& grid = add<GridLayout>(tiles);
    grid.cell = UISlotMachines::tileSize;
    grid.rows = 2;
    grid.options.left = grid.options.right = UISlotMachines::sideMargin;
    grid.options.align = Align::left;
    add<FitContent>(tiles).height = false;
    add<Glints>(tiles);
    auto& area = add<ScrollArea>(window);
    area.content = tiles;
    area.horizontalBar = buildScrollBar(window);
    for (const float side : {0.f, 1.f}) {  // tiles have faded away there and take no taps
        const Place strip{{side, 0}, {side, 1}, {side, .5f}, {0, 0}, {UISlotMachines::sideMargin - 8, 0}};
        addBox(window, "Margin", Colour{0, 0, 0, 0}, strip).takesTaps = true;
    }
    return {.area = area, .tiles = tiles};
}

struct Tab {
    const char *name, *caption, *mark, *arrow;
    float side;  // -1 or 1: of the middle
};

// The open room's stands out in gold with the room's mark; the other one is a button with an arrow to it.
void buildTab(Node& root, UISlotMachines::Room& room, const Tab& tab) {
    Button& button =
        addPictureButton(root, tab.name, "tab_off", fixed({250, 50}, {tab.side * 132, -106}, {.5f, 1}));
    button.setLooks({.normal = kitSprite("tab_off"), .disabled = kitSprite("tab_off")});
    Node& open = addPicture(button.node(), "Open", "tab_on", filling(-8, -7, -8, -5)).node();
    addPicture(open, "Mark", tab.mark, fixed({46, 46}, {30, 2}, {0, .5f})).keepsAspect = true;
    addText(open, "OpenCaption", tab.caption, filling(54, 8, 18, 8), {.font = "button", .size = 29});
    Node& way = Node::create("Way", &button.node(), filling());
    addPicture(way, "Arrow", tab.arrow, fixed({34, 34}, {-tab.side * 24, 0}, {(1 + tab.side) / 2, .5f}));
    addText(way, "Caption", tab.caption, filling(tab.side < 0 ? 40 : 14, 6, tab.side < 0 ? 14 : 40, 6),
            {.font = "text", .size = 24});
    room.button = button;
    room.openLook = open;
    room.wayThere = way;
}

Weak<Button> buildArrow(Node& root, const char* name, const char* sprite, float x, Vec2 anchor) {
    return addPictureButton(root, name, sprite, fixed({62, 62}, {x, -20}, anchor));
}

void buildLobby(Node& root, const Json&) {
    makeCanvas(root, CanvasOrder::screen);
    addBackdrop(root);
    Image& rays = addPicture(root, "Rays", "rays", fixed({1100, 1100}, {0, 40}));
    rays.colour = Colour::hex(0xd9a6ff, .2f);
    add<SlowTurn>(rays.node());
    Node& panel = Node::create("Panel", &root, filling());

    auto& machines = add<UISlotMachines>(panel);
    machines.classic = buildRoom(panel, "ClassicRoom");
    machines.highRoller = buildRoom(panel, "HighRollerRoom");
    buildTab(panel, machines.classic, {"ClassicTab", "CLASSIC", "cherries", "arrow_left", -1});
    buildTab(panel, machines.highRoller, {"HighRollerTab", "HIGH ROLLER", "gem", "arrow_right", 1});

    auto& pages = add<UICanvasComponents>(panel);
    pages.machines = machines;
    pages.previousPageButton = buildArrow(panel, "PreviousPage", "arrow_left", 33, {0, .5f});
    pages.nextPageButton = buildArrow(panel, "NextPage", "arrow_right", -33, {1, .5f});

    buildTopBar(root, {});
    auto& lobby = add<BaseLobbyScene>(root);
    lobby.bottomHUDHandler = buildBottomBar(root);
    lobby.UIPanel = panel;
    lobby.machineLaunch = add<MachineLaunch>(root);
    lobby.machineLaunch->loadingCanvas = Template{"MachineLoading"};
    lobby.BonusWheelCanvas = Template{"BonusWheel"};
    lobby.SettingsCanvas = Template{"SettingsDialog"};
    lobby.InboxCanvas = Template{"Inbox"};
    lobby.CollectionsCanvasPF = Template{"Collections"};
}

void buildMachineLoading(Node& root, const Json&) {
    makeCanvas(root, CanvasOrder::machineLoading);
    add<GroupFader>(root);
    Node& place = Node::create("Place", &root, filling());  // comes while the tile grows in front of it
    auto& fader = add<GroupFader>(place);
    fader.alpha = 0;
    tweenGroupAlpha(fader, 1, {.seconds = .3});
    addBackdrop(place);
    Image& rays = addPicture(place, "Rays", "rays", fixed({900, 900}, {0, 70}));
    rays.colour = Colour::hex(0xffd95a, .3f);
    tweenRotationBy(rays.node(), -360, {.seconds = 20, .ease = Ease::linear, .forever = true});
    Node& picture = Node::create("Picture", &root, fixed({270, 326}, {0, 80}));
    Image& icon = addPicture(picture, "MachineIcon", "gem", filling());
    icon.keepsAspect = true;
    add<Breathing>(icon.node());
    add<Sparkles>(Node::create("Sparkles", &icon.node(), filling()));
    addText(place, "Status", "Getting the machine ready ...", fixed({800, 36}, {0, -196}),
            {.font = "text", .size = 24});
    Node& bar = addPicture(place, "Bar", "bar_back", fixed({560, 38}, {0, -146})).node();
    addPicture(bar, "Fill", "bar_fill_gold", filling(5, 5, 5, 5)).fill = 0;
    auto& tips = add<DynamicMessages>(root);
    tips.msg = addText(place, "Tip", "", fixed({900, 34}, {0, -286}),
                       {.font = "plain", .size = 22, .colour = Colour::hex(0xd8c8ff)});
    tips.messages = {"The bonus wheel waits for you every four hours.",
                     "Tap the reels to stop them early.",
                     "Hold the spin button, and the machine plays by itself.",
                     "Higher levels open more machines and higher bets.",
                     "A full collection raises a machine's jackpot.",
                     "Every spin of the bonus wheel brings the super wheel closer."};
}

}  // namespace

void registerLobby() {
    registerTemplate("LobbyScene", buildLobby);
    registerTemplate("MachineLoading", buildMachineLoading);
}
