#include "scenes/ui_slot_machines.h"

#include <algorithm>
#include <cmath>

#include "core/common.h"
#include "core/game_controller.h"
#include "core/game_handler.h"
#include "core/sound_controller.h"
#include "data/game_machines.h"
#include "data/player_state.h"
#include "engine/clock.h"
#include "engine/display.h"
#include "engine/tween.h"
#include "scenes/game_manager.h"
#include "scenes/ui_slot_machine_selector.h"

namespace {
constexpr float atEnd = .999f;  // of a room
}

void UISlotMachines::started() {
    classic.button->clicked.subscribe(*this, [this] { OnClickClassicMachine(); });
    highRoller.button->clicked.subscribe(*this, [this] { OnClickHighRollerMachine(); });
    const int classicCount = Common::GetMaxClassicSlotMachinesCount();
    CreateAllClassicSlotMachines(classicCount);
    CreateAllHighRollerSlotMachines(classicCount, Common::GetMaxSlotMachinesCount());
    for (const Room* room : {&classic, &highRoller}) setActive(room->area->node(), false);  // until one opens
    OnClickHighRollerMachine();
    start(*this, refreshTiles());
}

// Sales and bonus pools begin and end while the lobby stands open.
Routine UISlotMachines::refreshTiles() {
    while (PlayerState::exists()) {
        for (Node* tile : shownRoom().tiles->children()) get<UISlotMachineSelector>(*tile)->refresh();
        co_await wait(1);
    }
}

void UISlotMachines::update(double) {
    for (Room* room : {&classic, &highRoller}) {
        fitTiles(*room);
        if (room->area->node().isActive()) fadeTiles(*room);
    }
}

// Tiles come and go at the sides like actors, not like paper under a knife.
void UISlotMachines::fadeTiles(const Room& room) {
    const float stage = room.area->node().size().x / 2 - sideMargin, moved = room.tiles->localPosition().x;
    for (Node* tile : room.tiles->children()) {
        const float width = tile->size().x;
        const float middle = moved + tile->localPosition().x + (.5f - tile->place().pivot.x) * width;
        const float inside = (stage + width / 2 - std::abs(middle)) / width;
        get<GroupFader>(*tile)->alpha = std::clamp(inside * 1.6f, 0.f, 1.f);
    }
}

// Rows and columns of large tiles that fill the room, and none of them is cut where a page begins.
void UISlotMachines::fitTiles(Room& room) {
    constexpr float narrow = 14, low = 16, wide = 32, largest = 1.25f;  // gaps; part of the usual tile
    GridLayout& grid = *get<GridLayout>(*room.tiles);
    const Vec2 space{room.area->node().size().x - 2 * sideMargin, room.tiles->size().y - 8};
    const float slim = tileSize.x / tileSize.y;
    const float rows = std::max(2.f, std::ceil((space.y + low) / (tileSize.y * largest + low)));
    const float most = std::min((space.y + low) / rows - low, tileSize.y * largest) * slim;
    const float columns = std::max(2.f, std::ceil((space.x + wide) / (most + wide)));
    const float width = std::min(most, (space.x + narrow) / columns - narrow);
    const Vec2 gap{(space.x - width * columns) / (columns - 1),
                   std::min((space.y - width / slim * rows) / (rows - 1), wide)};
    room.page = (width + gap.x) * columns;
    const Vec2 cell{width, width / slim};
    if (grid.cell == cell && grid.gap == gap && grid.rows == static_cast<int>(rows)) return;
    grid.cell = cell;
    grid.gap = gap;
    grid.rows = static_cast<int>(rows);
    placesChanged();
    keepPlace(room);
}

// In a window of another size the same machines stay in sight, from the nearest page on.
void UISlotMachines::keepPlace(Room& room) {
    const float now = room.area->position().x, last = room.lastPage();
    if (std::abs(now - room.kept) > .001f) room.chosen = now;
    const bool isBetween = last > 0 && room.chosen < atEnd;
    room.kept = isBetween ? std::min(std::round(room.chosen * last) / last, 1.f) : room.chosen;
    room.area->setPosition({room.kept, 0});
}

float UISlotMachines::Room::lastPage() const {
    return std::max(0.f, tiles->size().x - area->node().size().x) / page;
}

UISlotMachines::Room& UISlotMachines::shownRoom() {
    return GameManager::instance()->isHighrollerLobby ? highRoller : classic;
}

// In the order in which the player unlocks them; equal levels by number.
void UISlotMachines::CreateAllClassicSlotMachines(int count) {
    std::vector<std::pair<int, int>> byLevel;
    for (int index = 0; index < count; ++index) {
        if (GameController::IsMachineLockedByRemoteConfig(index, true)) continue;
        byLevel.emplace_back(GameMachines::instance().requiredPlayerLevelForSlotMachine(index), index);
    }
    std::ranges::sort(byLevel);
    for (const auto& [level, index] : byLevel) CreateSlotMachine(classic, index);
}

