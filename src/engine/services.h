#pragma once
// Services outside the program. Callbacks come on the main thread, never inside the call. Each has a
// stand-in.
#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "base/json.h"

namespace engine {

// ---- Store
struct StoreProduct {
    std::string id, type = "consumable";
    std::vector<std::pair<std::string, std::string>> storeIds;  // store name -> its own id
    std::string priceText, title, receipt, transactionId;
    std::string buyer;  // of a purchase: who asked for it, in the game's own words
    double price = 0;
    bool available = false;
    double expiresUtc = 0;  // of a subscription that runs
};
enum class PurchaseAnswer { complete, pending };
enum class PurchaseFailure {
    PurchasingUnavailable,
    ExistingPurchasePending,
    ProductUnavailable,
    SignatureInvalid,
    UserCancelled,
    PaymentDeclined,
    DuplicateTransaction,
    Unknown
};
class StoreListener {
public:
    virtual ~StoreListener() = default;
    virtual void onInitialized(std::vector<StoreProduct> products) = 0;
    virtual void onInitializeFailed(std::string reason) = 0;
    // May deliver a purchase that nobody asked for in this run. "pending" is delivered again in the next one.
    virtual PurchaseAnswer onPurchase(StoreProduct product) = 0;
    virtual void onPurchaseFailed(StoreProduct product, PurchaseFailure reason) = 0;
};
class StoreService {
public:
    virtual ~StoreService() = default;
    virtual void initialise(std::vector<StoreProduct> products, StoreListener* listener) = 0;
    virtual void buy(const std::string& productId, const std::string& buyer) = 0;
    virtual void confirm(const StoreProduct& product) = 0;  // a purchase answered "pending" is now complete
    // Whether the receipt is the store's, and for this very product, transaction and buyer.
    virtual bool isReceiptValid(const StoreProduct& product) = 0;
};

// The stand-in for a store sells only beside a local game server, and only while the game has told it how to
// ask the player; else every purchase fails with PurchasingUnavailable. The answer comes at any time; one
// that is thrown away counts as a no. Products without a price of their own have an empty price text.
using PurchaseQuestion =
    std::function<void(const StoreProduct& product, std::function<void(bool agreed)> answer)>;
void setPurchaseQuestion(PurchaseQuestion question);

// ---- Social network. The stand-in signs in the player whom the setting "playerName" names; without it
// nobody is offered a sign-in.
struct SocialToken {
    std::string text, userId;
    double expiresUtc = 0;
};
class SocialService {
public:
    virtual ~SocialService() = default;
    virtual void initialise(std::function<void()> done, std::function<void(bool hidden)> covers) = 0;
    virtual bool isInitialised() const = 0;
    virtual bool isOffered() const { return true; }  // false: nobody can sign in, so no button asks for it
    virtual void activate() {}
    virtual void logIn(std::vector<std::string> permissions,
                       std::function<void(bool ok, std::string error)> done) = 0;
    virtual bool isLoggedIn() const = 0;
    virtual std::optional<SocialToken> token() const = 0;
    virtual void setToken(std::optional<SocialToken> token) = 0;
    virtual void query(const std::string& path,
                       std::function<void(const Json* result)> done) = 0;  // none: failed
    virtual void logOut() = 0;
};

// ---- Analytics and crash reports
class AnalyticsService {
public:
    virtual ~AnalyticsService() = default;
    virtual void initialise(const std::string& key) = 0;  // begins the first session
    // The game is seen again, or no longer; may be told twice. A service that watches that itself ignores it.
    virtual void sessionBegins() {}
    virtual void sessionEnds() {}
    virtual void event(const std::string& name,
                       const std::vector<std::pair<std::string, std::string>>& properties) = 0;
};
// For tests: the names of the events that the stand-in took since the last call.
std::vector<std::string> takeAnalyticsEvents();
class CrashService {
public:
    virtual ~CrashService() = default;
    virtual void check(std::function<void()> done) = 0;  // always runs, later
    virtual void breadcrumb(const std::string& text) = 0;
    virtual void userId(const std::string& id) = 0;
    virtual void customKey(const std::string& key, const std::string& value) = 0;
    virtual void error(const std::string& text, bool fatal) = 0;
};

}  // namespace engine
