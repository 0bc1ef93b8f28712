/*
 * Shows a room's machines in pages of tiles. At start the order of the machines is worked out
 * once, padded to whole pages, and the first page is drawn; turning a page throws the old tiles
 * away and makes new ones. Refreshes, live events and download news reach the tiles through a map
 * that knows just the page on show. A tap on a tile goes on to the lobby scene, and so does a
 * finished download.
 */
#include "paged_lobby/paged_lobby.h"

#include <algorithm>

#include "core/game_controller.h"
#include "core/game_handler.h"
#include "core/screen_parts.h"
#include "data/game_art.h"
#include "data/game_feeds.h"
#include "data/game_machines.h"
#include "data/player_machines.h"
#include "engine/templates.h"
#include "paged_lobby/paged_lobby_bars.h"
#include "scenes/backdrop.h"
#include "scenes/base_lobby_scene.h"

namespace {

// The tiles' places count from the upper left corner of the layer, hence the negative y. Columns
// are 260 apart and rows 236.
constexpr Vec2 firstTile{170, -94}, tileStep{260, 236};
constexpr float pageWidth = 1024;

SlotMachineSelector::Actions tileActions() {
    const auto play = [](int index) {
        // Without a lobby scene a tap on a machine does nothing.
        if (auto* lobby = BaseLobbyScene::instance()) lobby->onSlotMachineClick(index);
    };
    return {.onSlotMachineClick = play, .onUpgradeClick = &PagedLobbyBars::openCollections};
}

}  // namespace

std::vector<int> PagedLobby::machineOrder(int room) {
    const GameMachines& game = GameMachines::instance();
    const std::vector<int> favourites = PlayerMachines::instance().favoriteMachines();
    // Favourites count only as a pair; with one or none the list is simply the sorted room.
    const bool hasFavourites = favourites.size() == 2;
    std::vector<int> order;
    // With machines 1 to 7 sorted by number and favourites 4 and 9, the loop leaves 1, 2, 3, 5, 6,
    // 7. Putting the favourites in gives 4, 1, 2, 9, 3, 5, 6, 7, and four times -1 fills this up
    // to twelve, two pages. A favourite goes in even if it is locked or belongs to another room.
    for (const std::string& key : game.slotMachineKeysInGroup(room)) {
        const int index = game.slotMachineIndexFromKey(key);
        const bool isFavourite = hasFavourites && std::ranges::count(favourites, index) > 0;
        if (!isFavourite && !GameController::IsMachineLockedByRemoteConfig(index, room == 0))
            order.push_back(index);
    }
    // The sort is stable, so machines with the same sort order keep the order of the room's keys.
    std::ranges::stable_sort(order, {}, [&game](int index) { return game.sortOrderForSlotMachine(index); });
    if (hasFavourites) {  // the first place of each row
        order.insert(order.begin(), favourites[0]);
        // With fewer than two other machines the first row is not full, and the second favourite
        // simply goes to the end. Without the limit the insertion would reach past the end of the
        // list.
        const auto second = std::min<std::size_t>(SLOT_MACHINES_PER_ROW, order.size());
        order.insert(order.begin() + static_cast<std::ptrdiff_t>(second), favourites[1]);
    }
    while (order.empty() || order.size() % SLOT_MACHINES_PER_PAGE != 0) order.push_back(-1);
    // The size is a multiple of six and at least six, even for an empty room. showPage() relies on
    // this: there is always a first page, and each page has all its places.
    return order;
}

void PagedLobby::started() {
    // Must come before showPage(), which reads order_. It is not worked out again later: a refresh
    // changes the tiles on show but neither their order nor the number of pages.
    order_ = machineOrder(room);
    prevPageButton->clicked.subscribe(*this, [this] { showPage(page_ - 1); });
    nextPageButton->clicked.subscribe(*this, [this] { showPage(page_ + 1); });
    GameHandler::OnRefresh().subscribe(*this, [this] { updateTiles(); });
    GameFeeds::liveOpsDataUpdated.subscribe(*this, [this] { updateTiles(); });
    followDownloads();
    showPage(0);
}

void PagedLobby::followDownloads() {
    // These events can name machines on other pages. tileOf() then gives null and the news is
    // dropped.
    GameArt::downloadedIconForSlotMachine.subscribe(*this, [this](int index) {
        if (auto* tile = tileOf(index)) tile->loadIcon();
    });
    GameArt::assetDownloadProgress.subscribe(*this, [this](float percent, int index) {
        if (auto* tile = tileOf(index)) tile->updateProgressBar(percent);
    });
    GameArt::assetDownloadFailedForSlotMachine.subscribe(*this, [this](int index) {
        if (auto* tile = tileOf(index)) tile->hideProgressBar();
    });
    // The lobby goes to the machine whether or not its tile is on the page being shown.
    GameArt::assetDownloadSucceededForSlotMachine.subscribe(*this, [this](int index) {
        if (auto* tile = tileOf(index)) tile->hideProgressBar();
        if (auto* lobby = BaseLobbyScene::instance()) lobby->gotoSlotMachine(index);
    });
}

