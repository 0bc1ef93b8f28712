#include "data/game_store.h"

#include "data/data_links.h"
#include "data/game_configuration_parts.h"
#include "data/live_ops.h"
#include "data/player_counters.h"
#include "data/player_progress.h"
#include "data/player_records.h"
#include "data/player_wallet.h"

namespace {

SkuRow readRow(const Json& row) {
    SkuRow result;
    if (!row.is_array()) return result;
    for (const Json& number : row) result.numbers.push_back(numberOf(&number));
    return result;
}

}  // namespace

std::string GameStore::superSpinSKU() const { return readText(document_->json, "superSpinSKU", ""); }
std::string GameStore::superSpinSKUData() const { return readText(document_->json, "superSpinSKUData", ""); }
const Json* GameStore::superSpinSkuDataList() const {
    const Json* value = findMember(document_->json, "superSpinSKUData");
    if (value && !value->is_array()) throw DocumentError("\"superSpinSKUData\": a list expected");
    return value;
}
std::string GameStore::upgradeItemSKU() const { return readText(document_->json, "upgradeItemSKU", ""); }
const Json* GameStore::upgradeItemSKUData() const {
    return listMember(document_->json, "upgradeItemSKUData");
}
const Json* GameStore::newMobileEconomySKUTable() const {
    return objectMember(document_->json, "newMobileEconomySKUTable");
}
const Json* GameStore::newMobileEconomyBuyPageData() const {
    return objectMember(document_->json, "newMobileEconomyBuyPageData");
}

void GameStore::LoadIAP() {
    if (const Json* products = newMobileEconomySKUTable()) {
        for (const auto& [id, row] : products->items()) skuTable.add(id, readRow(row));
    }
    if (!superSpinSKU().empty()) skuTable.add(superSpinSKU(), {});
    dataLinks().loadStoreProducts();
}

const BuyPageData& GameStore::GetBuyPageData() {
    const Json* page = newMobileEconomyBuyPageData();
    if (!page) throw DocumentError("\"newMobileEconomyBuyPageData\" is missing");
    buyPageData.Init(*page);
    return buyPageData;
}

const Sale* GameStore::saleData() const { return document_->sale ? &*document_->sale : nullptr; }
std::string GameStore::currentBuyChipsImageFileName() const {
    const Json* page = newMobileEconomyBuyPageData();
    if (!page) throw DocumentError("\"newMobileEconomyBuyPageData\" is missing");
    const std::string saleName = readText(*page, "saleName");
    const std::string sale = saleName == "default"      ? "no_sale"
                             : saleName == "Scratchers" ? "scratchers"
                                                        : "price_sale";
    const bool isUnlock = LiveOps::instance().activePurchaseToUnlockEvent();
    return (isUnlock ? "iap_bg_unlock_" : "iap_bg_default_") + sale + "-ipad";
}

namespace {

// Whoever notifies of a purchase tells nothing but its chips.
double priceOf(double chips, const SkuTable& table) {
    for (const auto& [id, pack] : table.rows())
        if (pack.chips() == chips) return pack.price();
    return 0;
}

}  // namespace

// The store page credits and counts its packs itself and leaves `coinsPurchased` at 0; the machines that the
// purchase unlocks are marked here in any case.
void GameStore::modalNotifyChips() {
    PlayerWallet& wallet = PlayerWallet::instance();
    const double chips = std::exchange(wallet.coinsPurchased, 0);
    wallet.addPurchasedChips(chips);
    if (chips > 0) PlayerCounters::instance().countPurchase(priceOf(chips, skuTable));
    if (const Json* event = LiveOps::instance().activePurchaseToUnlockEvent()) {
        for (const int machine : LiveOps::GetMachines(*event))
            PlayerProgress::instance().setUnlockPurchasedForSlotMachine(machine);
    }
    wallet.save();
    wallet.sync();
    dataLinks().refreshed();
}
