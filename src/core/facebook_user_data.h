#pragma once
// The signed-in social user. The controller, the login scene and the game-data configuration share one
// record.
#include <memory>
#include <string>

#include "base/json.h"

struct FacebookUserData {
    int buildType = 0;
    std::string id, extID;  // extID = "fb:" + id: who the player is towards the game server
    std::string name, first_name, last_name, email, token_for_business;
    std::string accessToken, expirationDate, remotePlayerToken;  // never written to the settings

    Json toJson() const;  // without the tokens
    static FacebookUserData fromJson(const Json& document);
};
using FacebookUser = std::shared_ptr<FacebookUserData>;  // none: a guest
