#pragma once
// Products, buy pages and the sale. Part of GameData.
#include <memory>
#include <string>

#include "data/game_configuration.h"
#include "data/store_records.h"

class StoreManager;

class GameStore : public virtual GameConfiguration {
public:
    static GameStore& instance();

    std::string superSpinSKU() const;
    std::string superSpinSKUData() const;
    const Json* superSpinSkuDataList() const;
    std::string upgradeItemSKU() const;
    const Json* upgradeItemSKUData() const;
    const Json* newMobileEconomySKUTable() const;
    const Json* newMobileEconomyBuyPageData() const;
    SkuTable skuTable;  // product id to its numbers; rows are added, never replaced
    BuyPageData buyPageData;
    std::shared_ptr<StoreManager> storeManager;
    const BuyPageData& GetBuyPageData();  // refilled from the document; throws when it has none
    std::string currentBuyChipsImageFileName() const;
    std::string buyChipsImageFilePath() const { return currentBuyChipsImageFileName(); }
    const Sale* saleData() const;
    void LoadIAP();
    void modalNotifyChips();  // credits the purchase in PlayerData::coinsPurchased, and a bought unlock
};
