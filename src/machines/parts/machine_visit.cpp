#include "machines/parts/machine_visit.h"

#include <algorithm>
#include <limits>

#include "base/number_text.h"
#include "core/game_handler.h"
#include "core/sound_controller.h"
#include "data/game_settings.h"
#include "data/player_state.h"
#include "engine/clock.h"
#include "engine/widgets.h"
#include "net/reporting.h"
#include "scenes/base_lobby_scene.h"
#include "scenes/game_manager.h"

void MachineScreen::created() { startMachineTime_ = time(); }

Routine MachineScreen::performSync() {
    while (true) {
        co_await wait(GameSettings::instance().syncInterval());
        PlayerState::instance().sync();
    }
}

void MachineScreen::bindBackKey(std::function<void()> leave) {
    onBackKey(*this, [leave = std::move(leave)] {
        leave();
        return true;
    });
}

void MachineScreen::leaveMachine(const std::string& indexKey) {
    if (auto* controller = SoundController::instance()) {
        controller->stopBackgroundMusic();
        controller->stopInGameBackgroundMusic();
        controller->playBackgroundMusic("Sounds/bg-music");
    }
    GameHandler::RefreshOnly();
    PlayerState::instance().sync();  // nothing else would send a short visit
    AnalyticsLogger::logEventProperties("TotalPlayTimeForMachine",
                                        {{indexKey, std::to_string(visit.slotMachineIndex)},
                                         {"facebookPlayerID", AnalyticsLogger::playerId()},
                                         {"TimePlayed", shortNumber(time() - startMachineTime_, 2)}});
    if (auto* lobby = BaseLobbyScene::instance()) lobby->machineLaunch->showWayBack(visit.slotMachineIndex);
    destroy(node().root());
}

void ShowClock::begin() {
    until_ = time();
    end_ = std::numeric_limits<double>::infinity();
    isCut_ = false;
    isOn_ = true;
}

void ShowClock::limit(double seconds) { end_ = std::min(end_, time() + seconds); }
bool ShowClock::isCut() const { return isCut_ || time() >= end_ - 1e-6; }

detail::Wait ShowClock::part(double seconds) {
    until_ += seconds;
    return until([this] { return isCut() || time() >= until_ - 1e-6; });
}
