#pragma once
// The game's face of the platform store: products for the price labels, and purchases. Crediting what was
// bought is the callers' work; what an earlier run has bought is credited through `restored`.
#include <string>
#include <vector>

#include "net/iap_manager.h"

class StoreManager {
public:
    void Load(std::vector<ProductData> products);
    // Before the store is ready nothing happens and nobody is called.
    void PurchaseProduct(const std::string& productId, IAPManager::Success onSuccess,
                         IAPManager::Failure onFail);
    const ProductData* GetProductDetalis(
        const std::string& productId) const;  // none before the store is ready
    IAPManager& listener() { return listener_; }

private:
    IAPManager& listener_ = sharedListener();
    static IAPManager& sharedListener();  // the store keeps calling it, whatever becomes of the game data
};
