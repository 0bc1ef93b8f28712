#pragma once
// What the build brings with it: who is signed in for this run, and what build this is.
#include <string>

#include "core/facebook_user_data.h"

class GameDataConfig {
public:
    static GameDataConfig& instance();
    FacebookUser fbLoggedInUserData;  // set by the login scene, taken by the controller; none for a guest
};

struct BuildInfo {
    std::string buildNumber, buildBranch, commitHash, CdnURL;
    static BuildInfo instance();  // from "Build/BuildInfo"; empty when it is not packaged
    static std::string DisplayVersion();
};