void UISlotMachines::CreateAllHighRollerSlotMachines(int first, int count) {
    for (int index = count - 1; index >= first; --index) {
        if (!GameController::IsMachineLockedByRemoteConfig(index, false))
            CreateSlotMachine(highRoller, index);
    }
}

void UISlotMachines::CreateSlotMachine(Room& room, int slotMachineIndex) {
    Node& tile = buildMachineTile(*room.tiles, slotMachineIndex);
    get<UISlotMachineSelector>(tile)->LoadSlotMachineIcon("machine_" + std::to_string(slotMachineIndex + 1) +
                                                          "_icon_1-ipad");
}

void UISlotMachines::OnClickClassicMachine() { askThenShow(false); }
void UISlotMachines::OnClickHighRollerMachine() { askThenShow(true); }

void UISlotMachines::askThenShow(bool isHighRoller) {
    GameManager::instance()->checkInternet([self = Weak(*this), isHighRoller] {
        if (self) self->show(isHighRoller);
    });
}

void UISlotMachines::show(bool isHighRoller) {
    GameManager::instance()->isHighrollerLobby = isHighRoller;
    for (const Room* room : {&classic, &highRoller}) {
        const bool isOpen = room == (isHighRoller ? &highRoller : &classic);
        room->button->setInteractable(!isOpen);
        setActive(room->openLook.get(), isOpen);
        setActive(room->wayThere.get(), !isOpen);
        setActive(room->area->node(), isOpen);
    }
    start(*this, ScrollToFirstMachine(shownRoom().area));
    GameHandler::RefreshOnly();
    if (auto* sounds = SoundController::instance()) {
        sounds->stopInGameBackgroundMusic();
        sounds->playBackgroundMusic("Sounds/bg-music");
    }
}

Routine UISlotMachines::ScrollToFirstMachine(Weak<ScrollArea> area) {
    co_await frameEnd();
    if (!area) co_return;
    area->setPosition({0, 0});
    constexpr std::size_t inSight = 14;
    const auto tiles = area->content->children();
    for (std::size_t i = 0; i < std::min(tiles.size(), inSight);
         ++i) {  // they pop in, one column after the other
        tiles[i]->setScale(.6f);
        tweenScale(*tiles[i], {1, 1},
                   {.seconds = .35, .ease = Ease::backOut, .delay = .035 * static_cast<double>(i / 2)});
    }
}

void UICanvasComponents::started() {
    nextPageButton->clicked.subscribe(*this, [this] { turn(1); });
    previousPageButton->clicked.subscribe(*this, [this] { turn(-1); });
    for (const auto* room : {&machines->classic, &machines->highRoller}) {
        room->area->changed.subscribe(*this, [this](Vec2) {
            sinceMove_ = 0;
            refresh();
        });
    }
    GameHandler::OnRefresh().subscribe(*this, [this] {  // another room opened, and goes to its start first
        sinceMove_ = 0;
        refresh();
    });
    refresh();
}

float UICanvasComponents::lastPage() const { return machines->shownRoom().lastPage(); }

float UICanvasComponents::shownPage() const { return machines->shownRoom().area->position().x * lastPage(); }

void UICanvasComponents::turn(int direction) {
    constexpr float almost = .02f;
    const float at = shownPage();
    showPage(direction > 0 ? std::floor(at + almost) + 1 : std::ceil(at - almost) - 1);
}

void UICanvasComponents::showPage(float page) {
    if (turning_ || lastPage() <= 0) return;
    turning_ = true;
    restingPage_ = std::clamp(page, 0.f, lastPage());
    const auto area = machines->shownRoom().area;
    tweenValue(
        area->node(), area->position().x, restingPage_ / lastPage(),
        [area](float to) { area->setPosition({to, 0}); },
        {.seconds = .45, .ease = Ease::quadInOut, .done = [this] { turning_ = false; }, .scope = &scope()});
}

// A page that was moved a little goes on to the next one, in the finger's direction.
void UICanvasComponents::update(double seconds) {
    constexpr double patience = .2;
    constexpr float slip = .05f;  // parts of a page
    const auto& area = machines->shownRoom().area;
    if (turning_ && !area->isAtRest()) {  // a finger takes it over
        stopTweens(area->node());
        turning_ = false;
    }
    sinceMove_ += seconds;
    if (turning_ || sinceMove_ < patience || !area->isAtRest()) return;
    const float at = shownPage(), moved = at - restingPage_;
    const bool goesOn = moved > 0 || area->position().x > atEnd;
    if (std::abs(moved) > .002f) showPage(goesOn ? std::ceil(at - slip) : std::floor(at + slip));
}

void UICanvasComponents::refresh() {
    constexpr float almost = .02f;
    const float at = shownPage();
    setActive(previousPageButton->node(), at > almost);
    setActive(nextPageButton->node(), at < lastPage() - almost);
    setActive(machines->shownRoom().area->horizontalBar->node(), lastPage() > 0);
}
