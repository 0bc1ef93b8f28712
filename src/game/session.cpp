#include "game/session.h"

#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <iostream>

#include "base/random.h"
#include "core/common.h"
#include "core/core_templates.h"
#include "core/game_controller.h"
#include "data/game_data.h"
#include "data/periodic_bonus.h"
#include "data/player_data.h"
#include "dialogs/load_machine.h"
#include "engine/clock.h"
#include "engine/errors.h"
#include "engine/storage.h"
#include "engine/templates.h"
#include "game/tour.h"
#include "machines/classic/jackpot_machine.h"
#include "machines/classic/tumble_machine.h"
#include "machines/data/gen2_game_scene.h"
#include "machines/drivers/classic_machine.h"
#include "machines/drivers/high_roller_machine.h"
#include "machines/framework/game_layer.h"
#include "net/reporting.h"
#include "net/url_request.h"
#include "paged_lobby/inbox_popup.h"
#include "paged_lobby/paged_lobby.h"
#include "scenes/bonus_claims.h"
#include "scenes/bonus_wheel.h"
#include "scenes/buy_chips_popup.h"
#include "scenes/collections_panel.h"
#include "scenes/inbox.h"
#include "scenes/loading_scene.h"
#include "scenes/lobby_template.h"
#include "scenes/login_scene.h"
#include "scenes/purchase_question.h"
#include "scenes/settings_dialog.h"
#include "server/game_server.h"

namespace {

bool hasDisplay() {
    return std::getenv("DISPLAY") || std::getenv("WAYLAND_DISPLAY");  // NOLINT(concurrency-mt-unsafe)
}

}  // namespace

void registerGame() {
    static const bool once = [] {
        registerCoreTemplates();
        registerLoginScene();
        registerLoadingScene();
        registerLobby();
        registerBonusWheel();
        registerChipStore();
        registerSettings();
        registerBonusClaims();
        registerCollections();
        registerInbox();
        registerInboxPopup();
        registerLoadMachine();
        registerPagedLobby();
        registerHighRollerMachines();
        registerThemedMachines();
        registerClassicMachine();
        registerTumbleMachine();
        registerSpinningMachine();
        registerJackpotMachine();
        return true;
    }();
    (void)once;
}

void openFirstScene() {
    const bool isWhole = guarded("host table", [] { Common::LoadURLSwitchDC(); });
    if (!isWhole) return GameController::reportDamage();
    engine::loadScene("Login");
}

std::string contentFolder() {
    static const std::string folder =
        std::filesystem::read_symlink("/proc/self/exe").parent_path() / "content/";
    return folder;
}

GameSession::GameSession(const GameOptions& options, engine::Setup setup)
    : lock_(options.dataFolder), tourUtc_(setup.startUtc) {
    if (options.server.empty()) startServer(options);
    setup.title = "Vantora Slots";
    setup.dataFolder = options.dataFolder;
    setup.assetFolder = contentFolder() + "packaged/";
    setup.window = {static_cast<float>(options.width), static_cast<float>(options.height)};
    engine_ = std::make_unique<engine::Engine>(std::move(setup));
    storeAddresses(options);
    registerGame();
    engine::decodePackagedSprites(  // the first picture's largest parts, so that it comes soon
        {"Sprites/lobby_background", "Sprites/logo", "Sprites/rays", "Sprites/panel", "Sprites/spinner"});
    if (server_) openLocalStore();
    AnalyticsLogger::initialise();
    GameController::setParameters(options.launch);
    openFirstScene();
    // Whoever plays leaves no record of it on the terminal, unless asked to; a tour's log is for the one who
    // mends the game.
    engine::setLogOn(options.showLog || !options.tourFolder.empty());
}

// Another run in this process starts as after a real end: with nothing but what was stored.
GameSession::~GameSession() {
    Gen2GameScene::Reset();
    PeriodicBonusManager::reset();
    PlayerData::Reset();
    GameData::Reset();
}

void GameSession::startServer(const GameOptions& options) {
    GameServerOptions server;
    server.dataFolder = options.dataFolder + "server";
    server.contentFolder = contentFolder() + "host";
    server.gameDataFile = contentFolder() + "packaged/defaultGameData.txt";
    if (const std::string calendar = contentFolder() + "calendar.json"; fileExists(calendar))
        server.calendarFile = calendar;
    server.log = [](const std::string&) {};
    if (!options.tourFolder.empty()) prepareTour(server);
    const std::string key = server.key = newGuid();
    server_ = std::make_unique<GameServer>(std::move(server));
    URLRequest::setServerKey(server_->host(), key);
}

// Jackpots grow and fall the same in each tour, whatever the day.
void GameSession::prepareTour(GameServerOptions& server) {
    server.calendarFile.clear();
    server.seed = 1;
    server.secondsSinceEpoch = [this] { return tourUtc_.load(); };
}

// In whole seconds: a request then hardly ever meets the moment in which it changes.
void GameSession::tellServerTime() { tourUtc_ = std::floor(engine::utcNow()); }

void GameSession::storeAddresses(const GameOptions& options) {
    engine::Settings& settings = engine::settings();
    settings.setText("serverHost", server_ ? server_->host() : options.server);
    settings.setText("caFile", server_ ? server_->caFile().string() : options.caFile);
    settings.setText("playerName", options.player);
}

int playGame(const GameOptions& options) {
    if (!options.tourFolder.empty()) return takeTour(options);
    GameOptions own = options;
    if (hasDisplay()) {
        if (own.dataFolder.empty()) own.dataFolder = standardDataFolder();
        return GameSession(own).engine().run();
    }
    std::cout << "This machine has no display, so the game plays a short session by itself.\n";
    own.tourFolder = "tour/";
    return takeTour(own);
}
