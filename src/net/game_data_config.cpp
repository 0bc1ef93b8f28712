/*
 * Holds the one record of the signed-in user, and reads the packaged build document anew on each
 * call.
 */
#include "net/game_data_config.h"

#include "engine/errors.h"
#include "engine/storage.h"

GameDataConfig& GameDataConfig::instance() {
    static GameDataConfig config;
    return config;
}

BuildInfo BuildInfo::instance() {
    BuildInfo read;
    // `read` is assigned only once the document has parsed, so an error inside the guard still
    // returns the empty record.
    engine::guarded("build information", [&read] {
        const auto text = engine::packagedText("Build/BuildInfo");
        if (!text) return;
        const Json document = parseObject(*text);
        read = {readText(document, "buildNumber", ""), readText(document, "buildBranch", ""),
                readText(document, "commitHash", ""), readText(document, "CdnURL", "")};
    });
    return read;
}

std::string BuildInfo::DisplayVersion() { return engine::appVersion(); }
