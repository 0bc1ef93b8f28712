#include "data/store_records.h"

#include <algorithm>

namespace {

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
