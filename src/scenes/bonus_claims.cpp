#include "scenes/bonus_claims.h"

#include <fmt/format.h>

#include <cmath>

#include "core/common.h"
#include "core/game_controller.h"
#include "core/prefab_canvas.h"
#include "core/screen_parts.h"
#include "data/player_data.h"
#include "engine/errors.h"
#include "engine/templates.h"
#include "machines/drivers/game_handler.h"
#include "net/reporting.h"
#include "net/url_request.h"

namespace {

constexpr double secondsPerDay = 86400;

void showClaim(const std::string& reply, BonusType type) {
    auto* controller = GameController::instance();
    if (!controller) return;
    getBelow<BonusClaim>(controller->prefab().GetPopup("PfBonusClaimPopup"))->showPopUp(reply, type);
}

void showAndReport(const std::string& reply, BonusType type, const char* event) {
    showClaim(reply, type);
    AnalyticsLogger::logEventProperties(event, {{"response", reply}});
}

// "1:46 PM" is written 13:46, in UTC as the server counts.
std::string clockText(double utc) {
    const auto minutes = static_cast<long>(std::floor(utc / 60));
    return std::to_string(minutes / 60 % 24) + ":" + std::to_string(minutes % 60);
}

const char* titleOf(BonusType type) {
    switch (type) {
        case BonusType::DailyBonus:
            return "DAILY BONUS";
        case BonusType::WeeklyBonus:
            return "WEEKLY BONUS";
        case BonusType::PromoCode:
            return "BONUS";
        default:
            return "GIFT";
    }
}

}  // namespace

std::string timeSpanText(double seconds) {
    const double all = std::abs(seconds);
    const auto whole = static_cast<long>(all);
    const auto fraction = static_cast<long>((all - static_cast<double>(whole)) * 1e7);
    std::string text = seconds < 0 ? "-" : "";
    if (whole >= 86400) text += fmt::format("{}.", whole / 86400);
    text += fmt::format("{:02}:{:02}:{:02}", whole / 3600 % 24, whole / 60 % 60, whole % 60);
    return fraction ? text + fmt::format(".{:07}", fraction) : text;
}

void consumeLaunchParameters() {
    const std::string text = GameController::parameters();
    if (text.empty()) return;
    GameController::setParameters("");  // a later lobby must not claim again
    guarded("launch parameters", [&text] {
        const Json parameters = parseObject(text);
        const std::string action = readText(parameters, "action", "");
        log(LogLevel::information, "Launch action: " + action);
        if (action == "daily") {
            URLRequest::claimDailyBonus().then(
                [](const std::string& reply) { showAndReport(reply, BonusType::DailyBonus, "DailyBonus"); });
        } else if (action == "weekly") {
            URLRequest::claimWeeklyBonus().then([](const std::string& reply) {
                showAndReport(reply, BonusType::WeeklyBonus, "WeeklyBonus");
            });
        } else if (action == "promocode") {
            URLRequest::claimPromoCodeBonus(readText(parameters, "promocode"))
                .then([](const std::string& reply) { showClaim(reply, BonusType::PromoCode); });
        } else if (action == "friendBarGift") {
            URLRequest::claimFriendBarGift(PlayerData::instance().remotePlayerToken(),
                                           readText(parameters, "posterID"), readText(parameters, "toExtID"),
                                           readText(parameters, "friendBarToken"))
                .then([](const std::string& reply) { showClaim(reply, BonusType::FriendsBarGift); });
        }
    });
}

void BonusClaim::showPopUp(const std::string& response, BonusType type) {
    title->setText(titleOf(type));
    guarded("bonus claim", [&] {
        const Json reply = parseObject(response);
        if (type == BonusType::FriendsBarGift || findMember(reply, "message"))
            return showAlreadyClaimed(reply, type);
        showGranted(reply);
    });
}

void BonusClaim::showAlreadyClaimed(const Json& reply, BonusType type) {
    setActive(alreadyClaimedBonusHolder.get(), true);
    const std::string message = readText(reply, "message", "");
    if (type == BonusType::FriendsBarGift) return timePassedSinceLastClaim->setText(message);
    if (type == BonusType::PromoCode) {
        return remainingTimeForNextBonus->setText(
            message == "invalid code" ? "The code is invalid or has expired" : message);
    }
    const double collected = std::trunc(readDouble(reply, "collected"));
    const double elapsed = std::trunc(readDouble(reply, "currentServerTime")) - collected;
    const double wait = secondsPerDay * (type == BonusType::DailyBonus ? 1 : 7);
    timePassedSinceLastClaim->setText("You collected your bonus " + timeSpanText(std::abs(elapsed)) +
                                      " ago.");
    remainingTimeForNextBonus->setText("You can claim it again in " + clockText(collected + wait) + " .");
}

void BonusClaim::showGranted(const Json& reply) {
    setActive(claimBonusHolder.get(), true);
    if (!findMember(reply, "bonus")) return;
    PlayerData& player = PlayerData::instance();
    player.addFreeChips(readDouble(reply, "bonus"), false);
    player.save();
    player.sync();
    coinAmount->setText("x" + readText(reply, "bonus"));
    GameHandler::RefreshOnly();
}

// ---- How it looks

namespace {

Node& hiddenGroup(Node& parent, const char* name) {
    Node& group = Node::create(name, &parent, filling());
    setActive(group, false);
    return group;
}

void buildBonusClaim(Node& root, const Json&) {
    auto& popup = add<BonusClaim>(root);
    root.setPlace(filling());
    Node& panel = addWindow(root, {.title = "BONUS", .size = {680, 420}});
    popup.title = get<Text>(*panel.findBelow("Title"));
    Node& granted = hiddenGroup(panel, "Granted");
    addPicture(granted, "Coins", "coins", fixed({150, 130}, {0, 62})).keepsAspect = true;
    popup.coinAmount =
        addText(granted, "Amount", "", fixed({500, 60}, {0, -44}), {.font = "number", .size = 52});
    popup.claimBonusHolder = granted;
    Node& told = hiddenGroup(panel, "AlreadyClaimed");
    popup.timePassedSinceLastClaim =
        addText(told, "Passed", "", fixed({580, 80}, {0, 54}), {.font = "text", .size = 25, .wraps = true});
    popup.remainingTimeForNextBonus = addText(told, "Remaining", "", fixed({580, 60}, {0, -30}),
                                              {.font = "plain", .size = 23, .wraps = true});
    popup.alreadyClaimedBonusHolder = told;
    popup.closeButton = addButton(panel, "OkButton", "green", "OK", fixed({220, 68}, {0, -136}));
}

}  // namespace

void registerBonusClaims() { registerTemplate("Prefabs/Popups/PfBonusClaimPopup", buildBonusClaim); }
