#pragma once
// The lobby's two rooms: one tile for each machine, and the buttons and bars that move them.
#include <vector>

#include "engine/component.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/routine.h"
#include "engine/widgets.h"

class UISlotMachines : public Component {
public:
    static constexpr Vec2 tileSize{190, 230};  // the usual one
    static constexpr float sideMargin = 78;    // beside the tiles of a room that has not been scrolled
    struct Room {
        Weak<ScrollArea> area;
        Weak<Node> tiles;
        Weak<Button> button;
        Weak<Node> openLook, wayThere;  // of the button, while the room is open or not
        float page = 1;                 // width of the tiles that show at once
        float lastPage() const;         // a fraction when the tiles don't fill it
        float chosen = 0, kept = 0;     // position that the player gave it, and what a new window made of it
    };
    Room classic, highRoller;
    void OnClickClassicMachine();
    void OnClickHighRollerMachine();
    Room& shownRoom();

protected:
    void started() override;
    void update(double seconds) override;

private:
    static void fitTiles(Room& room);
    static void keepPlace(Room& room);
    static void fadeTiles(const Room& room);
    void CreateAllClassicSlotMachines(int count);
    void CreateAllHighRollerSlotMachines(int first, int count);
    void CreateSlotMachine(Room& room, int slotMachineIndex);
    void askThenShow(bool isHighRoller);
    void show(bool isHighRoller);
    Routine ScrollToFirstMachine(Weak<ScrollArea> area);
    Routine refreshTiles();
};

// Pages the shown room left and right, and leaves it on a whole page after a finger has moved it.
class UICanvasComponents : public Component {
public:
    Weak<UISlotMachines> machines;
    Weak<Button> previousPageButton, nextPageButton;

    void refresh();

protected:
    void started() override;
    void update(double seconds) override;

private:
    float lastPage() const;  // of the shown room
    float shownPage() const;
    void turn(int direction);
    void showPage(float page);
    float restingPage_ = 0;
    double sinceMove_ = 0;
    bool turning_ = false;
};
