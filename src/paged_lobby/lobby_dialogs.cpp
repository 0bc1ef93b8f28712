/*
 * Makes the lobby's small dialogs and returns them without showing them. Apart from the dummy,
 * each pairs a DialogForm with a function that fills the panel, and BuiltDialog::make joins the
 * two. What the fill functions need from the caller is captured by value, so they do not lean on
 * the caller's variables. The chip store dialog also looks at the live offers to decide what it
 * shows.
 */
#include "paged_lobby/lobby_dialogs.h"

#include "data/game_store.h"
#include "data/live_ops.h"
#include "paged_lobby/busy_indicator.h"
#include "scenes/game_manager.h"
#include "ui/placing.h"

DialogPtr BusyDialogBox::dialogBoxWithBusyMessage(const std::string& busyMessage) {
    const DialogForm form{"BusyDialogBox", "BusyDialog-Background-ipad", {420, 170}, "", false};
    return BuiltDialog::make(form, [busyMessage](BuiltDialog& dialog) {
        // The label first gets the full 280 so that its preferred width can be measured; its final
        // place follows below.
        Text& label = addLabel(dialog.panel(), "BusyMessageLabel", busyMessage, fixed({280, 60}),
                               {.font = "text", .size = 28, .fits = true, .wraps = true});
        auto& indicator = BusyIndicator::create(dialog.panel());
        indicator.show();
        // Indicator, gap and text are centred as one group, each placed by its left edge from the
        // panel's middle. With an indicator 40 wide, a gap of 10 and a text of 142, room is 150
        // and left is -100, so the text runs from -50 to 100. A longer text stops at 280 and has
        // to wrap or shrink.
        const float wide = indicator.node().size().x, gap = W(10);
        const float room = std::min(label.preferredSize().x + 8, 280.f), left = -(wide + gap + room) / 2;
        indicator.node().setPlace(fixed(indicator.node().size(), {left, 0}, {.5f, .5f}, {0, .5f}));
        label.node().setPlace(fixed({room, 60}, {left + wide + gap, 0}, {.5f, .5f}, {0, .5f}));
    });
}

DialogPtr DummyDialogBox::dummyDialogBoxWithDelegate(OnClose onClose) {
    // Made directly and not through BuiltDialog, because its own createDialogBox() has to run:
    // that is what closes it again and so brings on the callback.
    auto dialog = std::make_shared<DummyDialogBox>();
    dialog->initWithBgImage("", 0, std::move(onClose));
    return dialog;
}

DialogPtr NeedChipsDialogBox::dialogBoxWithDelegate(std::function<void()> onBuyNow) {
    const DialogForm form{"NeedChipsDialogBox", "NeedChipsDialog-Background-ipad", {620, 420}, "MORE CHIPS?"};
    // The caller hears only of the buy button. No close callback is passed on, so leaving the
    // dialog in another way is not reported.
    return BuiltDialog::make(form, [onBuyNow = std::move(onBuyNow)](BuiltDialog& dialog) {
        addPicture(dialog.panel(), "Coins", "coins", fixed({150, 150}, {0, 50}));
        addWords(dialog.panel(), "You need more chips for this bet.", 240, 60);
        dialog.addAnswer("BuyNowButton", "CommonScene-BuyNowButton", onBuyNow);
    });
}

DialogPtr BuyChipsDialogBox::dialogBoxWithDelegate(DialogBox::OnClose onClose) {
    const DialogForm form{
        "BuyChipsDialogBox", GameStore::instance().buyChipsImageFilePath(), {640, 460}, "GET CHIPS"};
    const auto fill = [](BuiltDialog& dialog) {
        // The offer is looked up while the panel is filled. No offer, one that is not an object,
        // or one without "machines" all end in an empty list and so in the plain picture of coins.
        // Of several machines only the first is shown.
        const Json* offer = LiveOps::instance().activePurchaseToUnlockEvent();
        const Json machines =
            offer && offer->is_object() ? readList(*offer, "machines", Json::array()) : Json::array();
        if (machines.empty()) {
            addPicture(dialog.panel(), "Coins", "coins", fixed({180, 180}, {0, 50}));
            addWords(dialog.panel(), "Fresh chips are waiting in the store.", 270, 60);
        } else {
            addMachine(dialog.panel(), toInt(machines.front(), "machines"));
            addWords(dialog.panel(), "Any pack opens this machine!", 316, 40);
        }
        dialog.addAnswer("BuyNowButton", "CommonScene-BuyNowButton", [] {
            // There may be no manager when the button is tapped; then the tap opens nothing.
            if (auto* manager = GameManager::instance()) manager->ShowBuyChipsPopup();
        });
    };
    return BuiltDialog::make(form, fill, std::move(onClose));
}

DialogPtr SlotMachineUnlockedDialogBox::dialogBoxWithSlotMachineIndex(int slotMachineIndex) {
    const DialogForm form{"SlotMachineUnlockedDialogBox", "iap_bg_unlock_thanks", {600, 480}, "THANK YOU!"};
    return BuiltDialog::make(form, [slotMachineIndex](BuiltDialog& dialog) {
        // The index is only used for the picture. Neither the play button nor closing carries an
        // action here, so this dialog does not itself enter the machine.
        addMachine(dialog.panel(), slotMachineIndex);
        addWords(dialog.panel(), "This machine is yours now.", 328, 40);
        dialog.addAnswer("PlayNowButton", "liveops_playnow_button");
    });
}
