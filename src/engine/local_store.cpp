#include <nettle/hmac.h>

#include "base/cipher.h"
#include "base/number_text.h"
#include "base/random.h"
#include "engine/clock.h"
#include "engine/errors.h"
#include "engine/pending.h"
#include "engine/stand_ins.h"
#include "engine/storage_parts.h"

namespace engine {

namespace {

constexpr const char* storeName = "LocalStore";

PurchaseQuestion& purchaseQuestion() {
    static PurchaseQuestion question;
    return question;
}

// Made on this device when the first purchase needs it, so no key is built into the game.
std::string signingKey() {
    std::string key = secret("storeKey");
    if (!key.empty()) return key;
    key = newGuid() + newGuid();
    setSecret("storeKey", key);
    return key;
}

std::string signatureOf(const std::string& text) {
    const std::string key = signingKey();
    hmac_sha256_ctx state;
    hmac_sha256_set_key(&state, key.size(), reinterpret_cast<const std::uint8_t*>(key.data()));
    hmac_sha256_update(&state, text.size(), reinterpret_cast<const std::uint8_t*>(text.data()));
    std::uint8_t digest[SHA256_DIGEST_SIZE];
    hmac_sha256_digest(&state, sizeof digest, digest);
    return hexText(digest);
}

std::string receiptFor(const StoreProduct& product) {
    const std::string order = compactJson({{"orderId", product.transactionId},
                                           {"productId", product.id},
                                           {"buyer", product.buyer},
                                           {"purchaseTime", utcNow()}});
    const Json payload = {{"json", order}, {"signature", signatureOf(order)}};
    return compactJson(
        {{"Store", storeName}, {"TransactionID", product.transactionId}, {"Payload", compactJson(payload)}});
}

// One answer per purchase. A question that is closed without one must not block the store for ever.
class OnlyAnswer {
public:
    explicit OnlyAnswer(std::function<void(bool)> handler) : handler_(std::move(handler)) {}
    ~OnlyAnswer() { give(false); }
    OnlyAnswer(const OnlyAnswer&) = delete;
    OnlyAnswer& operator=(const OnlyAnswer&) = delete;
    void give(bool agreed) {
        if (const auto handler = std::exchange(handler_, nullptr))
            deliver([handler, agreed] { handler(agreed); });
    }

private:
    std::function<void(bool)> handler_;
};

class LocalStore : public StoreService {
public:
    void initialise(std::vector<StoreProduct> products, StoreListener* listener) override;
    void buy(const std::string& productId, const std::string& buyer) override;
    void confirm(const StoreProduct& product) override { forget(product.transactionId); }
    bool isReceiptValid(const StoreProduct& product) override;

private:
    static bool isOpen() { return purchaseQuestion() && isLoopbackHost(settings().getText("serverHost")); }
    static std::string path() { return dataFolder() + "purchases.json"; }
    void later(std::function<void()> call) {
        deliver([alive = Weak(alive_), call = std::move(call)] {
            if (alive) call();
        });
    }
    void fail(StoreProduct product, PurchaseFailure reason);
    void onAnswer(const StoreProduct& product, bool agreed);
    void handOver(const StoreProduct& product);
    void readOpenPurchases();
    bool remember(const StoreProduct& product);
    void forget(const std::string& transactionId);
    bool writeOpenPurchases() const;

