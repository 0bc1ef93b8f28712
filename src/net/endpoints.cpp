// Every request of the game as a row of a table: where it goes, and which values travel in the clear and
// which enciphered.
#include <fmt/format.h>
#include <fmt/ranges.h>

#include <array>

#include "data/game_machines.h"
#include "data/player_data.h"
#include "engine/storage.h"
#include "net/url_request.h"

namespace {

enum class Base { device, player };  // who asks: a device, or a player with a token
enum class Body { none, sent };

struct Endpoint {
    Base base;
    const char* path;
    std::array<const char*, 4> urlFields{};
    Body body = Body::none;
    std::array<const char*, 5> bodyKeys{};
};

constexpr Endpoint versionedContent{Base::device, "/ios_versioned_content", {}, Body::sent, {"mobileData"}};
constexpr Endpoint liveOps{Base::device, "/ios_live_ops_and_news_feed_data", {}, Body::sent};
constexpr Endpoint machineTable{Base::device, "/ios_gen2_slot_machines_data", {}, Body::sent};
constexpr Endpoint jackpots{Base::device, "/ios_get_current_progressive_jackpot_data", {}, Body::sent};
constexpr Endpoint mobileDataUpdate{Base::device, "/ios_update_mobile_data", {}, Body::sent, {"mobileData"}};

constexpr Endpoint playerContent{
    Base::player,
    "/ios_content",
    {"token"},
    Body::sent,
    {"playerData", "playerDeltas", "firstSync", "requestFBConnectBonus", "mobileData"}};
constexpr Endpoint playerSync{
    Base::player, "/ios_sync", {"token"}, Body::sent, {"playerData", "playerDeltas", "mobileData"}};
constexpr Endpoint winToken{Base::player, "/ios_get_win_token", {"token", "winType"}};
constexpr Endpoint inbox{Base::player, "/ios_inbox", {"token"}, Body::sent, {"accessToken"}};
constexpr Endpoint acceptedItem{Base::player,
                                "/ios_accept_inbox_item",
                                {"token"},
                                Body::sent,
                                {"accessToken", "rid", "payload", "payloadToken"}};
constexpr Endpoint friendRequest{Base::player, "/acceptRequest", {"token", "rid", "payload", "payloadToken"}};
constexpr Endpoint dailyBonus{Base::player, "/claimDailyBonus", {"token"}};
constexpr Endpoint weeklyBonus{Base::player, "/claimWeeklyBonus", {"token"}};
constexpr Endpoint promoCode{Base::player, "/claimPromoCodeBonus", {"token", "promocode"}};
constexpr Endpoint friendBarGift{
    Base::player, "/claimFriendBarGift", {"token", "posterID", "toExtID", "payload"}};

URLRequest::Answer send(const Endpoint& endpoint, const std::vector<std::string>& urlValues = {},
                        const std::vector<Json>& bodyValues = {}, const std::string& number = "") {
    FormFields fields;
    for (std::size_t i = 0; i < urlValues.size(); ++i)
        fields.emplace_back(endpoint.urlFields.at(i), urlValues[i]);
    std::optional<Json> data;
    if (endpoint.body == Body::sent) data = Json::object();
    for (std::size_t i = 0; i < bodyValues.size(); ++i) (*data)[endpoint.bodyKeys.at(i)] = bodyValues[i];
    const std::string base =
        endpoint.base == Base::device ? URLRequest::IOS_SERVER_URL() : URLRequest::CORVEL_REST_URL();
    return URLRequest::requestWithURL(base + endpoint.path, std::move(fields), std::move(data), number);
}

// The number that the changes of an exchange carry goes beside them: not every server knows such a key.
std::string takeNumber(Json& playerDeltas) {
    const Json exchange = readObject(playerDeltas, "exchange", Json::object());
    playerDeltas.erase("exchange");
    if (exchange.empty()) return {};
    return readText(exchange, "id") + " " + readText(exchange, "attempt");
}

// Granted, or refused for good. Whatever else comes, such as a busy server's excuse, leaves the claim open.
bool settlesClaim(const std::string& reply) {
    if (reply == URLRequest::FAILED_MSG) return false;
    return guarded("answer to a claim", [&] {
        const Json answer = parseObject(reply);
        if (!findMember(answer, "message")) readDouble(answer, "bonus");
    });
}

// The server grants a bonus once. When its reply was lost, the next claim has the same number and is granted
// too. What is granted goes to who claimed it, once: a player who has left meanwhile claims it again later.
URLRequest::Answer claim(const Endpoint& endpoint, const std::vector<std::string>& codes = {}) {
    PlayerData& player = PlayerData::instance();
    const std::string token = player.remotePlayerToken();
    std::vector<std::string> values = {token.empty() ? "IDFA:" + deviceId() : token};  // guests claim too
    values.insert(values.end(), codes.begin(), codes.end());
    const std::string name = fmt::format("{} {}", endpoint.path, fmt::join(codes, " "));
    const std::string number = player.claimNumber(name);
    const URLRequest::Answer answer;
    if (number.empty()) {
        answer.finish(std::string(URLRequest::FAILED_MSG));
        return answer;
    }
    // One at a time: the late refusal of one would close the claim that the next was granted.
    if (!player.claimsUnderway.insert(number).second) return answer;
    send(endpoint, values, {}, number).then([name, number, answer](const std::string& reply) {
        if (PlayerData::exists()) PlayerData::instance().claimsUnderway.erase(number);
        // Closed and credited in one step, so that both are stored together.
        if (!settlesClaim(reply) || PlayerData::instance().closeClaim(name, number)) answer.finish(reply);
    });
    return answer;
}

// The requests that say nothing but who asks.
URLRequest::Answer requestCorvelWithToken(const char* endPoint) {
    return send({Base::player, endPoint, {"token"}}, {PlayerData::instance().remotePlayerToken()});
}

Json mobileData() { return PlayerData::instance().mobileData(); }

// A guest's jackpot request names the machine and, where the server credits somebody, the device.
enum class Guest { named, unnamed };
URLRequest::Answer sendJackpot(const char* path, int machineIndex, const std::string& playerToken,
                               const Json& body, Guest guest, const std::string& number = "",
                               Leaves leaves = Leaves::onceOnDisk) {
    Json data = {
        {"slotMachineID", GameMachines::instance().slotMachineKeyFromIndex(machineIndex).value_or("")}};
    data.update(body);
    if (!playerToken.empty()) {
        return URLRequest::requestWithURL(URLRequest::CORVEL_REST_URL() + path, {{"token", playerToken}},
                                          data, number, leaves);
    }
    if (guest == Guest::named) data["IDFA"] = "IDFA:" + deviceId();
    return URLRequest::requestWithURL(URLRequest::IOS_SERVER_URL() + path, {}, data, number, leaves);
}

}  // namespace

