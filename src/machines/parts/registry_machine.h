#pragma once
// What all machines of the registry do alike, whichever screen plays them: their bets, and how a spin is
// drawn from the sheet of their record.
#include <memory>
#include <string>

#include "machines/data/base_slot_machine_data.h"
#include "machines/parts/spin_flow.h"

class RegistryMachine : public SpinFlow {
public:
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
    virtual void selectSheet() { data().updatePARSIfChanged(); }

    void chooseOpeningBet();
    Ticket drawSpin() override { return drawSpinWith(nullptr); }
    void book() override;
    double highestBet() const override { return data().betAmounts().back(); }

private:
    void setBetIndex(int index);
    void useBet(int index);

    Ticket drawSpinWith(const ForcedSpin* test);
    void drawOutcome(SpinTicket& ticket, const ForcedSpin* test) const;
    static FreeSpinSeries seriesAfter(const SpinTicket& ticket);
    const ForcedSpin* newPlayerBonus() const;
    const ForcedSpin* getQueuedTest();

    int betIndex_ = 0;
    std::string queuedTest_;
};