    std::map<std::string, StoreProduct> products_;
    std::vector<StoreProduct> open_;  // paid for, and not yet booked by the game
    StoreListener* listener_ = nullptr;
    bool asking_ = false;
    Scope alive_;
};

void LocalStore::initialise(std::vector<StoreProduct> products, StoreListener* listener) {
    listener_ = listener;
    products_.clear();
    for (StoreProduct& product : products) {
        if (product.price > 0) product.priceText = "$" + fixedNumber(product.price, 2);
        product.available = isOpen();
        products_[product.id] = product;
    }
    readOpenPurchases();
    later([this, products = std::move(products)] {
        listener_->onInitialized(products);
        if (!isOpen()) return;  // another server's players get nothing that cost them nothing
        for (const StoreProduct& product : open_) later([this, product] { handOver(product); });
    });
}

void LocalStore::fail(StoreProduct product, PurchaseFailure reason) {
    later([this, product = std::move(product), reason] {
        if (listener_) listener_->onPurchaseFailed(product, reason);
    });
}

void LocalStore::buy(const std::string& productId, const std::string& buyer) {
    const auto found = products_.find(productId);
    if (!isOpen()) return fail({.id = productId}, PurchaseFailure::PurchasingUnavailable);
    if (found == products_.end()) return fail({.id = productId}, PurchaseFailure::ProductUnavailable);
    if (asking_) return fail(found->second, PurchaseFailure::ExistingPurchasePending);
    asking_ = true;
    StoreProduct product = found->second;
    product.buyer = buyer;
    const auto answer = std::make_shared<OnlyAnswer>([this, alive = Weak(alive_), product](bool agreed) {
        if (alive) onAnswer(product, agreed);
    });
    runHandler("purchase question",
               [&] { purchaseQuestion()(found->second, [answer](bool agreed) { answer->give(agreed); }); });
}

void LocalStore::onAnswer(const StoreProduct& product, bool agreed) {
    asking_ = false;
    if (!agreed) return fail(product, PurchaseFailure::UserCancelled);
    StoreProduct bought = product;
    bought.transactionId = newGuid();
    const bool isSigned = guarded("receipt", [&] { bought.receipt = receiptFor(bought); });
    // First: a kill between here and the wallet must not cost the player anything.
    if (!isSigned || !remember(bought)) return fail(product, PurchaseFailure::Unknown);
    handOver(bought);
}

void LocalStore::handOver(const StoreProduct& product) {
    if (listener_->onPurchase(product) == PurchaseAnswer::complete) forget(product.transactionId);
}

bool LocalStore::isReceiptValid(const StoreProduct& product) {
    try {
        const Json document = parseObject(product.receipt), payload = readObject(document, "Payload");
        const std::string text = readText(payload, "json");
        const Json order = parseObject(text);
        return readText(document, "Store") == storeName &&
               readText(payload, "signature") == signatureOf(text) &&
               readText(order, "orderId") == product.transactionId &&
               readText(order, "productId") == product.id && readText(order, "buyer", "") == product.buyer;
    } catch (const std::exception&) {
        return false;  // whatever it is, it is no receipt of ours
    }
}

void LocalStore::readOpenPurchases() {
    open_.clear();
    guarded("open purchases", [this] {
        if (!fileExists(path())) return;
        for (const Json& row : parseList(readFile(path()))) {
            const std::string id = readText(row, "id");
            StoreProduct product = products_.contains(id) ? products_.at(id) : StoreProduct{.id = id};
            product.transactionId = readText(row, "transactionId");
            product.receipt = readText(row, "receipt");
            product.buyer = readText(row, "buyer", "");
            open_.push_back(std::move(product));
        }
    });
}

bool LocalStore::remember(const StoreProduct& product) {
    open_.push_back(product);
    if (writeOpenPurchases()) return true;
    open_.pop_back();
    return false;
}

void LocalStore::forget(const std::string& transactionId) {
    const auto known = [&](const StoreProduct& product) { return product.transactionId == transactionId; };
    if (std::erase_if(open_, known) > 0) writeOpenPurchases();
}

bool LocalStore::writeOpenPurchases() const {
    Json rows = Json::array();
    for (const StoreProduct& product : open_)
        rows.push_back({{"id", product.id},
                        {"transactionId", product.transactionId},
                        {"receipt", product.receipt},
                        {"buyer", product.buyer}});
    return guarded("open purchases", [&] { replaceFile(path(), compactJson(rows), 0600); });
}

}  // namespace

void setPurchaseQuestion(PurchaseQuestion question) { purchaseQuestion() = std::move(question); }

std::unique_ptr<StoreService> makeLocalStore() { return std::make_unique<LocalStore>(); }

}  // namespace engine
