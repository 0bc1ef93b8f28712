#pragma once
// The player's sign-in state towards the social network, and the entry point of the start-up load. Lives
// until the process ends, also through a reset of the game.
#include <string>

#include "engine/event.h"
#include "engine/scope.h"

class Player {
public:
    static Player& instance();

    static inline engine::Event<> facebookSignInCompleted, signedInToFacebook, didNotSignInToFacebook,
        signedOutOfFacebook;

    bool isSignedInToFacebook() const;
    bool wasSignedInToFacebook() const;
    void signInToFacebook() {}  // the login scene does it
    void autoSignInToFacebook() { autoFBSignIn_ = true; }
    void signOutOfFacebook();
    void loadData();
    void playOffline();
    // With the fields of the signed-in user's record; starts the signed-in load.
    void onFacebookSignedInWithIdent(const std::string& ident, const std::string& playerFirstName,
                                     const std::string& playerLastName, const std::string& emailAddress,
                                     const std::string& accessToken, const std::string& expirationDate,
                                     const std::string& tokenForBusiness);
    void signedInToFacebookWithFBConnectBonusChipsAward(double bonusChipsAward);
    void onFacebookNotSignedIn(bool cancelled);

private:
    Player();
    void awaitAward();

    engine::Scope scope_;
    engine::Subscription award_ = 0;
    bool autoFBSignIn_ = false, firstTimeSignedInToFacebook_ = false;
};
