#pragma once
// The first scene: asks for consent once, then lets the player choose how to play, or goes straight on with
// the choice of last time. Also where a failed start and a sign-out lead back to.
#include <functional>

#include "core/facebook_user_data.h"
#include "engine/component.h"
#include "engine/names.h"
#include "engine/widgets.h"
#include "scenes/game_manager.h"

class LoginScript : public Component {
public:
    static constexpr const char* userFBDataKey = "UserFBKey";
    Weak<Button> BtnFbLogin, BtnMissOut;
    Weak<Node> gdprPopup, guestNote;

    void Initialize();
    void ProcessFbLogin();
    void ProcessMissOut();
    void ReloginToFacebook();

protected:
    void started() override;

private:
    void CheckLogin();
    void showButtons();
    void offerRetry(const ErrorDialog& dialog);
};

// The consent popup; shown once in the life of an installation.
class GDPRPopup : public Component {
public:
    Weak<Node> bg, logo;  // the logo makes room and comes back
    Weak<Button> privacyButton, termsbutton, acceptButton;
    Weak<LoginScript> loginScript;

protected:
    void started() override;

private:
    void placeLogo(float y, float scale);
    void accept();
};

// Signs in through the social network; used here and by the settings panel. `done` gets the user, or none
// when the player cancelled. The token goes into the secret store, never into the settings.
void signInSocially(std::function<void(FacebookUser)> done);

// Stands with each SIGN IN, since who signs in plays with chips and a level of that account.
Node& addGuestNote(Node& parent, const Place& place);

void registerLoginScene();
