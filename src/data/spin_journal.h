#pragma once
// What a running spin owes the player: stored with its charge, in the same write, and gone with the credit.
// Whatever ends the game in between, the next start finds the debt and pays it; the credit of a spin that
// runs to its end is the same step. So each spin is paid once.
#include <optional>
#include <string>
#include <string_view>

#include "base/json.h"
#include "machines/spin/spin_result.h"

// The free spins and respins that a machine still owes the player, as they stand between two spins. Stored
// for each machine, on this device only, so that an interrupted series goes on.
struct FreeSpinSeries {
    int remaining = 0;    // the next one included
    double winnings = 0;  // of the series so far
    int betIndex = 0;
    int payLines = 0;  // classic machines: of the bet they were won at
    std::string reelSetName;
    int multiplier = 0;
    CellSet wilds;  // held for the next spin

    // Such a series waits for the player to choose its kind; until then it counts the spins of the first one.
    static constexpr std::string_view undecided = "choice";
    bool awaitsChoice() const { return remaining > 0 && reelSetName == undecided; }

    static FreeSpinSeries of(int slotMachineIndex);
    void store(int slotMachineIndex) const;  // by the next `PlayerData::save`
};

struct SpinDebt {
    int slotMachineIndex = -1;
    double chips = 0;
    Json resources = Json::object();       // items to count
    std::optional<FreeSpinSeries> series;  // as it stands after the spin
};

// None of these saves, but for `settle` what it says: the caller's `PlayerData::save` makes all changes of
// one step durable together.
struct SpinJournal {
    static void owe(const SpinDebt& debt);  // in place of the former one
    static bool isOpen();
    // Pays what the spin owes and forgets it; false when there was nothing.
    static bool settle();

    // The reward of a new level, until its dialog pays it.
    static void oweReward(double chips);
    static double owedRewards();
    static void payReward(double chips);  // never more than is owed

    static void settleAll();  // at a start, and when a machine closes in mid-spin; saves
};
