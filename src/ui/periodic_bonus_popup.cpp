#include "ui/periodic_bonus_popup.h"

#include <algorithm>

#include "data/periodic_bonus.h"
#include "data/player_wallet.h"
#include "engine/tween.h"
#include "ui/countdown.h"
#include "ui/placing.h"

namespace {

using Manager = PeriodicBonusManager;
constexpr float rowPitch = 120;

bool isDue(const char* key) { return Manager::instance().isPeriodicBonusAvailable(key); }
bool hasTokens() { return PlayerWallet::instance().freeSpinTokens() > 0; }

// One bonus: due, with its amount, or with the time until it is.
class PeriodicBonusRow : public Component {
public:
    static Node& constructRowForReward(Node& parent, const std::string& key) {
        Node& node = addFrame(parent, "PeriodicBonusRow", "periodic_bonus_white_row").node();
        add<PeriodicBonusRow>(node, key).layoutElements();
        return node;
    }
    explicit PeriodicBonusRow(std::string key) : key_(std::move(key)) {}

private:
    void layoutElements();
    void layoutAvailableBonus(Node& content) const;
    void layoutUnavailableBonus(Node& content);
    std::string key_;
};

void PeriodicBonusRow::layoutElements() {
    const Manager& bonuses = Manager::instance();
    const bool isAvailable = bonuses.isPeriodicBonusAvailable(key_);
    destroy(node().childNamed("Content"));
    Node& content = Node::create("Content", &node(), filling());
    const std::string currency = bonuses.getCurrencyTypeForBonus(key_);
    if (currency == "chips" || currency == "freeSpinTokens") {
        Image& badge =
            addFrame(content, "BadgeSprite",
                     currency == "chips" ? "periodic_bonus_icon_row_coin" : "periodic_bonus_icon_row_cherry");
        badge.node().setPlace(fixed({96, 96}, {74, 2}, {0, .5f}));
        if (!isAvailable) badge.colour = Colour{.5f, .5f, .5f, 1};
    }
    addLabel(content, "TitleLabel", bonuses.getBonusTitle(key_), fixed({360, 46}, {140, -10}, {0, 1}, {0, 1}),
             {.size = 38, .align = Align::left, .fits = true});
    addLabel(
        content, "SubtitleLabel", bonuses.getBonusSubTitle(key_),
        fixed({360, 34}, {140, -60}, {0, 1}, {0, 1}),
        {.font = "plain", .size = 24, .align = Align::left, .colour = Colour::hex(0xe0c8ff), .fits = true});
    isAvailable ? layoutAvailableBonus(content) : layoutUnavailableBonus(content);
}

void PeriodicBonusRow::layoutAvailableBonus(Node& content) const {
    const Manager& bonuses = Manager::instance();
    const bool isMoney = bonuses.getCurrencyTypeForBonus(key_) == "chips";
    addLabel(content, "RewardAmountLabel",
             isMoney ? Common::stringWithChips(bonuses.getAmountForBonus(key_))
                     : bonuses.getFormattedAmountForBonus(key_),
             fixed({250, 64}, {-110, 0}, {1, .5f}, {1, .5f}),
             {.font = "number", .size = 54, .align = Align::right, .fits = true});
    Node& check = addFrame(content, "CheckSprite", "periodic_bonus_icon_check_mark").node();
    check.setPlace(fixed({64, 64}, {-56, 0}, {1, .5f}));
}

void PeriodicBonusRow::layoutUnavailableBonus(Node& content) {
    addLabel(content, "NextBonusInLabel", "NEXT BONUS IN", fixed({260, 30}, {-36, -13}, {1, 1}, {1, 1}),
             {.size = 22, .align = Align::right});
    Text& timer = addLabel(content, "TimerLabel", "", fixed({260, 52}, {-36, -45}, {1, 1}, {1, 1}),
                           {.font = "number", .size = 42, .align = Align::right, .fits = true});
    Countdown::on(timer).countTo(Manager::instance().getDateForNextBonus(key_), [this] { layoutElements(); });
}

}  // namespace

