#include "net/url_request.h"

#include "data/data_links.h"
#include "data/player_files.h"
#include "engine/graphics.h"
#include "engine/node.h"
#include "net/net_fixture.h"

namespace {

using Reply = Misbehaviour::Reply;

// Keeps what is sent and answers nothing.
class Recorder : public WebTransport {
public:
    explicit Recorder(std::vector<WebCall>& calls) : calls_(calls) {}
    WebRequest send(WebCall call) override {
        calls_.push_back(std::move(call));
        return {};
    }

private:
    std::vector<WebCall>& calls_;
};

std::string names(const FormFields& fields) {
    std::string all;
    for (const auto& [name, value] : fields) all += name + " ";
    return all;
}

std::string keysOfBody(const WebCall& call) {
    if (call.fields.empty() || call.fields.back().first != "data") return "none";
    std::string keys;
    const Json body = parseObject(Encryption().decipherRequest(call.fields.back().second));
    for (const auto& [key, value] : body.items()) keys += key + " ";
    return keys;
}

}  // namespace

TEST_F(NetTest, RequestsCarryTheirFieldsAndKeysInOrder) {
    std::vector<WebCall> calls;
    begin(std::make_unique<Recorder>(calls));
    const Json record = {{"a b", "c d"}}, item = {{"id", "7"}, {"payload", "p"}, {"payloadToken", "q"}};
    const std::string device = "deviceType osType clientVersion mobileID ";
    struct Case {
        std::function<void()> send;
        std::string path, fields, body;
    };
    for (const auto& [send, path, fields, body] :
         {Case{[] { URLRequest::getGameDataWithDelegate(); }, "ia/ios_versioned_content", "data ",
               "mobileData " + device},
          {[] { URLRequest::getLiveOpsDataWithDelegate(); }, "ia/ios_live_ops_and_news_feed_data", "data ",
           device},
          {[&] { URLRequest::getPlayerAndGameDataForIdent("fb:1", record, record, true, false); },
           "rest/ios_content", "token data ",
           "playerData playerDeltas firstSync requestFBConnectBonus mobileData " + device},
          {[&] { URLRequest::acceptInboxItemForPlayerWithToken("fb:1", "x", item); },
           "rest/ios_accept_inbox_item", "token data ", "accessToken rid payload payloadToken " + device},
          {[] { URLRequest::acceptRequest("fb:1", "7", "p", "q"); }, "rest/acceptRequest",
           "token rid payload payloadToken ", "none"},
          {[] { URLRequest::claimFriendBarGift("fb:1", "fb:2", "fb:1", "t"); }, "rest/claimFriendBarGift",
           "token posterID toExtID payload ", "none"},
          {[] { URLRequest::updateMegaProgressiveJackpotForSlotMachine(41, "", 100); },
           "ia/ios_update_mega_progressive_jackpot", "data ", "slotMachineID bet IDFA " + device},
          {[] { URLRequest::updateMegaProgressiveJackpotForSlotMachine(41, "fb:1", 100); },
           "rest/ios_update_mega_progressive_jackpot", "token data ", "slotMachineID bet " + device},
          {[] { URLRequest::updateProgressiveJackpotForSlotMachine(0, 3, ""); },
           "ia/ios_update_progressive_jackpot", "data ", "slotMachineID deltaSpins " + device}}) {
        calls.clear();
        send();
        ASSERT_EQ(calls.size(), 1u) << path;
        EXPECT_EQ(calls[0].url, "https://" + server->host() + "/corvel/" + path);
        EXPECT_EQ(names(calls[0].fields), fields) << path;
        EXPECT_EQ(keysOfBody(calls[0]), body) << path;
    }
}

TEST_F(NetTest, TheKeyOfTheGamesOwnServerGoesNowhereElse) {
    options.key = "right";
    begin();
    const auto isAnswered = [this] {
        return resultOf(URLRequest::getLiveOpsDataWithDelegate()) != "FAILED_MSG";
    };
    EXPECT_FALSE(isAnswered());
    URLRequest::setServerKey(server->host(), "right");
    EXPECT_TRUE(isAnswered());

    std::vector<WebCall> calls;
    end();
    begin(std::make_unique<Recorder>(calls));  // another server, at another port
    URLRequest::getLiveOpsDataWithDelegate();
    ASSERT_EQ(calls.size(), 1u);
    for (const auto& [name, value] : calls[0].headers) EXPECT_NE(value, "right") << name;
}

