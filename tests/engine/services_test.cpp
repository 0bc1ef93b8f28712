#include "engine/services.h"

#include <signal.h>
#include <sys/wait.h>

#include "base/number_text.h"
#include "engine/event.h"
#include "engine/stage.h"
#include "engine/stand_ins.h"
#include "outside_fixture.h"

using namespace engine;

namespace {

struct Listener : StoreListener {
    void onInitialized(std::vector<StoreProduct> all) override { products = std::move(all); }
    void onInitializeFailed(std::string reason) override { failures.push_back(reason); }
    PurchaseAnswer onPurchase(StoreProduct product) override {
        delivered.push_back(std::move(product));
        return answer;
    }
    void onPurchaseFailed(StoreProduct product, PurchaseFailure reason) override {
        failures.push_back(product.id + std::to_string(static_cast<int>(reason)));
    }
    std::vector<StoreProduct> products, delivered;
    std::vector<std::string> failures;
    PurchaseAnswer answer = PurchaseAnswer::complete;
};

std::string failed(PurchaseFailure reason) { return "pack" + std::to_string(static_cast<int>(reason)); }

class StoreTest : public OutsideTest {
protected:
    StoreTest() { open(); }
    ~StoreTest() override { setPurchaseQuestion(nullptr); }
    void open(const char* server = "127.0.0.1:8443") {
        start();
        settings().setText("serverHost", server);
        setPurchaseQuestion([this](const StoreProduct&, std::function<void(bool)> reply) {
            ++questions;
            if (agrees) reply(*agrees);
        });
        storeService().initialise({{.id = "pack", .price = 4.99}}, &listener);
        for (int i = 0; i < 4; ++i) frame();
    }
    void buy() {
        storeService().buy("pack", "Ann");
        for (int i = 0; i < 4; ++i) frame();
    }
    Listener listener;
    std::optional<bool> agrees = true;
    int questions = 0;
};

}  // namespace

TEST_F(StoreTest, APurchaseIsAskedForAndComesWithAReceiptThatHolds) {
    ASSERT_EQ(listener.products.size(), 1u);
    EXPECT_EQ(listener.products[0].priceText, "$4.99");
    buy();
    ASSERT_EQ(listener.delivered.size(), 1u);
    EXPECT_EQ(questions, 1);
    const StoreProduct bought = listener.delivered[0];
    EXPECT_TRUE(storeService().isReceiptValid(bought));
    std::string changed = bought.receipt;
    changed.replace(changed.find("pack"), 4, "sack");
    for (const std::string& forged : {changed, std::string(), std::string("{}"), std::string("[")}) {
        StoreProduct product = bought;
        product.receipt = forged;
        EXPECT_FALSE(storeService().isReceiptValid(product)) << forged;
    }
    for (const auto field : {&StoreProduct::id, &StoreProduct::transactionId, &StoreProduct::buyer}) {
        StoreProduct other = bought;
        other.*field = "another";
        EXPECT_FALSE(storeService().isReceiptValid(other)) << "a receipt pays for one thing only";
    }
    open();
    EXPECT_EQ(listener.delivered.size(), 1u) << "what was booked does not come again";
}

TEST_F(StoreTest, APurchaseThatWasNotBookedComesAgain) {
    listener.answer = PurchaseAnswer::pending;
    buy();
    open("games.example:8443");
    EXPECT_EQ(listener.delivered.size(), 1u) << "there this store is closed";
    open();
    ASSERT_EQ(listener.delivered.size(), 2u);
    EXPECT_EQ(listener.delivered[0].transactionId, listener.delivered[1].transactionId);
    EXPECT_TRUE(storeService().isReceiptValid(listener.delivered[1]));
    storeService().confirm(listener.delivered[1]);
    open();
    EXPECT_EQ(listener.delivered.size(), 2u);
}

TEST_F(StoreTest, WithoutAYesNothingIsBought) {
    agrees = false;
    buy();
    agrees.reset();  // the question is closed without an answer
    buy();
    EXPECT_EQ(listener.failures, std::vector<std::string>(2, failed(PurchaseFailure::UserCancelled)));
    settings().setText("serverHost", "games.example:8443");
    agrees = true;
    buy();
    settings().setText("serverHost", "127.0.0.1:8443");
    setPurchaseQuestion(nullptr);
    buy();
    EXPECT_EQ(listener.failures.size(), 4u);
    EXPECT_EQ(listener.failures.back(), failed(PurchaseFailure::PurchasingUnavailable));
    EXPECT_EQ(questions, 2);
    EXPECT_TRUE(listener.delivered.empty());
}

