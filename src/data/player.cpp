// Who plays: the social sign-in, and the start-up load that follows from it.
#include "data/player.h"

#include <fmt/format.h>

#include "data/data_links.h"
#include "data/player_data.h"
#include "data/spin_journal.h"
#include "engine/engine.h"
#include "engine/errors.h"
#include "engine/names.h"
#include "engine/services.h"
#include "engine/storage.h"

Player& Player::instance() {
    static Player it;
    return it;
}
Player::Player() { PlayerData::instance(); }

bool Player::isSignedInToFacebook() const { return socialService().token().has_value(); }
bool Player::wasSignedInToFacebook() const { return PlayerData::instance().wasSignedInToFacebook(); }

void Player::signOutOfFacebook() {
    socialService().logOut();
    PlayerData::instance().save();
    PlayerData::instance().sync();
    PlayerData::instance().clearFacebookData();
}

void Player::loadData() {
    PlayerData& data = PlayerData::instance();
    if (data.isSignedOutOfFacebook() || data.facebookIdent().empty() || data.remotePlayerToken().empty()) {
        log(LogLevel::information, "playOffline - loadLocalPlayerDataAndRemoteGameData()");
        data.loadLocalPlayerDataAndRemoteGameData();
    } else {
        log(LogLevel::information, "loadData() - loadRemotePlayerAndGameDataWithFBConnectBonus");
        data.loadRemotePlayerAndGameDataWithFBConnectBonus(false);
    }
}

void Player::playOffline() {
    facebookSignInCompleted.raise();
    if (!PlayerData::instance().haveRemoteGameData()) {
        log(LogLevel::information, "playOffline - loadData()");
        return loadData();
    }
    log(LogLevel::information,
        "playOffline - PlayerData.instance.haveRemoteGameData - didNotSignInToFacebook");
    didNotSignInToFacebook.raise();
}

void Player::onFacebookSignedInWithIdent(const std::string&, const std::string&, const std::string&,
                                         const std::string&, const std::string&, const std::string&,
                                         const std::string&) {
    if (!wasSignedInToFacebook()) firstTimeSignedInToFacebook_ = true;
    awaitAward();
    facebookSignInCompleted.raise();
    PlayerData::instance().loadRemotePlayerAndGameDataWithFBConnectBonus(firstTimeSignedInToFacebook_);
}

// Once for each signed-in start: the award of a later sign-in counts like that of the first.
void Player::awaitAward() {
    auto& signedIn = PlayerData::signedInToFacebookWithFBConnectBonusChipsAward;
    signedIn.unsubscribe(award_);
    award_ = signedIn.subscribe(
        scope_, [this](double award) { signedInToFacebookWithFBConnectBonusChipsAward(award); });
}

void Player::signedInToFacebookWithFBConnectBonusChipsAward(double bonusChipsAward) {
    PlayerData::signedInToFacebookWithFBConnectBonusChipsAward.unsubscribe(award_);
    PlayerData& data = PlayerData::instance();
    data.loadInboxItems();
    if (!std::exchange(firstTimeSignedInToFacebook_, false)) return signedInToFacebook.raise();
    if (!(bonusChipsAward > 0)) return;
    SpinJournal::payReward(bonusChipsAward);  // owed since the reply came
    data.save();
    data.sync();
}

void Player::onFacebookNotSignedIn(bool cancelled) {
    PlayerData& data = PlayerData::instance();
    const bool wasAutomatic = std::exchange(autoFBSignIn_, false);
    if (!wasAutomatic && !cancelled && data.canShowErrorDialogForType("facebookSettingOff")) {
        return data.incrementErrorDialogShowsForType("facebookSettingOff");
    }
    playOffline();
}