// A server that grants a bonus once hears the same number until the player has it.
TEST_F(NetTest, AClaimWithoutReplyIsGrantedWhenItIsRepeated) {
    options.promoCodes = {{"WELCOME", 700}};
    Misbehaviour plan;
    options.misbehaviour = [&](std::string_view) { return plan; };
    begin();
    const Json none = Json::object();
    resultOf(URLRequest::getPlayerAndGameDataForIdent("fb:ann", none, none, true, false));
    const auto user = std::make_shared<FacebookUserData>();
    user->remotePlayerToken = "fb:ann";
    dataLinks().signedInUser = [user] { return user; };
    Disk fullDisk = Disk::device();
    fullDisk.write = [](const std::string&, const std::string&) {
        throw std::runtime_error("no space left");
    };
    PlayerFiles::currentDisk() = fullDisk;
    PlayerData::Reset();
    EXPECT_EQ(resultOf(URLRequest::claimWeeklyBonus()), URLRequest::FAILED_MSG);
    PlayerFiles::currentDisk() = Disk::device();
    PlayerData::Reset();
    EXPECT_TRUE(parseObject(resultOf(URLRequest::claimWeeklyBonus())).contains("bonus"));
    for (const auto& claim : {std::function([] { return URLRequest::claimPromoCodeBonus("WELCOME"); }),
                              std::function([] { return URLRequest::claimDailyBonus(); })}) {
        plan.reply = Misbehaviour::Reply::Lost;
        EXPECT_EQ(resultOf(claim()), URLRequest::FAILED_MSG);
        for (const Reply spoilt : {Reply::Half, Reply::Excuse}) {
            plan.reply = spoilt;
            resultOf(claim());
        }
        plan.reply = Misbehaviour::Reply::AsItShould;
        EXPECT_TRUE(parseObject(resultOf(claim())).contains("bonus"));
        EXPECT_TRUE(parseObject(resultOf(claim())).contains("message"));
    }
    dataLinks() = {};
}

TEST_F(NetTest, AWonPotWithoutReplyIsPaidWhenItIsAskedForAgain) {
    Misbehaviour plan;
    options.misbehaviour = [&](std::string_view) { return plan; };
    begin();
    const auto payout = [&](const URLRequest::Answer& answer) {
        return readDouble(parseObject(resultOf(answer)), "pj_payout", 0);
    };
    const auto ask = [](const char* number) {
        return URLRequest::collectProgressiveJackpotForSlotMachine(0, "", number);
    };
    const double pot = payout(ask("first"));
    time = time + 43200;
    plan.reply = Misbehaviour::Reply::Lost;
    EXPECT_EQ(resultOf(ask("second")), URLRequest::FAILED_MSG);
    plan.reply = Misbehaviour::Reply::AsItShould;
    EXPECT_EQ(payout(ask("second")), pot * 1.5);
    EXPECT_EQ(payout(URLRequest::collectProgressiveJackpotForSlotMachine(0, "")), pot);  // another win
}

TEST_F(NetTest, TheServerUnderstandsEveryRequest) {
    begin();
    const Json none = Json::object();
    const std::string ann = "fb:ann";
    const std::string content =
        resultOf(URLRequest::getPlayerAndGameDataForIdent(ann, none, {{"deltaChips", 5}}, true, true));
    EXPECT_EQ(readText(parseObject(content), "token"), ann);
    EXPECT_EQ(server->playerRecord(ann).at("chips"), 100005);
    const Json gift =
        parseObject(resultOf(URLRequest::getInboxForPlayerWithToken(ann, "x"))).at("inbox_items")[0];
    for (const URLRequest::Answer& answer :
         {URLRequest::getGameDataWithDelegate(), URLRequest::getLiveOpsDataWithDelegate(),
          URLRequest::getGen2SlotMachinesDataWithDelegate(),
          URLRequest::getCurrentProgressiveJackpotDataWithDelegate(),
          URLRequest::updateMobileDataWithDelegate(), URLRequest::syncDataForPlayerWithToken(ann, none, none),
          URLRequest::getWinTokenForPlayerWithToken(ann, "BIG_WIN"),
          URLRequest::acceptInboxItemForPlayerWithToken(ann, "x", gift),
          URLRequest::acceptRequest(ann, "99", "p", "q"),
          URLRequest::claimFriendBarGift(ann, "fb:bob", ann, "t"),
          URLRequest::updateMegaProgressiveJackpotForSlotMachine(41, "", 50),
          URLRequest::collectProgressiveJackpotForSlotMachine(0, ann),
          URLRequest::updateProgressiveJackpotForSlotMachine(0, 3, ann)}) {
        EXPECT_TRUE(resultOf(answer).starts_with("{")) << log;
    }
    EXPECT_GE(server->playerRecord(ann).at("chips"), 100005 + 5000 + 100000);  // wallet, gift, jackpot
}

TEST_F(NetTest, AnswersArePassedOnAndFailuresAreOneWord) {
    Misbehaviour plan;
    options.misbehaviour = [&](std::string_view) { return plan; };
    begin();
    struct Case {
        Reply reply;
        std::string text;
    };
    for (const auto& [reply, text] : {Case{Reply::AsItShould, R"({"live_ops_events":[]})"},
                                      {Reply::Empty, ""},
                                      {Reply::Half, R"({"live_ops_)"},
                                      {Reply::Error, "FAILED_MSG"},
                                      {Reply::NoAnswer, "FAILED_MSG"},
                                      {Reply::Lost, "FAILED_MSG"},
                                      {Reply::Cut, "FAILED_MSG"}}) {
        plan = {reply, 0, 5};
        EXPECT_EQ(resultOf(URLRequest::getLiveOpsDataWithDelegate()), text) << static_cast<int>(reply);
    }
    plan = {};
    settings().setText("caFile", "");  // a server that nobody vouches for
    EXPECT_EQ(resultOf(URLRequest::getLiveOpsDataWithDelegate()), "FAILED_MSG");
}
