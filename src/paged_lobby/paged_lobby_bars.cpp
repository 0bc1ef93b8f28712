/*
 * Puts a top bar and a bottom bar on the paged lobby and keeps them up to date. Whatever changes,
 * be it chips, inbox or bonus wheel, leads to the same refresh, which reads the present state
 * again instead of using what the event brought. In the other direction, the bottom bar reports a
 * tapped panel by name, and this code opens the matching scene, dialog or wheel.
 */
#include "paged_lobby/paged_lobby_bars.h"

#include "core/game_controller.h"
#include "core/game_handler.h"
#include "core/screen_parts.h"
#include "data/player_counters.h"
#include "data/player_inbox.h"
#include "data/player_wallet.h"
#include "dialogs/dialog_box_queue.h"
#include "engine/templates.h"
#include "paged_lobby/bottom_hud.h"
#include "paged_lobby/collections_dialog_box.h"
#include "paged_lobby/top_hud.h"
#include "scenes/base_lobby_scene.h"
#include "scenes/game_manager.h"
#include "scenes/inbox.h"
#include "ui/collection_items.h"
#include "ui/periodic_bonus_popup.h"

namespace {

// Handed to the bottom bar as its callback. A name that is not listed here opens nothing.
void openPanel(const std::string& name) {
    if (name == "Inbox") instantiate("InboxScene");
    if (name == "SendGifts") GameController::requestGifts();
    if (name == "Collections") {
        // The tap names no machine, so the first one with a collection is taken; if there is none,
        // no dialog opens.
        const std::vector<int> machines = machinesWithCollections();
        if (!machines.empty()) PagedLobbyBars::openCollections(machines.front());
    }
    auto* lobby = BaseLobbyScene::instance();
    // Both wheels open through the same call, and the flag is true for the super wheel alone. They
    // need a lobby scene, unlike the panels above.
    if (lobby && (name == "Bonus" || name == "SuperBonus")) lobby->OpenBonusWheel(name == "SuperBonus");
}

}  // namespace

void PagedLobbyBars::openCollections(int slotMachineIndex) {
    // The dialog goes into the queue, not straight onto the screen, and takes
    // GameHandler::RefreshOnly along as its callback. Both the Collections panel and the tiles'
    // upgrade buttons come through here.
    DialogBoxQueue::instance().pushDialogBox(
        CollectionsDialogBox::dialogBoxWithSlotMachineIndex(slotMachineIndex, &GameHandler::RefreshOnly));
}

void PagedLobbyBars::started() {
    // Both bars have to exist before refresh(), which uses them without asking. The refresh at the
    // end gives them their first values, as follow() only reacts to later changes.
    bottomHUD_ = BottomHUD::initHUD(node(), openPanel);
    addTopBar();
    follow();
    refresh();
}

void PagedLobbyBars::addTopBar() {
    Button& bonus = addPictureButton(node(), "BonusBtn", "round_red",
                                     fixed({72, 72}, {-22, -92}, {1, 1}, {1, 1}), "gift");
    bonus.clicked.subscribe(*this, [] { PeriodicBonusPopup::displayInstanceOnUserActivate(); });
    // The counter starts at the wallet's present amount.
    TopHUD& top = TopHUD::topHUDWithInitialChipCount(node(), PlayerWallet::instance().chips());
    top.megaPJDisplay->handleLobbyScene();
    top.chipCounter->buyChipsClicked.subscribe(*this, [] { GameManager::instance()->ShowBuyChipsPopup(); });
    topHUD_ = top;
}

void PagedLobbyBars::follow() {
    // The list holds pointers, so the loop subscribes to the events themselves. These four carry
    // no value and can share one handler.
    for (Event<>* change : {&GameHandler::OnRefresh(), &GameController::modalNotifyChips(),
                            &BaseLobbyScene::bonusWheelChanged, &PlayerInbox::gotInboxItems}) {
        change->subscribe(*this, [this] { refresh(); });
    }
    // This event brings a number and so needs a handler of its own type; the number is ignored.
    UIInboxItem::updateChipsCountEverywhere().subscribe(*this, [this](double) { refresh(); });
}

void PagedLobbyBars::refresh() {
    topHUD_->chipCounter->updateChipsWithDefaultIncrement();
    topHUD_->updatePlayerLevelAndXP();
    const Json& items = PlayerInbox::instance().inboxItems();
    // Items that are not a list, for instance before anything has been loaded, count as 0.
    bottomHUD_->updateInboxBadge(items.is_array() ? static_cast<int>(items.size()) : 0);
    showBonusWheel();
}

void PagedLobbyBars::showBonusWheel() {
    const PlayerCounters& player = PlayerCounters::instance();
    bottomHUD_->bonusWheelProgressMeter->setValue(player.bonusWheelSuperCounter());
    // Either kind of spin is enough to show the collect button: an ordinary one that is available
    // or a super spin that is left.
    const bool isReady = BottomHUD::isBonusSpinAvailable() || player.bonusWheelSuperSpins() > 0;
    isReady ? bottomHUD_->showCollectBonusButton() : bottomHUD_->hideCollectBonusButton();
}
