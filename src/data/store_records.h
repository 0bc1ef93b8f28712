#pragma once
// What the chip store shows: the products' numbers, the buy page, and the last sale.
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "base/json.h"

// The numbers of one product, by position; what a short row lacks reads 0.
struct SkuRow {
    std::vector<double> numbers;
    double at(std::size_t position) const { return position < numbers.size() ? numbers[position] : 0; }
    double baseChips() const { return at(0); }
    double bonusPercent() const { return at(1); }
    double chips() const { return at(2); }  // granted, bonus included
    double price() const { return at(3); }  // US dollars, shown when the store has no price of its own
    double oldPrice() const { return at(4); }
};

// Product id to its numbers, in the order in which they came. A product keeps its first row.
class SkuTable {
public:
    void add(const std::string& id, SkuRow row);
    const SkuRow* find(const std::string& id) const;  // none when unknown
    const std::vector<std::pair<std::string, SkuRow>>& rows() const { return rows_; }

private:
    std::vector<std::pair<std::string, SkuRow>> rows_;
};

struct BuyPageData {
    std::string saleName;  // "default" and "Scratchers" name the plain page and the scratch-card sale
    std::vector<std::string> skus;
    std::string pageName;
    bool ios = false, android = false;
    std::string defaultSku, titleText, bgImage;

    void Init(const Json& pageData);
};

struct Sale {
    int sweepstakesAward = 0, layout = 0;
    std::int64_t startTime = 0, endTime = 0;  // seconds since 1970
    std::string upsell, chipsUpsellImageURL, upsellIconURL, defaultChipsSKUChecked, getChipsImageURL,
        saleToBuyImageURL, saleImageURL, userCurrency;
    bool buyPageCountdownEnabled = false, saleCountdownEnabled = false, hudCountdownEnabled = false;
    std::vector<std::string> saleChipsSKUs, chipsSKUs;
    std::map<std::string, std::vector<int>> skuTable;

    static Sale from(const Json& sale);
};
