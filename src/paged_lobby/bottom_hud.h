#pragma once
// The bottom bar of the code-built lobby: the ways to the panels, and in its middle the bonus wheel with its
// time or its collect button.
#include <functional>
#include <string>

#include "engine/widgets.h"
#include "paged_lobby/bars.h"

class BottomHUD : public Component {
public:
    // "Collections", "Bonus", "SuperBonus", "SendGifts", "Invite", "Inbox"
    using OnButton = std::function<void(const std::string& name)>;
    static BottomHUD& initHUD(Node& parent, OnButton onButtonclick);

    Weak<ProgressMeter> bonusWheelProgressMeter;

    void updateInboxBadge(int count);
    void showCollectBonusButton();
    void hideCollectBonusButton();  // shows the time, and itself the button when that is over
    static bool isBonusSpinAvailable();

private:
    Node& addPanelButton(const std::string& name, const std::string& frame, float x);
    void addPanelButtons();
    void addWheelIcons();
    Node& addWheelButton(const std::string& name, const char* word, const char* tapped);
    void addMeter();
    void addTimer();
    void showWheel(bool isSuper);
    OnButton onButtonclick_;
    Weak<Node> bar_;
    Weak<Text> bonusWheelTimerLabel_, badgeCount_, collectBonusLabel_;
    Weak<Node> collectBonusButton_, buySuperSpinButton_, timerBackground_, wheelIcon_, superWheelIcon_,
        radial_;
};
