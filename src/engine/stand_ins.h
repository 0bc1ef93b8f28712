#pragma once
// Private to the engine: what answers where a service of the outside world would. All of it stays on this
// device, in the data folder.
#include <deque>
#include <map>
#include <memory>

#include "engine/services.h"

namespace engine {

std::unique_ptr<StoreService> makeLocalStore();
std::unique_ptr<SocialService> makeLocalSocialService();
std::unique_ptr<AnalyticsService> makeLocalAnalytics();
std::unique_ptr<CrashService> makeLocalCrashReports();

// From now on a crash of the process leaves a line in the crash reports before it takes its course.
void watchForCrashes();

// Appends a line to a file of the data folder; at two megabytes the file becomes "<name>.old". Never throws.
void appendRecord(const std::string& fileName, const Json& record) noexcept;
// Texts from elsewhere in the game may quote an address with its parameters, or a token.
std::string withoutSecrets(const std::string& text);

}  // namespace engine
