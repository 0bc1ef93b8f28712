// Life of the player's state, and its files.
#include "data/player_data.h"

#include <fmt/format.h>

#include "data/data_links.h"
#include "data/game_machines.h"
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
double chipsOfNewPlayer() {
    return readDouble(GameConfiguration::instance().getGameData(), "initialChips", 0);
}

void addDeltas(Json& deltas, const Json& further) {
    deltas.is_null() ? void(deltas = further) : returnDeltas(deltas, further);
}

// Once for each time that saving begins to fail.
void tellWhetherSaved(bool isSaved) {
    static bool wasSaved = true;
    if (std::exchange(wasSaved, isSaved) && !isSaved) guarded("message", dataLinks().tellStorageFull);
}

}  // namespace

PlayerData& PlayerData::instance() {
    if (!theOne()) {
        theOne().reset(new PlayerData);
        theOne()->loadInterstitialShows();
        theOne()->readFiles();
    }
    return *theOne();
}
bool PlayerState::exists() { return theOne() != nullptr; }
PlayerState& PlayerState::instance() { return PlayerData::instance(); }
PlayerWallet& PlayerWallet::instance() { return PlayerData::instance(); }
PlayerProgress& PlayerProgress::instance() { return PlayerData::instance(); }
PlayerCounters& PlayerCounters::instance() { return PlayerData::instance(); }
PlayerClock& PlayerClock::instance() { return PlayerData::instance(); }
PlayerMachines& PlayerMachines::instance() { return PlayerData::instance(); }
PlayerCollections& PlayerCollections::instance() { return PlayerData::instance(); }
PlayerShows& PlayerShows::instance() { return PlayerData::instance(); }
PlayerInbox& PlayerInbox::instance() { return PlayerData::instance(); }
PlayerIdentity& PlayerIdentity::instance() { return PlayerData::instance(); }

PlayerData::PlayerData() : files_(std::make_unique<PlayerFiles>()) {}
PlayerData::~PlayerData() = default;

void PlayerData::Reset() {
    const auto leaving = std::exchange(theOne(), nullptr);
    if (!leaving) return;
    leaving->save();
    guarded("setting the player files aside", [&] { leaving->leaveFiles(); });
    leaving->isForgotten_ = true;  // a caller further up may still hold it
}

// The load that follows tries it again, and refuses the start when it cannot be done.
void PlayerData::restoreGuestProgress() {
    guarded("the guest's records", [] { instance().useRecordsOf(PlayerFiles::guest); });
}

void PlayerData::alignRecords() {
    const auto& keys = GameMachines::instance().slotMachineKeys();
    alignMachines(changeSyncedQuietly(), keys, newMachineRecord, UnlistedMachines::keep);
    alignMachines(changeDeltas(), keys, newMachineDeltas, UnlistedMachines::keep);
    forgetLevel();
}

// The server's game data is here: what it does not list is no machine any more.
void PlayerData::useNewGameData() {
    const auto& keys = GameMachines::instance().slotMachineKeys();
    if (keys.empty()) return;  // the machines come back with them
    alignMachines(changeSyncedQuietly(), keys, newMachineRecord, UnlistedMachines::drop);
    alignMachines(changeDeltas(), keys, newMachineDeltas, UnlistedMachines::drop);
    forgetLevel();
    if (takeFreeSpinsOfDevice()) save();  // of machines that were not known before
}

// ---- Files

void PlayerData::readFiles() {
    PlayerFiles::Records records;
    // What cannot even be read is not to be overwritten either.
    mayWriteFiles_ = guarded("player files", [&] { records = files_->read(); });
    playerData_ = std::move(records.data);
    playerDeltas_ = std::move(records.deltas);
    claimRecordsFor(records.owner);
}

bool PlayerData::save() {
    if (isForgotten_) return false;
    const bool isStored =
        mayWriteFiles_ && guarded("saving the player", [&] {
            if (!playerDataChanged_ && !playerDeltasChanged_) return;
            files_->write(owner_, playerDataChanged_ ? &playerData_ : nullptr, playerDeltas_);
            playerDataChanged_ = playerDeltasChanged_ = false;
        });
    settings().flush();
    tellWhetherSaved(isStored);
    return isStored;
}

void PlayerData::leaveFiles() {
    if (owner_.empty()) return;
    if (!mayWriteFiles_) throw std::runtime_error("what cannot be read cannot be set aside");
    files_->setAside({playerData_, playerDeltas_, owner_});
}

// Error while the files of whoever played before cannot be set aside: nobody else may have them.
// Records that are nobody's were made before it was known who plays. What has been credited to them
// meanwhile, such as an old purchase that names no buyer, goes to the next who plays.
void PlayerData::useRecordsOf(const std::string& owner) {
    if (!mayWriteFiles_) readFiles();  // perhaps they can be read by now
    if (owner_ != owner) {
        leaveFiles();
        PlayerFiles::Records records = files_->readAside(owner);
        const bool isKnown = !records.data.is_null() || !records.deltas.is_null();
        if (!owner_.empty() || isKnown) {
            if (owner_.empty()) addDeltas(records.deltas, playerDeltas_);
            playerData_ = std::move(records.data);
            playerDeltas_ = std::move(records.deltas);
        }
    }
    claimRecordsFor(owner);
    takeFreeSpinsOfDevice();
    save();
}

// The records in memory are the owner's from now on; what is missing of them is made anew.
void PlayerData::claimRecordsFor(const std::string& owner) {
    owner_ = owner;
    const auto& keys = GameMachines::instance().slotMachineKeys();
    playerData_ = playerData_.is_null() ? newPlayerRecord(chipsOfNewPlayer(), keys)
                                        : repairedRecord(std::move(playerData_));
    if (playerDeltas_.is_null()) playerDeltas_ = newPlayerDeltas(keys);
    takeBackSent(playerData_, playerDeltas_);  // the game did not live to see the reply
    alignRecords();
    SpinJournal::settleAll();  // of a spin that the game did not live to pay
}
