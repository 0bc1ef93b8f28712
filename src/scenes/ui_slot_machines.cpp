#include "scenes/ui_slot_machines.h"

#include <algorithm>
#include <cmath>

#include "core/common.h"
#include "core/game_controller.h"
#include "core/sound_controller.h"
#include "data/game_data.h"
#include "engine/clock.h"
#include "engine/display.h"
#include "engine/tween.h"
#include "machines/parts/game_handler.h"
#include "scenes/game_manager.h"
#include "scenes/ui_slot_machine_selector.h"

void UISlotMachines::started() {
    classic.button->clicked.subscribe(*this, [this] { OnClickClassicMachine(); });
    highRoller.button->clicked.subscribe(*this, [this] { OnClickHighRollerMachine(); });
    const int classicCount = Common::GetMaxClassicSlotMachinesCount();
    CreateAllClassicSlotMachines(classicCount);
    CreateAllHighRollerSlotMachines(classicCount, Common::GetMaxSlotMachinesCount());
    OnClickHighRollerMachine();
}

void UISlotMachines::update(double) {
    for (const Room* room : {&classic, &highRoller}) {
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

// As large as two rows may be, and so that no tile is cut at the edge of a room that has not been scrolled.
void UISlotMachines::fitTiles(const Room& room) {
    constexpr float narrow = 14, wide = 32, largest = 1.25f;  // gaps; part of the smallest tile
    GridLayout& grid = *get<GridLayout>(*room.tiles);
    const Vec2 space = room.area->node().size() - Vec2{2 * sideMargin, 8};
    const float slim = tileSize.x / tileSize.y;
    const float most = std::clamp((space.y - grid.gap.y) / 2 * slim, tileSize.x * .9f, tileSize.x * largest);
    for (int columns = 2; columns < 40; ++columns) {
        const auto count = static_cast<float>(columns);
        const float width = std::min(most, (space.x - narrow * (count - 1)) / count);
        const float gap = (space.x - width * count) / (count - 1);
        if (gap > wide) continue;
        if (std::abs(grid.cell.x - width) < .1f) return;
        grid.cell = {width, width / slim};
        grid.gap.x = gap;
        placesChanged();
        return;
    }
}

UISlotMachines::Room& UISlotMachines::shownRoom() {
    return GameManager::instance()->isHighrollerLobby ? highRoller : classic;
}

// In the order in which the player unlocks them; equal levels by number.
void UISlotMachines::CreateAllClassicSlotMachines(int count) {
    std::vector<std::pair<int, int>> byLevel;
    for (int index = 0; index < count; ++index) {
        if (GameController::IsMachineLockedByRemoteConfig(index, true)) continue;
        byLevel.emplace_back(GameData::instance().requiredPlayerLevelForSlotMachine(index), index);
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
    GameManager::instance()->isHighrollerLobby = isHighRoller;
    GameManager::instance()->checkInternet([self = Weak(*this), isHighRoller] {
        if (self) self->show(isHighRoller);
    });
}

void UISlotMachines::show(bool isHighRoller) {
    Room &opened = isHighRoller ? highRoller : classic, &left = isHighRoller ? classic : highRoller;
    opened.button->setInteractable(false);
    left.button->setInteractable(true);
    setActive(left.area->node(), false);
    setActive(opened.area->node(), true);
    start(*this, ScrollToFirstMachine(opened.area));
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
        room->area->changed.subscribe(*this, [this](Vec2) { refresh(); });
    }
    GameHandler::OnRefresh().subscribe(*this, [this] { refresh(); });  // another room opened
    refresh();
}

// One step of the shown room: the high rollers' long one moves a twentieth, in three quarters of a second.
void UICanvasComponents::turn(int direction) {
    if (moving_.isRunning()) return;
    const bool high = GameManager::instance()->isHighrollerLobby;
    const auto& area = machines->shownRoom().area;
    const float step = high ? .05f : .3f, speed = high ? 1 / 15.f : .5f;
    const float to = std::clamp(area->position().x + step * static_cast<float>(direction), 0.f, 1.f);
    moving_ = start(*this, move(area, to, speed));
}

Routine UICanvasComponents::move(Weak<ScrollArea> area, float to, float barLengthsPerSecond) {
    float at = area->position().x;  // the area rounds to what it can show, so it is not asked again
    const float direction = to > at ? 1 : -1;
    while (area && at != to) {
        const float next = at + direction * barLengthsPerSecond * static_cast<float>(frameTime());
        at = direction > 0 ? std::min(next, to) : std::max(next, to);
        area->setPosition({at, 0});
        co_await nextFrame();
    }
    moving_ = {};
    refresh();
}

// Near the end "next" stays as it is, so that it does not flicker under a finger that lets go there.
void UICanvasComponents::refresh() {
    if (moving_.isRunning()) return;
    const auto& room = machines->shownRoom();
    const bool scrolls = room.tiles->size().x > room.area->node().size().x + 1;
    constexpr float theEnd = .9999f;
    const float at = room.area->position().x, start = &room == &machines->highRoller ? .002f : .03f;
    setActive(previousPageButton->node(), scrolls && at > start);
    if (!scrolls || at >= theEnd) {
        setActive(nextPageButton->node(), false);
    } else if (at < .98f) {
        setActive(nextPageButton->node(), true);
    }
}
