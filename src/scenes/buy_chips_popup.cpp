#include "scenes/buy_chips_popup.h"

#include "base/number_text.h"
#include "core/common.h"
#include "core/screen_parts.h"
#include "data/game_data.h"
#include "data/live_ops.h"
#include "data/player_data.h"
#include "engine/errors.h"
#include "engine/templates.h"
#include "machines/drivers/game_handler.h"
#include "net/reporting.h"
#include "net/store_manager.h"

namespace {

std::string coinsText(double value) {
    return Common::stringWithDouble(value, FractionMode::NEVER_SHOW_FRACTION, 2, "", false);
}

SkuRow rowOf(const std::string& sku) {
    const SkuRow* row = GameData::instance().skuTable.find(sku);
    return row ? *row : SkuRow{};
}

// The store's own price where it has one.
std::string priceText(const std::string& sku, const SkuRow& row) {
    const auto store = GameData::instance().storeManager;
    const ProductData* product = store ? store->GetProductDetalis(sku) : nullptr;
    if (product && product->storeProduct && !product->storeProduct->priceText.empty()) {
        return product->storeProduct->priceText;
    }
    return "$" + coinsText(row.price());
}

AnalyticsLogger::Properties packProperties(double chips) {
    return {{"environment", "RetailBuild"},
            {"facebookPlayerID", AnalyticsLogger::playerId()},
            {"packValue", plainNumber(chips)}};
}

// In a purchase-to-unlock sale any pack opens the machine that is on sale.
void unlockMachineOnSale() {
    const Json* event = LiveOps::instance().activePurchaseToUnlockEvent();
    if (!event) return;
    for (const int machine : LiveOps::GetMachines(*event)) {
        if (PlayerData::instance().unlockPurchasedForSlotMachine(machine)) continue;
        PlayerData::instance().setUnlockPurchasedForSlotMachine(machine);
        return;
    }
}

void credit(double chips) {
    PlayerData& player = PlayerData::instance();
    player.addFreeChips(chips, false);
    unlockMachineOnSale();
    player.save();
    player.sync();
}

}  // namespace

void buyChipPack(const std::string& sku, std::function<void()> close) {
    const auto store = GameData::instance().storeManager;
    const double chips = rowOf(sku).chips();
    if (store) {
        store->PurchaseProduct(
            sku,
            [chips, close](const ProductData&, const std::string&, const std::string&) {
                credit(chips);
                if (close) close();
                GameHandler::RefreshOnly();
                AnalyticsLogger::logEventProperties("CoinPackPurchased", packProperties(chips));
            },
            [](const ProductData*, const std::string&, PurchaseFailure reason) {
                AnalyticsLogger::logEventProperties("CoinPackFailedOrClosed",
                                                    {{"Payment", "Failed"},
                                                     {"environment", "RetailBuild"},
                                                     {"facebookPlayerID", AnalyticsLogger::playerId()},
                                                     {"Error", std::string(failureName(reason))}});
            });
    }
    AnalyticsLogger::logEventProperties("CoinPackOnClick", packProperties(chips));
}

void BuyChipsPopup::started() {
    BasePopup::started();
    if (GameData::instance().GetBuyPageData().skus.empty()) {
        log(LogLevel::error, "Sale data is null!");
        return OnClosePopup();
    }
    LoadChipsRow();
    setActive(content.get(), true);
}

// ---- How it looks

namespace {

constexpr Vec2 rowSize{860, 104};

const char* packPicture(std::size_t index) {
    constexpr const char* pictures[] = {"bag", "gem", "coins", "coin"};
    return pictures[std::min<std::size_t>(index, 3)];
}

Node& buildRow(Node& parent, const std::string& sku, std::size_t index, const std::string& popularSku) {
    const SkuRow row = rowOf(sku);
    Node& node = Node::create("Pack " + sku, &parent, fixed(rowSize));
    const bool marked = index == 0 || sku == popularSku;
    add<Image>(node, kitSprite(marked ? "card" : "card_blue"));
    addPicture(node, "Picture", packPicture(index), fixed({84, 84}, {70, 0}, {0, .5f})).keepsAspect = true;
    addText(node, "Coins", coinsText(row.chips()),
            fixed({300, 52}, {-130, row.bonusPercent() > 0 ? 14.f : 0.f}),
            {.font = "number", .size = 42, .fits = true});
    if (row.bonusPercent() > 0) {
        Text& before = addText(node, "CoinsBefore", coinsText(row.baseChips()), fixed({200, 24}, {-130, -28}),
                               {.font = "plain", .size = 19});
        before.colour = Colour::hex(0xd8c8ff);
        const float width = before.preferredSize().x + 12;
        addBox(before.node(), "Slash", Colour::hex(0xff4d5e), fixed({width, 3}));
        Node& badge = addPicture(node, "Bonus", "badge_green", fixed({120, 42}, {92, 4})).node();
        badge.setRotation(7);
        addText(badge, "Percent", "+" + shortNumber(row.bonusPercent(), 2) + "%", filling(8, 3, 8, 3),
                {.font = "text", .size = 22, .fits = true});
    }
    addButton(node, "Buy " + sku, "green", priceText(sku, row), fixed({176, 64}, {-110, -4}, {1, .5f}), 30);
    if (marked) {
        Node& tag = addPicture(node, "Tag", "badge_red", fixed({210, 30}, {-130, 2}, {1, 1})).node();
        addText(tag, "TagText", index == 0 ? "BEST VALUE" : "MOST POPULAR", filling(8, 2, 8, 2),
                {.font = "text", .size = 16});
    }
    return node;
}

void buildChipStore(Node& root, const Json&) {
    makeCanvas(root, 50);
    auto& page = add<BuyChipsPopup>(root);
    Node& panel = addWindow(root, {.title = "CHIP STORE", .size = {960, 590}});
    page.closeButton = addPictureButton(panel, "CloseButton", "close", fixed({62, 62}, {-10, -10}, {1, 1}));
    Node& window = Node::create("Packs", &panel, filling(36, 30, 36, 64));
    add<Clip>(window);
    Node& rows = Node::create("Rows", &window, {{0, 1}, {1, 1}, {.5f, 1}, {0, 0}, {0, 0}});
    add<ColumnLayout>(rows).options = {.gap = 18, .top = 14, .align = Align::upper};
    add<FitContent>(rows).width = false;
    auto& area = add<ScrollArea>(window);
    area.content = rows;
    area.horizontal = false;
    area.vertical = true;
    page.content = rows;
    page.rowParent = rows;
}

}  // namespace

void BuyChipsPopup::LoadChipsRow() {
    const BuyPageData page = GameData::instance().GetBuyPageData();
    for (std::size_t i = 0; i < page.skus.size(); ++i) {
        const std::string& sku = page.skus[i];
        Node& row = buildRow(*rowParent, sku, i, page.defaultSku);
        get<Button>(*row.childNamed("Buy " + sku))->clicked.subscribe(*this, [this, sku] {
            buyChipPack(sku, [self = Weak(*this)] {
                if (self) self->OnClosePopup();
            });
        });
    }
}

void registerChipStore() { registerTemplate("BuyChipsPopup", buildChipStore); }