void PagedLobby::addFavouritesFrame() {
    constexpr Vec2 upperLeft{0, 1}, margin{20, 14};
    // Holds the first column's two tiles: one step of 236 covers the second row, and the 56 more
    // leave 14 above the first tile and 42 below the second. The upper left corner comes to 150,
    // -80.
    const Vec2 size = SlotMachineSelector::tileSize + Vec2{2 * margin.x, tileStep.y + 56};
    Node& frame = addPicture(*scrollableUILayer, "FavouritesBackground", "well_square",
                             fixed(size, firstTile + Vec2{-margin.x, margin.y}, upperLeft, upperLeft))
                      .node();
    addPicture(frame, "Heart", "heart", fixed({48, 48}, {6, -6}, {0, 1}));
}

void PagedLobby::showPage(int page) {
    // The arrows ask for the neighbouring page without checking, and the clamp keeps them in
    // range. It needs pages() to be at least 1, so order_ must be filled.
    page_ = std::clamp(page, 0, pages() - 1);
    setActive(prevPageButton->node(), page_ > 0);
    setActive(nextPageButton->node(), page_ < pages() - 1);
    for (Node* old : scrollableUILayer->children()) destroy(old);
    // From here on the map holds the new page alone, so news about a machine that has left the
    // page finds no tile.
    tiles_.clear();
    if (page_ == 0 && PlayerMachines::instance().favoriteMachines().size() == 2) addFavouritesFrame();
    for (int i = 0; i < SLOT_MACHINES_PER_PAGE; ++i) {
        const int index =
            order_[static_cast<std::size_t>(page_) * SLOT_MACHINES_PER_PAGE + static_cast<std::size_t>(i)];
        // The fifth place, i = 4, is column 1 and row -4 / 3 = -1, which puts the tile at 430,
        // -330. The division drops the fraction towards zero, so places 0 to 2 stay in row 0.
        const Vec2 cell{static_cast<float>(i % SLOT_MACHINES_PER_ROW),
                        static_cast<float>(-i / SLOT_MACHINES_PER_ROW)};
        const bool isLocked = GameController::IsMachineLockedByRemoteConfig(index, room == 0);  // a favourite
        // The test for a negative index comes first, so the answer about the lock never matters
        // for a padding place.
        const auto type = index < 0  ? SlotMachineSelector::PLACEHOLDER_SELECTOR
                          : isLocked ? SlotMachineSelector::LOCKED_SELECTOR
                                     : SlotMachineSelector::SLOT_MACHINE_SELECTOR;
        auto& tile = SlotMachineSelector::create(*scrollableUILayer, type, index, tileActions(),
                                                 firstTile + cell * tileStep);
        // Padding places are left out of the map: they all share -1 and have no machine that an
        // event could name.
        if (index >= 0) tiles_[index] = tile;
    }
}

SlotMachineSelector* PagedLobby::tileOf(int slotMachineIndex) const {
    const auto found = tiles_.find(slotMachineIndex);
    return found == tiles_.end() ? nullptr : found->second.get();
}

void PagedLobby::updateTiles() {
    for (const auto& [index, tile] : tiles_) {
        if (tile) tile->update();
    }
}

void registerPagedLobby() {
    registerTemplate("PagedLobby", [](Node& root, const Json& parameters) {
        makeCanvas(root, CanvasOrder::pagedLobby).largestStretch = 1;  // tiles need the whole height
        addBackdrop(root);
        auto& lobby = add<PagedLobby>(root);
        lobby.room = readInt(parameters, "room", 1);
        // The room, the layer and both buttons must be set before started() runs, since it uses
        // every one of them.
        lobby.scrollableUILayer = Node::create("Tiles", &root, fixed({pageWidth, 768}));
        lobby.prevPageButton =
            addPictureButton(root, "PreviousPage", "arrow_left", fixed({62, 62}, {44, 0}, {0, .5f}));
        lobby.nextPageButton =
            addPictureButton(root, "NextPage", "arrow_right", fixed({62, 62}, {-44, 0}, {1, .5f}));
        add<PagedLobbyBars>(Node::create("Bars", &root, filling()));
    });
}
