// Whole starts, from the scene's first frame to the lobby, against the real server.
#include <algorithm>

#include "core/core_templates.h"
#include "core/game_controller.h"
#include "data/game_feeds.h"
#include "data/live_ops.h"
#include "engine/clock.h"
#include "engine/event.h"
#include "engine/node.h"
#include "engine/services.h"
#include "engine/stage.h"
#include "engine/templates.h"
#include "net/game_data_config.h"
#include "net/net_fixture.h"
#include "net/remote_content_loader.h"
#include "net/url_request.h"
#include "scenes/game_manager.h"
#include "scenes/loading_scene.h"
#include "scenes/login_scene.h"

// Starts the game as a player would and keeps what the tests compare: the names of the files asked
// for, the texts of the loading bar and the number of lobbies opened. A test may choose a failing
// path, calls load() and then runs frames until the lobby or a question appears.
class StartUp : public NetTest {
protected:
    StartUp() {
        write("packaged/CommonURL_SwitchDC.json", "{}");
        write("host/prod/content/RemoteConfig.json",
              R"({"machinesToLock":{"classicMachines":[{"id":4}]},"assetCatalogInfo":[{"catalogVersion":3,
                "_MaxSlotMachines":42,"_MaxClassicMachines":1,"URLInfo_Prod":{"URL":"","catalogName":"catalog.json"}}]})");
        // Size and hash are those of "icon", so the file passes its check when it arrives.
        const Json icon = {{"kind", "text"},
                           {"file", "ui/a.txt"},
                           {"size", 4},
                           {"sha256", sha256Hex("icon")},
                           {"labels", {"UI"}}};
        write("host/content/ui/a.txt", "icon");
        write("host/content/catalog.json", compactJson({{"version", 3}, {"assets", {{"icon", icon}}}}));
        // The server asks here how to answer a path. Just the part after the last slash is
        // recorded, "RemoteConfig.json" for example, and a request that is made to fail is
        // recorded as well.
        options.misbehaviour = [this](std::string_view path) {
            const std::lock_guard lock(pathMutex);
            paths.emplace_back(path.substr(path.rfind('/') + 1));
            // An empty `failing` has to be ruled out first, since any path ends with the empty
            // text.
            const bool fails = failing == everything || (!failing.empty() && path.ends_with(failing));
            return fails ? Misbehaviour{failure} : Misbehaviour();
        };
    }

    void registerScenes() {
        registerCoreTemplates();
        registerLoginScene();
        registerLoadingScene();
        // The lobby is only a counter here, so opening it twice can be seen.
        registerTemplate("LobbyScene", [&](Node&, const Json&) { ++lobbies; });
    }

    void load() {
        begin();
        registerScenes();
        add<GameManager>(Node::create("GameManager")).currentLoginMode = LoginMode::Device;
        onMessage<RemoteContentUpdateProgress>(
            listening, [&](const RemoteContentUpdateProgress& now) { steps.push_back(now.Bytes); });
        // Set for a guest too, whose user is null.
        GameDataConfig::instance().fbLoggedInUserData = user;
        if (user) socialService().setToken(SocialToken{"token", user->id, utcNow() + 3600});
        loadScene("Initializer");
    }

    void setFailing(const std::string& path, Misbehaviour::Reply how = Misbehaviour::Reply::Error) {
        // Path and reply change under one lock, so the server does not see a new path with an old
        // reply. The change holds from the next request on, also in the middle of a start.
        const std::lock_guard lock(pathMutex);
        failing = path;
        failure = how;
    }

    void waitForTheLobby() {
        EXPECT_TRUE(runUntil([&] { return lobbies == 1; })) << log;
        // Twenty more frames, in which a second lobby would show itself. As the count must be
        // exactly 1, a test that starts the game again has to set it back to 0 first.
        runUntil([frames = 0]() mutable { return ++frames > 20; });
        EXPECT_EQ(lobbies, 1);
    }

    std::ptrdiff_t positionOf(const std::string& path) const {
        // Finds the first request of that name. One that was never made fails the test, and its
        // position is then the number of all requests.
        const auto found = std::find(paths.begin(), paths.end(), path);
        EXPECT_NE(found, paths.end()) << path;
        return found - paths.begin();
    }

    static constexpr const char* everything = "*";
    Scope listening;
    std::mutex pathMutex;
    std::vector<std::string> paths;
    std::string failing;
    Misbehaviour::Reply failure = Misbehaviour::Reply::Error;
    FacebookUser user;               // none: a guest
    std::vector<std::string> steps;  // the texts of the loading bar
    int lobbies = 0;
};

