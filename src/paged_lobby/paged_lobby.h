#pragma once
// The lobby in pages of six machines, two favourites in front, between bars of its own. The canvas lobby with
// its two rooms has taken its place; hosts that still want pages instantiate "PagedLobby".
#include <map>
#include <vector>

#include "engine/component.h"
#include "engine/names.h"
#include "engine/widgets.h"
#include "paged_lobby/slot_machine_selector.h"

class PagedLobby : public Component {
public:
    static constexpr int SLOT_MACHINES_PER_PAGE = 6, SLOT_MACHINES_PER_ROW = 3;

    // The room's machines as the pages show them; -1 fills the last page up.
    static std::vector<int> machineOrder(int room);

    Weak<Node> scrollableUILayer;
    Weak<Button> prevPageButton, nextPageButton;
    int room = 1;

    int pages() const { return static_cast<int>(order_.size()) / SLOT_MACHINES_PER_PAGE; }
    void showPage(int page);

protected:
    void started() override;

private:
    SlotMachineSelector* tileOf(int slotMachineIndex) const;
    void followDownloads();
    void addFavouritesFrame();
    void updateTiles();

    std::vector<int> order_;
    int page_ = 0;
    std::map<int, Weak<SlotMachineSelector>> tiles_;
};

void registerPagedLobby();
