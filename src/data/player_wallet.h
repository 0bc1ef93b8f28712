#pragma once
// Chips and free-spin tokens, and what has been bought and claimed with them. Part of PlayerData.
#include <map>
#include <set>
#include <string>
#include <vector>

#include "data/player_state.h"
#include "engine/event.h"

class PlayerWallet : public virtual PlayerState {
public:
    static PlayerWallet& instance();

    static inline engine::Event<int, int> FreeSpinTokensChanged;  // new, old

    double chips() const;
    void addChips(double deltaChips);
    void awardChips(double deltaChips);  // for chips that the server has already credited
    void addFreeChips(double chips, bool awardedOnServer);
    void addPurchasedChips(double chips);
    void deductBet(double chips, int slotMachineIndex, const std::string& note = "");
    void addPayout(double chips, bool awardedOnServer, int slotMachineIndex);
    void setChips(double chips);
    void saveBalances();
    double paidBalance() const { return paidBalance_; }
    double freeBalance() const { return freeBalance_; }
    int defaultAdaptiveBetIndexForBetAmounts(const std::vector<double>& betAmounts) const;
    // False: these goods are in the wallet already. A store delivers a purchase until it hears that it is
    // stored.
    bool bookPurchase(const std::string& transactionID);
    // What the server grants once keeps its number until it is closed, also through a restart.
    std::string claimNumber(const std::string& claim);                     // stored at once
    std::string openClaim(const std::string& claim);                       // stored by the next `save`
    bool closeClaim(const std::string& claim, const std::string& number);  // false: this player has none such
    std::map<std::string, std::string> openClaims(std::string_view kind) const;  // whose names begin so
    std::set<std::string> claimsUnderway;  // the numbers of those whose answer may still come
    // For chips that the server has credited when it first heard of a claim. Its record may have come since
    // and hold them already: then nobody here can tell, and a new record is asked for.
    void awardClaimed(double chips, const std::string& number);
    double coinsPurchased = 0;  // chips of the purchase being credited; the store page sets and clears it
    const std::string& spinID() const { return spinID_; }
    void generateSpinID();
    void clearSpinID() { spinID_.clear(); }

    // ---- Free-spin tokens: one count for all machines, on this device only. Stored by the next `save`
    int freeSpinTokens() const;
    void deductFreeSpinToken();  // ask first that there is one
    void grantFreeSpinTokens(int freeSpinTokenAmount, const std::string& bonusKey);
    std::string bonusKeyForFreeSpinTokens() const;

private:
    std::string spinID_;
    double paidBalance_ = 0, freeBalance_ = 0;
};