TEST_F(StartUp, AGuestAsksEachServiceInTurnAndOpensOneLobby) {
    load();
    waitForTheLobby();
    std::vector<std::string> numbered;
    for (const std::string& step : steps) {
        // The bar shows other texts too; only the counts of the steps are compared, and each must
        // come once and in order.
        if (step.ends_with("/7")) numbered.push_back(step);
    }
    EXPECT_EQ(numbered, (std::vector<std::string>{"0/7", "1/7", "2/7", "3/7", "4/7", "5/7", "6/7", "7/7"}));

    // Each of these waits for the answer to the one before; the other two are sent beside them.
    std::ptrdiff_t last = -1;
    // Every position must lie beyond the one before. The search begins at -1, so that the very
    // first request, at 0, passes.
    for (const char* path :
         {"ios_versioned_content", "ios_live_ops_and_news_feed_data",
          "ios_get_current_progressive_jackpot_data", "RemoteConfig.json", "catalog.json", "a.txt"}) {
        EXPECT_GT(positionOf(path), last) << path;
        last = positionOf(path);
    }
    // For these two the order is free; positionOf() just checks that they were asked for.
    positionOf("ios_update_mobile_data");
    positionOf("ios_gen2_slot_machines_data");
    // A guest has no inbox to ask for.
    EXPECT_EQ(std::count(paths.begin(), paths.end(), "ios_inbox"), 0);
}

TEST_F(StartUp, BringsTheLiveEventsOfTheServersCalendar) {
    write("calendar.json", R"([{"days": [1, 28], "name": "unlock", "machines": [4]}])");
    // Named before load(), which starts the server.
    options.calendarFile = folder / "calendar.json";
    load();
    waitForTheLobby();
    const Json* events = GameFeeds::instance().liveOpsEvents();
    ASSERT_TRUE(events);
    EXPECT_EQ(LiveOps::GetMachines(events->front()), std::vector<int>{4});
}

TEST_F(StartUp, GoesOnWithoutLiveEvents) {
    failing = "/ios_live_ops_and_news_feed_data";
    load();
    waitForTheLobby();
    // The failed request still counts as a step done, and no question is put to the player.
    EXPECT_EQ(steps.back(), "7/7");
}

TEST_F(StartUp, AStepThatFailsIsOfferedAgain) {
    for (const char* path : {"/ios_get_current_progressive_jackpot_data", "/RemoteConfig.json", "/a.txt"}) {
        setFailing(path);
        // waitForTheLobby() wants exactly one lobby for each of the three starts.
        lobbies = 0;
        load();
        AutoPlayer player;
        EXPECT_TRUE(runUntil([&] { return player.find("Retry") != nullptr; })) << path;
        EXPECT_EQ(lobbies, 0);
        // The server recovers before the tap, so the repeated step can succeed.
        setFailing("");
        player.tap("Retry");
        waitForTheLobby();
        // Removes the device's folder too; otherwise the next start would find the content that
        // this one had downloaded.
        end();
    }
}

// The feeds are refreshed every few minutes, also while the player is asked.
TEST_F(StartUp, OneRetryAtATimeAndNoneOnceTheStepHasSucceeded) {
    setFailing("/ios_get_current_progressive_jackpot_data");
    load();
    AutoPlayer player;
    EXPECT_TRUE(runUntil([&] { return player.find("Retry") != nullptr; }));
    const auto refresh = [this] {
        bool isOver = false;
        // Ends both subscriptions when the lambda returns, as they refer to a local variable.
        Scope here;
        GameFeeds::progressiveJackpotDataFailed.subscribe(here, [&] { isOver = true; });
        GameFeeds::progressiveJackpotDataUpdated.subscribe(here, [&] { isOver = true; });
        GameFeeds::instance().updateProgressiveJackpotData();
        EXPECT_TRUE(runUntil([&] { return isOver; }));
    };
    // Each failure could ask the player again, on top of the question that is already there.
    for (int i = 0; i < 3; ++i) refresh();
    setFailing("");
    // This refresh succeeds while the question is open. Without a tap, the start must go on and
    // take the question away.
    refresh();
    waitForTheLobby();
    EXPECT_FALSE(player.find("Retry"));
}

