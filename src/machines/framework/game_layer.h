#pragma once
// The frame of the themed machines: the screen of the registry's machines, with wins that are shown one after
// the other, titles that take turns, and a field of the last win that adds up a series of free spins.
#include "machines/framework/free_spins_choice.h"
#include "machines/parts/registry_screen.h"

class BaseGameLayer : public RegistryScreen {
public:
    bool reportsBets() const override { return true; }
    bool isThemed() const override { return true; }

protected:
    void setUp() override;
    void setUpFreeSpinDialogs();
    Node& offerTests(const std::vector<std::string>& names) override;
    std::vector<CellSet> highlightSteps() const override;
    virtual std::vector<WinLine> winsInOrder() const { return spin().result.winLines; }
    void lightWin(const CellSet& cells) override;
    // What has landed turns into what is paid, row by row.
    Routine growWilds();
    void showPaid(int reel);

    // ---- A series that awaits the player's choice: asked for at its start, and at the next entrance.
    virtual Routine chooseFreeSpins();
    virtual void offerFreeSpins(FreeSpinsChoiceDialog&) const {}
    virtual void takeCard(std::size_t) {}  // stored before anything else happens
    Routine announceFreeSpins() override;
    Routine resumeFreeSpins() override;

    // ---- While they run
    double restBetweenFreeSpins() const override { return .4; }
    void showSpinsLeft(int count) override;
    void hideFreeSpins() override;
    void showFreeSpinsScenery() override;
    virtual std::size_t kindOfFreeSpins() const { return 0; }  // each has a scenery and reels of its own
    bool isLargeSeries(double total) const override { return total >= spinStyle().bigWin * spin().totalBet; }

    void turnTitles(int first = 1);  // 0: the machine's name, then what it has to tell
};

void buildThemedMachine(Node& root, BaseGameLayer& machine, const Json& parameters);
void registerThemedMachines();  // "ThemedMachine", and those of the families with a layer of their own
