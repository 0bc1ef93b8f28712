#pragma once
// Plays a classic machine: five reels of three rows, pay lines, treasure, free spins, a bonus pool.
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

    // Times in seconds.
    static constexpr double winTallyIncrementTime = 3, payoutTallylerpDuration = 1,
                            payoutTallyAndVFXShowDuration = 2, payLineSeconds = 1, bogaLineSeconds = 3,
                            freeSpinsUIShowDuration = 2;

    // ---- Bets
    const ClassicBet& bet() const { return bet_; }
    double currentTotalBet() const override { return bet_.total(); }
    int currentBetAmountIndex() const override { return bet_.index; }
    void onLinesClick();
    void onChipsClick();
    void onBetMaxClick();
    void OpenChooseBetDialog() override;
    void changeBetValues(int jackpotIndex, int betIndex, double totalBet) override;
    int megaProgressiveJackpotLevel() const;

    // ---- Spins
    void startSpin(const Window* forcedReelSymbols);  // at once; the outcome is given instead of drawn
    std::shared_ptr<const ClassicTicket> runningSpin() const {
        return std::static_pointer_cast<const ClassicTicket>(charge());
    }

    // A spin with a given outcome, paid like any other; only in builds for testing.
    void onDebugButtonClicked();
    void onDebugCheatClicked(std::string_view key);

    void OpenCollectionsDialog();

private:
    ClassicTicket& spin() const { return static_cast<ClassicTicket&>(*charge()); }
    MachineControls& controls() override { return screen; }
    const char* visitKey() const override { return "MachineID"; }
    const SpinStyle& spinStyle() const override { return classicSpins; }

    // ---- Set-up
    void setUp() override;
    void setUpReels();
    void setUpButtons();
    Routine settleVisit() override;
    Routine payFullPool();

    // ---- Bets
    int payLineCount() const { return static_cast<int>(payLines_.size()); }
    int availableBetCount() const;
    std::vector<double> totalBets() const;  // on all lines
    double highestBet() const override;
    bool mayChangeBet() const override { return !progressiveJackpot_ && SpinFlow::mayChangeBet(); }
    void onTokensSpent() override { setUsualBet(); }
    void chooseOpeningBet();
    void setUsualBet();
    void setBet(int payLines, int index);
    void updateTotalBet();
    static std::string amountText(double amount);  // of bets and wins
    void announceJackpotLevel() const;

    // ---- Drawing a spin
    void choosePars();
    Ticket drawSpin() override { return drawSpinWith(nullptr); }
    Ticket drawSpinWith(const Window* forced);
    void drawTreasure(ClassicTicket& ticket) const;
    void book() override;
    void collectBonusSymbol(ClassicTicket& ticket) const;

    // ---- What it shows
    Routine turnReels() override;
    Routine showBonusPool();
    Routine showWins() override;
    void clearWins() override;
    void showWin(double chips) override;
    void showSpinsLeft(int count) override;
    void hideFreeSpins() override;
    void showWinTallyWithAmount(double amount);
    void openTreasureChest();
    bool hasLadder() const;
    bool showSpecialWin();
    Routine highlightPayLines();
    void drawLine(int payLineIndex, const CellSet& cells);
    std::vector<int> column(int reel) const;

    std::vector<PayLine> payLines_;
    std::optional<ClassicPars> pars_;
    std::string currentParsName_;
    int parsDocument_ = -1;
    bool progressiveJackpot_ = false;

    ClassicBet bet_;
    MachineSounds sounds_;
};

void registerClassicMachine();  // "ClassicMachine"
