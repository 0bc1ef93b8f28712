#pragma once
// Listens to the platform store: keeps the table of products, runs one purchase at a time, checks each
// receipt, and reports every outcome. It never credits goods itself.
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "engine/event.h"
#include "engine/names.h"
#include "engine/services.h"

struct Payout {
    std::string type = "Other", subtype;  // Other, Currency, Item, Resource
    double quantity = 1;
};

// One entry of the product catalogue.
struct ProductData {
    std::string productID, productType = "consumable";
    double usdPrice = 0;
    std::vector<Payout> payouts;
    std::vector<std::pair<std::string, std::string>> storeIDs;  // store name -> id
    std::optional<StoreProduct> storeProduct;                   // the store's own record, once initialised

    static ProductData fromJson(const Json& entry);
};
// The text {"products": [...]}.
std::vector<ProductData> readProductCatalogue(std::string_view text);

enum class RestoreResult { Restored, Failed, NotSupported };

class IAPManager : public StoreListener {
public:
    using Success =
        std::function<void(const ProductData&, const std::string& transactionID, const std::string& receipt)>;
    using Failure =
        std::function<void(const ProductData*, const std::string& transactionID, PurchaseFailure reason)>;

    Event<> OnInitializationSuccess;
    Event<const std::string&, bool> OnInitializationFail;  // reason, service disconnected
    // A good purchase that nobody asked for in this run. A listener that has credited it answers true;
    // without one the store keeps it and delivers it again.
    std::function<bool(const ProductData&, const std::string& transactionID)> OnRestorePurchaseSuccess;
    Event<bool> onRefreshProducts;  // how `Refresh` went

    void Initialize(std::vector<ProductData> products);
    void PurchaseProduct(const std::string& productID, Success success, Failure failure);
    const ProductData* GetProduct(const std::string& productID) const;
    void Refresh();  // asks the store for prices and receipts again
    // The stores deliver what is open by themselves, so this is never needed. While a purchase runs nobody is
    // answered.
    void RestorePurchases(const std::function<void(RestoreResult)>& callback) const;
    bool CheckSubscription(const std::string& subscriptionID) const;  // whether it is paid for now
    const std::map<std::string, ProductData>& products() const { return products_; }
    bool isInitialized() const { return initialized_; }
    bool isProcessingPurchase() const { return request_.has_value(); }

    void onInitialized(std::vector<StoreProduct> products) override;
    void onInitializeFailed(std::string reason) override;
    PurchaseAnswer onPurchase(StoreProduct product) override;
    void onPurchaseFailed(StoreProduct product, PurchaseFailure reason) override;

private:
    struct PurchaseRequest {
        ProductData requestedProduct;
        Success success;
        Failure failure;
    };
    PurchaseAnswer restore(const StoreProduct& product);
    PurchaseAnswer finish(const PurchaseRequest& request, const StoreProduct& product);
    static PurchaseAnswer confirm(const StoreProduct& product);
    std::map<std::string, ProductData> products_;
    std::optional<PurchaseRequest> request_;
    bool initialized_ = false, refreshing_ = false;
};

std::string_view failureName(PurchaseFailure reason);  // as the analytics events spell it
