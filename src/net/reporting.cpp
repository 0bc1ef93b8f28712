#include "net/reporting.h"

#include "core/game_controller.h"
#include "engine/engine.h"
#include "engine/services.h"
#include "engine/storage.h"

void CrashReportingController::Init(std::function<void()> callback) {
    crashService().check(std::move(callback));
}
void CrashReportingController::Log(const std::string& message) { crashService().breadcrumb(message); }
void CrashReportingController::SetUserId(const std::string& userId) { crashService().userId(userId); }
void CrashReportingController::SetCustomKey(const std::string& key, const std::string& value) {
    crashService().customKey(key, value);
}

void AnalyticsLogger::initialise() { analyticsService().initialise(settings().getText("analyticsKey")); }

void AnalyticsLogger::logEventProperties(const std::string& eventType, const Properties& properties) {
    analyticsService().event(eventType, properties);
}

std::string AnalyticsLogger::playerId() {
    const auto* controller = GameController::instance();
    return controller && controller->fbUserData ? controller->fbUserData->id : "";
}
