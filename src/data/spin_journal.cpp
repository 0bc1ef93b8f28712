#include "data/spin_journal.h"

#include <algorithm>

#include "data/player_collections.h"
#include "data/player_machines.h"
#include "data/player_wallet.h"
#include "data/settings_journal.h"
#include "engine/errors.h"
#include "engine/storage.h"

namespace {

// {"spin": {...}, "rewards": chips}; no entry at all when nothing is owed.
Json entries() {
    const Json* owed = PlayerMachines::instance().owed();
    return owed ? *owed : Json::object();
}
void keep(Json entries) { PlayerMachines::instance().setOwed(entries.empty() ? Json() : std::move(entries)); }

Json documentOf(const FreeSpinSeries& series) {
    return {{"freeSpins", series.remaining},
            {"winnings", series.winnings},
            {"betIndex", series.betIndex},
            {"payLines", series.payLines},
            {"reelSet", series.reelSetName},
            {"multiplier", series.multiplier},
            {"wilds", series.wilds.empty() ? Json::array() : Json(series.wilds.reels)}};
}

CellSet readCells(const Json& list) {
    CellSet cells;
    for (std::size_t reel = 0; reel < std::min(list.size(), cells.reels.size()); ++reel) {
        cells.reels[reel] = static_cast<std::uint8_t>(toInt(list[reel], "wilds"));
    }
    return cells;
}

FreeSpinSeries seriesFrom(const Json& document) {
    return {.remaining = readInt(document, "freeSpins", 0),
            .winnings = readDouble(document, "winnings", 0),
            .betIndex = readInt(document, "betIndex", 0),
            .payLines = readInt(document, "payLines", 0),
            .reelSetName = readText(document, "reelSet", ""),
            .multiplier = readInt(document, "multiplier", 0),
            .wilds = readCells(readList(document, "wilds", Json::array()))};
}

void pay(const Json& spin) {
    const int index = readInt(spin, "machine");
    if (const Json* series = findMember(spin, "series")) seriesFrom(*series).store(index);
    PlayerWallet::instance().addPayout(readDouble(spin, "chips"), false, index);
    if (const Json* resources = findMember(spin, "resources"))
        PlayerCollections::instance().addResources(*resources);
}

}  // namespace

FreeSpinSeries FreeSpinSeries::of(int index) {
    FreeSpinSeries series;
    engine::guarded("free spins",
                    [&] { series = seriesFrom(PlayerMachines::instance().freeSpinSeries(index)); });
    return series;
}

void FreeSpinSeries::store(int index) const {
    PlayerMachines& player = PlayerMachines::instance();
    Json series = player.freeSpinSeries(index);
    series.update(documentOf(*this));
    player.setFreeSpinSeries(series, index);
}

void SpinJournal::owe(const SpinDebt& debt) {
    Json owed = entries();
    Json& spin = owed["spin"] = {{"machine", debt.slotMachineIndex}, {"chips", debt.chips}};
    if (!debt.resources.empty()) spin["resources"] = debt.resources;
    if (debt.series) spin["series"] = documentOf(*debt.series);
    keep(std::move(owed));
}

bool SpinJournal::isOpen() { return entries().contains("spin"); }

bool SpinJournal::settle() {
    Json owed = entries();
    const auto found = owed.find("spin");
    if (found == owed.end()) return false;
    const Json spin = std::move(*found);
    owed.erase("spin");
    keep(std::move(owed));  // first: what cannot be read is not tried for ever
    return engine::guarded("payment of a spin", [&] { pay(spin); });
}

void SpinJournal::oweReward(double chips) {
    if (!(chips > 0)) return;
    Json owed = entries();
    owed["rewards"] = readDouble(owed, "rewards", 0) + chips;
    keep(std::move(owed));
}

double SpinJournal::owedRewards() { return readDouble(entries(), "rewards", 0); }

void SpinJournal::payReward(double chips) {
    Json owed = entries();
    const double open = readDouble(owed, "rewards", 0), paid = std::min(chips, open);
    if (!(paid > 0)) return;
    if (open > paid) {
        owed["rewards"] = open - paid;
    } else {
        owed.erase("rewards");
    }
    keep(std::move(owed));
    PlayerWallet::instance().addFreeChips(paid, false);
}

void SpinJournal::settleAll() {
    engine::guarded("settings of the wallet", SettingsJournal::settle);
    const bool paid = settle();
    const double rewards = owedRewards();
    payReward(rewards);
    if (paid || rewards > 0) PlayerState::instance().save();
}