// A page comes back, whatever is asked for. None of that is a crash of the game.
TEST_F(StartUp, ALoginPageOfAHotelIsNoCrash) {
    load();
    waitForTheLobby();
    // Only now, with the lobby open, does each request get a page of HTML, so the feeds, the sync
    // and the inbox all have to cope with text that is no JSON.
    setFailing(everything, Misbehaviour::Reply::HtmlPage);
    GameFeeds& feeds = GameFeeds::instance();
    feeds.updateLiveOpsData();
    feeds.updateGen2SlotMachinesData();
    feeds.updateProgressiveJackpotData();
    feeds.getSaleData();
    PlayerData::instance().sync();
    PlayerData::instance().loadInboxItems();
    // Lets a hundred frames pass for the answers to arrive.
    runUntil([frames = 0]() mutable { return ++frames > 100; });
    GameController::ResetGame();
    loadScene("Initializer");
    // A start under these conditions ends in a recorded failure, not in a lobby.
    EXPECT_TRUE(runUntil([] { return GameManager::instance()->startFailure.has_value(); }));
    const std::string reports = readFile(engine::dataFolder() + "crashes.log");
    // At least one harmless report must be there. Without this check an empty log would pass the
    // next one as well.
    EXPECT_NE(reports.find("\"fatal\":false"), std::string::npos);
    EXPECT_EQ(reports.find("\"fatal\":true"), std::string::npos) << reports;
}

TEST_F(StartUp, AFullDeviceIsNotTakenForALostConnection) {
    // The failing request looks like a lost connection, but the question must name the full disk
    // as the reason.
    setFailing("/a.txt");
    load();
    engine::setDiskFull(true);
    AutoPlayer player;
    EXPECT_TRUE(runUntil([&] { return player.find("Retry") != nullptr; }));
    EXPECT_TRUE(player.find("Your Device Is Full!"));
    setFailing("");
    // Nothing here frees the disk; that the server answers again has to be enough for the lobby.
    player.tap("Retry");
    waitForTheLobby();
}

// A wrong address in the configuration would else last until the game is ended.
TEST_F(StartUp, RetryAsksForTheConfigurationAnew) {
    setFailing("/catalog.json");
    load();
    AutoPlayer player;
    EXPECT_TRUE(runUntil([&] { return player.find("Retry") != nullptr; }));
    setFailing("");
    player.tap("Retry");
    waitForTheLobby();
    // Once by the start and once by the retry, although it was the catalogue, a later request,
    // that failed.
    EXPECT_EQ(std::count(paths.begin(), paths.end(), "RemoteConfig.json"), 2);
}

TEST_F(StartUp, AnEmptyConfigurationChangesNothing) {
    load();
    waitForTheLobby();
    // The document is valid JSON but holds nothing. The second start runs on the same engine, so
    // the 42 stored by the first must still be there afterwards.
    write("host/prod/content/RemoteConfig.json", "null");
    lobbies = 0;
    GameController::ResetGame();
    loadScene("Initializer");
    waitForTheLobby();
    EXPECT_EQ(engine::settings().getInt("MAX_SLOT_MACHINES_KEY"), 42);
}

TEST_F(StartUp, TheConfigurationSaysWhereTheTermsAreAndWhoHelps) {
    const std::string file = "host/prod/content/RemoteConfig.json";
    const std::string without = readFile((folder / file).string());
    Json config = parseObject(without);
    config["privacyPage"] = "https://example.com/privacy";
    config["supportAddress"] = "help@example.com";
    write(file, compactJson(config));
    begin();
    registerScenes();
    // The login scene comes before any loading, so it has to fetch the configuration by itself to
    // know these addresses.
    loadScene("Login");  // asks for consent
    const auto stored = [](const char* key) { return engine::settings().getText(key); };
    EXPECT_TRUE(runUntil([&] { return stored("privacyPage") == "https://example.com/privacy"; }));
    EXPECT_EQ(stored("supportAddress"), "help@example.com");
    write(file, without);
    loadScene("Initializer");
    waitForTheLobby();
    // A key that has gone from the configuration is cleared on the next start and does not keep
    // its old value.
    EXPECT_EQ(stored("supportAddress"), "");
}

TEST_F(StartUp, TheLobbysContentComesWhileTheFirstScreenIsRead) {
    const auto timesAsked = [this](const char* file) {
        // The server may add a path while the test is counting them.
        const std::lock_guard lock(pathMutex);
        return std::count(paths.begin(), paths.end(), file);
    };
    begin();
    registerScenes();
    loadScene("Login");
    // The login scene is still the one loaded, so this request is made ahead of the start proper.
    EXPECT_TRUE(runUntil([&] { return timesAsked("a.txt") == 1; }));
    loadScene("Initializer");
    waitForTheLobby();
    // The start then uses what has already come, and asks for neither the file nor its catalogue
    // again.
    EXPECT_EQ(timesAsked("a.txt"), 1);
    EXPECT_EQ(timesAsked("catalog.json"), 1);
}

TEST_F(StartUp, AMachineWithoutAPictureDoesNotKeepTheLobbyAway) {
    // The catalogue still lists the file, but the host no longer has it. Unlike the error for the
    // same file that brings up Retry, this must not hold up the start.
    std::filesystem::remove(folder / "host/content/ui/a.txt");
    load();
    waitForTheLobby();
}