std::vector<std::string> PeriodicBonusPopup::bonusKeysToShow() {
    constexpr std::size_t most = 3;
    std::vector<std::string> keys;
    const auto addIf = [&keys](const char* key, bool wanted) {
        if (wanted && keys.size() < most) keys.emplace_back(key);
        return wanted;
    };
    const bool wantsTokens = !hasTokens();
    for (const char* key : {Manager::KVT_Daily_Bonus_Key, Manager::KVT_Weekly_Bonus_Key})
        addIf(key, isDue(key));
    addIf(Manager::KVT_Incentivized_Ad_FreeSpinTokens_Key,
          isDue(Manager::KVT_Incentivized_Ad_FreeSpinTokens_Key)) ||
        addIf(Manager::KVT_Incentivized_Ad_Chips_Key, isDue(Manager::KVT_Incentivized_Ad_Chips_Key)) ||
        addIf(Manager::KVT_Bonus_FreeSpinTokens_Key,
              wantsTokens && isDue(Manager::KVT_Bonus_FreeSpinTokens_Key));
    for (const char* key : {Manager::KVT_Daily_Bonus_Key, Manager::KVT_Weekly_Bonus_Key})
        addIf(key, !isDue(key));
    addIf(Manager::KVT_Bonus_FreeSpinTokens_Key,
          wantsTokens && !isDue(Manager::KVT_Bonus_FreeSpinTokens_Key));
    return keys;
}

void PeriodicBonusPopup::displayInstanceOnUserActivate() {
    displayInstanceWithRewardKeys(bonusKeysToShow(), "Your Bonuses!",
                                  "Here's what's available, and what's coming up next.");
}

namespace {
constexpr const char *gift = "A Gift for You!", *thanks = "Here's a little something for playing.";
}

void PeriodicBonusPopup::displayInstanceOnMachineEnter() {
    const bool isWorthIt = isDue(Manager::KVT_Daily_Bonus_Key) || isDue(Manager::KVT_Weekly_Bonus_Key) ||
                           (!hasTokens() && isDue(Manager::KVT_Bonus_FreeSpinTokens_Key));
    if (isWorthIt) displayInstanceWithRewardKeys(bonusKeysToShow(), gift, thanks);
}

void PeriodicBonusPopup::displayInstanceOnSpinComplete() {
    if (isDue(Manager::KVT_Incentivized_Ad_FreeSpinTokens_Key) ||
        isDue(Manager::KVT_Incentivized_Ad_Chips_Key))
        displayInstanceWithRewardKeys(bonusKeysToShow(), gift, thanks);
}

// Heading and rows fly in one after the other, the button comes last. With three rows the ribbon covers the
// name of the machine behind it, with fewer it lies below.
void PeriodicBonusPopup::displayInstanceWithRewardKeys(const std::vector<std::string>& rewardKeys,
                                                       const std::string& title,
                                                       const std::string& subTitle) {
    auto& popup = open<PeriodicBonusPopup>();
    onBackKey(popup, [] { return true; });  // what is due is collected first
    popup.rewardKeys_ = rewardKeys;
    get<Canvas>(popup.node())->largestStretch = 1.2f;  // as the machine's
    get<Image>(*popup.panel)->colour.alpha = .8f;
    const auto rows = static_cast<float>(rewardKeys.size());
    Node& window = addPicture(*popup.holder, "Window", "panel", fixed({940, 186 + rowPitch * rows})).node();
    putBelow(window, 337 - 68 * rows);
    const auto flyIn = [](Node& part, double delay) {
        part.setAnchoredPosition({-1400, part.anchoredPosition().y});
        tweenAnchoredX(part, 0, {.seconds = .15, .ease = Ease::quadOut, .delay = delay});
    };
    flyIn(addRibbon(window, title), .1);
    flyIn(putBelow(addLabel(window, "SubTitleLabel", subTitle, fixed({840, 34}), {.size = 26}).node(), 49),
          .1);
    double delay = .1;
    for (std::size_t i = 0; i < rewardKeys.size(); ++i) {
        Node& row = PeriodicBonusRow::constructRowForReward(window, rewardKeys[i]);
        flyIn(putBelow(row, 88 + rowPitch * static_cast<float>(i)), delay += .1);
        popup.rows_.emplace_back(row);
    }
    Button& collect = addFrameButton(window, "CollectButton", "periodic_bonus_button_collect",
                                     [&popup] { popup.handleCollectPressed(); });
    collect.node().setPlace(fixed(collect.node().size(), {0, 61}, {.5f, 0}));
    collect.node().setScale(0);
    tweenScale(collect.node(), {1, 1}, {.seconds = .25, .ease = Ease::backOut, .delay = delay + .1});
}

void PeriodicBonusPopup::handleCollectPressed() {
    get<Button>(*holder->findBelow("CollectButton"))->setInteractable(false);
    for (const std::string& key : rewardKeys_) Manager::instance().collectBonus(key);  // what isn't due stays
    for (const auto& row : rows_) {
        tweenScale(*row, {1.3f, 1.3f}, {.seconds = .15});
        tweenGroupAlpha(add<GroupFader>(*row), 0, {.seconds = .15});
    }
    after(*this, .2, [this] { onExit(); });
}
