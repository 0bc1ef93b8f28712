/*
 * Stands between the game and the platform store: catalogue text becomes a table of products, the
 * store's answer narrows that table, and a purchase runs from a request to its callbacks. The
 * single slot `request_` decides how a delivery is treated: the product asked for goes to that
 * request's callbacks, anything else to the restore listener. On both paths receipt and buyer are
 * checked before goods are credited, and the store is told to let go only after that credit is on
 * disk. Initialize has to come first, since purchases and refreshes work from the table it fills.
 */
#include "net/iap_manager.h"

#include <algorithm>
#include <array>

#include "base/number_text.h"
#include "data/player_data.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/errors.h"
#include "engine/storage.h"

namespace {

// Keys are compared exactly, letter case included. The empty result for an unknown key makes
// `ProductData::fromJson` log and skip that override, while the product itself is kept.
std::string storeNameOf(const std::string& key) {
    if (key == "iOS") return "AppleAppStore";
    if (key == "googlePlay") return "GooglePlay";
    return key == "ravari" ? "RavariApps" : "";
}

// A name in any letter case, or its number.
std::string named(const Json& entry, const char* key, std::initializer_list<const char*> names) {
    // A missing key reads as "0" and so picks the first name: "Other" for a payout, "Consumable"
    // for a product. For a product type, "SUBSCRIPTION" and "2" both give "Subscription".
    const std::string text = lowered(readText(entry, key, "0"));
    int number = 0;
    for (const char* name : names) {
        if (text == lowered(name) || text == std::to_string(number++)) return name;
    }
    throw DocumentError("\"" + std::string(key) + "\" names nothing known: " + text);
}

Payout payoutFrom(const Json& entry) {
    return {named(entry, "type", {"Other", "Currency", "Item", "Resource"}), readText(entry, "subtype", ""),
            readDouble(entry, "quantity", 1)};
}

// Built from the catalogue's values alone, so a refresh does not hand the store its own earlier
// price or receipt back.
StoreProduct configured(const ProductData& product) {
    StoreProduct entry;
    entry.id = product.productID;
    entry.type = product.productType;
    entry.storeIds = product.storeIDs;
    entry.price = product.usdPrice;
    return entry;
}

// A purchase from before buyers were noted is for whoever plays.
bool isForWhoPlays(const StoreProduct& product) {
    return product.buyer.empty() || product.buyer == PlayerData::instance().owner();
}

}  // namespace

// The enum's value is the index, so the names have to stand in the order of `PurchaseFailure`.
std::string_view failureName(PurchaseFailure reason) {
    static constexpr std::array<std::string_view, 8> names{
        "PurchasingUnavailable", "ExistingPurchasePending", "ProductUnavailable",   "SignatureInvalid",
        "UserCancelled",         "PaymentDeclined",         "DuplicateTransaction", "Unknown"};
    return names[static_cast<std::size_t>(reason)];
}

ProductData ProductData::fromJson(const Json& entry) {
    ProductData product;
    product.productID = readText(entry, "id");
    // Kept in lower case because CheckSubscription compares it with "subscription".
    product.productType = lowered(named(entry, "type", {"Consumable", "NonConsumable", "Subscription"}));
    product.usdPrice = readDouble(entry, "usdPrice", 0);
    const Json overrides = readObject(entry, "idOverrides", Json::object());
    for (const auto& [key, id] : overrides.items()) {
        const std::string store = storeNameOf(key);
        if (store.empty()) {
            log(LogLevel::error, "Could not find matching app store for store ID: " + key);
        } else {
            product.storeIDs.emplace_back(store, toText(id, key));
        }
    }
    for (const Json& payout : readList(entry, "payouts", Json::array()))
        product.payouts.push_back(payoutFrom(payout));
    return product;
}

std::vector<ProductData> readProductCatalogue(std::string_view text) {
    std::vector<ProductData> products;
    for (const Json& entry : readList(parseObject(text), "products"))
        products.push_back(ProductData::fromJson(entry));
    return products;
}

// The table is filled before the store is asked, because onInitialized looks up what comes back in
// it. If an id occurs twice, the later entry wins in the table, though both are sent to the store.
void IAPManager::Initialize(std::vector<ProductData> products) {
    products_.clear();
    std::vector<StoreProduct> wanted;
    for (ProductData& product : products) {
        // Has to happen before the next line, which moves the product away.
        wanted.push_back(configured(product));
        products_.insert_or_assign(product.productID, std::move(product));
    }
    storeService().initialise(std::move(wanted), this);
}

// Keeps only catalogue products that the store returned. If three were asked for and two come
// back, the third leaves the table, GetProduct no longer finds it, and a later refresh does not
// ask for it.
void IAPManager::onInitialized(std::vector<StoreProduct> products) {
    std::map<std::string, ProductData> confirmed;
    for (StoreProduct& product : products) {
        const auto known = products_.find(product.id);
        if (known == products_.end()) continue;
        ProductData entry = known->second;
        entry.storeProduct = std::move(product);
        confirmed.insert_or_assign(entry.productID, std::move(entry));
    }
    products_ = std::move(confirmed);
    initialized_ = true;
    // The flag tells an answer to Refresh from an answer to Initialize. It is cleared before the
    // event goes out, so a listener may start another refresh from there.
    if (std::exchange(refreshing_, false)) return onRefreshProducts.raise(true);
    OnInitializationSuccess.raise();
}

