#include "data/store_records.h"

#include <algorithm>

#include "data/data_links.h"
#include "data/game_data.h"
#include "data/live_ops.h"
#include "data/player_data.h"
#include "data/player_records.h"

namespace {

SkuRow readRow(const Json& row) {
    SkuRow result;
    if (!row.is_array()) return result;
    for (const Json& number : row) result.numbers.push_back(numberOf(&number));
    return result;
}

std::vector<std::string> texts(const Json& document, std::string_view key) {
    std::vector<std::string> result;
    const Json* list = findMember(document, key);
    if (!list || !list->is_array()) return result;
    for (const Json& entry : *list) {
        if (entry.is_string()) result.push_back(entry.get<std::string>());
    }
    return result;
}

}  // namespace

void SkuTable::add(const std::string& id, SkuRow row) {
    if (!find(id)) rows_.emplace_back(id, std::move(row));
}
const SkuRow* SkuTable::find(const std::string& id) const {
    const auto found =
        std::find_if(rows_.begin(), rows_.end(), [&](const auto& row) { return row.first == id; });
    return found == rows_.end() ? nullptr : &found->second;
}

void BuyPageData::Init(const Json& pageData) {
    saleName = readText(pageData, "saleName", "");
    skus = texts(pageData, "skus");
    pageName = readText(pageData, "pageName", "");
    ios = readBool(pageData, "ios", false);
    android = readBool(pageData, "android", false);
    defaultSku = readText(pageData, "defaultSku", "");
    titleText = readText(pageData, "titleText", "");
    bgImage = readText(pageData, "bgImage", "");
}

Sale Sale::from(const Json& sale) {
    Sale result;
    result.sweepstakesAward = readInt(sale, "sweepstakesAward", 0);
    result.layout = readInt(sale, "layout", 0);
    result.startTime = readInt64(sale, "startTime", 0);
    result.endTime = readInt64(sale, "endTime", 0);
    for (const auto& [key, field] : std::initializer_list<std::pair<const char*, std::string Sale::*>>{
             {"upsell", &Sale::upsell},
             {"chipsUpsellImageURL", &Sale::chipsUpsellImageURL},
             {"upsellIconURL", &Sale::upsellIconURL},
             {"defaultChipsSKUChecked", &Sale::defaultChipsSKUChecked},
             {"getChipsImageURL", &Sale::getChipsImageURL},
             {"saleToBuyImageURL", &Sale::saleToBuyImageURL},
             {"saleImageURL", &Sale::saleImageURL},
             {"userCurrency", &Sale::userCurrency}}) {
        result.*field = readText(sale, key, "");
    }
    result.buyPageCountdownEnabled = readBool(sale, "buyPageCountdownEnabled", false);
    result.saleCountdownEnabled = readBool(sale, "saleCountdownEnabled", false);
    result.hudCountdownEnabled = readBool(sale, "hudCountdownEnabled", false);
    result.saleChipsSKUs = texts(sale, "saleChipsSKUs");
    result.chipsSKUs = texts(sale, "chipsSKUs");
    const Json table = readObject(sale, "skuTable", Json::object());
    for (const auto& [id, row] : table.items()) {
        for (const Json& number : row) result.skuTable[id].push_back(toInt(number, "skuTable"));
    }
    return result;
}

// ---- The store's side of the game data

void GameData::LoadIAP() {
    if (const Json* products = newMobileEconomySKUTable()) {
        for (const auto& [id, row] : products->items()) skuTable.add(id, readRow(row));
    }
    if (!superSpinSKU().empty()) skuTable.add(superSpinSKU(), {});
    dataLinks().loadStoreProducts();
}

const BuyPageData& GameData::GetBuyPageData() {
    const Json* page = newMobileEconomyBuyPageData();
    if (!page) throw DocumentError("\"newMobileEconomyBuyPageData\" is missing");
    buyPageData.Init(*page);
    return buyPageData;
}

std::string GameData::currentBuyChipsImageFileName() const {
    const Json* page = newMobileEconomyBuyPageData();
    if (!page) throw DocumentError("\"newMobileEconomyBuyPageData\" is missing");
    const std::string saleName = readText(*page, "saleName");
    const std::string sale = saleName == "default"      ? "no_sale"
                             : saleName == "Scratchers" ? "scratchers"
                                                        : "price_sale";
    const bool isUnlock = LiveOps::instance().activePurchaseToUnlockEvent();
    return (isUnlock ? "iap_bg_unlock_" : "iap_bg_default_") + sale + "-ipad";
}

// The store page credits its chips itself and leaves `coinsPurchased` at 0; the machines that the purchase
// unlocks are marked here in any case.
void GameData::modalNotifyChips() {
    PlayerData& player = PlayerData::instance();
    const double chips = player.coinsPurchased;
    player.addPurchasedChips(chips);
    if (const Json* event = LiveOps::instance().activePurchaseToUnlockEvent()) {
        for (const int machine : LiveOps::GetMachines(*event))
            player.setUnlockPurchasedForSlotMachine(machine);
    }
    player.clearSpinsSinceChipPurchase();
    player.addPurchase(chips);
    player.coinsPurchased = 0;
    player.save();
    player.sync();
    dataLinks().refreshed();
}
