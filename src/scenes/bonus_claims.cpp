#include "scenes/bonus_claims.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <optional>

#include "core/common.h"
#include "core/game_controller.h"
#include "core/game_handler.h"
#include "core/prefab_canvas.h"
#include "core/screen_parts.h"
#include "data/player_identity.h"
#include "data/player_wallet.h"
#include "engine/engine.h"
#include "engine/errors.h"
#include "engine/services.h"
#include "engine/templates.h"
#include "engine/tween.h"
#include "net/reporting.h"
#include "net/url_request.h"
#include "scenes/coin_flight.h"
#include "scenes/lobby_touches.h"

namespace {

constexpr double secondsPerDay = 86400;

// No bonus takes chips away.
double bonusIn(const Json& reply, const char* key) { return std::max(readDouble(reply, key), 0.); }

void creditBonus(double chips) {
    PlayerWallet& player = PlayerWallet::instance();
    player.addFreeChips(chips, false);
    player.save();
    player.sync();
}

// None when the server says why there is no bonus, and for a friend's gift, which the inbox brings.
std::optional<double> grantedChips(const Json& reply, BonusType type) {
    if (findMember(reply, "message") || type == BonusType::FriendsBarGift) return std::nullopt;
    return bonusIn(reply, "bonus");
}

// While the player goes through the login again there is no screen for it.
void showClaim(const std::string& reply, BonusType type) {
    if (auto* controller = GameController::instance()) {
        getBelow<BonusClaim>(controller->prefab().GetPopup("PfBonusClaimPopup"))->showPopUp(reply, type);
        return;
    }
    guarded("bonus claim", [&] {
        if (const auto chips = grantedChips(parseObject(reply), type)) creditBonus(*chips);
    });
}

void showAndReport(const std::string& reply, BonusType type, const char* event) {
    showClaim(reply, type);
    AnalyticsLogger::logEventProperties(event, {{"response", reply}});
}

std::string waitText(double seconds) {
    const auto minutes = static_cast<long>(std::ceil(std::max(seconds, 0.) / 60));
    constexpr long day = 24 * 60;
    if (minutes > 2 * day) return fmt::format("{} days", (minutes + day - 1) / day);
    return fmt::format("{:02} h {:02} min", minutes / 60, minutes % 60);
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

const char* rewardMessage(std::string_view status) {
    constexpr std::pair<std::string_view, const char*> messages[] = {
        {"already_clicked", "Reward already claimed."},
        {"too_many_clicks", "You've clicked on the link many times."},
        {"self_click", "You've clicked too frequently."},
        {"exceed_max_clicks_for_day", "You've reached maximum limit for the day."},
        {"expired", "Reward is expired."},
        {"invalid_post", "Invalid post."}};
    for (const auto& [word, text] : messages) {
        if (word == status) return text;
    }
    return nullptr;
}

// The server knows friends by their sign-in, and would refuse a guest.
void claimFriendsGift(const Json& link) {
    const std::string token = PlayerIdentity::instance().remotePlayerToken();
    if (token.empty()) {
        std::string advice = "Friends' gifts are for players who have signed in.";
        if (socialService().isOffered()) advice += "\nSign in under SETTINGS, then open the link again.";
        return showClaim(compactJson({{"message", advice}}), BonusType::FriendsBarGift);
    }
    URLRequest::claimFriendBarGift(token, readText(link, "posterID"), readText(link, "toExtID"),
                                   readText(link, "friendBarToken"))
        .then([](const std::string& reply) { showClaim(reply, BonusType::FriendsBarGift); });
}

Json objectOrItsText(const Json& value) {
    return value.is_string() ? parseObject(value.get_ref<const std::string&>()) : value;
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
            claimFriendsGift(parameters);
        }
    });
}

void BonusClaim::showPopUp(const std::string& response, BonusType type) {
    title->setText(titleOf(type));
    guarded("bonus claim", [&] {
        const Json reply = parseObject(response);
        if (findMember(reply, "message")) return showAlreadyClaimed(reply, type);
        if (const auto chips = grantedChips(reply, type)) showGranted(*chips);
    });
}

void BonusClaim::showOnly(const Weak<Node>& holder) {
    for (const auto* each : {&claimBonusHolder, &alreadyClaimedBonusHolder, &messageHolder, &failedHolder}) {
        setActive(each->get(), *each == holder);
    }
}

