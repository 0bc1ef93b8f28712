#pragma once
// The shared jackpot's badge: the tier that the bet plays for with its value; locked when it plays for none.
// A tap opens a bubble below it that explains the jackpot or why there is none, and each new winner is named
// there.
#include "data/game_feeds.h"
#include "engine/widgets.h"
#include "ui/jackpot_counter.h"
#include "ui/mega_pj_tooltip.h"

class MegaPJDisplay : public Component {
public:
    MegaPJTooltipType tooltipType = MEGA_PJ_TOOLTIP_INFO;

    static MegaPJDisplay& showMegaPJDisplay(Node& parent);
    static Event<>& jackpotButtonClick();  // the up or the lock button of any badge

    void updateProgressiveJackpotLevel(JackpotLevel newJackpotLevel);
    void updateProgressiveJackpotValue() { jackpotCounter_->updateProgressiveJackpotValue(); }
    void handleLobbyScene();  // without buttons
    JackpotLevel jackpotLevel() const { return jackpotLevel_; }

    void onMegaPJDisplayClick();          // shows the bubble or closes it
    void showWinner(const Json& winner);  // in the bubble's place

private:
    void build();
    void progressiveJackpotDataUpdated();
    void place(Node& tooltip);
    void megaPJTooltipDismissed() { destroy(tooltip_); }
    Node& addButton(const std::string& key);
    void showTier(JackpotLevel tier);
    Weak<Image> tierImage_;
    Weak<ProgressiveJackpotCounter> jackpotCounter_;
    Weak<Node> locked_, upButton_, lockButton_, tooltip_;
    JackpotLevel jackpotLevel_ = MEGA_JACKPOT;
};

// "hud_" or "popup_" + the tier's name.
Sprite jackpotTierSprite(const std::string& prefix, JackpotLevel tier);
std::string jackpotKeyOf(JackpotLevel tier);  // "" for none
