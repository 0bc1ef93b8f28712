#pragma once
// One run of the game: its own server when none is named, the engine, and the first scene.
#include <atomic>
#include <memory>
#include <string>

#include "engine/engine.h"
#include "game/folder_lock.h"
#include "game/options.h"

class GameServer;
struct GameServerOptions;

// Everything that scenes, content and code name: templates and scenes. Once a process.
void registerGame();
void openFirstScene();  // the login, or what there is to say when the game's files are gone

class GameSession {
public:
    explicit GameSession(const GameOptions& options, engine::Setup setup = {});
    ~GameSession();
    engine::Engine& engine() { return *engine_; }
    GameServer* server() { return server_.get(); }  // none on a foreign server
    void tellServerTime();                          // each frame of a tour: its server lives in its time

private:
    void startServer(const GameOptions& options);
    void prepareTour(GameServerOptions& server);
    void storeAddresses(const GameOptions& options);

    FolderLock lock_;
    std::atomic<double> tourUtc_;
    std::unique_ptr<GameServer> server_;
    std::unique_ptr<engine::Engine> engine_;
};

std::string contentFolder();  // what the build made of content/
int playGame(const GameOptions& options);
