#include "scenes/purchase_question.h"

#include "core/common.h"
#include "core/screen_parts.h"
#include "data/game_store.h"
#include "engine/services.h"
#include "engine/templates.h"

namespace {

// Closed in whatever way, it answers; only its green button says yes.
class PurchaseDialog : public Component {
public:
    Weak<Text> goods, price;
    std::function<void(bool agreed)> onAnswer;

    void answer(bool agreed) {
        if (const auto next = std::exchange(onAnswer, nullptr)) next(agreed);
        closeWindow(node());
    }

protected:
    void started() override {
        onBackKey(*this, [this] {
            answer(false);
            return true;
        });
    }
};

void buildQuestion(Node& root, const Json&) {
    makeCanvas(root, CanvasOrder::question);
    auto& dialog = add<PurchaseDialog>(root);
    Node& panel = addWindow(root, {.title = "CONFIRM PURCHASE", .size = {640, 380}, .close = [&dialog] {
                                       dialog.answer(false);
                                   }});
    dialog.goods =
        addText(panel, "Goods", "", fixed({540, 64}, {0, 78}), {.font = "number", .size = 48, .fits = true});
    dialog.price = addText(panel, "Price", "", fixed({540, 40}, {0, 22}), {.size = 28, .fits = true});
    addText(panel, "Hint", "This is the game's own store: no money is taken.", fixed({540, 30}, {0, -24}),
            {.font = "plain", .size = 20, .fits = true});
    Button& yes = addButton(panel, "ConfirmPurchase", "green", "BUY", fixed({210, 70}, {120, -108}), 32);
    yes.clicked.subscribe(yes, [&dialog] { dialog.answer(true); });
    Button& no = addButton(panel, "CancelPurchase", "red", "CANCEL", fixed({210, 70}, {-120, -108}), 32);
    no.clicked.subscribe(no, [&dialog] { dialog.answer(false); });
}

void ask(const StoreProduct& product, std::function<void(bool)> answer) {
    const GameStore& data = GameStore::instance();
    const SkuRow* row = data.skuTable.find(product.id);
    const double chips = row ? row->chips() : 0, price = row ? row->price() : product.price;
    auto& dialog = *getBelow<PurchaseDialog>(instantiate("PurchaseQuestion"));
    dialog.goods->setText(product.id == data.superSpinSKU() ? "1 SUPER SPIN"
                                                            : Common::stringWithChips(chips) + " CHIPS");
    dialog.price->setText(
        price > 0 ? "for " + Common::stringWithChips(price, FractionMode::SHOW_FRACTION_IF_PRESENT) : "");
    dialog.onAnswer = std::move(answer);
}

}  // namespace

void openLocalStore() {
    registerTemplate("PurchaseQuestion", buildQuestion);
    setPurchaseQuestion(ask);
}