// The table and `initialized_` stay as they were, so after a failed refresh the earlier products
// can still be used. Such a failure raises both events.
void IAPManager::onInitializeFailed(std::string reason) {
    log(LogLevel::error, "Billing failed to initialize! " + reason);
    OnInitializationFail.raise(reason, false);
    if (std::exchange(refreshing_, false)) onRefreshProducts.raise(false);
}

void IAPManager::Refresh() {
    if (!initialized_) {
        log(LogLevel::error, "The store has not been initialised");
        return onRefreshProducts.raise(false);
    }
    // Set before the store is asked, so that even an answer given during the call counts as a
    // refresh.
    refreshing_ = true;
    std::vector<StoreProduct> wanted;
    for (const auto& [id, product] : products_) wanted.push_back(configured(product));
    storeService().initialise(std::move(wanted), this);
}

void IAPManager::RestorePurchases(const std::function<void(RestoreResult)>& callback) const {
    if (request_) return log(LogLevel::information, "Already proccessing a purchase or restore.");
    if (callback) callback(RestoreResult::NotSupported);
}

bool IAPManager::CheckSubscription(const std::string& subscriptionID) const {
    const ProductData* product = GetProduct(subscriptionID);
    if (!product || product->productType != "subscription") {
        log(LogLevel::error, "Product ID " + subscriptionID +
                                 " is not associated with a subscription, check the IAP data file.");
        return false;
    }
    const auto& sold = product->storeProduct;
    // The expiry moment itself still counts as paid. Before the store has answered there is no
    // record in the entry, and the result is false.
    return sold && sold->available && sold->expiresUtc >= utcNow() && storeService().isReceiptValid(*sold);
}

// An unknown product or a second purchase is refused through `failure` before this returns, with
// an empty transaction id. For an unknown product the callback gets a null pointer and has to cope
// with it.
void IAPManager::PurchaseProduct(const std::string& productID, Success success, Failure failure) {
    const ProductData* product = GetProduct(productID);
    if (!product) return failure(nullptr, "", PurchaseFailure::ProductUnavailable);
    if (request_) return failure(product, "", PurchaseFailure::ExistingPurchasePending);
    // The request owns a copy of the product, so a refresh that rebuilds the table meanwhile does
    // not affect it. It is stored before `buy`, because a delivery is matched against it.
    request_ = PurchaseRequest{*product, std::move(success), std::move(failure)};
    storeService().buy(productID, PlayerData::instance().owner());
}

// The store lets go of a purchase once the wallet that holds it outlasts a power cut. If the game ends
// before, it comes again, and who credits it knows its id.
PurchaseAnswer IAPManager::confirm(const StoreProduct& product) {
    // The lambda takes its own copy, since the caller's product may be gone when the save
    // completes. Until then the answer is pending, although the goods are already credited.
    onceOnDisk([product] { storeService().confirm(product); });
    return PurchaseAnswer::pending;
}

// A delivery that is not what was asked for, such as a purchase that an earlier run did not live to see:
// credited by whoever listens for those, and the purchase under way goes on.
PurchaseAnswer IAPManager::restore(const StoreProduct& product) {
    if (!isForWhoPlays(product)) return PurchaseAnswer::pending;
    const ProductData* known = GetProduct(product.id);
    // A product outside the table, a missing listener and a listener that answers false all end
    // the same way: nothing is confirmed and the purchase stays pending.
    const bool credited =
        known && OnRestorePurchaseSuccess && OnRestorePurchaseSuccess(*known, product.transactionId);
    return credited ? confirm(product) : PurchaseAnswer::pending;
}

PurchaseAnswer IAPManager::onPurchase(StoreProduct product) {
    const bool asked = request_ && request_->requestedProduct.productID == product.id;
    // The slot is emptied before `finish` runs the callbacks, so either of them may start the next
    // purchase.
    if (asked) return finish(*std::exchange(request_, std::nullopt), product);
    return storeService().isReceiptValid(product) ? restore(product) : PurchaseAnswer::complete;
}

// A bad receipt calls `failure`, a different buyer calls neither callback, and otherwise `success`
// runs under a guard that turns an exception into a pending answer.
PurchaseAnswer IAPManager::finish(const PurchaseRequest& request, const StoreProduct& product) {
    if (!storeService().isReceiptValid(product)) {
        log(LogLevel::error, "A purchase came with a receipt that is not the store's");
        request.failure(&request.requestedProduct, product.transactionId, PurchaseFailure::SignatureInvalid);
        return PurchaseAnswer::complete;
    }
    if (!isForWhoPlays(product)) return PurchaseAnswer::pending;  // the buyer left before the answer came
    // After an error it comes again at the next start.
    const bool isBooked = guarded("purchase", [&] {
        request.success(request.requestedProduct, product.transactionId, product.receipt);
    });
    return isBooked ? confirm(product) : PurchaseAnswer::pending;
}

void IAPManager::onPurchaseFailed(StoreProduct product, PurchaseFailure reason) {
    if (!request_) return log(LogLevel::error, "Purchase failed without a request.");
    // Taken out of the slot first, as in onPurchase, so that the failure callback can try again at
    // once.
    const PurchaseRequest request = *std::exchange(request_, std::nullopt);
    request.failure(&request.requestedProduct, product.transactionId, reason);
}

// The pointer leads into `products_` and is good only until Initialize or a store answer rebuilds
// the table. Copy what has to last longer.
const ProductData* IAPManager::GetProduct(const std::string& productID) const {
    const auto found = products_.find(productID);
    if (found != products_.end()) return &found->second;
    log(LogLevel::error, "Cannot find a ProductData item with the ID: " + productID);
    return nullptr;
}
