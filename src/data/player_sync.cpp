// The exchange of changes with the server, and the loads at start-up.
#include <fmt/format.h>

#include "base/number_text.h"
#include "base/random.h"
#include "data/data_links.h"
#include "data/game_data.h"
#include "data/player.h"
#include "data/player_exchange.h"
#include "data/player_files.h"
#include "data/player_records.h"
#include "data/spin_journal.h"
#include "engine/errors.h"
#include "engine/names.h"
#include "engine/storage.h"

namespace {

// A reply that is no JSON object, such as "FAILED_MSG", "FAILURE" or an error page, is a failed exchange.
std::optional<Json> readReply(const std::string& response) {
    try {
        return parseObject(response);
    } catch (const DocumentError&) {
        log(LogLevel::warning, "the player's exchange failed: the answer is no document");
        return std::nullopt;
    }
}

// Only a reply that holds what was asked for says that the server has taken the changes.
std::optional<Json> readSyncReply(const std::string& response) {
    auto reply = readReply(response);
    const auto hasRecord = [&] { return guarded("answer", [&] { readObject(*reply, "player_data"); }); };
    return reply && hasRecord() ? reply : std::nullopt;
}
std::optional<Json> readLoadReply(const std::string& response) {
    auto reply = readReply(response);  // nothing could be synchronised without the token
    return reply && !readText(*reply, "token", "").empty() ? reply : std::nullopt;
}

// The player's record of a reply, with its lists and tables in place of their texts; null when there is none
// or when play could not rely on it.
Json recordOf(const Json& reply) {
    Json record;
    guarded("player record", [&] {
        Json sent = readObject(reply, "player_data");
        for (const char* key : {"slotMachines", "resources"}) sent[key] = readObject(sent, key);
        sent["collections"] = readList(sent, "collections");
        dropMistyped(sent);
        if (isValidPlayerRecord(sent)) record = std::move(sent);
    });
    return record;
}

// `done` hears whether the server's document could be read: only then may machines go that are not in it.
void readGameData(const Json& reply, const std::function<void(bool isRead)>& done) {
    GameData& game = GameData::instance();
    game.updateGameData(readText(reply, "game_data", ""),
                        [&, before = game.documentNumber()] { done(game.documentNumber() != before); });
}

}  // namespace

// ---- One exchange at a time, also across a reset: requests that overtake each other would reach the server
// as another story than the one that was played.

std::shared_ptr<PlayerData::Exchange> PlayerData::unansweredOf(const std::string& owner) {
    const auto exchange = carrying()[owner].lock();
    return exchange && !exchange->isAnswered ? exchange : nullptr;
}
std::map<std::string, std::weak_ptr<PlayerData::Exchange>>& PlayerData::carrying() {
    static std::map<std::string, std::weak_ptr<Exchange>> it;
    return it;
}

std::function<void(const std::string&)> PlayerData::begin(Json deltas, ReplyReader read,
                                                          void (PlayerData::*handler)(Exchange&,
                                                                                      const std::string&)) {
    const auto exchange =
        std::make_shared<Exchange>(Exchange{owner_, std::move(deltas), read, syncedChanges_});
    exchange_ = exchange;
    if (!exchange->deltas.is_null()) carrying()[owner_] = exchange;
    return [weak = weak_from_this(), exchange, handler](const std::string& response) {
        if (std::exchange(exchange->isAnswered, true)) return;  // a reply that comes twice counts once
        const auto self = weak.lock();
        if (self && !self->isForgotten_ && self->exchange_ == exchange) {
            guarded("reply of the server", [&] { ((*self).*handler)(*exchange, response); });
            if (self->exchange_ == exchange) self->exchange_ = nullptr;
        } else {
            finishForgotten(*exchange, response);
        }
        if (const auto next = std::exchange(exchange->afterwards, nullptr)) next();
    };
}

// Before the request leaves: whatever ends the game now, the next start finds what was on its way. Error when
// the disk did not take it; then nothing may leave, for the next start would send it as something new.
void PlayerData::foldAndSave() {
    log(LogLevel::information,
        fmt::format("Player Data - Chips = {}Level:{}", plainNumber(chips()), level()));
    foldDeltas(changeSyncedQuietly(), playerDeltas_);
    changeDeltas() = newPlayerDeltas(GameData::instance().slotMachineKeys());
    keepSent(changeDeltas(), exchange_->deltas);
    if (!save()) throw std::runtime_error("the changes could not be stored, so they are not sent");
}

void PlayerData::takeBack() {
    takeBackSent(changeSyncedQuietly(), changeDeltas());
    save();
}

