#pragma once
// What all machines of the registry do alike, whichever screen plays them: their bets, and how a spin is
// drawn from the sheet of their record.
#include <memory>
#include <string>
#include <vector>

#include "machines/data/base_slot_machine_data.h"
#include "machines/parts/spin_flow.h"

// Seconds from the start of a spin to the landing of each reel.
std::vector<double> landingsOf(const SpinStyle& style, int reels, const CellSet& scatters);

class RegistryMachine : public SpinFlow {
public:
    // The themed machines have habits of their own: automatic spins outlast free spins, a bet button sounds
    // as what the bet does, and of two runs that pay the same the shorter one shines.
    virtual bool isThemed() const { return false; }

    // ---- Bets
    double currentTotalBet() const override { return data().totalBetForIndex(betIndex_); }
    int currentBetAmountIndex() const override { return betIndex_; }
    void onLowerBetButtonClicked();
    void onRaiseBetButtonClicked();
    void onMaxBetButtonClicked();
    void OpenChooseBetDialog() override;
    void changeBetValues(int jackpotIndex, int betIndex, double bet) override;

    // ---- Spins
    std::shared_ptr<const SpinTicket> runningSpin() const {
        return std::static_pointer_cast<const SpinTicket>(charge());
    }
    void spinWithTest(const ForcedSpin* test);    // at once; the outcome is given instead of drawn
    void queueTest(const std::string& testName);  // spins at once, unless spins run or are owed

protected:
    BaseSlotMachineData& data() const { return *visit.slotMachineData; }
    SpinTicket& spin() const { return static_cast<SpinTicket&>(*charge()); }

    virtual void showBet(double totalBet) = 0;

    void chooseOpeningBet() override;
    Ticket drawSpin() override { return drawSpinWith(nullptr); }
    virtual void drawPrize(SpinTicket& ticket) const;  // what it pays beside its wins, at a moment of its own
    virtual FreeSpinSeries seriesAfter(const SpinTicket& ticket) const;
    void book() override;
    std::vector<double> totalBets() const override { return data().betAmounts(); }
    std::string highestBet() const override;
    const char* visitKey() const override { return "slotmachineID"; }
    const SpinStyle& spinStyle() const override { return data().spinStyle(); }

    // ---- The running spin as its reels show it
    virtual Window landingWindow() const { return spin().result.window; }  // as the reels come to rest
    std::vector<std::vector<int>> columnsOf(const Window& window) const;
    Sprite heldWild() const;  // what lies over the cells that the last spin left wild

private:
    void setBetIndex(int index);
    void stepBet(int step);

    Ticket drawSpinWith(const ForcedSpin* test);
    void drawOutcome(SpinTicket& ticket, const ForcedSpin* test) const;
    int pictureOf(SymbolId symbol) const;
    int wildPicture() const;
    const ForcedSpin* newPlayerBonus() const;
    const ForcedSpin* getQueuedTest();

    int betIndex_ = 0;
    std::string queuedTest_, lastTest_;  // the last one also says what later picks may bring
};
