#include "scenes/lobby_fixture.h"

#include <algorithm>

#include "base/cipher.h"
#include "core/common.h"
#include "core/game_controller.h"
#include "data/game_data.h"
#include "data/live_ops.h"
#include "data/player.h"
#include "data/player_data.h"
#include "engine/storage.h"
#include "engine/web.h"
#include "engine/widgets.h"
#include "game/session.h"
#include "net/game_data_config.h"
#include "scenes/game_manager.h"
#include "scenes/lobby_template.h"
#include "scenes/purchase_question.h"

namespace {

class ScriptedWeb : public WebTransport {
public:
    ScriptedWeb(std::map<std::string, std::string>& replies, std::vector<std::string>& asked,
                WebRequest& unanswered)
        : replies_(replies), asked_(asked), unanswered_(unanswered) {}
    WebRequest send(WebCall call) override {
        asked_.push_back(call.url);
        WebReply reply{.error = "nobody there"};
        for (const auto& [path, body] : replies_) {
            if (call.url.ends_with(path)) reply = {.ok = true, .status = 200, .body = body};
        }
        WebRequest request;
        if (reply.body == "(no reply)") return unanswered_ = request;
        deliver([request, reply] { request.finish(reply); });
        return request;
    }

private:
    std::map<std::string, std::string>& replies_;
    std::vector<std::string>& asked_;
    WebRequest& unanswered_;
};

Json wedges(double first) {
    Json rows = Json::array();
    for (int i = 0; i < 24; ++i) rows.push_back({1, first + i * 10});
    return rows;
}

Json sampleDocument() {
    return {{"initialChips", 100000},
            {"minPlayerLevel", 1},
            {"playerLevels",
             {{{"requiredXP", 0}, {"maxBetIndex", 3}}, {{"requiredXP", 5000}, {"maxBetIndex", 4}}}},
            {"playerBets", {1, 2, 5}},
            {"payLines", {{1, 1, 1, 1, 1}}},
            {"slotMachineConstants", {{"bonusWheelSuperInterval", 4}}},
            {"bonusWheelWedges", wedges(500)},
            {"bonusWheelSuperWedges", wedges(5000)},
            {"superSpinSKU", "superspin"},
            {"newMobileEconomySKUTable",
             {{"pack1", {100000, 50, 150000, 4.99, 9.99}}, {"pack2", {3e9, 0, 3e9, 99.99, 0}}}},
            {"newMobileEconomyBuyPageData",
             {{"saleName", "default"}, {"skus", {"pack1", "pack2"}}, {"defaultSku", "pack1"}}},
            {"slotMachines", Json::object()}};
}

}  // namespace

LobbyTest::LobbyTest()
    : document(sampleDocument()), stage({.web = std::make_unique<ScriptedWeb>(replies, asked, unanswered)}) {
    registerGame();
    registerLobby();  // anew: the tests of the start put a counter in its place
    settings().setText("serverHost", "127.0.0.1:1");
    settings().setInt("MAX_CLASSIC_SLOT_MACHINES_KEY", 3);
    settings().setInt("MAX_SLOT_MACHINES_KEY", 8);
    openLocalStore();
    add<GameManager>(Node::create("Services")).currentLoginMode = LoginMode::Device;
    GameManager::instance()->buyChipsPopup = Template{"BuyChipsPopup"};
    add<GameController>(Node::create("Controller"));
    useDocument();
    stage.player.frames(3);
    asked.clear();
}

LobbyTest::~LobbyTest() {
    GameController::ResetGame();
    PlayerData::Reset();
    GameData::Reset();
    GameDataConfig::instance().fbLoggedInUserData.reset();
    setPurchaseQuestion(nullptr);
}

void LobbyTest::useDocument() {
    GameData::instance().useDocument(document);
    PlayerData::Reset();  // its rows follow the machines when it is read
}

void LobbyTest::signIn(const std::string& name) {
    auto user = std::make_shared<FacebookUserData>();
    user->id = user->name = name;
    user->extID = "fb:" + name;
    user->remotePlayerToken = user->extID;
    GameDataConfig::instance().fbLoggedInUserData = user;
    GameController::instance()->fbUserData = user;
    GameManager::instance()->currentLoginMode = LoginMode::Facebook;
    socialService().setToken(SocialToken{"secret", name, 2e9});
    replies["/ios_content"] = compactJson({{"token", user->extID},
                                           {"FBConnectBonusChipsAward", 0},
                                           {"player_data", R"({"chips":100000,"XP":0})"},
                                           {"game_data", Encryption().packDocument(compactJson(document))},
                                           {"mobileID", ""}});
    Player::instance().onFacebookSignedInWithIdent(user->extID, name, "", "", "secret", "", "");
    play(.3);
}

void LobbyTest::beginEvent(const char* name, const Json& more) {
    constexpr double never = 4102444800;
    Json event = {{"name", name}, {"start", 0}, {"end", never}};
    event.update(more);
    replies["/ios_live_ops_and_news_feed_data"] =
        compactJson({{"live_ops_events", Json::array({std::move(event)})}});
    GameFeeds::instance().updateLiveOpsData();
    play(.2);
}

void LobbyTest::beginSale(const std::vector<int>& machines, Json more) {
    more.update({{"_id", "PRESERVES"}, {"unlockMachine", true}, {"machines", machines}});
    beginEvent("sale", more);
}

void LobbyTest::openLobby() {
    instantiate("LobbyScene");
    play(1);
}

std::string LobbyTest::textOf(const std::string& name) {
    const Node* node = stage.player.find(name);
    const Text* text = node ? getBelow<Text>(*node) : nullptr;
    return text ? text->text() : "(none)";
}

int LobbyTest::requests(const std::string& path) const {
    return static_cast<int>(
        std::ranges::count_if(asked, [&](const std::string& url) { return url.ends_with(path); }));
}
