#pragma once
// The screen of a machine of the registry: reels in their frame, bet and spin below, free spins in panels.
#include <string>
#include <vector>

#include "machines/parts/free_spin_panel.h"
#include "machines/parts/pay_table_pages.h"
#include "machines/parts/pick_bonus.h"
#include "machines/parts/reel_spin.h"
#include "machines/parts/registry_machine.h"
#include "machines/parts/symbol_show.h"

// What `buildRegistryScreen` builds and the machine plays on.
struct RegistryControls : MachineControls {
    Weak<Image> overlay;
    BetControl bet;
    Weak<Button> info;
    Weak<Node> freeSpinsScenery;
    Weak<PayTablesAndLines> payTables;
    Weak<FreeSpinCounterAndRewards> freeSpins, freeSpinsRemaining;
};

class RegistryScreen : public RegistryMachine {
public:
    RegistryControls screen;

    // Times in seconds.
    static constexpr double delayToStartFreeSpins = 1.3, respinDelay = 2,
                            restAfterLoss = .4 - ReelSpin::bounceSeconds;  // in free spins

    // Spins with a named outcome, for those who test the game.
    void onDebugButtonClicked();
    void clickedDebugButtonWithTestName(const std::string& testName);

protected:
    virtual Node& offerTests(const std::vector<std::string>& names);
    void destroyed() override {
        stop(suspense_, .1);
        RegistryMachine::destroyed();
    }
    MachineControls& controls() override { return screen; }
    std::vector<Weak<Node>> panels() override;
    void showBet(double totalBet) override;

    // ---- Set-up
    void setUp() override;
    void placeFrame();
    void setUpScreen();
    void setUpReels();
    void setUpButtons();
    void correctPlaces();

    // ---- One spin
    virtual CellSet signs() const { return spin().result.scatters; }  // that bring something on three reels
    Routine turnReels() override;
    void holdWilds();
    void shineOnChangedReels();  // until they have shown what they hold
    void onReelLanded(int reel);
    void glow(int reel);  // while it turns on, in hope of one more scatter
    Node& addGlow(Node& parent, int reel);
    Routine showWins() override;
    virtual std::vector<CellSet> highlightSteps() const;  // what lights up, one after the other
    static std::vector<CellSet> withoutRepeats(const std::vector<CellSet>& steps);
    Routine highlightWinLines(std::vector<CellSet> steps);
    virtual void lightWin(const CellSet& cells);
    void playSymbols(const Window& window, const CellSet& cells);  // their own sounds and effects
    Routine showPickOneBonus();
    PickBonus::Prize pickedPrize() const;
    void clearWins() override;

    // ---- Free spins
    Routine resumeFreeSpins() override;
    Routine announceFreeSpins() override;
    virtual double restBetweenFreeSpins() const { return delayToStartFreeSpins; }
    Routine showSeriesWon() override;
    void showSpinsLeft(int count) override;
    void hideFreeSpins() override;
    Routine countFreeSpins(int awarded, Sprite background, std::string heading);
    virtual void showFreeSpinsScenery();
    void showFreeSpinMultiplier(int multiplier);

private:
    void soundSuspense(int scatters);  // 0: it is over
    void placeFreeSpinDigits(bool areFirst);

    Weak<Node> glow_, changedReels_, freeSpinMultiplier_;
    Weak<SymbolShow> symbolShow_;
    Voice suspense_;
    int suspenseFor_ = 0;
    Vec2 freeSpinDigits_;  // their place in the dialog
};

// Builds it into `root`, on which the machine stands already.
void buildRegistryScreen(Node& root, RegistryScreen& machine, const Json& parameters);
