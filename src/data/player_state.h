#pragma once
// What all parts of PlayerData share. The game server owns the player's state: the client holds the server's
// last copy (the synced record) and the changes since (the deltas). Readers answer the sum, ordinary changes
// go into the deltas, and `sync` sends them.
//
// The state is divided by subject, and each part has a header and an `instance` of its own: a file that asks
// for chips includes "data/player_wallet.h" and is not compiled again when collections learn something new.
//
// Pointers answered by a part are none when null and valid until the next exchange: use them, never keep
// them. Machines are named by index. Times are UTC seconds.
#include <cstdint>
#include <set>
#include <string>
#include <string_view>

#include "base/json.h"

class PlayerState {
public:
    static PlayerState& instance();
    static bool exists();  // asks without creating: for shutdown, resets and late callbacks

    // `save` then `sync` after a change that matters. One exchange runs at a time; what changed before a call
    // during it follows once the server has answered. A failed exchange waits for the next call.
    virtual bool save() = 0;  // false: the next call has to do it
    virtual void sync() = 0;
    // Whether the disk takes the player's files now. On a full one a session that ends loses what was won
    // since, and nobody could sign in again.
    bool mayLeave();
    bool haveRemoteGameData() const { return haveRemoteGameData_; }
    bool haveRemotePlayerData() const { return haveRemotePlayerData_; }
    static int recordNumber() { return recordNumber_; }  // of the server's last one

protected:
    ~PlayerState() = default;

    // What the server must learn of or has awarded changes the synced record through `changeSynced`, so that
    // a reply written before the change cannot undo it.
    Json& changeSynced();
    Json& changeSyncedQuietly();  // for what only this device keeps
    Json& changeDeltas();
    const Json* machineRecord(int index) const;
    const Json* machineDeltas(int index) const;
    Json* changeMachineRecord(int index);
    Json* changeMachineDeltas(int index);
    static bool isUsable(double amount, std::string_view what);  // logs what is no number
    // Counters go by their name in "data/record/player_fields.h": the server's last sum and the changes
    // since.
    double counted(std::string_view name) const;
    void count(std::string_view name, double change);
    double countedAtMachine(std::string_view name, int index) const;
    void countAtMachine(std::string_view name, double change, int index);

    Json playerData_, playerDeltas_;
    bool playerDataChanged_ = false, playerDeltasChanged_ = false;  // since the files were written
    std::set<std::string> claimsOlderThanRecord_;                   // their numbers
    std::uint64_t syncedChanges_ = 0;                               // counts what `changeSynced` changed
    bool haveRemoteGameData_ = false, haveRemotePlayerData_ = false;
    static inline int recordNumber_ = 0;
};
