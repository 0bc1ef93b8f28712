#include "machines/classic/star_machine.h"

#include "core/game_handler.h"
#include "core/screen_parts.h"
#include "data/game_machines.h"
#include "data/player_collections.h"
#include "data/player_progress.h"
#include "dialogs/dialog_box_queue.h"
#include "dialogs/share_dialogs.h"
#include "dialogs/simple_dialogs.h"
#include "ui/level_indicator.h"
#include "ui/mega_pj_display.h"

// ---- Its level

void StarMachineScript::setUp() {
    constexpr float middle = 47, buttonY = -3, starsY = -41;
    Node& bar = *screen.collections->node().parent();
    screen.collections->node().setPlace(fixed({54, 54}, {middle, buttonY}, {0, .5f}));
    upgrade_ =
        addButton(bar, "UpgradeButton", "green", "UPGRADE", fixed({88, 50}, {middle, buttonY}, {0, .5f}), 19);
    // The pot has one bet for everybody, and no level makes it better.
    if (reportsBets())
        screen.upgrade = upgrade_;
    else
        upgrade_->setInteractable(false);
    ClassicMachineScript::setUp();
    stars_ = LevelIndicator::levelIndicatorWithSlotMachineIndex(bar, visit.slotMachineIndex, 17);
    stars_->node().setPlace(fixed(stars_->node().size(), {middle, starsY}, {0, .5f}));
    screen.freeSpins->moveTo(bar.childCount());  // over both
    GameHandler::OnRefresh().subscribe(*this, [this] { showLevel(); });
    showLevel();
}

void StarMachineScript::showLevel() {
    const bool canUpgrade =
        !screen.upgrade ||
        PlayerCollections::instance().readyToRedeemCollectionForSlotMachine(visit.slotMachineIndex);
    setActive(upgrade_->node(), canUpgrade);
    setActive(screen.collections->node(), !canUpgrade);
    stars_->update();
}

// All of the spin is credited by now, and a chest may have held the last item.
Routine StarMachineScript::showPrize() {
    co_await ClassicMachineScript::showPrize();
    showLevel();
}

// ---- Great wins, and what a series of free spins has brought

void StarMachineScript::offerShare() {
    const ClassicTicket& ticket = spin();
    const WinType type = ticket.result.winType;
    const bool hadShow = type <= WinType::BIG_WIN || ticket.result.scattersCount || ticket.hasTreasure();
    const auto offer = [hadShow](WinType shared, double chips) {
        constexpr int lookSeconds = 2;  // at the reels, where nothing was celebrated
        DialogBoxQueue& queue = DialogBoxQueue::instance();
        if (!ShareDialogBox::canShowShareDialogBoxWithWinType(shared)) return;
        queue.showOrQueueDialogBox(CommonShareDialogBox::dialogBoxWithWinType(
            shared, chips, hadShow || !queue.empty() ? 0 : lookSeconds, {}));
    };
    if (type < WinType::STANDARD_WIN) offer(type, ticket.payout + ticket.prize);
    if (ticket.isFree() && ticket.after.remaining == 0) offer(WinType::SCATTER_WIN, ticket.seriesWinnings());
}

// ---- Who may play

MegaPJTooltipType StarMachineScript::jackpotAnswer() const {
    if (!reportsBets()) return MEGA_PJ_TOOLTIP_INVALID_MACHINE;
    const bool isBeginner = PlayerProgress::instance().level() < jackpotPlayerLevel;
    return isBeginner ? MEGA_PJ_TOOLTIP_INVALID_LEVEL : MEGA_PJ_TOOLTIP_INFO;
}

// Its bets are those of the jackpot's tiers.
void StarMachineScript::OpenChooseBetDialog() {
    if (offersBets()) return ClassicMachineScript::OpenChooseBetDialog();
    if (areButtonsOn()) screen.jackpot->onMegaPJDisplayClick();
}

bool StarMachineScript::refusesSpin() {
    const int index = visit.slotMachineIndex;
    if (!PlayerProgress::instance().isSlotMachineLocked(index)) return false;
    const int level = GameMachines::instance().requiredPlayerLevelForSlotMachine(index);
    const auto leave = [machine = Weak(*this)] {
        PlayerState::instance().save();
        PlayerState::instance().sync();
        if (machine) machine->OnBackButtonPressed();
    };
    DialogBoxQueue::instance().showOrQueueDialogBox(GenericDialogBox::dialogBoxWithTitle(
        "Machine promotion has expired!",
        "Sorry, the promotion for this Slot Machine has expired, and it is now locked until level " +
            std::to_string(level),
        leave));
    return true;
}