// The game was reset before the reply came: the player's files, set aside meanwhile, learn of it.
void PlayerData::finishForgotten(const Exchange& exchange, const std::string& response) {
    if (exchange.deltas.is_null()) return;
    guarded("changes of a player who has left", [&] {
        PlayerFiles files;
        PlayerFiles::Records records = files.readAside(exchange.owner);
        if (records.data.is_null() || records.deltas.is_null()) throw DocumentError("their player is gone");
        exchange.read(response) ? forgetSent(records.deltas) : takeBackSent(records.data, records.deltas);
        files.writeAside(exchange.owner, records);
    });
}

// ---- Synchronisation

void PlayerData::sync() {
    if (exchange_) return void(exchange_->wasSyncWanted = true);
    if (haveRemotePlayerData_) return syncPlayerData();
    dataLinks().requests.updateMobileData(begin(nullptr, readReply, &PlayerData::finishedUpdatingMobileData));
}
void PlayerData::finishedUpdatingMobileData(Exchange&, const std::string&) {}

void PlayerData::syncPlayerData() {
    const Json record = playerDataToSync(), deltas = numberedDeltas(playerDeltas_);
    const auto reply = begin(deltas, readSyncReply, &PlayerData::syncedPlayerData);
    const bool isSent = guarded("synchronisation", [&] {
        foldAndSave();
        dataLinks().requests.syncDataForPlayerWithToken(remotePlayerToken(), record, deltas, reply);
    });
    if (!isSent) reply("FAILED_MSG");
}

void PlayerData::syncedPlayerData(Exchange& exchange, const std::string& response) {
    const auto reply = exchange.read(response);
    if (!reply) return takeBack();
    forgetSent(changeDeltas());
    settings().setText("completedFirstSync", "true");
    const Json record = recordOf(*reply);
    // A record written before a symbol was collected or a pool paid out would undo that: ask for a new one.
    const bool isOutdated = exchange.syncedChanges != syncedChanges_;
    if (!record.is_null() && !isOutdated) adopt(record);
    const bool isMoreToTell = (isOutdated && !record.is_null()) || (exchange.wasSyncWanted && hasChanges());
    save();
    completedSync.raise();
    if (isForgotten_) return;
    dataLinks().refreshed();
    if (isForgotten_ || !isMoreToTell) return;
    exchange_ = nullptr;
    sync();
}

bool PlayerData::hasChanges() const {
    return playerDeltas_ != newPlayerDeltas(GameData::instance().slotMachineKeys());
}

// The server's record, except for what only this device knows.
void PlayerData::adopt(const Json& record) {
    ++recordNumber_;
    const Json* time = findMember(playerData_, "bonusReadyTime");
    const std::string bonusReadyTime = time ? textForm(*time).value_or("") : "";
    playerData_ = adoptedRecord(record, playerData_);
    playerData_["maxBetDisabled"] = maxBetDisabled();
    playerData_["bonusReadyTime"] = bonusReadyTime;
    settings().setText("bonusReadyTime", bonusReadyTime);
    for (const auto& [claim, number] : openClaims("")) claimsOlderThanRecord_.insert(number);
    alignRecords();
}

Json PlayerData::playerDataToSync() const {
    return recordToSend(playerData_, GameData::instance().slotMachineKeys());
}
Json PlayerData::mobileData() const {
    return {{"playerSettings",
             {{"soundDisabled", !dataLinks().isSoundEnabled()},
              {"musicDisabled", !dataLinks().isMusicEnabled()},
              {"maxBetDisabled", maxBetDisabled()},
              {"shareDisabled", settings().getInt("shareDisabled") == 1}}},
            {"playerData",
             {{"level", level()}, {"XP", XP()}, {"chips", chips()}, {"totalPurchases", totalPurchases()}}}};
}
void PlayerData::handleSettingsChange() {
    Json& record = changeSyncedQuietly();
    if (!record.contains("MusicEnabled")) record["MusicEnabled"] = dataLinks().isMusicEnabled();
    if (!record.contains("SoundEnabled")) record["SoundEnabled"] = dataLinks().isSoundEnabled();
    sync();
}

// False, and back at the login: whoever played before cannot be set aside on a full disk.
bool PlayerData::startWith(const std::string& owner) {
    if (guarded("player files", [&] { useRecordsOf(owner); })) return true;
    RedirectToLoginScene();
    dataLinks().tellStorageFull();
    return false;
}

// ---- A guest's start

void PlayerData::loadLocalPlayerDataAndRemoteGameData() {
    haveRemotePlayerData_ = haveRemoteGameData_ = false;
    FBConnectBonusChipsAward_ = 0;
    if (!startWith(PlayerFiles::guest)) return;
    dataLinks().requests.getGameData(begin(nullptr, readReply, &PlayerData::gotRemoteGameData));
}

