#include "reserve/game_initializer.h"

#include "core/common.h"
#include "engine/errors.h"
#include "reserve/logger.h"

void InternetCheck::init() {
    if (!isInternetEnabled) return initializationCompleted(true);
    Common::CheckInternetConnection([self = Weak(*this)](bool isReachable) {
        if (self) isReachable ? self->initializationCompleted(true) : self->showNoConnection();
    });
}

void InternetCheck::showNoConnection() {
    QWLogger::warning("showNoConnection", node().name());
    const auto retry = [self = Weak(*this)] {
        if (self) start(*self, self->retryConnection());
    };
    Common::ShowErrorDialog(retry, retry,
                            {.title = "No Internet Connection",
                             .message = "Please enable wi-fi or mobile data to connect to the game",
                             .action = "Retry"});
}

Routine InternetCheck::retryConnection() {
    co_await frameEnd();
    initializationCompleted(false);
}

void GameInitializer::started() { start(*this, begin()); }

Routine GameInitializer::begin() {
    co_await frameEnd();
    current_ = 0;
    initializeNext();
}

void GameInitializer::initializeNext() {
    if (current_ >= initializeObjects.size()) {
        QWLogger::info("Initialization completed", node().name());
        return sceneInitcompleted.raise();
    }
    BaseController* step = initializeObjects[current_].get();
    if (!step) return log(LogLevel::error, "A step of the set-up is missing: " + node().name());
    QWLogger::info("Initializing ==> " + step->node().name(), node().name());
    listening_ = step->completed.subscribe(*this, [this](bool isSuccess) { initCompleted(isSuccess); });
    try {
        step->init();
    } catch (const std::exception& error) {
        QWLogger::handleException(error, node().name());
    }
}

void GameInitializer::initCompleted(bool isSuccess) {
    if (const auto& step = initializeObjects[current_]) step->completed.unsubscribe(listening_);
    if (isSuccess) ++current_;
    initializeNext();
}
