#include "data/player_wallet.h"

#include <algorithm>
#include <cmath>

#include "base/random.h"
#include "data/game_economy.h"
#include "data/player_records.h"
#include "data/settings_journal.h"
#include "engine/names.h"
#include "engine/storage.h"

double PlayerWallet::chips() const { return counted("chips"); }
void PlayerWallet::addChips(double deltaChips) {
    if (isUsable(deltaChips, "addChips")) count("chips", deltaChips);
}
void PlayerWallet::awardChips(double deltaChips) {
    if (!haveRemotePlayerData_) return addChips(deltaChips);
    if (isUsable(deltaChips, "awardChips")) addTo(changeSynced(), "chips", deltaChips, false);
}
void PlayerWallet::addFreeChips(double chips, bool awardedOnServer) {
    awardedOnServer ? awardChips(chips) : addChips(chips);
    if (std::isfinite(chips)) freeBalance_ += chips;
    saveBalances();
}
void PlayerWallet::addPurchasedChips(double chips) {
    addChips(chips);  // no server has credited them
    if (std::isfinite(chips)) paidBalance_ += chips;
    saveBalances();
}

void PlayerWallet::deductBet(double chips, int, const std::string&) {
    generateSpinID();
    if (!(chips > 0) || !isUsable(chips, "deductBet")) return;
    addChips(-chips);
    const double paid = std::nearbyint(std::min(chips, paidBalance_));
    paidBalance_ = std::max(0., paidBalance_ - paid);
    freeBalance_ -= std::min(std::max(0., chips - paid), freeBalance_);
    saveBalances();
}
void PlayerWallet::addPayout(double chips, bool awardedOnServer, int) {
    awardedOnServer ? awardChips(chips) : addChips(chips);
    saveBalances();
}
bool PlayerWallet::bookPurchase(const std::string& transactionID) {
    constexpr std::size_t remembered = 50;
    Json& booked = changeSyncedQuietly()["bookedPurchases"];
    if (!booked.is_array()) booked = Json::array();
    if (std::find(booked.begin(), booked.end(), Json(transactionID)) != booked.end()) return false;
    booked.push_back(transactionID);
    if (booked.size() > remembered) booked.erase(booked.begin());
    return true;
}
void PlayerWallet::setChips(double chips) {
    if (isUsable(chips, "setChips")) changeSynced()["chips"] = chips;
}
// Made durable by the next `save`: a file for every bet would cost more than the whole spin.
void PlayerWallet::saveBalances() {
    settings().setDouble("paidBalance", paidBalance_);
    settings().setDouble("freeBalance", freeBalance_);
}

int PlayerWallet::defaultAdaptiveBetIndexForBetAmounts(const std::vector<double>& betAmounts) const {
    const double ratio = GameEconomy::instance().walletToBetRatio();
    return ratio > 0 ? GameEconomy::closestIndexInBetAmounts(betAmounts, chips() / ratio) : 0;
}

// ---- Free-spin tokens

int PlayerWallet::freeSpinTokens() const { return static_cast<int>(settings().getInt("freeSpinTokens")); }
void PlayerWallet::deductFreeSpinToken() {
    const int old = freeSpinTokens();
    SettingsJournal::set("freeSpinTokens", old - 1);
    FreeSpinTokensChanged.raise(old - 1, old);
}
void PlayerWallet::grantFreeSpinTokens(int freeSpinTokenAmount, const std::string& bonusKey) {
    const int old = freeSpinTokens();
    SettingsJournal::set("freeSpinTokens", old + freeSpinTokenAmount);
    SettingsJournal::set("bonusKeyForFreeSpinTokens", bonusKey);
    FreeSpinTokensChanged.raise(old + freeSpinTokenAmount, old);
}
std::string PlayerWallet::bonusKeyForFreeSpinTokens() const {
    return settings().getText("bonusKeyForFreeSpinTokens");
}

// ---- Ids and settings

void PlayerWallet::generateSpinID() { spinID_ = newGuid(); }

std::string PlayerWallet::openClaim(const std::string& claim) {
    Json& number = changeSyncedQuietly()["openClaims"][claim];
    if (!number.is_string()) number = newGuid();
    return number;
}
// Empty when the disk did not take it: after a kill nobody would know the number.
std::string PlayerWallet::claimNumber(const std::string& claim) {
    const std::string number = openClaim(claim);
    return save() ? number : "";
}
bool PlayerWallet::closeClaim(const std::string& claim, const std::string& number) {
    Json& record = changeSyncedQuietly();
    const auto open = record.find("openClaims");
    if (open == record.end() || open->value(claim, "") != number) return false;
    open->erase(claim);
    return true;
}
void PlayerWallet::awardClaimed(double chips, const std::string& number) {
    addFreeChips(chips, true);
    const bool mayBeCounted = claimsOlderThanRecord_.contains(number);
    if (mayBeCounted) awardChips(-chips);
    save();
    if (mayBeCounted) sync();
}
std::map<std::string, std::string> PlayerWallet::openClaims(std::string_view kind) const {
    std::map<std::string, std::string> claims;
    const Json* open = findMember(playerData_, "openClaims");
    if (!open) return claims;
    for (const auto& [claim, number] : open->items())
        if (claim.starts_with(kind) && number.is_string()) claims[claim] = number;
    return claims;
}
