#pragma once
// What the spins of all machines share, whatever they draw and show: the button that asks for them, the end
// of a show that the player has seen enough of, and the wait before the next spin. One that nobody asked for
// just now, automatic or owed, never starts behind a dialog.
#include <vector>

#include "engine/routine.h"
#include "machines/parts/machine_bar.h"
#include "machines/parts/machine_visit.h"
#include "machines/parts/reel_window.h"
#include "machines/parts/spin_ticket.h"
#include "machines/parts/top_hud.h"

// What every machine is played with; its template builds it.
struct MachineControls {
    Weak<ReelWindow> reels;
    Weak<TopHud> topHud;
    SpinButton spin;
    Weak<Button> maxBet, back;
    Weak<Node> effects;  // over the reels, below the bars
    Weak<Node> lowChips, debugMenu;
};

class SpinFlow : public MachineScreen {
public:
    // STOP ends the automatic spins and does nothing else; a tap while wins are shown ends their show.
    void onSpinClick();
    void onAutoSpinClick();
    void SpinReels();
    void onReelsTapped();
    void enableOrDisableAutoSpin(bool on);
    bool isAutoSpinning() const { return isAutoSpinning_; }

protected:
    virtual MachineControls& controls() = 0;
    virtual const SpinCharge* charge() const = 0;  // of the running spin
    virtual bool canSpin() const = 0;
    virtual bool mayChangeBet() const = 0;
    virtual void spinOnce() = 0;
    virtual void hurryReels() {}

    // These rest while a spin runs; those that change the bet also while spins are owed.
    void setUpFlow(std::vector<Weak<Button>> buttons, std::vector<Weak<Button>> betButtons);
    void disableEnableHudButtons(bool shouldDisable);
    bool areButtonsOn() const { return areButtonsOn_; }
    void updateChipsCount(double seconds) { controls().topHud->showWallet(seconds); }

    void startPaidSpin();
    void goOn(const SpinCharge& last);  // the player's turn, or the next automatic spin
    // Seconds until the machine spins by itself. A win had its show, which took long enough.
    static double pauseAfter(const SpinCharge& last) { return last.payout > 0 ? .75 : 1.75; }
    Routine dialogsClosed();

    // Begins when the reels rest; its parts are awaited from `show`.
    void beginShow();
    void endShow();

    ShowClock show;
    Weak<Node> winOverlay;
    RoutineHandle next;  // what starts the next spin; a spin that begins stops it

private:
    bool isCovered();
    void cutShow();
    void updateButtons();
    void onLowChips();
    Routine spinAutomatically(double pause);

    std::vector<Weak<Button>> buttons_, betButtons_;
    bool isAutoSpinning_ = false, areButtonsOn_ = true;
};
