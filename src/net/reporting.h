#pragma once
// Crash reports and analytics, as the game speaks to them. Nothing comes back from either.
#include <functional>
#include <string>
#include <utility>
#include <vector>

struct CrashReportingController {
    static void Init(std::function<void()> callback);  // called whether or not the service is there
    static void Log(const std::string& message);
    static void SetUserId(const std::string& userId);
    static void SetCustomKey(const std::string& key, const std::string& value);
};

struct AnalyticsLogger {
    // The key is a setting ("analyticsKey"), never logged.
    static void initialise();
    using Properties = std::vector<std::pair<std::string, std::string>>;
    static void logEventProperties(const std::string& eventType, const Properties& properties);
    static std::string playerId();  // of the signed-in social user; "" for a guest
};
