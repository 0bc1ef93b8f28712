#pragma once
// Who plays, on which device, with which settings. Part of PlayerData.
#include <optional>
#include <string>

#include "data/player_state.h"

class PlayerIdentity : public virtual PlayerState {
public:
    static PlayerIdentity& instance();

    std::string mobileID() const;
    bool maxBetDisabled() const;
    void setMaxBetDisabled(bool disabled);
    void toogleMaxBet(bool enable);

    // ---- From the signed-in user's record, empty for a guest
    bool isSignedOutOfFacebook() const;  // always true so far: nothing stores a sign-in
    bool wasSignedInToFacebook() const;
    std::string facebookIdent() const;
    bool isSigningIn() const;  // the server's record of this user is still on its way
    std::string remotePlayerToken() const;
    std::optional<std::string> playerFacebookIdent() const;
    std::string facebookPlayerFirstName() const;
    std::string facebookPlayerLastName() const;
    std::string facebookPlayerName() const;
    std::string facebookEmailAddress() const;
    std::string facebookAccessToken() const;
    std::string facebookExpirationDate() const;
    std::string facebookTokenForBusiness() const;
    std::string facebookPrevIdent() const;
    void clearFacebookData();
};
