#include "ui/mega_pj_display.h"

#include <array>

#include "core/ui_utils.h"
#include "ui/frame_cycle.h"
#include "ui/placing.h"

Sprite jackpotTierSprite(const std::string& prefix, JackpotLevel tier) {
    constexpr std::array<const char*, JACKPOT_LEVELS> names{
        "", "bronze", "silver", "gold", "mega", "platinum", "sapphire", "ruby", "diamond", "supermega"};
    return UIUtils::getKeySprite(prefix + names.at(tier));
}

std::string jackpotKeyOf(JackpotLevel tier) {
    return GameFeeds::instance().megaProgressiveJackpotKeyForLevel(tier).value_or("");
}

Event<>& MegaPJDisplay::jackpotButtonClick() {
    static Event<> event;
    return event;
}

MegaPJDisplay& MegaPJDisplay::showMegaPJDisplay(Node& parent) {
    auto& display = add<MegaPJDisplay>(cornerNode(&parent, "megaPJDisplay"));
    display.build();
    return display;
}

void MegaPJDisplay::build() {
    Image& frame = addFrame(node(), "Frame", "mpj_hud_jackpotA");
    FrameCycle::on(frame,
                   {UIUtils::getKeySprite("mpj_hud_jackpotA"), UIUtils::getKeySprite("mpj_hud_jackpotB")}, 1);
    frame.takesTaps = true;
    Button& area = add<Button>(frame.node());
    area.clicked.subscribe(*this, [this] { onMegaPJDisplayClick(); });
    node().setSize(frame.node().size());
    Image& tier = addFrame(node(), "TierBadge", "hud_mega");
    tier.node().setPlace(fixed(tier.node().size(), {14, 0}, {0, .5f}, {0, .5f}));
    tierImage_ = tier;
    const float left = 20 + tier.node().size().x;
    jackpotCounter_ = ProgressiveJackpotCounter::progressiveJackpotCounterWithKey(
        node(), jackpotKeyOf(MEGA_JACKPOT), filling(left, 6, 66, 8),
        {.font = "number", .size = 28, .align = Align::right, .fits = true});
    Node& locked = addFrame(node(), "LockedBgImage", "mpj_hud_jp_locked").node();
    locked.setPlace(fixed(locked.size()));
    locked_ = locked;
    setActive(locked, false);
    upButton_ = addButton("mpj_jp_up");
    lockButton_ = addButton("mpj_jp_lock_button");
    GameFeeds::progressiveJackpotDataUpdated.subscribe(*this, [this] { progressiveJackpotDataUpdated(); });
}

Node& MegaPJDisplay::addButton(const std::string& key) {
    Node& button = addFrameButton(node(), key, key, [] { jackpotButtonClick().raise(); }).node();
    button.setPlace(fixed(button.size(), {-7, 0}, {1, .5f}, {1, .5f}));
    setActive(button, false);
    return button;
}

// Without a tier it keeps showing what could be won.
void MegaPJDisplay::updateProgressiveJackpotLevel(JackpotLevel newJackpotLevel) {
    if (newJackpotLevel == jackpotLevel_) return;
    jackpotLevel_ = newJackpotLevel;
    const bool isLocked = newJackpotLevel == NO_JACKPOT;
    setActive(locked_.get(), isLocked);
    setActive(lockButton_.get(), isLocked);
    setActive(upButton_.get(), !isLocked);
    showTier(isLocked ? MEGA_JACKPOT : newJackpotLevel);
}

void MegaPJDisplay::showTier(JackpotLevel tier) {
    tierImage_->setSprite(jackpotTierSprite("hud_", tier));
    jackpotCounter_->changeProgressiveJackpotKey(jackpotKeyOf(tier));
}

void MegaPJDisplay::handleLobbyScene() {
    setActive(upButton_.get(), false);
    setActive(lockButton_.get(), false);
}

// ---- The bubble

void MegaPJDisplay::onMegaPJDisplayClick() {
    if (tooltip_) return megaPJTooltipDismissed();
    place(MegaPJTooltip::megaPJTooltipWithType(node(), tooltipType, [this] { megaPJTooltipDismissed(); }));
}

void MegaPJDisplay::showWinner(const Json& winner) {
    megaPJTooltipDismissed();
    place(MegaPJTooltip::megaPJWinnerTooltip(node(), winner, [this] { megaPJTooltipDismissed(); }));
}

// A new winner and the plain badge take turns.
void MegaPJDisplay::progressiveJackpotDataUpdated() {
    const Json* winner = GameFeeds::instance().newestMegaProgressiveJackpotWinner();
    if (winner) tooltip_ ? megaPJTooltipDismissed() : showWinner(*winner);
}

// Their right edges in line. Its text stays legible below a badge that was made smaller.
void MegaPJDisplay::place(Node& tooltip) {
    tooltip.setScale(1 / node().scale().x);
    tooltip.setPlace(fixed(tooltip.size(), {0, -10}, {1, 0}, {1, 1}));
    tooltip_ = tooltip;
}
