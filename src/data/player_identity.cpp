#include "data/player_identity.h"

#include <fmt/format.h>

#include "data/data_links.h"
#include "engine/engine.h"
#include "engine/errors.h"
#include "engine/names.h"
#include "engine/services.h"
#include "engine/storage.h"

namespace {

std::string ofUser(std::string FacebookUserData::* field) {
    const FacebookUser user = dataLinks().signedInUser();
    return user ? (*user).*field : "";
}

}  // namespace

std::string PlayerIdentity::mobileID() const { return deviceId(); }
bool PlayerIdentity::maxBetDisabled() const { return settings().getInt("maxBetDisabled") == 1; }
void PlayerIdentity::setMaxBetDisabled(bool disabled) {
    settings().setInt("maxBetDisabled", disabled);
    log(LogLevel::information,
        fmt::format("maxBetDisabled set to {} = {}", disabled ? 1 : 0, disabled ? "True" : "False"));
    settings().flush();
}
void PlayerIdentity::toogleMaxBet(bool enable) { changeSyncedQuietly()["maxBetDisabled"] = enable; }

bool PlayerIdentity::isSignedOutOfFacebook() const { return settings().getInt("facebookSignedOut") == 0; }
bool PlayerIdentity::wasSignedInToFacebook() const {
    return !isSignedOutOfFacebook() && !facebookIdent().empty();
}
std::string PlayerIdentity::facebookIdent() const { return ofUser(&FacebookUserData::extID); }
bool PlayerIdentity::isSigningIn() const { return !facebookIdent().empty() && !haveRemotePlayerData_; }
std::string PlayerIdentity::remotePlayerToken() const { return ofUser(&FacebookUserData::remotePlayerToken); }
std::optional<std::string> PlayerIdentity::playerFacebookIdent() const {
    const std::string token = remotePlayerToken();
    return token.starts_with("fb:") && token.size() > 3 ? std::optional(token.substr(3)) : std::nullopt;
}
std::string PlayerIdentity::facebookPlayerFirstName() const { return ofUser(&FacebookUserData::first_name); }
std::string PlayerIdentity::facebookPlayerLastName() const { return ofUser(&FacebookUserData::last_name); }
std::string PlayerIdentity::facebookPlayerName() const {
    return facebookPlayerFirstName() + " " + facebookPlayerLastName();
}
std::string PlayerIdentity::facebookEmailAddress() const { return ofUser(&FacebookUserData::email); }
std::string PlayerIdentity::facebookAccessToken() const { return ofUser(&FacebookUserData::accessToken); }
std::string PlayerIdentity::facebookExpirationDate() const {
    return ofUser(&FacebookUserData::expirationDate);
}
std::string PlayerIdentity::facebookTokenForBusiness() const {
    return ofUser(&FacebookUserData::token_for_business);
}
std::string PlayerIdentity::facebookPrevIdent() const { return settings().getText("facebookPrevIdent"); }

void PlayerIdentity::clearFacebookData() {
    settings().setInt("facebookSignedOut", 0);
    haveRemotePlayerData_ = false;
    socialService().setToken(std::nullopt);
}
