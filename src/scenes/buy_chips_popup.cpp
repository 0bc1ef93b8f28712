#include "scenes/buy_chips_popup.h"

#include "base/number_text.h"
#include "core/common.h"
#include "core/game_handler.h"
#include "core/screen_parts.h"
#include "data/game_machines.h"
#include "data/game_store.h"
#include "data/live_ops.h"
#include "data/player_counters.h"
#include "data/player_progress.h"
#include "data/player_wallet.h"
#include "engine/errors.h"
#include "engine/storage.h"
#include "engine/templates.h"
#include "net/reporting.h"
#include "net/store_manager.h"
#include "scenes/base_lobby_scene.h"
#include "scenes/coin_flight.h"
#include "ui/machine_icon.h"

namespace {

// Puts bought goods into the wallet, once for each purchase. Error when they cannot be stored: the store then
// keeps the purchase and delivers it again at the next start.
void creditPurchase(const std::string& transactionID, const std::function<void()>& addGoods) {
    PlayerWallet& wallet = PlayerWallet::instance();
    if (wallet.bookPurchase(transactionID)) addGoods();
    if (!wallet.save()) throw std::runtime_error("a purchase cannot be stored yet");
    guarded("after a purchase", [&wallet] { wallet.sync(); });
}

SkuRow rowOf(const std::string& sku) {
    const SkuRow* row = GameStore::instance().skuTable.find(sku);
    return row ? *row : SkuRow{};
}

AnalyticsLogger::Properties packProperties(double chips) {
    return {{"environment", Common::buildTypeName()},
            {"facebookPlayerID", AnalyticsLogger::playerId()},
            {"packValue", plainNumber(chips)}};
}

std::vector<int> machinesOnSale() {
    const Json* event = LiveOps::instance().activePurchaseToUnlockEvent();
    return event ? LiveOps::GetMachines(*event) : std::vector<int>{};
}

// In a purchase-to-unlock sale any pack opens the machines that are on sale.
void openSoldMachines(const std::string& sku) {
    PlayerProgress& progress = PlayerProgress::instance();
    std::vector<int> machines = progress.machinesSoldWith(sku);
    progress.setMachinesSoldWith(sku, {});
    for (const int machine : machinesOnSale()) machines.push_back(machine);
    for (const int machine : machines) progress.setUnlockPurchasedForSlotMachine(machine);
}

// Error also while the game starts anew, and what a pack brings is still on its way.
void creditChips(const std::string& transactionID, const std::string& sku) {
    const SkuRow pack = rowOf(sku);
    if (pack.chips() <= 0) throw std::runtime_error("nothing is known of the pack " + sku);
    creditPurchase(transactionID, [&sku, &pack] {
        PlayerWallet::instance().addFreeChips(pack.chips(), false);
        PlayerCounters::instance().countPurchase(pack.price());
        guarded("unlocking by a purchase", [&sku] { openSoldMachines(sku); });
    });
}

void noteMachines(const std::string& sku, const std::vector<int>& machines) {
    PlayerProgress::instance().setMachinesSoldWith(sku, machines);
    PlayerState::instance().save();
}

}  // namespace

std::string priceText(const std::string& sku) {
    const auto store = GameStore::instance().storeManager;
    const ProductData* product = store ? store->GetProductDetalis(sku) : nullptr;
    if (product && product->storeProduct && !product->storeProduct->priceText.empty()) {
        return product->storeProduct->priceText;
    }
    return Common::stringWithChips(rowOf(sku).price(), FractionMode::SHOW_FRACTION_IF_PRESENT);
}

void creditSuperSpin(const std::string& transactionID) {
    creditPurchase(transactionID, [] { PlayerCounters::instance().awardBonusWheelSuperSpin(); });
    guarded("after a purchase", [] {
        if (auto* lobby = BaseLobbyScene::instance()) lobby->setBonusWheelValues();
    });
}

bool creditEarlierPurchase(const std::string& productId, const std::string& transactionID) {
    if (productId == GameStore::instance().superSpinSKU()) {
        creditSuperSpin(transactionID);
        return true;
    }
    if (rowOf(productId).chips() <= 0) return false;
    creditChips(transactionID, productId);
    guarded("after a purchase", [] { GameHandler::RefreshOnly(); });
    return true;
}

void buyChipPack(const std::string& sku, const std::vector<int>& opens, const std::function<void()>& bought) {
    const auto store = GameStore::instance().storeManager;
    const double chips = rowOf(sku).chips();
    const std::vector<int> openedBefore = PlayerProgress::instance().machinesSoldWith(sku);
    noteMachines(sku, opens);
    if (store) {
        store->PurchaseProduct(
            sku,
            [sku, chips, bought](const ProductData&, const std::string& transactionID, const std::string&) {
                creditChips(transactionID, sku);
                bought();
                AnalyticsLogger::logEventProperties("CoinPackPurchased", packProperties(chips));
            },
            [sku, openedBefore](const ProductData*, const std::string&, PurchaseFailure reason) {
                noteMachines(sku, openedBefore);
                AnalyticsLogger::logEventProperties("CoinPackFailedOrClosed",
                                                    {{"Payment", "Failed"},
                                                     {"environment", Common::buildTypeName()},
                                                     {"facebookPlayerID", AnalyticsLogger::playerId()},
                                                     {"Error", std::string(failureName(reason))}});
            });
    }
    AnalyticsLogger::logEventProperties("CoinPackOnClick", packProperties(chips));
}

