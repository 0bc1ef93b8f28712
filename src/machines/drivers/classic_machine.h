#pragma once
// The usual screen of classic machines: five reels of three rows whose pay lines are drawn over them.
#include <string>
#include <vector>

#include "machines/parts/classic_game.h"
#include "machines/parts/pay_line_board.h"
#include "machines/parts/win_overlays.h"

// What the template builds and the driver plays on.
struct ClassicScreen : ClassicControls {
    Weak<PayLineBoard> winningPaylines;
    Weak<Button> lines, coins, chooseBet, collections, upgrade;  // this one not everywhere
    Weak<Text> betLines, betCoins, totalBet, winTally;
    Weak<Node> treasures;  // over the reels and what is celebrated there
    Weak<Image> evening;   // over the usual scenery while free spins run
    Weak<Node> freeSpins;
    Weak<Text> freeSpinsCount;
};

class ClassicMachineScript : public ClassicGame {
public:
    ClassicScreen screen;

    // Times in seconds.
    static constexpr double winTallyIncrementTime = 3, payoutTallylerpDuration = 1,
                            payoutTallyAndVFXShowDuration = 2, payLineSeconds = 1, bogaLineSeconds = 3,
                            freeSpinsUIShowDuration = 2, freeSpinsWonSeconds = 3;

    // A spin with a given outcome, paid like any other; only in builds for testing.
    virtual void onDebugButtonClicked();
    void onDebugCheatClicked(std::string_view key);

    void OpenCollectionsDialog();

protected:
    void setUp() override;
    Routine turnReels() override;
    Routine showTreasure() override;
    Routine showWins() override;
    bool isCountedUp() const override;
    double secondsToCount() const override;
    void clearWins() override;
    virtual std::vector<double> landings() const;  // seconds from the start to each reel

    // ---- Parts of a show
    void playWinSound();
    void showWinTally();
    Routine openTreasure(CellSet chest, Treasure treasure, double wonBefore);
    bool showSpecialWin();
    template <class Overlay>
    Overlay& openOverlay(const char* name);
    std::vector<OfAKindWinVFX::Symbol> longestLine() const;  // its symbols, as they won
    void drawLine(int payLineIndex, const CellSet& winners);
    void drawBareLines(std::span<const WinLine> wins);               // all that a window has, at once
    static std::vector<int> column(const Window& window, int reel);  // its pictures

private:
    ClassicControls& controls() override { return screen; }
    const SpinStyle& spinStyle() const override { return classicSpins; }
    void setUpReels();
    std::vector<int> passingPictures() const;
    void setUpButtons();
    void showBet() override;
    void showSpinsLeft(int count) override;
    Routine announceFreeSpins() override;
    void hideFreeSpins() override;
    Routine highlightPayLines();
};

// Builds it into `root`, on which the machine stands already.
void buildClassicScreen(Node& root, ClassicMachineScript& machine, const Json& parameters);
void registerClassicMachine();  // "ClassicMachine"
