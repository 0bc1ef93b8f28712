// The screens that are built in code: every bar, pane and dialog once, over the lobby.
#include "core/ui_utils.h"
#include "data/game_machines.h"
#include "data/player_machines.h"
#include "dialogs/dialog_box_queue.h"
#include "dialogs/forced_outcomes.h"
#include "dialogs/share_dialogs.h"
#include "dialogs/simple_dialogs.h"
#include "engine/clock.h"
#include "engine/templates.h"
#include "game/tour_guide.h"
#include "machines/parts/free_spin_panel.h"
#include "machines/spin/classic.h"
#include "paged_lobby/bonus_pool_dialogs.h"
#include "paged_lobby/bonus_pool_panel.h"
#include "paged_lobby/bottom_hud.h"
#include "paged_lobby/collections_dialog_box.h"
#include "paged_lobby/custom_label.h"
#include "paged_lobby/level_up_dialog_box.h"
#include "paged_lobby/lobby_dialogs.h"
#include "paged_lobby/settings_dialog_box.h"
#include "paged_lobby/top_hud.h"
#include "ui/bet_pane.h"
#include "ui/collection_items.h"
#include "ui/collection_popup.h"
#include "ui/free_spin_arrow.h"
#include "ui/pane.h"
#include "ui/periodic_bonus_popup.h"
#include "ui/placing.h"