void BonusClaim::showAlreadyClaimed(const Json& reply, BonusType type) {
    showOnly(alreadyClaimedBonusHolder);
    const std::string message = readText(reply, "message", "");
    if (type == BonusType::FriendsBarGift) return timePassedSinceLastClaim->setText(message);
    if (type == BonusType::PromoCode) {
        const bool isUnknown = message == "invalid code";
        return remainingTimeForNextBonus->setText(isUnknown ? "The code is invalid or has expired" : message);
    }
    const double collected = std::trunc(readDouble(reply, "collected"));
    const double elapsed = std::trunc(readDouble(reply, "currentServerTime")) - collected;
    const double wait = secondsPerDay * (type == BonusType::DailyBonus ? 1 : 7);
    timePassedSinceLastClaim->setText("You collected your bonus " + timeSpanText(std::abs(elapsed)) +
                                      " ago.");
    remainingTimeForNextBonus->setText("You can claim it again in " + waitText(wait - elapsed) + ".");
}

void BonusClaim::credit(double chips) {
    isBalanceOld_ = true;
    creditBonus(chips);
}

void BonusClaim::OnClosePopup() {
    if (std::exchange(isBalanceOld_, false)) flyCoins(closeButton->node());
    BasePopup::OnClosePopup();
}

void BonusClaim::showGranted(double chips) {
    credit(chips);
    showOnly(claimBonusHolder);
    coinAmount->setText(Common::stringWithChips(chips));
    captionOf(*closeButton)->setText("COLLECT");
}

void BonusClaim::showTeakPopUpMessage(const std::string& data) {
    showOnly(messageHolder);
    messagePopUpText->setText(data);
    guarded("reward link", [&] {
        const Json payload = parseObject(data);
        const auto isReward = [](const Json& value) { return value == "TeakRewardCallback"; };
        if (!std::ranges::any_of(payload, isReward)) {
            const char* told = rewardMessage(readText(payload, "message", ""));
            if (told) messagePopUpText->setText(told);
            return;
        }
        const Json message = objectOrItsText(payload.at("message"));
        if (!findMember(message, "status") || !findMember(message, "reward")) return showOnly(failedHolder);
        const double chips = bonusIn(objectOrItsText(message.at("reward")), "chips");
        credit(chips);
        messagePopUpText->setText(Common::stringWithChips(chips) + " chips credited to your account.");
    });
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
    Image& rays = addPicture(granted, "Rays", "rays", fixed({330, 330}, {0, 50}));
    rays.colour = Colour::hex(0xffd95a, .5f);
    tweenRotationBy(rays.node(), -360, {.seconds = 24, .ease = Ease::linear, .forever = true});
    Image& coins = addPicture(granted, "Coins", "coins", fixed({170, 150}, {0, 60}));
    coins.keepsAspect = true;
    add<Sparkles>(Node::create("Sparkles", &coins.node(), filling()));
    popup.coinAmount = addText(granted, "Amount", "", fixed({580, 76}, {0, -50}),
                               {.font = "number", .size = 66, .fits = true});
    popup.claimBonusHolder = granted;
    Node& told = hiddenGroup(panel, "AlreadyClaimed");
    popup.timePassedSinceLastClaim =
        addText(told, "Passed", "", fixed({580, 80}, {0, 54}), {.font = "text", .size = 25, .wraps = true});
    popup.remainingTimeForNextBonus = addText(told, "Remaining", "", fixed({580, 60}, {0, -30}),
                                              {.font = "plain", .size = 23, .wraps = true});
    popup.alreadyClaimedBonusHolder = told;
    Node& message = hiddenGroup(panel, "Message");
    popup.messagePopUpText = addText(message, "RewardMessage", "", fixed({580, 130}, {0, 20}),
                                     {.font = "text", .size = 27, .wraps = true});
    popup.messageHolder = message;
    Node& failed = Node::create("NotCollected", &panel, filling());
    addPicture(failed, "Picture", "gift", fixed({110, 110}, {0, 64})).keepsAspect = true;
    addText(failed, "Failed", "Nothing could be collected just now. Please try again later.",
            fixed({560, 80}, {0, -42}), {.font = "text", .size = 24, .wraps = true});
    popup.failedHolder = failed;
    popup.closeButton = addButton(panel, "OkButton", "green", "OK", fixed({220, 68}, {0, -136}));
}

}  // namespace

void registerBonusClaims() { registerTemplate("Prefabs/Popups/PfBonusClaimPopup", buildBonusClaim); }