using Answer = URLRequest::Answer;

Answer URLRequest::getGameDataWithDelegate() { return send(versionedContent, {}, {mobileData()}); }
Answer URLRequest::getLiveOpsDataWithDelegate() { return send(liveOps); }
Answer URLRequest::getGen2SlotMachinesDataWithDelegate() { return send(machineTable); }
Answer URLRequest::getCurrentProgressiveJackpotDataWithDelegate() { return send(jackpots); }
Answer URLRequest::updateMobileDataWithDelegate() { return send(mobileDataUpdate, {}, {mobileData()}); }

Answer URLRequest::getPlayerAndGameDataForIdent(const std::string& ident, const Json& playerData,
                                                Json playerDeltas, bool firstSync,
                                                bool requestFBConnectBonus) {
    const std::string number = takeNumber(playerDeltas);
    return send(playerContent, {ident},
                {playerData, playerDeltas, firstSync, requestFBConnectBonus, mobileData()}, number);
}

Answer URLRequest::syncDataForPlayerWithToken(const std::string& playerToken, const Json& playerData,
                                              Json playerDeltas) {
    const std::string number = takeNumber(playerDeltas);
    return send(playerSync, {playerToken}, {playerData, playerDeltas, mobileData()}, number);
}

Answer URLRequest::getWinTokenForPlayerWithToken(const std::string& playerToken, const std::string& winType) {
    return send(winToken, {playerToken, winType});
}

Answer URLRequest::getInboxForPlayerWithToken(const std::string& remotePlayerToken,
                                              const std::string& accessToken) {
    return send(inbox, {remotePlayerToken}, {accessToken});
}

Answer URLRequest::acceptInboxItemForPlayerWithToken(const std::string& remotePlayerToken,
                                                     const std::string& accessToken, const Json& inboxItem) {
    return send(acceptedItem, {remotePlayerToken},
                {accessToken, readText(inboxItem, "id"), readText(inboxItem, "payload"),
                 readText(inboxItem, "payloadToken")});
}

Answer URLRequest::acceptRequest(const std::string& remotePlayerToken, const std::string& rid,
                                 const std::string& payload, const std::string& payloadToken) {
    return send(friendRequest, {remotePlayerToken, rid, payload, payloadToken});
}

Answer URLRequest::claimPromoCodeBonus(const std::string& promocode) { return claim(promoCode, {promocode}); }

Answer URLRequest::claimFriendBarGift(const std::string& token, const std::string& posterID,
                                      const std::string& toExtID, const std::string& friendBarToken) {
    return send(friendBarGift, {token, posterID, toExtID, friendBarToken});
}

Answer URLRequest::getSaleDataWithDelegate() { return requestCorvelWithToken("/sale"); }
Answer URLRequest::getResources() { return requestCorvelWithToken("/resources"); }
Answer URLRequest::claimDailyBonus() { return claim(dailyBonus); }
Answer URLRequest::claimWeeklyBonus() { return claim(weeklyBonus); }
Answer URLRequest::buySuperSpinReward() { return requestCorvelWithToken("/getBonusWheelSuperSpins"); }
Answer URLRequest::normalSpinWheelBonus() { return requestCorvelWithToken("/spinBonusWheel"); }
Answer URLRequest::superSpinWheelBonus() { return requestCorvelWithToken("/spinBonusWheelSuper"); }

Answer URLRequest::updateMegaProgressiveJackpotForSlotMachine(int slotMachineIndex,
                                                              const std::string& playerToken, double bet,
                                                              const std::string& number) {
    return sendJackpot("/ios_update_mega_progressive_jackpot", slotMachineIndex, playerToken, {{"bet", bet}},
                       Guest::named, number, Leaves::atOnce);
}

Answer URLRequest::collectProgressiveJackpotForSlotMachine(int slotMachineIndex,
                                                           const std::string& playerToken,
                                                           const std::string& number) {
    return sendJackpot("/ios_collect_progressive_jackpot", slotMachineIndex, playerToken, Json::object(),
                       Guest::named, number);
}

Answer URLRequest::updateProgressiveJackpotForSlotMachine(int slotMachineIndex, int deltaSpins,
                                                          const std::string& playerToken) {
    return sendJackpot("/ios_update_progressive_jackpot", slotMachineIndex, playerToken,
                       {{"deltaSpins", deltaSpins}}, Guest::unnamed);
}