namespace {

constexpr double most = 999'999'999'999;
constexpr int classicMachine = 0;

void lookAt(Guide& guide, const std::string& name, const DialogPtr& dialog) {
    auto& hand = guide.hand();
    DialogBoxQueue::instance().showOrQueueDialogBox(dialog);
    hand.play(.8);
    guide.stop("code-built-" + name);
    dialog->closeDialogBox();
    hand.play(.1);
    expect(DialogBoxQueue::instance().empty(), name + " does not close");
}

std::vector<Sprite> poolSymbols() {
    std::vector<Sprite> symbols;
    for (const char* icon : {"coin", "crown", "gem", "gift", "star"}) symbols.push_back(kitSprite(icon));
    return symbols;
}

void visitDialogs(Guide& guide) {
    lookAt(guide, "busy", BusyDialogBox::dialogBoxWithBusyMessage("Loading"));
    lookAt(guide, "message",
           GenericDialogBox::dialogBoxWithTitle("NOTICE", "This machine opens tomorrow.", {}));
    lookAt(guide, "need-chips", NeedChipsDialogBox::dialogBoxWithDelegate({}));
    lookAt(guide, "buy-chips", BuyChipsDialogBox::dialogBoxWithDelegate({}));
    lookAt(guide, "new-machine", NewSlotMachineDialogBox::dialogBoxWithDelegate({}, {}, 0));
    lookAt(guide, "machine-unlocked", SlotMachineUnlockedDialogBox::dialogBoxWithSlotMachineIndex(0));
    lookAt(guide, "level-up", Dialog::LevelUpDialogBox::dialogBoxWithLevel(107, {most, most, true}, {}));
    lookAt(guide, "share", CommonShareDialogBox::dialogBoxWithWinType(WinType::BIG_WIN, most, 0, {}));
    lookAt(guide, "machine-upgraded",
           UpgradeShareDialogBox::dialogBoxWithSlotMachineIndex(0, 3, {most, 25, most}, {}));
    lookAt(guide, "bonus-pool-started",
           BonusPoolStartedDialogBox::dialogBoxWithBonusPoolSymbols(poolSymbols(), utcNow() + 5 * 3600, {}));
    lookAt(guide, "bonus-pool-won", BonusPoolWinDialogBox::dialogBoxWithChips({most, 4, most}, 0, {}));
    lookAt(guide, "collections",
           CollectionsDialogBox::dialogBoxWithSlotMachineIndex(machinesWithCollections().at(1), {}));
    lookAt(guide, "outcomes", ForceSpinOutcomeDialogBox::dialogBoxWithSlotMachineIndex(0, {}));
    lookAt(guide, "settings", SettingsDialogBox::dialogBoxWithDelegate({}));
}

void visitPanes(Guide& guide) {
    auto& hand = guide.hand();
    MegaPJSelectionPane& bets =
        MegaPJSelectionPane::paneWithBets({100, 500, 1000, 5000, 10000, 50000, 1e6, most}, 5000, 5000, {});
    hand.play(.5);
    guide.stop("code-built-bets");
    bets.onExit();
    PeriodicBonusPopup::displayInstanceOnUserActivate();
    hand.play(1.2);
    guide.stop("code-built-timed-bonuses");
    hand.tap("CollectButton");
    hand.play(.5);
    expect(!guide.isThere("PeriodicBonusRow"), "the timed bonuses do not close");
}

void addItems(Node& screen) {
    CollectionPopup& items =
        CollectionPopup::initWithSlotMachineIndex(screen, machinesWithCollections().at(1));
    items.node().setAnchoredPosition({30, -640});
    std::vector<std::string> ids;
    for (const CollectionItem& item : nextCollectionLevel(machinesWithCollections().at(1)).items)
        ids.push_back(item.id);
    ids.resize(std::min<std::size_t>(ids.size(), 3));
    items.setResourceIDs(ids);
    items.slideUpWithDelegate({});
}

void showSeriesWithoutWins(Guide& guide, Node& screen) {
    auto& total = addFreeSpinPanel(screen, "FreeSpinsTotal", fixed({620, 380}), true);
    total.updateBG({}, "TOTAL WIN");
    total.setTotalFreeSpinRewards(0, {});
    total.setPanelActive(true);
    guide.hand().play(.5);
    guide.stop("code-built-nothing-won");
    total.setPanelActive(false);
}

void visitBars(Guide& guide) {
    auto& hand = guide.hand();
    Node& screen = UIUtils::createCanvas(false, CanvasOrder::pane).node();
    addPicture(screen, "Background", "lobby_background", filling(-171, 0, -171, 0));
    TopHUD& top = TopHUD::topHUDWithInitialChipCount(screen, most);
    top.chipCounter->setTargetValue(most, 0);
    BottomHUD& bottom = BottomHUD::initHUD(screen, {});
    bottom.updateInboxBadge(12);
    bottom.showCollectBonusButton();
    Node& arrow = FreeSpinTokenIndicatorArrow::createInstance(screen).node();
    arrow.setPlace(fixed(arrow.size(), {-300, 0}));
    CustomLabel& digits = CustomLabel::labelWithFolderPathForGlyphs(&screen, "");
    digits.setCurrencyAmount(most);
    digits.node().setAnchoredPosition({80, 60});
    PlayerMachines::instance().addBonusPoolSymbol("Symbol.Bonus1", classicMachine);
    PlayerMachines::instance().addBonusPoolChips(12345, classicMachine);
    Node& pool = UI::BonusPool::bonusPoolWithSlotMachineIndex(screen, classicMachine, poolSymbols()).node();
    pool.setPlace(fixed(pool.size(), {-20, 0}, {1, .5f}, {1, .5f}));
    addItems(screen);
    hand.play(.6);
    guide.stop("code-built-bars");
    top.megaPJDisplay->onMegaPJDisplayClick();
    bottom.hideCollectBonusButton();
    top.megaPJDisplay->updateProgressiveJackpotLevel(NO_JACKPOT);
    hand.play(.5);
    guide.stop("code-built-bars-locked");
    showSeriesWithoutWins(guide, screen);
    top.megaPJDisplay->showWinner(
        {{"playerName", tourPlayer},
         {"won", most},
         {"machineID", *GameMachines::instance().slotMachineKeyFromIndex(classicMachine)},
         {"timestamp", utcNow() - 90}});
    hand.play(.5);
    guide.stop("code-built-winner");
    destroy(screen);
    PlayerMachines::instance().clearBonusPoolForSlotMachine(classicMachine);
    hand.play(.1);
}

void visitTestMenu(Guide& guide) {
    std::vector<std::string> tests;
    for (int i = 1; i <= 18; ++i) tests.push_back("Test " + std::to_string(i));
    DebugPane& pane = DebugPane::paneWithDebugButtonLabels(tests, {});
    guide.hand().play(.3);
    guide.stop("code-built-tests");
    pane.onExit();
}

void playFromPagedLobby(Guide& guide, int machine) {
    auto& hand = guide.hand();
    hand.tap("SlotMachineButton_" + std::to_string(machine));
    hand.waitForNode("SpinButton", 60);
    hand.play(1.5);
    guide.stop("paged-lobby-machine");
    guide.tapWhenReady("BackButton");
    hand.play(1);
}

// Through every door of the paged lobby and back.
void visitPagedLobby(Guide& guide) {
    auto& hand = guide.hand();
    const double before = chipsNow();
    Node& screen = instantiate("PagedLobby");
    hand.play(1.5);
    guide.stop("paged-lobby");
    playFromPagedLobby(guide, PlayerMachines::instance().favoriteMachines().front());
    for (const char* door : {"CollectionsButton", "InboxButton", "SettingsBtn", "BonusBtn"}) {
        hand.tap(*screen.findBelow(door));
        hand.play(1.2);
        guide.stop(std::string("paged-lobby-") + door);
        hand.tap(door == std::string("BonusBtn") ? "CollectButton" : "CloseButton");
        hand.play(.8);
    }
    hand.tap(*screen.findBelow("NextPage"));
    hand.play(.6);
    guide.stop("paged-lobby-next-page");
    expectChips(before, 0, "a walk through the paged lobby");
    destroy(screen);
    Node& classic = instantiate(Template{"PagedLobby", {{"room", 0}}});
    hand.play(1.5);
    guide.stop("paged-lobby-classic");
    destroy(classic);
    hand.play(.1);
}

}  // namespace

void visitCodeBuiltScreens(Guide& guide) {
    visitDialogs(guide);
    visitPanes(guide);
    visitBars(guide);
    visitTestMenu(guide);
    visitPagedLobby(guide);
}