// The wallet on the device and the server's record of it are one number, whatever the network does.
class SignedIn : public StartUp {
protected:
    // With a user set, load() also gives a token, and the start runs as this player instead of a
    // guest.
    SignedIn() {
        user = std::make_shared<FacebookUserData>();
        user->id = "ann";
        user->extID = "fb:ann";
    }
    // The configuration is global, so the player would otherwise stay signed in for later tests.
    ~SignedIn() override { GameDataConfig::instance().fbLoggedInUserData.reset(); }

    // Sends what is left, until nothing is.
    void synchronise() {
        PlayerData& player = PlayerData::instance();
        // A sync that fails ends as well, so with the network cut the rounds run out and the
        // change stays on the device.
        for (int i = 0; i < 3; ++i) {
            player.sync();
            EXPECT_TRUE(runUntil([&] { return !player.isSyncing(); }));
        }
    }
    double serverChips() const { return server->playerRecord("fb:ann").at("chips"); }
};

TEST_F(SignedIn, DeviceAndServerAgreeOnTheWallet) {
    load();
    waitForTheLobby();
    synchronise();
    PlayerData& player = PlayerData::instance();
    EXPECT_EQ(player.chips(), 102000);  // what a new player gets, and the bonus for signing in
    EXPECT_EQ(serverChips(), 102000);

    // The bet takes 500 and the payout gives 1500, so the device goes from 102000 to 103000. While
    // the sync fails, the server stays at 102000.
    player.deductBet(500, 41);
    player.addPayout(1500, false, 41);
    setFailing("/ios_sync");
    synchronise();
    EXPECT_EQ(player.chips(), 103000);
    EXPECT_EQ(serverChips(), 102000);
    setFailing("");
    synchronise();
    EXPECT_EQ(player.chips(), 103000);
    EXPECT_EQ(serverChips(), 103000);

    player.addChips(10);
    setFailing("/ios_sync", Misbehaviour::Reply::Lost);  // it arrives, and nobody tells
    synchronise();
    // Several rounds were sent without an answer, and the 10 chips still count once.
    EXPECT_EQ(serverChips(), 103010);
    // The device does not know that the 10 arrived. Taking them back must end at 103000 on both
    // sides; if the earlier change counted again, the server would be left with 103010.
    player.addChips(-10);
    setFailing("");
    synchronise();
    EXPECT_EQ(player.chips(), 103000);
    EXPECT_EQ(serverChips(), 103000);

    ASSERT_EQ(player.inboxItems().size(), 1u);
    const Json gift = player.inboxItems()[0];
    const std::string answer =
        resultOf(URLRequest::acceptInboxItemForPlayerWithToken(player.remotePlayerToken(), "x", gift));
    // The device adds the gift from the answer and then synchronises, and the 5000 must still
    // count once: 103000 becomes 108000 on both sides.
    player.awardResources(readObject(parseObject(answer), "resourcesChanged"));
    synchronise();
    EXPECT_EQ(player.chips(), 108000);
    EXPECT_EQ(serverChips(), 108000);

    // The device's folder is gone but the server keeps its record, so the 108000 can come only
    // from there, and no second welcome bonus may be added.
    end();  // and then a new telephone
    lobbies = 0;
    load();
    waitForTheLobby();
    synchronise();
    EXPECT_EQ(PlayerData::instance().chips(), 108000);
    EXPECT_EQ(serverChips(), 108000);
}

// The answer to a bet may come long after its player has left for the login.
TEST_F(SignedIn, TheLobbyWaitsForItsPlayerWhateverJackpotsAreHeardOfBefore) {
    load();
    // Stops at the moment when the player's data has been asked for and the start is still waiting
    // for it.
    EXPECT_TRUE(runUntil([this] {
        const std::lock_guard lock(pathMutex);
        return std::ranges::count(paths, "ios_content") == 1;
    }));
    // Raised by hand, like an answer to an old bet. It must not be taken for the jackpot step of
    // this start.
    GameFeeds::progressiveJackpotDataUpdated.raise();
    waitForTheLobby();
    // The start made its own request for the jackpots, and made it before going on to the
    // configuration.
    EXPECT_LT(positionOf("ios_get_current_progressive_jackpot_data"), positionOf("RemoteConfig.json"));
}

// What is bought then belongs to the guest, and what the player had bought waits for the player.
TEST_F(SignedIn, WhomTheServerDoesNotKnowIsAGuest) {
    // The player is signed in on the device, but the server's answer about them is empty.
    setFailing("/ios_content", Misbehaviour::Reply::Empty);
    load();
    waitForTheLobby();
    EXPECT_EQ(PlayerIdentity::instance().facebookIdent(), "");
}
