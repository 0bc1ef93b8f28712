#include "scenes/inbox.h"
#include "data/player_inbox.h"

#include "core/game_controller.h"
#include "data/player_records.h"
#include "engine/seconds_worked.h"
#include "scenes/lobby_fixture.h"

class InboxTest : public LobbyTest {
protected:
    InboxTest() {
        Json items = Json::array();
        for (const char* id : {"7", "8", "9"}) {
            items.push_back({{"id", id},
                             {"action", id == std::string("9") ? "requestCollectionItem" : "gift"},
                             {"cta", "Take " + std::string(id)},
                             {"message", "m"},
                             {"item", {{"imageURL", ""}}},
                             {"from", {{"extID", "fb:../../etc"}}},
                             {"payload", "p"},
                             {"payloadToken", "t"}});
        }
        replies["/ios_inbox"] = compactJson({{"inbox_items", items}});
        replies["/ios_accept_inbox_item"] = R"({"resourcesChanged":{"Resource.CasinoChips":"5000"}})";
        replies["/acceptRequest"] = "{}";
    }
    void openInbox() {
        open<InboxScript>("Inbox");
        play(1);
    }
    std::string rows() {
        play(.2);
        std::string found;
        for (const char* row : {"7", "8", "9"}) {
            if (isShown(std::string("Take ") + row)) found += row;
        }
        return found;
    }
    void take(const char* row) {
        stage.player.tap(std::string("Take ") + row);
        play(.3);
    }
};

TEST_F(InboxTest, AGuestSeesAnEmptyInboxAndAsksForNothing) {
    openInbox();
    EXPECT_TRUE(isShown("EmptyText"));
    EXPECT_EQ(requests("/ios_inbox"), 0);
    stage.player.tap("CloseButton");
    play(.3);
    EXPECT_FALSE(isShown("EmptyText"));
}

TEST_F(InboxTest, EachGiftIsTakenOnceAndGoes) {
    signIn("ann");
    openInbox();
    const double before = wallet().chips();
    EXPECT_EQ(rows(), "789");
    EXPECT_EQ(textOf("InboxCount"), "3");
    take("8");
    EXPECT_EQ(rows(), "79");
    EXPECT_EQ(wallet().chips(), before + 5000);
    take("9");  // a friend's request brings nothing
    EXPECT_EQ(requests("/acceptRequest"), 1);
    EXPECT_EQ(wallet().chips(), before + 5000);
    take("7");
    EXPECT_TRUE(isShown("EmptyText"));
    EXPECT_EQ(wallet().chips(), before + 10000);
    stage.player.tap("CloseButton");  // the last row took its say with it
    play(.3);
    EXPECT_FALSE(isShown("EmptyText"));
}

// A synchronisation that overtakes the reply brings the gift too, and the reply may be lost.
TEST_F(InboxTest, AfterAGiftTheWalletIsTheServers) {
    signIn("ann");
    openInbox();
    Json record = newPlayerRecord(wallet().chips(), {});
    const auto serverGives = [&](double chips) {
        record["chips"] = wallet().chips() + chips;
        replies["/ios_sync"] = compactJson({{"player_data", record}});
    };
    serverGives(5000);
    wallet().sync();
    take("8");
    EXPECT_EQ(wallet().chips(), numberOf(record, "chips"));
    serverGives(5000);
    replies.erase("/ios_accept_inbox_item");
    take("7");
    EXPECT_EQ(wallet().chips(), numberOf(record, "chips"));
}

// Without a network nothing would put it right.
TEST_F(InboxTest, AGiftThatARecordHoldsAlreadyIsNotCountedAgain) {
    signIn("ann");
    openInbox();
    replies["/ios_accept_inbox_item"] = "(no reply)";
    take("7");
    const engine::WebRequest gift = unanswered;
    const Json record = newPlayerRecord(wallet().chips() + 5000, {});
    replies["/ios_sync"] = compactJson({{"player_data", record}});
    wallet().sync();
    play(.2);
    replies.erase("/ios_sync");
    gift.finish(
        {.ok = true, .status = 200, .body = R"({"resourcesChanged":{"Resource.CasinoChips":"5000"}})"});
    play(.2);
    EXPECT_EQ(wallet().chips(), numberOf(record, "chips"));
}

TEST_F(InboxTest, ARefusedGiftStaysForTheNextTime) {
    signIn("ann");
    openInbox();
    const double before = wallet().chips();
    replies.erase("/ios_accept_inbox_item");
    take("7");
    EXPECT_EQ(rows(), "89");
    EXPECT_EQ(wallet().chips(), before);
    stage.player.tap("CloseButton");
    EXPECT_EQ(rows(), "") << "its buttons came back";
    openInbox();
    EXPECT_EQ(rows(), "789");
}

