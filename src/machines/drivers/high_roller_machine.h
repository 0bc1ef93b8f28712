#pragma once
// Plays a machine of the registry on its screen: three reels of three rows, and the base of the larger ones.
#include <string>
#include <vector>

#include "machines/parts/free_spin_panel.h"
#include "machines/parts/machine_sounds.h"
#include "machines/parts/pay_table_pages.h"
#include "machines/parts/registry_machine.h"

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

class HIghRollerMachineScript : public RegistryMachine {
public:
    HighRollerScreen screen;

    // Times in seconds.
    static constexpr double delayToStartFreeSpins = 1.3, delayToHideTheFreeSpinRewardsDialog = 2,
                            highlightSeconds = 1.5, winOverlaySeconds = 3.5, winOverlayHeadStart = 2.5,
                            respinDelay = 2;

    // Spins with a named outcome, for those who test the game.
    void onDebugButtonClicked();
    void clickedDebugButtonWithTestName(const std::string& testName);

protected:
    // ---- What larger machines do otherwise
    virtual int pictureOf(SymbolId symbol) const { return symbol; }
    virtual int heldPicture() const { return noSymbol; }  // of wilds that stay over the reels of this spin
    virtual Routine showPickOneBonus();

    std::vector<CellSet> highlightSteps() const;
    Routine highlightWinLines(std::vector<CellSet> steps);
    Routine showTotalWon(double total, Sprite background, std::string heading);

    MachineSounds sounds;

private:
    MachineControls& controls() override { return screen; }
    const char* visitKey() const override { return "slotmachineID"; }
    std::vector<Weak<Node>> panels() override;
    void showBet(double totalBet) override;
    void showWin(double chips) override;

    // ---- Set-up
    void setUp() override;
    void setUpScreen();
    void showName();
    void setUpReels();
    void setUpButtons();

    // ---- One spin
    Routine turnReels() override;
    void hurryReels() override;
    void holdWilds();
    std::vector<int> column(int reel) const;
    Routine showWins() override;
    void clearWins() override { screen.reels->lightsOff(); }
    void showWinVFXForWinnings(double winnings);

    // ---- Free spins
    Routine resumeFreeSpins() override;
    Routine announceFreeSpins() override;
    Routine showSeriesWon() override;
    void showSpinsLeft(int count) override;
    void hideFreeSpins() override;
    Routine countFreeSpins(int awarded, Sprite background, std::string heading);
    void showFreeSpinsScenery();

    int spinCount_ = 0;
    bool isHurried_ = false;
};

void registerHighRollerMachines();  // "HighRollerMachine", and what its screens open
