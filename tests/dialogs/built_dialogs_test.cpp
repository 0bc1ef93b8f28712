// The dialogs that machines and lobby open through the queue.
#include "core/ui_utils.h"
#include "data/player.h"
#include "data/player_collections.h"
#include "data/player_identity.h"
#include "dialogs/dialog_box_queue.h"
#include "dialogs/share_dialogs.h"
#include "dialogs/simple_dialogs.h"
#include "engine/storage.h"
#include "machines/spin/classic.h"
#include "paged_lobby/bonus_pool_dialogs.h"
#include "paged_lobby/collections_dialog_box.h"
#include "paged_lobby/level_up_dialog_box.h"
#include "paged_lobby/lobby_dialogs.h"
#include "paged_lobby/settings_dialog_box.h"
#include "scenes/lobby_fixture.h"

class BuiltDialogs : public LobbyTest {
protected:
    BuiltDialogs() { DialogBoxQueue::instance().setParentLayer(Node::create("Screen")); }
    void show(const DialogPtr& dialog) {
        DialogBoxQueue::instance().showOrQueueDialogBox(dialog);
        play(.4);
    }
    void tap(const std::string& name) {
        stage.player.tap(name);
        play(.1);
    }
    static bool isEmpty() { return DialogBoxQueue::instance().empty(); }
    std::string done;
    DialogBox::OnClose closing = [this] { done += "closed "; };
};

TEST_F(BuiltDialogs, AnAnswerActsOnceAndCloses) {
    show(NeedChipsDialogBox::dialogBoxWithDelegate([this] { done += "store "; }));
    tap("BuyNowButton");
    show(NeedChipsDialogBox::dialogBoxWithDelegate([this] { done += "store "; }));
    tap("CloseButton");
    show(NewSlotMachineDialogBox::dialogBoxWithDelegate(
        closing, [this](int index) { done += std::to_string(index) + " "; }, 7));
    tap("PlayNowButton");
    show(GenericDialogBox::dialogBoxWithTitle("Title", "Text",
                                              {"CommonScene-OkButton", [this] { done += "left "; }},
                                              {"CommonScene-StartButton", [this] { done += "right "; }}));
    tap("RightButton");
    EXPECT_EQ(done, "store 7 closed right ");
    EXPECT_TRUE(isEmpty());
}

TEST_F(BuiltDialogs, BusyStaysUntilItsOwnerClosesIt) {
    const DialogPtr busy = BusyDialogBox::dialogBoxWithBusyMessage("Loading");
    show(busy);
    stage.player.backKey();
    play(5);
    EXPECT_TRUE(isShown("Loading"));
    busy->closeDialogBox();
    EXPECT_TRUE(isEmpty());
}

TEST_F(BuiltDialogs, TheDummyWaitsForThoseBeforeIt) {
    const DialogPtr first = BusyDialogBox::dialogBoxWithBusyMessage("Loading");
    show(first);
    show(DummyDialogBox::dummyDialogBoxWithDelegate(closing));
    EXPECT_EQ(done, "");
    first->closeDialogBox();
    stage.player.frames(2);
    EXPECT_EQ(done, "closed ");
    EXPECT_TRUE(isEmpty());
}

TEST_F(BuiltDialogs, LevelDigitsStandInTheirCells) {
    show(Dialog::LevelUpDialogBox::dialogBoxWithLevel(10, {5000, 1000, true}, closing));
    EXPECT_EQ(textOf("maxBetLabel"), "$1,000 per line");
    EXPECT_EQ(stage.player.find("Digit_1")->anchoredPosition().x, -62.5);
    EXPECT_EQ(stage.player.find("Digit_0")->anchoredPosition().x, 25);
    stage.player.backKey();
    EXPECT_EQ(done, "");
    tap("CollectButton");
    EXPECT_EQ(done, "closed ");
}

TEST_F(BuiltDialogs, SharingAsksForATokenAndRemembersTheChoice) {
    signIn("Ann");
    const auto showWin = [this](WinType type) {
        show(CommonShareDialogBox::dialogBoxWithWinType(type, 5000, 0, closing));
    };
    showWin(WinType::JACKPOT_WIN);
    EXPECT_TRUE(isShown("JACKPOT WIN!"));
    replies["/ios_get_win_token"] = "no token";  // whatever comes: the dialog has closed by then
    tap("CollectBtn");
    EXPECT_EQ(requests("/ios_get_win_token"), 1);
    showWin(WinType::BOGA_WIN);
    tap("BgImage");
    EXPECT_EQ(settings().getInt("shareDisabled"), 1);
    tap("CollectBtn");
    showWin(WinType::BIG_WIN);
    EXPECT_FALSE(isShown("CheckedImage"));
    tap("CollectBtn");
    EXPECT_EQ(requests("/ios_get_win_token"), 1);
    EXPECT_EQ(done, "closed closed closed ");
    EXPECT_EQ(wallet().chips(), 100000);
}

