#pragma once
// The shared jackpot's badge in the code-built top bar: the tier that the bet plays for with its value;
// locked when it plays for none.
#include <array>
#include <functional>

#include "data/game_feeds.h"
#include "engine/widgets.h"
#include "ui/jackpot_counter.h"

class MegaPJDisplay : public Component {
public:
    // A tap calls `toolTipCallback`.
    static MegaPJDisplay& showMegaPJDisplay(Node& parent, std::function<void()> toolTipCallback);
    static Event<>& jackpotButtonClick();  // the up or the lock button of any badge

    void updateProgressiveJackpotLevel(JackpotLevel newJackpotLevel);
    void updateProgressiveJackpotValue() { jackpotCounter_->updateProgressiveJackpotValue(); }
    void handleLobbyScene();  // without buttons
    JackpotLevel jackpotLevel() const { return jackpotLevel_; }

private:
    void build(std::function<void()> toolTipCallback);
    Node& addButton(const std::string& key);
    void showTier(JackpotLevel tier);
    Weak<Image> tierImage_;
    Weak<ProgressiveJackpotCounter> jackpotCounter_;
    Weak<Node> locked_, upButton_, lockButton_;
    JackpotLevel jackpotLevel_ = MEGA_JACKPOT;
};

// "hud_" or "popup_" + the tier's name.
Sprite jackpotTierSprite(const std::string& prefix, JackpotLevel tier);
std::string jackpotKeyOf(JackpotLevel tier);  // "" for none