TEST_F(InboxTest, OneThatCannotBeAskedSaysSoAndKeepsWhatItKnows) {
    const std::string inbox = replies["/ios_inbox"];
    replies.erase("/ios_inbox");
    signIn("ann");
    for (const char* name : {"Inbox", "Prefabs/Popups/pfInboxPopup"}) {
        SCOPED_TRACE(name);
        replies.erase("/ios_inbox");
        PlayerInbox::instance().loadInboxItems();
        instantiate(name);
        play(1);
        EXPECT_EQ(isShown("NotAsked"), !rows().empty());
        EXPECT_EQ(isShown("Your inbox cannot be reached.\nPlease try again later."), rows().empty());
        replies["/ios_inbox"] = inbox;
        PlayerInbox::instance().loadInboxItems();
        play(.5);
        EXPECT_EQ(rows(), "789");
        EXPECT_FALSE(isShown("NotAsked"));
        stage.player.tap("CloseButton");
        play(.3);
    }
}

TEST_F(InboxTest, AGiftIsNotSeenByWhoPlaysNext) {
    signIn("ann");
    openInbox();
    replies["/ios_accept_inbox_item"] = "(no reply)";
    take("7");
    const engine::WebRequest gift = unanswered;
    useDocument();
    signIn("bob");
    const double before = wallet().chips();
    ASSERT_TRUE(wallet().haveRemotePlayerData());
    gift.finish(
        {.ok = true, .status = 200, .body = R"({"resourcesChanged":{"Resource.CasinoChips":"5000"}})"});
    EXPECT_EQ(wallet().chips(), before);
}

// The other inbox, over any screen.
TEST_F(InboxTest, ThePopupKeepsARefusedGiftAndCanAlwaysBeLeft) {
    GameController::OpenInbox();
    play(1);
    EXPECT_TRUE(isShown("EmptyText"));  // a guest
    stage.player.tap("CloseButton");
    play(.3);
    signIn("ann");
    const double before = wallet().chips();
    GameController::OpenInbox();
    play(1);
    EXPECT_EQ(rows(), "789");
    take("7");
    EXPECT_EQ(rows(), "89");
    EXPECT_EQ(wallet().chips(), before + 5000);
    replies.erase("/ios_accept_inbox_item");
    take("8");
    EXPECT_EQ(rows(), "89");
    EXPECT_EQ(wallet().chips(), before + 5000);
    stage.player.tap("CloseButton");
    play(.3);
    EXPECT_EQ(rows(), "");
}

TEST_F(InboxTest, AGiftArrivesAlsoAfterTheInboxWasClosed) {
    signIn("ann");
    openInbox();
    const double before = wallet().chips();
    const Vec2 button = engine::screenCentre(*stage.player.find("Take 7"));
    stage.player.press(button);
    stage.player.release(button);
    stage.player.backKey();
    play(1);
    EXPECT_EQ(rows(), "");
    EXPECT_EQ(wallet().chips(), before + 5000);
    EXPECT_EQ(PlayerInbox::instance().inboxItems().size(), 2u);
}

// The reply itself is read on another thread, and here before the clock runs.
TEST_F(InboxTest, ThousandsOfLongMessagesHoldUpNoFrame) {
    Json items = Json::array();
    for (int i = 0; i < 3000; ++i) {
        const std::string id = std::to_string(i);
        items.push_back({{"id", id},
                         {"cta", "Take " + id},
                         {"message", std::string(5000, 'm')},
                         {"from", {{"extID", "fb:" + id}}}});
    }
    replies["/ios_inbox"] = compactJson({{"inbox_items", items}});
    signIn("ann");
    replies["/ios_inbox"] = "(no reply)";
    for (const char* inbox : {"Inbox", "Prefabs/Popups/pfInboxPopup"}) {
        SCOPED_TRACE(inbox);
        instantiate(inbox);
        double longest = 0;
        stage.player.eachFrame = [&, last = secondsWorked()]() mutable {
            longest = std::max(longest, secondsWorked() - last);
            last = secondsWorked();
        };
        play(1);
        for (int i = 0; i < 120; ++i)
            stage.player.wheel(engine::screenCentre(*stage.player.find("Items")), -4);
        EXPECT_FALSE(isShown("Take 500")) << "not before it is scrolled to";
        take("402");
        EXPECT_TRUE(stage.player.canTap("Take 401")) << "the list stays where it was";
        stage.player.eachFrame = nullptr;
        EXPECT_LT(longest, .5) << "all rows at once take five seconds";
        stage.player.tap("CloseButton");
        play(.3);
    }
}