TEST_F(BuiltDialogs, WinsAreSharedUpToTheirCap) {
    document["maxShareDialogShows"] = {{"BIG", 1}, {"FIVEKIND", -1}, {"BOGA", 0}};
    useDocument();
    const auto canShow = ShareDialogBox::canShowShareDialogBoxWithWinType;
    EXPECT_TRUE(canShow(WinType::BIG_WIN));
    show(CommonShareDialogBox::dialogBoxWithWinType(WinType::BIG_WIN, 1, 0, {}));
    EXPECT_FALSE(canShow(WinType::BIG_WIN));
    EXPECT_TRUE(canShow(WinType::JACKPOT_WIN));
    EXPECT_FALSE(canShow(WinType::BOGA_WIN));
    EXPECT_FALSE(canShow(WinType::PROGRESSIVE_JACKPOT_WIN));
}

// Fewer symbols than five, or a multiplier that the wheel lacks: the dialog shows what there is.
TEST_F(BuiltDialogs, ABonusPoolShowsWhatItHas) {
    document["slotMachineConstants"]["bonusMultipliers"] = {{1, 1}, {2, 1}, {3, 1}, {4, 1}, {5, 1}, {6, 1}};
    useDocument();
    show(BonusPoolStartedDialogBox::dialogBoxWithBonusPoolSymbols({Sprite(), Sprite()}, 0, closing));
    tap("StartButton");
    show(BonusPoolWinDialogBox::dialogBoxWithChips({12345, 4, 49380}, 0, closing));
    EXPECT_EQ(textOf("_bonusPoolChipsLabel") + textOf("_chipsWonLabel"), "$12,345$49,380");
    EXPECT_TRUE(isShown("x4"));
    tap("CollectButton");
    show(BonusPoolWinDialogBox::dialogBoxWithChips({1, 99, 99}, 0, closing));
    tap("CollectButton");
    EXPECT_EQ(done, "closed closed closed ");
}

TEST_F(BuiltDialogs, SwitchesActAtOnce) {
    show(SettingsDialogBox::dialogBoxWithDelegate(closing));
    tap("Disable Max Bet/_bgImage");
    EXPECT_TRUE(PlayerIdentity::instance().maxBetDisabled());
    tap("CloseButton");
    EXPECT_EQ(done, "closed ");
}

class CollectionsDialog : public BuiltDialogs {
protected:
    CollectionsDialog() {
        const Json machine = parseJson(R"({"name": "Farm", "mechanic": "spinning", "group": 1, "sortOrder": 3,
            "requiredPlayerLevel": 0, "bonusGameAssetPrefix": "b",
            "requiredResourceChoices": [[1, "Resource.Hat"], [1, "Resource.Boot"]],
            "levels": [{"requiredResources": {"Resource.Hat": 2}, "resources": {"Resource.CasinoChips": 50000}}]})");
        document["slotMachines"] = {
            {"m.SlotMachine7", machine}, {"m.SlotMachine8", machine}, {"m.SlotMachine2", machine}};
        document["slotMachines"]["m.SlotMachine2"]["noCollection"] = true;
        document["parsData"]["spinning"]["parsChoices"]["normal"]["payTable"]["Symbol.Wild0"]["5"] = 100;
        useDocument();
    }
};

TEST_F(CollectionsDialog, ABoughtItemThatNeverComesLocksNothing) {
    show(CollectionsDialogBox::dialogBoxWithSlotMachineIndex(7, closing));
    EXPECT_FALSE(isShown("PrevSlotMachineButton"));
    EXPECT_EQ(textOf("CountLabel"), "0/2");  // the other item is not asked for
    tap("BuyButton");
    play(.2);
    tap("NextSlotMachineButton");
    EXPECT_FALSE(isShown("NextSlotMachineButton"));
    tap("CloseButton");
    EXPECT_EQ(done, "closed ");
}

TEST_F(CollectionsDialog, RedeemingTakesTheItemsOnceAndPaysTheLevel) {
    PlayerCollections::instance().addResources({{"Resource.Hat", 3}});
    show(CollectionsDialogBox::dialogBoxWithSlotMachineIndex(7, closing));
    tap("RedeemButton");
    play(.4);
    EXPECT_EQ(wallet().chips(), 150000);
    EXPECT_EQ(PlayerCollections::instance().levelForSlotMachine(7), 1);
    EXPECT_EQ(readInt(PlayerCollections::instance().resources(), "Resource.Hat"), 1);
    tap("CollectButton");
    play(2.5);
    EXPECT_EQ(textOf("ChipsLabel"), "Bonus Coins!\n$50,000");
    play(1);
    EXPECT_FALSE(isShown("ChipsLabel"));
    EXPECT_FALSE(isShown("RedeemButton"));
    EXPECT_EQ(done, "");
}

// The award is still shown when the player leaves.
TEST_F(CollectionsDialog, ClosingInTheMiddleOfAnAwardIsTheEnd) {
    PlayerCollections::instance().addResources({{"Resource.Hat", 2}});
    const DialogPtr dialog = CollectionsDialogBox::dialogBoxWithSlotMachineIndex(7, closing);
    show(dialog);
    tap("RedeemButton");
    play(.4);
    tap("CollectButton");
    dialog->closeDialogBox();
    play(5);
    EXPECT_EQ(done, "closed ");
    EXPECT_TRUE(isEmpty());
}