void BuyChipsPopup::started() {
    BasePopup::started();
    const bool isFilled = guarded("buy page", [this] { LoadChipsRow(); });
    if (!isFilled || rowParent->childCount() == 0) {
        log(LogLevel::error, "Sale data is null!");
        return OnClosePopup();
    }
    setActive(content.get(), true);
    setActive(loader.get(), false);
}

// ---- How it looks

namespace {

constexpr Vec2 rowSize{860, 98};

const char* packPicture(std::size_t index) {
    constexpr const char* pictures[] = {"bag", "gem", "coins", "coin"};
    return pictures[std::min<std::size_t>(index, 3)];
}

void addTag(Node& row, const char* name, const char* colour, const char* text, float x) {
    Node& tag = addPicture(row, name, colour, fixed({196, 32}, {x, 0}, {1, 1})).node();
    addText(tag, std::string(name) + "Text", text, filling(8, 2, 8, 3), {.font = "text", .size = 17});
}

Node& buildRow(Node& parent, const std::string& sku, std::size_t index, const std::string& popularSku) {
    const SkuRow row = rowOf(sku);
    Node& node = Node::create("Pack " + sku, &parent, fixed(rowSize));
    const bool marked = index == 0 || sku == popularSku;
    add<Image>(node, kitSprite(marked ? "card" : "card_blue"));
    addPicture(node, "Picture", packPicture(index), fixed({84, 84}, {70, 0}, {0, .5f})).keepsAspect = true;
    addText(node, "Coins", Common::stringWithChips(row.chips()),
            fixed({300, 52}, {-130, row.bonusPercent() > 0 ? 14.f : 0.f}),
            {.font = "number", .size = 42, .fits = true});
    if (row.bonusPercent() > 0) {
        Text& before = addText(node, "CoinsBefore", Common::stringWithChips(row.baseChips()),
                               fixed({200, 24}, {-130, -28}), {.font = "plain", .size = 19});
        before.colour = Colour::hex(0xd8c8ff);
        const float width = before.preferredSize().x + 12;
        addBox(before.node(), "Slash", Colour::hex(0xff4d5e), fixed({width, 3}));
        Node& badge = addPicture(node, "Bonus", "badge_green", fixed({120, 42}, {92, 4})).node();
        badge.setRotation(7);
        addText(badge, "Percent", "+" + shortNumber(row.bonusPercent(), 2) + "%", filling(8, 3, 8, 3),
                {.font = "text", .size = 22, .fits = true});
    }
    addButton(node, "Buy " + sku, "green", priceText(sku), fixed({176, 64}, {-110, -4}, {1, .5f}), 30);
    if (index == 0) addTag(node, "BestTag", "badge_red", "BEST VALUE", -126);
    if (sku == popularSku)
        addTag(node, "PopularTag", "badge_green", "MOST POPULAR", index == 0 ? -330 : -126);
    return node;
}

void buildChipStore(Node& root, const Json&) {
    makeCanvas(root, CanvasOrder::store);
    auto& page = add<BuyChipsPopup>(root);
    Node& panel = addWindow(root, {.title = "CHIP STORE", .size = {960, 580}});
    page.closeButton = addCloseButton(panel);
    Node& rows = addColumn(panel, "Packs", filling(36, 9, 36, 9),
                           {.gap = 17, .bottom = 20, .top = 69, .align = Align::upper});
    rows.parent()->moveTo(0);  // they scroll away below the ribbon
    page.content = rows;
    page.rowParent = rows;
    setActive(rows, false);
    page.loader = addSpinner(panel);
}

}  // namespace

// While a sale keeps a machine closed, its picture says what any pack opens.
void BuyChipsPopup::LoadMachineIcon() {
    const GameMachines& game = GameMachines::instance();
    promised_ = machinesOnSale();
    std::vector<int> machines = promised_;
    std::erase_if(machines, [&game](int machine) {
        return game.slotMachinePosition(machine) < 0 ||
               !PlayerProgress::instance().isSlotMachineLocked(machine);
    });
    if (machines.empty()) return;
    std::string names;
    for (const int machine : machines)
        names += (names.empty() ? "" : " and ") + game.nameForSlotMachine(machine);
    Node& row = addPicture(*rowParent, "UnlocksMachine", "card", fixed(rowSize)).node();
    addText(row, "UnlocksText", "Any pack opens " + names + "!", filling(130, 10, 30, 10),
            {.font = "title", .size = 36, .fits = true});
    machineImage = addPicture(row, "MachineImage", "lock", fixed({76, 92}, {70, 0}, {0, .5f}));
    machineImage->keepsAspect = true;
    loadMachineIcon(*machineImage, machines.front());
}

void BuyChipsPopup::LoadChipsRow() {
    LoadMachineIcon();
    const BuyPageData page = GameStore::instance().GetBuyPageData();
    for (std::size_t i = 0; i < page.skus.size(); ++i) {
        const std::string& sku = page.skus[i];
        Node& row = buildRow(*rowParent, sku, i, page.defaultSku);
        Button& buy = *get<Button>(*row.childNamed("Buy " + sku));
        buy.clicked.subscribe(*this, [this, sku, &buy] {
            buyChipPack(sku, promised_, [self = Weak(*this), button = Weak(buy)] {
                if (!self) return GameHandler::RefreshOnly();
                flyCoins(button->node());
                self->OnClosePopup();
            });
        });
    }
}

void registerChipStore() { registerTemplate("BuyChipsPopup", buildChipStore); }
