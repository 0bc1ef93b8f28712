// Life of the player's state, and its files.
#include "data/player_data.h"

#include <fmt/format.h>

#include "data/game_data.h"
#include "data/player_exchange.h"
#include "data/player_files.h"
#include "data/player_records.h"
#include "data/spin_journal.h"
#include "engine/errors.h"
#include "engine/names.h"
#include "engine/storage.h"

namespace {

std::shared_ptr<PlayerData>& theOne() {
    static std::shared_ptr<PlayerData> it;
    return it;
}

// 0 when there is no game data at all: the player must not be stopped by that.
double chipsOfNewPlayer() { return readDouble(GameData::instance().getGameData(), "initialChips", 0); }

}  // namespace

PlayerData& PlayerData::instance() {
    if (!theOne()) {
        theOne().reset(new PlayerData);
        theOne()->loadInterstitialShows();
        theOne()->readFiles();
    }
    return *theOne();
}
bool PlayerData::exists() { return theOne() != nullptr; }
PlayerData::PlayerData() : files_(std::make_unique<PlayerFiles>()) {}
PlayerData::~PlayerData() = default;

void PlayerData::Reset() {
    const auto leaving = std::exchange(theOne(), nullptr);
    if (!leaving) return;
    leaving->save();
    guarded("setting the player files aside", [&] { leaving->leaveFiles(); });
    leaving->isForgotten_ = true;  // a caller further up may still hold it
}

void PlayerData::restoreGuestProgress() { instance().useRecordsOf(PlayerFiles::guest); }

// ---- Records

Json& PlayerData::changeSynced() {
    ++syncedChanges_;
    return changeSyncedQuietly();
}
Json& PlayerData::changeSyncedQuietly() {
    playerDataChanged_ = true;
    return playerData_;
}
Json& PlayerData::changeDeltas() {
    playerDeltasChanged_ = true;
    return playerDeltas_;
}

void PlayerData::alignRecords() {
    const auto& keys = GameData::instance().slotMachineKeys();
    alignMachines(changeSyncedQuietly(), keys, newMachineRecord, UnlistedMachines::keep);
    alignMachines(changeDeltas(), keys, newMachineDeltas, UnlistedMachines::keep);
    cachedLevel_ = 0;
}

// The server's game data is here, or never will be in this session.
void PlayerData::useNewGameData() {
    const auto& keys = GameData::instance().slotMachineKeys();
    if (keys.empty()) return;  // the machines come back with them
    alignMachines(changeSyncedQuietly(), keys, newMachineRecord, UnlistedMachines::drop);
    alignMachines(changeDeltas(), keys, newMachineDeltas, UnlistedMachines::drop);
    cachedLevel_ = 0;
    SpinJournal::settleAll();  // what a machine owes that was not known before
}

// ---- Files

void PlayerData::readFiles() {
    PlayerFiles::Records records;
    // What cannot even be read is not to be overwritten either.
    mayWriteFiles_ = guarded("player files", [&] { records = files_->read(); });
    const bool isNew = records.data.is_null() || records.deltas.is_null();
    const auto& keys = GameData::instance().slotMachineKeys();
    playerData_ = records.data.is_null() ? newPlayerRecord(chipsOfNewPlayer(), keys)
                                         : repairedRecord(std::move(records.data));
    playerDeltas_ = records.deltas.is_null() ? newPlayerDeltas(keys) : std::move(records.deltas);
    owner_ = PlayerFiles::ownerOf(playerData_);
    playerDataChanged_ = playerDeltasChanged_ = false;
    takeBackSent(playerData_, playerDeltas_);  // the game did not live to see the reply
    alignRecords();
    if (isNew) save();
    SpinJournal::settleAll();  // of a spin that the game did not live to pay
}

bool PlayerData::save() {
    if (!mayWriteFiles_ || isForgotten_) return false;
    const bool isStored = guarded("saving the player", [&] {
        files_->write(playerDataChanged_ ? &playerData_ : nullptr,
                      playerDeltasChanged_ ? &playerDeltas_ : nullptr);
        playerDataChanged_ = playerDeltasChanged_ = false;
    });
    settings().flush();
    return isStored;
}

void PlayerData::leaveFiles() {
    if (!owner_.empty()) files_->setAside(owner_);
}

// Records that are nobody's were made before it was known who plays. What has been credited to them
// meanwhile, such as a purchase that took longer than its session, goes to the next who plays.
void PlayerData::useRecordsOf(const std::string& owner) {
    save();
    guarded("player files", [&] {
        if (owner_ == owner) return;
        leaveFiles();
        if (files_->isAside(owner)) files_->takeUp(owner, owner_.empty() ? playerDeltas_ : Json());
    });
    readFiles();
    claimRecordsFor(owner);
}

void PlayerData::claimRecordsFor(const std::string& owner) {
    owner_ = owner;
    PlayerFiles::setOwner(changeSyncedQuietly(), owner);
    save();
}
