#pragma once
// Plays a classic machine: five reels of three rows, pay lines, treasure, free spins, a bonus pool. One
// ClassicTicket runs at a time. It is charged and stored, the reels turn, a dialog of the bonus pool may hold
// it up, it is credited, its wins are shown, and only then the next spin starts: the player's, an automatic
// one, or a free one that the machine owes.
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "machines/drivers/classic_ticket.h"
#include "machines/parts/classic_bonus_pool.h"
#include "machines/parts/machine_sounds.h"
#include "machines/parts/pay_line_board.h"
#include "machines/parts/spin_flow.h"

// What the template builds and the driver plays on.
struct ClassicScreen : MachineControls {
    Vec2 cell;
    float reelGap = 0;
    Weak<Image> scenery, frame;
    Weak<PayLineBoard> winningPaylines;
    Weak<Button> lines, coins, chooseBet, collections;
    Weak<Text> betLines, betCoins, totalBet, lastWin, winTally, machineName;
    Weak<Node> freeSpins;
    Weak<Text> freeSpinsCount, freeSpinsTotalWinnings;
    Weak<ClassicBonusPoolsScript> bonusPool;
};

class ClassicMachineScript : public SpinFlow {
public:
    ClassicScreen screen;

    // Times in seconds, from the start of the spin or from its payout.
    static constexpr double animationDuration = 1.25, reelStopInterval = .15;
    static constexpr double winTallyIncrementTime = 3, payoutTallylerpDuration = 1,
                            payoutTallyAndVFXShowDuration = 2, payLineSeconds = 1, bogaLineSeconds = 3,
                            freeSpinsUIShowDuration = 2;

    // ---- Bets
    const ClassicBet& bet() const { return bet_; }
    bool canSpin() const override;
    void onLinesClick();
    void onChipsClick();
    void onBetMaxClick();
    void OpenChooseBetDialog();
    void changeBetValues(int jackpotIndex, int betIndex, double totalBet);
    int megaProgressiveJackpotLevel() const;

    // ---- Spins
    void startSpin(const Window* forcedReelSymbols);  // at once; the outcome is given instead of drawn
    std::shared_ptr<const ClassicTicket> runningSpin() const { return spin_; }
    bool isRunningFreeSpins() const { return isRunningFreeSpins_; }

    // A spin with a given outcome, paid like any other; only in builds for testing.
    void onDebugButtonClicked();
    void onDebugCheatClicked(std::string_view key);

    void OpenCollectionsDialog();
    void OnBackButtonPressed();

protected:
    void started() override;
    void destroyed() override;
    MachineControls& controls() override { return screen; }
    const SpinCharge* charge() const override { return spin_.get(); }
    bool mayChangeBet() const override;
    void spinOnce() override { startSpin(nullptr); }

private:
    using Ticket = std::shared_ptr<ClassicTicket>;

    // ---- Set-up
    void setUpReels();
    void setUpButtons();
    Routine enter();
    Routine payFullPool();

    // ---- Bets
    int payLineCount() const { return static_cast<int>(payLines_.size()); }
    int availableBetCount() const;
    bool holdsTokens() const;
    void chooseOpeningBet();
    void setBet(int payLines, int index);
    void updateTotalBet();
    static std::string amountText(double amount);  // of bets and wins
    void announceJackpotLevel() const;

    // ---- One spin, in this order
    void choosePars();
    Ticket drawSpin(const Window* forced);
    void drawTreasure(ClassicTicket& ticket) const;
    SpinPaidBy nextPayment() const;
    FreeSpinSeries seriesAfter(const ClassicTicket& ticket) const;
    void pay(ClassicTicket& ticket);
    void chargePlayer(const ClassicTicket& ticket) const;
    void beginningSpin(ClassicTicket& ticket);
    void collectBonusSymbol(ClassicTicket& ticket) const;
    void owe(const ClassicTicket& ticket, double chips) const;
    Routine play(Ticket ticket);
    Routine turnReels(Ticket ticket);
    Routine showBonusPool(Ticket ticket);
    void creditPool(const ClassicTicket& ticket);
    void credit(ClassicTicket& ticket);
    void finishSpin(const ClassicTicket& ticket);
    void resetBetAfterTokens(const ClassicTicket& ticket);
    Routine startFreeSpin(double pause);
    void endFreeSpins();

    // ---- What it shows
    Routine present(Ticket ticket);
    void showWinTallyWithAmount(double amount);
    void openTreasureChest(const Ticket& ticket);
    bool showSpecialWin(const ClassicTicket& ticket);
    Routine highlightPayLines(Ticket ticket);
    void drawLine(int payLineIndex, const CellSet& cells);
    void hideWins();
    void updateLastWin(double chips);
    std::vector<int> column(const ClassicTicket& ticket, int reel) const;

    std::vector<PayLine> payLines_;
    std::optional<ClassicPars> pars_;
    std::string currentParsName_;
    int parsDocument_ = -1;
    bool progressiveJackpot_ = false;

    ClassicBet bet_;
    FreeSpinSeries series_;
    Ticket spin_;  // from its charge to the end of its show
    RoutineHandle running_;
    MachineSounds sounds_;
    bool isRunningFreeSpins_ = false, resetsBet_ = false;
};

void registerClassicMachine();  // "ClassicMachine"
