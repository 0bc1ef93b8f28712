#pragma once
// The receipts of the platform stores: one JSON object with "Store", "TransactionID" and a "Payload" of the
// store's own. Made from the text; error when it is no such receipt.
#include <string>
#include <string_view>

#include "base/json.h"

struct StoreReceipt {
    std::string storeID, transactionID;  // "" when absent

protected:
    explicit StoreReceipt(const Json& receipt);
    Json serialized(const std::string& payload) const;
};

struct AppleReceipt : StoreReceipt {
    explicit AppleReceipt(std::string_view text);
    std::string appReceipt;
    Json Serialize() const { return serialized(appReceipt); }
};

struct GooglePlayReceipt : StoreReceipt {
    explicit GooglePlayReceipt(std::string_view text);
    std::string appReceipt, receiptSignature;  // what was bought, and the store's signature under it
    Json Serialize() const;
};
