#include "net/store_receipts.h"

StoreReceipt::StoreReceipt(const Json& receipt)
    : storeID(readText(receipt, "Store", "")), transactionID(readText(receipt, "TransactionID", "")) {}

Json StoreReceipt::serialized(const std::string& payload) const {
    return {{"TransactionID", transactionID}, {"Store", storeID}, {"Payload", payload}};
}

AppleReceipt::AppleReceipt(std::string_view text)
    : StoreReceipt(parseObject(text)), appReceipt(readText(parseObject(text), "Payload", "")) {}

GooglePlayReceipt::GooglePlayReceipt(std::string_view text) : StoreReceipt(parseObject(text)) {
    const Json payload = readObject(parseObject(text), "Payload");
    appReceipt = readText(payload, "json");
    receiptSignature = readText(payload, "signature");
}

// The payload is text in itself, as the store writes it.
Json GooglePlayReceipt::Serialize() const {
    return serialized(compactJson({{"json", appReceipt}, {"signature", receiptSignature}}));
}