TEST_F(StoreTest, NothingIsSoldThatCannotBeNoted) {
    for (const char* file : {"secrets.json", "purchases.json"}) {
        std::filesystem::create_directory(dataFolder() + file);  // nothing can be written there
        buy();
        std::filesystem::remove(dataFolder() + file);
    }
    EXPECT_EQ(listener.failures, std::vector<std::string>(2, failed(PurchaseFailure::Unknown)));
    EXPECT_TRUE(listener.delivered.empty());
}

class ReportsTest : public OutsideTest {
protected:
    ReportsTest() { start(); }
};

TEST_F(ReportsTest, EventsAndCrashesAreKeptWithoutSecrets) {
    analyticsService().initialise("0123456789abcdef");
    analyticsService().event("DailyBonus", {{"response", R"({"bonus":5000,"token":"hush1"})"}});
    crashService().breadcrumb("GET https://localhost/rest/ios_sync?token=hush2 failed");
    crashService().customKey("accessToken", "accessToken=hush3");
    guarded("test", [] { throw std::runtime_error("bad reply from https://localhost/a?b=hush4"); });
    const std::string events = readFile(dataFolder() + "analytics.log");
    const std::string crashes = readFile(dataFolder() + "crashes.log");
    EXPECT_NE(events.find("5000"), std::string::npos);
    EXPECT_NE(crashes.find("bad reply from https://localhost/a"), std::string::npos);
    EXPECT_NE(crashes.find("/rest/ios_sync"), std::string::npos);
    EXPECT_EQ((events + crashes).find("hush"), std::string::npos) << events << crashes;
    EXPECT_EQ(events.find("0123456789abcdef"), std::string::npos);
    EXPECT_EQ(takeAnalyticsEvents(), std::vector<std::string>{"DailyBonus"});
}

// A page in place of an answer is no crash, however often it comes.
TEST_F(ReportsTest, OnlyWhatLeavesAHandlerIsFatal) {
    const auto fail = [] { throw std::runtime_error("oops"); };
    guarded("reading", fail);
    deliver([fail] { guarded("reading", fail); });
    frame();
    Event<> tapped;
    Scope here;
    tapped.subscribe(here, fail);
    tapped.raise();
    deliver(fail);
    frame();
    std::string fatal;
    for (const std::string& line : split(readFile(dataFolder() + "crashes.log"), '\n'))
        if (!line.empty()) fatal += readBool(parseObject(line), "fatal") ? '1' : '0';
    EXPECT_EQ(fatal, "0011");
}

TEST_F(ReportsTest, SessionsLastAsLongAsTheGameIsSeen) {
    analyticsService().initialise("");
    AutoPlayer player;
    player.pauseApp();
    player.resumeApp();
    const std::string log = dataFolder() + "analytics.log";
    engine.reset();
    std::string sessions;
    for (const std::string& line : split(readFile(log), '\n'))
        if (!line.empty()) sessions += readText(parseObject(line), "session") + " ";
    EXPECT_EQ(sessions, "begins ends begins ends ");
}

TEST_F(ReportsTest, ACrashLeavesAReport) {
    const pid_t child = fork();
    if (child == 0) {
        signal(SIGSEGV, SIG_DFL);
        watchForCrashes();
        crashService().breadcrumb("opening \"machine 41\"");
        raise(SIGSEGV);
        _exit(0);
    }
    int status = 0;
    waitpid(child, &status, 0);
    EXPECT_TRUE(WIFSIGNALED(status)) << "the crash took its course";
    const Json report = parseObject(readFile(dataFolder() + "crashes.log"));
    EXPECT_EQ(readText(report, "error"), "crash, signal 11");
    EXPECT_EQ(report.at("breadcrumbs").at(0), "opening  machine 41 ");
}

TEST_F(ReportsTest, OnlyANamedPlayerCanSignIn) {
    SocialService& social = socialService();
    int answers = 0;
    std::vector<bool> results;
    const auto logIn = [&] {
        social.logIn({}, [&](bool ok, const std::string&) { results.push_back(ok); });
        frame();
    };
    social.initialise([&] { ++answers; }, {});
    EXPECT_EQ(answers, 0);
    frame();
    EXPECT_TRUE(answers == 1 && social.isInitialised() && !social.isOffered());
    logIn();
    EXPECT_FALSE(social.isLoggedIn());
    settings().setText("playerName", "../ann");  // would become part of an address
    logIn();
    settings().setText("playerName", "ann");
    EXPECT_TRUE(social.isOffered());
    logIn();
    EXPECT_EQ(results, (std::vector<bool>{false, false, true}));
    ASSERT_TRUE(social.token());
    EXPECT_EQ(social.token()->userId, "ann");
    std::string name;
    social.query("me?fields=id, name", [&](const Json* me) { name = me ? readText(*me, "name") : "none"; });
    frame();
    EXPECT_EQ(name, "ann");
}