void PlayerData::gotRemoteGameData(Exchange&, const std::string& response) {
    const auto reply = readReply(response);
    if (!reply) return RedirectToLoginScene();
    haveRemoteGameData_ = true;
    exchange_ = nullptr;
    gameDataDownloadCompleted.raise();
    if (isForgotten_) return;
    readGameData(*reply, [this](bool isRead) {
        if (isRead) useNewGameData();
        reportFacebookSignInStatus();
    });
}

// ---- A social player's start

void PlayerData::loadRemotePlayerAndGameDataWithFBConnectBonus(bool requestFBConnectBonus) {
    haveRemotePlayerData_ = haveRemoteGameData_ = false;
    FBConnectBonusChipsAward_ = 0;
    const std::string ident = facebookIdent();
    if (const auto earlier = unansweredOf(ident)) {
        earlier->afterwards = [weak = weak_from_this(), requestFBConnectBonus] {
            const auto self = weak.lock();
            if (!self || self->isForgotten_) return;
            self->loadRemotePlayerAndGameDataWithFBConnectBonus(requestFBConnectBonus);
        };
        return;
    }
    if (!startWith(ident)) return;
    if (!ident.empty()) settings().setText("facebookPrevIdent", ident);
    wantsFBConnectBonus_ = requestFBConnectBonus;
    requestPlayerAndGameData();
}

void PlayerData::requestPlayerAndGameData() {
    const bool isFirstSync = settings().getText("completedFirstSync") != "true";
    const Json record = playerDataToSync(), deltas = numberedDeltas(playerDeltas_);
    const auto reply = begin(deltas, readLoadReply, &PlayerData::gotRemotePlayerAndGameData);
    const bool isSent = guarded("loading the player", [&] {
        foldAndSave();
        dataLinks().requests.getPlayerAndGameDataForIdent(facebookIdent(), record, deltas, isFirstSync,
                                                          wantsFBConnectBonus_, reply);
    });
    if (!isSent) reply("FAILED_MSG");
}

void PlayerData::gotRemotePlayerAndGameData(Exchange& exchange, const std::string& response) {
    if (response.empty()) return serverKnowsNoSuchPlayer();
    const auto reply = exchange.read(response);
    if (!reply) {
        takeBack();
        return RedirectToLoginScene();
    }
    forgetSent(changeDeltas());
    haveRemotePlayerData_ = haveRemoteGameData_ = true;
    if (const FacebookUser user = dataLinks().signedInUser())
        user->remotePlayerToken = readText(*reply, "token");
    FBConnectBonusChipsAward_ = numberOf(*reply, "FBConnectBonusChipsAward");
    if (wantsFBConnectBonus_) SpinJournal::oweReward(FBConnectBonusChipsAward_);  // until the start is over
    if (const Json record = recordOf(*reply); !record.is_null()) adopt(record);
    save();
    exchange_ = nullptr;
    gameDataDownloadCompleted.raise();
    if (isForgotten_) return;
    readGameData(*reply, [this](bool isRead) {
        updatedRemotePlayerAndGameData();
        if (isRead) useNewGameData();
        reportFacebookSignInStatus();
    });
}

// The session goes on as the guest's, with the guest's own records. The player's wait for the next sign-in.
void PlayerData::serverKnowsNoSuchPlayer() {
    takeBack();
    exchange_ = nullptr;
    Player::instance().signOutOfFacebook();
    dataLinks().continueAsGuest();
    loadLocalPlayerDataAndRemoteGameData();
}

void PlayerData::updatedRemotePlayerAndGameData() {
    const bool isNew = !truthOf(playerData_, "tutorialComplete");
    if (isNew || (numberOf(playerData_, "chips") <= 0 && XP() == 0)) {
        changeSynced()["tutorialComplete"] = true;
        setChips(GameData::instance().initialChips());
        save();
    }
}

// ---- Where a start ends

void PlayerData::reportFacebookSignInStatus() {
    const bool isSignedIn = Player::instance().isSignedInToFacebook();
    log(LogLevel::information,
        fmt::format("reportFacebookSignInStatus - Player.instance.isSignedInToFacebook = {}",
                    isSignedIn ? "True" : "False"));
    if (isSignedIn) return signedInToFacebookWithFBConnectBonusChipsAward.raise(FBConnectBonusChipsAward_);
    log(LogLevel::information, "playOffline - reportFacebookSignInStatus - didNotSignInToFacebook");
    didNotSignInToFacebook.raise();
}

void PlayerData::RedirectToLoginScene() {
    log(LogLevel::information, "Redirecting to Login Scene");
    exchange_ = nullptr;
    settings().setInt("LoginMode", 2);
    Player::instance().signOutOfFacebook();
    const bool isStored = save();
    dataLinks().backToLogin();
    if (!isStored) dataLinks().tellStorageFull();
}
