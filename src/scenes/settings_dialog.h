#pragma once
// The settings panel: music, effects, max bet, who is playing, and the way to the support.
#include <string>

#include "dialogs/base_popup.h"
#include "engine/graphics.h"

class SettingsDialog : public BasePopup {
public:
    Weak<Toggle> MusicToggle, SoundToggle, DisableMaxBetToggle;
    Weak<Text> musicLabel, soundLabel, maxBetLabel, TF_PlayerDetails, buildInfo;
    Weak<Button> BtnFBConnect, supportButton;
    Weak<Node> panel, guestNote;

protected:
    void started() override;

private:
    void SetFacebookButton();
    void SetCurrentSettings();
    void bindSwitches();
    void LoginToFacebook();
    void LogOutFacebook();
    void OpenSupport();
    std::string userId_;
};

void registerSettings();
