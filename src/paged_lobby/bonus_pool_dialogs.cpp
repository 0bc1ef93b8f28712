#include "paged_lobby/bonus_pool_dialogs.h"

#include "data/game_bonuses.h"
#include "ui/placing.h"

namespace {

constexpr int slots = 5;
float placeOf(int slot, float pitch) { return static_cast<float>(slot - slots / 2) * pitch; }

// Five neighbours on the wheel, the drawn one under the selector.
void addWheel(Node& panel, int multiplier) {
    Node& colours =
        putBelow(addFrame(panel, "_bonusPoolWheelColors", "ShareDialog-BonusPoolWheelColors").node(), 150);
    const auto values = GameBonuses::instance().bonusPoolMultipliersContaining(multiplier);
    const float pitch = colours.size().x / slots;
    for (int i = 0; i < static_cast<int>(values.size()); ++i) {
        const int value = values[static_cast<std::size_t>(i)];
        const bool isDrawn = value == multiplier;
        addLabel(colours, "bonusPoolMultipliers", "x" + std::to_string(value),
                 fixed({pitch, 80}, {placeOf(i, pitch), 0}),
                 {.font = isDrawn ? "number" : "text", .size = isDrawn ? 62 : 44, .fits = true});
        if (!isDrawn) continue;
        Node& selector =
            addFrame(colours, "_bonusPoolWheelSelector", "ShareDialog-BonusPoolWheelSelector").node();
        selector.setPlace(fixed(selector.size(), {placeOf(i, pitch), 0}));
    }
}

}  // namespace

std::shared_ptr<DialogBox> BonusPoolStartedDialogBox::dialogBoxWithBonusPoolSymbols(
    const std::vector<Sprite>& bonusPoolSymbols, double endUtc, DialogBox::OnClose onClose) {
    const DialogForm form{"BonusPoolStartedDialogBox", "panel", {720, 480}, "BONUS POOL", false};
    const auto fill = [bonusPoolSymbols, endUtc](BuiltDialog& dialog) {
        Node& panel = dialog.panel();
        addLabel(panel, "10xLabel", "10x", fixed({300, 80}, {0, 120}), {.font = "number", .size = 72});
        for (int i = 0; i < std::min(slots, static_cast<int>(bonusPoolSymbols.size())); ++i) {
            const Sprite& symbol = bonusPoolSymbols[static_cast<std::size_t>(i)];
            Node& node = Node::create(symbol ? symbol.name() : "Symbol", &panel,
                                      fixed({122, 100}, {placeOf(i, 128), 30}));
            add<Image>(node, symbol).keepsAspect = true;
        }
        addLabel(
            panel, "TimeLeftLabel",
            "Collect all 5 Bonus symbols \nin " + Common::stringWithTimeLeft(endUtc, true, false) + " hours",
            fixed({620, 70}, {0, -68}), {.size = 26, .fits = true});
        dialog.addAnswer("StartButton", "CommonScene-StartButton");
    };
    return BuiltDialog::make(form, fill, std::move(onClose));
}

std::shared_ptr<DialogBox> BonusPoolWinDialogBox::dialogBoxWithChips(const Win& win, int openDelaySeconds,
                                                                     DialogBox::OnClose onClose) {
    const DialogForm form{"BonusPoolWinDialogBox", "panel", {720, 500}, "BONUS WON", false};
    const auto fill = [win](BuiltDialog& dialog) {
        Node& panel = dialog.panel();
        addLabel(panel, "_bonusPoolChipsLabel", Common::stringWithChips(win.bonusPoolChips),
                 {{0, 1}, {1, 1}, {.5f, 1}, {0, -72}, {-80, 70}}, {.size = 64, .fits = true});
        addWheel(panel, win.bonusPoolMultiplier);
        Node& won = Node::create("Won", &panel, fixed({560, 70}, {0, -80}));
        addPicture(won, "_chipsIcon", "CommonScene-ChipsIcon", fixed({64, 64}, {0, 0}, {0, .5f}, {0, .5f}));
        addLabel(won, "_chipsWonLabel", Common::stringWithChips(win.chipsWon), filling(76, 0, 0, 0),
                 {.font = "number", .size = 56, .fits = true});
        dialog.addAnswer("CollectButton", "CommonScene-CollectButton");
    };
    return BuiltDialog::make(form, fill, std::move(onClose), openDelaySeconds);
}
