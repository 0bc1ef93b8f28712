#include "net/store_manager.h"

IAPManager& StoreManager::sharedListener() {
    static IAPManager listener;
    return listener;
}

void StoreManager::Load(std::vector<ProductData> products) { listener_.Initialize(std::move(products)); }

void StoreManager::PurchaseProduct(const std::string& productId, IAPManager::Success onSuccess,
                                   IAPManager::Failure onFail) {
    if (listener_.isInitialized())
        listener_.PurchaseProduct(productId, std::move(onSuccess), std::move(onFail));
}

const ProductData* StoreManager::GetProductDetalis(const std::string& productId) const {
    if (!listener_.isInitialized()) return nullptr;
    const auto found = listener_.products().find(productId);
    return found == listener_.products().end() ? nullptr : &found->second;
}
