#pragma once
// A chest that was found on the reels: it flies out of its cell, opens, and shows its chips. The items in it
// fly into the machine's collection, which rises beside the reels; where that is complete they fade. All of
// it is the player's already: whoever opened it may destroy it at any time.
#include <vector>

#include "engine/event.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/routine.h"
#include "machines/parts/classic_ticket.h"

class TreasureChest : public Component {
public:
    // On `layer`, which ends where the machine's bars begin.
    static TreasureChest& open(Node& layer, Image& symbol, Treasure treasure, int slotMachineIndex);

    Event<> opened;
    bool isOver() const { return !showing_.isRunning(); }  // also after an error

protected:
    void destroyed() override;  // its cell shows it empty

private:
    Routine run();
    void leaveCell();
    void showContent();
    Routine collectItems();

    RoutineHandle showing_;
    int slotMachineIndex_ = 0;
    Treasure treasure_;
    Weak<Image> symbol_, chest_;
    std::vector<Weak<Node>> items_;
};
