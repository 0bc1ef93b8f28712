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

    Json toJson() const {  // without the tokens
        return {{"buildType", buildType},   {"id", id},
                {"extID", extID},           {"name", name},
                {"first_name", first_name}, {"last_name", last_name},
                {"email", email},           {"expirationDate", expirationDate}};
    }
    static FacebookUserData fromJson(const Json& document) {
        FacebookUserData user;
        user.buildType = readInt(document, "buildType", 0);
        user.id = readText(document, "id", "");
        user.extID = readText(document, "extID", "");
        user.name = readText(document, "name", "");
        user.first_name = readText(document, "first_name", "");
        user.last_name = readText(document, "last_name", "");
        user.email = readText(document, "email", "");
        user.expirationDate = readText(document, "expirationDate", "");
        return user;
    }
};
using FacebookUser = std::shared_ptr<FacebookUserData>;  // none: a guest
