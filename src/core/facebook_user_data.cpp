#include "core/facebook_user_data.h"

Json FacebookUserData::toJson() const {
    return {{"buildType", buildType},   {"id", id},
            {"extID", extID},           {"name", name},
            {"first_name", first_name}, {"last_name", last_name},
            {"email", email},           {"expirationDate", expirationDate}};
}

FacebookUserData FacebookUserData::fromJson(const Json& document) {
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
