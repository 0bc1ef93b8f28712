#pragma once
// A machine in the hands of an impatient player with a bad telephone, and books kept beside the game's own:
// after every frame what the player has and is owed must be what the spins so far have come to.
#include <cstdlib>

#include "machines/drivers/machine_fixture.h"

class BookedPlay : public MachineTest {
protected:
    BookedPlay();

    virtual void bookNewSpin() = 0;  // into `expected`
    virtual void reopen() = 0;       // the machine, unless it is open

    static int spinsToPlay();
    void checkBooks();
    void tap(const Node* node);
    void tapNamed(const char* name) { tap(player().find(name)); }
    void interrupt();
    void killAndReturn();
    void keepRich();

    double expected = 0;
    int killsInSpin = 0;

private:
    double worth();
};
