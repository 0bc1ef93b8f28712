#pragma once
// What all classic machines do alike, whichever screen plays them: their bets on lines, how a spin is drawn
// from the game data, treasure, and the bonus pool.
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "data/game_machines.h"
#include "machines/parts/classic_bonus_pool.h"
#include "machines/parts/classic_ticket.h"
#include "machines/parts/spin_flow.h"
#include "machines/spin/tumble.h"

struct ClassicControls : MachineControls {
    Weak<ClassicBonusPoolsScript> bonusPool;
};

class ClassicGame : public SpinFlow {
public:
    // ---- Bets
    const ClassicBet& bet() const { return bet_; }
    double currentTotalBet() const override { return bet_.total(); }
    int currentBetAmountIndex() const override { return bet_.index; }
    void onLinesClick();
    void onChipsClick();
    void onBetMaxClick();
    void OpenChooseBetDialog() override;
    void changeBetValues(int jackpotIndex, int betIndex, double totalBet) override;

    // ---- Spins
    // The outcome is given instead of drawn. While a spin runs it waits for the next one; else it starts at
    // once, and on tumbling machines `refill` falls into it first.
    void startSpin(const Window* forcedReelSymbols, const TumbleRefill& refill = {});
    std::shared_ptr<const ClassicTicket> runningSpin() const {
        return std::static_pointer_cast<const ClassicTicket>(charge());
    }

protected:
    ClassicTicket& spin() const { return static_cast<ClassicTicket&>(*charge()); }
    const PayLine& payLine(int index) const { return payLines_[static_cast<std::size_t>(index)]; }

    // ---- Supplied by the machine
    ClassicControls& controls() override = 0;
    virtual void showBet() = 0;

    bool playsForPot() const { return rules_.mechanic == ClassicMechanic::ProgressiveJackpot; }
    bool playsAllLines() const {
        return GameMachines::instance().playsAllLinesForSlotMachine(visit.slotMachineIndex);
    }
    virtual double experienceRate() const { return 1; }  // for each chip of the bet
    double xpm() const { return pars_->xpm; }            // as the odds have it
    bool mayDraw(SymbolId symbol) const { return !rules_.neverDrawn[symbol]; }

    // ---- For its set-up, in this order
    void readTables();
    void chooseOpeningBet() override;

    Routine collectBonus();  // when the reels rest, before the payout

    const char* visitKey() const override { return "MachineID"; }
    Ticket drawSpin() override;
    void book() override;
    void reportBet() override;
    Routine settleVisit() override;
    Routine showPrize() override;
    std::vector<double> totalBets() const override;  // on all lines
    std::string highestBet() const override;         // empty unless this spin's level has raised it
    bool mayChangeBet() const override { return !playsForPot() && SpinFlow::mayChangeBet(); }

private:
    int payLineCount() const { return static_cast<int>(payLines_.size()); }
    int availableBetCount() const;
    double highestBetPerLine() const;
    void setUsualBet();
    void setBet(int payLines, int index);
    void useBet();

    void choosePars();
    ClassicSpinInput spinInput() const;
    Ticket drawSpinWith(const GivenTumble& given);
    Routine spinForcedNext();
    void drawTreasures(ClassicTicket& ticket) const;
    void collectBonusSymbol(ClassicTicket& ticket) const;
    Routine payFullPool();
    Routine showFullPool(BonusPoolStep step);

    std::vector<PayLine> payLines_;
    ClassicRules rules_;
    std::optional<ClassicPars> pars_, tumblingPars_;
    std::string currentParsName_;
    int parsDocument_ = -1;
    ClassicBet bet_;
    std::optional<Window> forcedNext_;  // the outcome of the next spin, whatever pays for it
    double highestBeforeSpin_ = 0;      // on each line
};
