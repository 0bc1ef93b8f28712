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
    virtual void act() = 0;          // one thing that the player may do, drawn by `chance`
    virtual void answerWhatIsAsked() = 0;
    virtual void stopAutoSpin() = 0;
    virtual bool isAtRest() = 0;  // with live buttons

    // Until so many spins are booked. Every now and then the machine has to come to rest, with nothing owed.
    void playAtRandom(int wantedSpins);

    static int spinsToPlay();
    virtual void checkBooks();  // in every frame
    // So is what the screen says of a spin's win: never more than it was, never less than a moment ago, and
    // over the reels the same as below them. `tally` only where there is one.
    void checkWhatIsTold(const MachineControls& screen, const std::shared_ptr<const SpinCharge>& spin,
                         const Weak<Text>& tally = {});
    void tap(const Node* node);
    void tapNamed(const char* name) { tap(player().find(name)); }
    void interrupt();
    void killAndReturn();
    void keepRich();
    void takeTokens();

    Random chance{4};
    double expected = 0;
    int spins = 0, owedSpins = 0, killsInSpin = 0;

private:
    double worth();  // a token and an item count like a chip

    std::shared_ptr<const SpinCharge> toldOf_;
    double told_ = 0;
};
