#pragma once
// Plays a machine of the registry on its screen: three reels of three rows, and the base of the larger ones.
// One SpinTicket runs at a time. It is charged and stored, the reels turn, it is credited, its wins are
// shown, and only then the next spin may start: the player's, an automatic one, or a free one that the
// machine owes.
#include <memory>
#include <string>
#include <vector>

#include "engine/routine.h"
#include "machines/data/base_slot_machine_data.h"
#include "machines/parts/free_spin_panel.h"
#include "machines/parts/machine_sounds.h"
#include "machines/parts/pay_table_pages.h"
#include "machines/parts/spin_flow.h"

// What the template builds and the driver plays on.
struct HighRollerScreen : MachineControls {
    Vec2 cell;
    float reelGap = 0;
    Weak<Image> scenery, frame, overlay, title;
    BetControl bet;
    Weak<Button> info;
    Weak<Text> win;
    Weak<Node> freeSpinsScenery;
    Weak<PayTablesAndLines> payTables;
    Weak<FreeSpinCounterAndRewards> freeSpins, freeSpinsRemaining, freeSpinsWonAmount;
};

class HIghRollerMachineScript : public SpinFlow {
public:
    HighRollerScreen screen;

    // Times in seconds.
    static constexpr double delayToStartFreeSpins = 1.3, delayToHideTheFreeSpinRewardsDialog = 2,
                            highlightSeconds = 1.5, winOverlaySeconds = 3.5, winOverlayHeadStart = 2.5,
                            respinDelay = 2;

    // ---- Bets
    double currentTotalBet() const { return data().totalBetForIndex(currentBetAmountIndex_); }
    int currentBetAmountIndex() const { return currentBetAmountIndex_; }
    bool canSpin() const override;
    void onLowerBetButtonClicked();
    void onRaiseBetButtonClicked();
    void onMaxBetButtonClicked();
    void OpenChooseBetDialog();
    void changeBetValues(int jackpotIndex, int betIndex, double bet);

    // ---- Spins
    void spinWithTest(const ForcedSpin* test);  // at once; the outcome is given instead of drawn
    std::shared_ptr<const SpinTicket> runningSpin() const { return spin_; }
    bool isRunningFreeSpins() const { return isRunningFreeSpins_; }
    bool isRunningWalkingWild() const { return isRunningWalkingWild_; }

    // ---- Spins with a named outcome, for those who test the game
    void onDebugButtonClicked();
    void clickedDebugButtonWithTestName(const std::string& testName);
    void queueTest(const std::string& testName);  // spins at once, unless spins run or are owed

    // ---- Leaving
    void OnBackButtonPressed();

protected:
    using Ticket = std::shared_ptr<SpinTicket>;

    void started() override;
    void destroyed() override;
    MachineControls& controls() override { return screen; }
    const SpinCharge* charge() const override { return spin_.get(); }
    bool mayChangeBet() const override;
    void spinOnce() override { spinWithTest(nullptr); }
    void hurryReels() override;

    BaseSlotMachineData& data() const { return *visit.slotMachineData; }
    int slotMachineIndex() const { return visit.slotMachineIndex; }
    const Sprite& symbolPicture(int symbol) const;

    // ---- What larger machines do otherwise
    virtual void selectSheet() { data().updatePARSIfChanged(); }
    virtual int pictureOf(const SpinTicket& /*ticket*/, SymbolId symbol) const { return symbol; }
    virtual int heldPictureOf(const FreeSpinSeries& /*series*/) const { return noSymbol; }
    virtual Routine showPickOneBonus(Ticket ticket);

    // ---- One spin, in this order
    void pay(SpinTicket& ticket);
    void credit(SpinTicket& ticket);
    Routine play(Ticket ticket);
    Routine turnReels(Ticket ticket);
    Routine runPostSpinSequence(Ticket ticket);
    std::vector<CellSet> highlightSteps(const SpinTicket& ticket) const;
    Routine highlightWinLines(std::vector<CellSet> steps);
    void HideWinLines();
    void showWinVFXForWinnings(double winnings);

    // ---- What comes next
    Routine populateFreeSpinsUIFlow(Ticket ticket);
    Routine countFreeSpins(int total, int awarded, Sprite background, std::string heading);
    Routine startFreeSpins(Ticket ticket);
    Routine continueFreeSpins(Ticket ticket);
    Routine endFreeSpins(Ticket ticket);
    Routine showTotalWon(double total, Sprite background, std::string heading);
    void settlePick(SpinTicket& ticket);

    void showWin(double coins);  // at once
    void showLastWinWithCoins(double coins);

    MachineSounds sounds;

private:
    void setUpScreen();
    void showName();
    void setUpButtons();
    void setUpReels();
    void resumeSeries();
    Routine goOnWithSeries();
    bool closePanel();  // the one in front; false: none is open
    void chooseOpeningBet();
    void setBetIndex(int index);
    void showBet(int index);

    SpinPaidBy nextPayment() const;
    const ForcedSpin* newPlayerBonus() const;
    const ForcedSpin* getQueuedTest();
    Ticket drawSpin(const ForcedSpin* test);
    void drawOutcome(SpinTicket& ticket, const ForcedSpin* test);
    FreeSpinSeries seriesAfter(const SpinTicket& ticket) const;
    void oweAndSave(SpinTicket& ticket);
    void beginningSpin(SpinTicket& ticket);
    void useSeries(const FreeSpinSeries& series);
    std::vector<int> column(const SpinTicket& ticket, int reel) const;
    void recover(SpinTicket& ticket);

    Routine startOwedSpin(double pause = 0);
    void showFreeSpinsMode(bool on);
    void showSpinsLeft(int count);

    Ticket spin_;  // from its charge to the end of its show
    RoutineHandle running_;
    FreeSpinSeries series_;
    int currentBetAmountIndex_ = 0, spinCount_ = 0;
    bool isRunningFreeSpins_ = false, isRunningWalkingWild_ = false, isHurried_ = false;
    std::string queuedTest_;
};

void registerHighRollerMachines();  // "HighRollerMachine", and what its screens open
