// What the outside was told of is still known after a power cut.
#include <mutex>
#include <thread>

#include "core/game_controller.h"
#include "data/data_links.h"
#include "data/player.h"
#include "engine/services.h"
#include "engine/stage.h"
#include "net/iap_manager.h"
#include "net/net_fixture.h"
#include "net/store_manager.h"
#include "net/url_request.h"
#include "scenes/buy_chips_popup.h"

namespace {

// The disk has what was forced to it, and what the system happened to write before by itself.
class PowerCutTest : public NetTest {
protected:
    PowerCutTest() {
        // Runs whenever the device's disk is forced. It notes what the server knew at that moment
        // and on which thread the forcing ran, then copies the device's folder to "disk", the
        // state that a power cut goes back to.
        force = [this](const std::string&) {
            chipsAtServer.push_back(serversChips());
            wasFrameHeldUp = std::this_thread::get_id() == mainThread;
            writeBack();
        };
    }
    // The links and the purchase question are global and would outlive the test.
    ~PowerCutTest() override {
        dataLinks() = {};
        setPurchaseQuestion(nullptr);
    }

    void writeBack() {
        const std::lock_guard lock(mutex);
        std::filesystem::remove_all(folder / "disk");
        std::filesystem::copy(folder / "device", folder / "disk");
    }
    void cutPower() {
        const std::lock_guard lock(mutex);
        // The game is taken down first, so whatever it still writes on its way out is removed with
        // the device's folder. The new engine finds just the last copy, while the server runs on
        // with all it has heard.
        PlayerData::Reset();
        GameData::Reset();
        engine.reset();
        std::filesystem::remove_all(folder / "device");
        std::filesystem::copy(folder / "disk", folder / "device");
        startDevice();
    }

    // Read from the server's own record, so it shows what really arrived and not what the device
    // believes.
    double serversChips() const {
        const Json record = server->playerRecord("fb:ann");
        return readDouble(record, "chips", 0);
    }
    PlayerData& player() { return PlayerData::instance(); }
    void signIn() {
        const auto user = std::make_shared<FacebookUserData>();
        user->id = "ann", user->extID = "fb:ann";
        dataLinks().signedInUser = [user] { return user; };
        socialService().setToken(SocialToken{"t", "ann", 0});
        Player::instance().onFacebookSignedInWithIdent("fb:ann", "", "", "", "", "", "");
        // Having the player's data is not enough: a sync still running would mix its forcing of
        // the disk with those that a test counts.
        ASSERT_TRUE(runUntil([this] { return player().haveRemotePlayerData() && !player().isSyncing(); }));
    }

    std::mutex mutex;
    const std::thread::id mainThread = std::this_thread::get_id();
    // Set anew by each forcing, so it tells of the last one.
    bool wasFrameHeldUp = false;
    std::vector<double> chipsAtServer;  // each time that the disk was forced
};

}  // namespace

TEST_F(PowerCutTest, ChangesThatTheServerHasCountOnce) {
    begin();
    signIn();
    const double before = player().chips();
    player().addChips(500);
    player().save();
    writeBack();
    // Forgets the forcings that belong to signing in.
    chipsAtServer.clear();
    player().sync();
    ASSERT_TRUE(runUntil([this] { return !player().isSyncing(); }));
    EXPECT_EQ(chipsAtServer, std::vector<double>{before}) << "forced once, before the server heard of it";
    EXPECT_FALSE(wasFrameHeldUp);
    EXPECT_EQ(serversChips(), before + 500);
    // The disk goes back to the forcing before the request, so the device no longer knows that the
    // server took the 500. Sending them again must not give before + 1000.
    cutPower();
    signIn();
    EXPECT_EQ(player().chips(), before + 500);
    EXPECT_EQ(serversChips(), before + 500);
}

TEST_F(PowerCutTest, AGrantedBonusIsClaimedAgainUnderItsNumber) {
    Misbehaviour plan;
    // The plan is captured by reference, so a later change of its reply holds for the requests
    // that follow.
    options.misbehaviour = [&](std::string_view) { return plan; };
    begin();
    signIn();
    writeBack();
    // The server gets the claim and grants it, but the device hears only of a failure.
    plan.reply = Misbehaviour::Reply::Lost;
    EXPECT_EQ(resultOf(URLRequest::claimDailyBonus()), URLRequest::FAILED_MSG);
    plan.reply = Misbehaviour::Reply::AsItShould;
    cutPower();
    signIn();
    // The bonus is already granted, yet the repeated claim must be answered with it and not be
    // turned away.
    EXPECT_TRUE(parseObject(resultOf(URLRequest::claimDailyBonus())).contains("bonus"));
}

TEST_F(PowerCutTest, ABoughtPackStaysAndComesOnce) {
    begin();
    setPurchaseQuestion([](const StoreProduct&, const std::function<void(bool)>& answer) { answer(true); });
    // One start of the shop, used before and after the cut. It hands purchases that the store
    // still holds to creditEarlierPurchase(), so a pack not yet let go of would be credited here.
    const auto open = [&] {
        GameData::instance().useDocument(
            {{"initialChips", 1000}, {"newMobileEconomySKUTable", {{"pack", {100, 50, 150, 4.99, 9.99}}}}});
        GameStore& store = GameStore::instance();
        store.LoadIAP();
        store.storeManager = std::make_shared<StoreManager>();
        store.storeManager->listener().OnRestorePurchaseSuccess = [](const ProductData& product,
                                                                     const std::string& transactionID) {
            return creditEarlierPurchase(product.productID, transactionID);
        };
        store.storeManager->Load({{.productID = "pack"}});
        player().save();
        for (int frame = 0; frame < 5; ++frame) engine->step(.01);
    };
    open();
    writeBack();
    buyChipPack("pack", {}, [] {});
    const std::string store = dataFolder() + "purchases.json";  // it lets go of what is in the wallet
    ASSERT_TRUE(runUntil([&] { return fileExists(store) && readFile(store) == "[]"; }));
    // The 1000 chips of a new wallet and the 150 of the pack. After the cut, 1000 would mean that
    // the pack was lost and 1300 that it came twice.
    EXPECT_EQ(player().chips(), 1150);
    cutPower();
    open();
    EXPECT_EQ(player().chips(), 1150);
}

// A game in the background may never come back.
TEST_F(PowerCutTest, APausedGameHasToldTheServer) {
    begin();
    add<GameController>(Node::create("Controller"));
    engine->step(.01);
    signIn();
    const double before = serversChips();
    player().addChips(500);
    // Nobody calls sync() here: the pause itself must send the 500.
    AutoPlayer().pauseApp();
    EXPECT_TRUE(runUntil([&] { return serversChips() == before + 500; }));
}
