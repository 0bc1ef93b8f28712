#pragma once
// The one holder of the game's configuration, with a typed accessor for each thing it says. Include the parts
// that you ask instead of this header wherever a few of them do.
#include <functional>
#include <memory>
#include <string>

#include "data/game_art.h"
#include "data/game_bonuses.h"
#include "data/game_economy.h"
#include "data/game_feeds.h"
#include "data/game_machines.h"
#include "data/game_settings.h"
#include "data/game_store.h"

class GameData : public GameEconomy,
                 public GameSettings,
                 public GameBonuses,
                 public GameMachines,
                 public GameStore,
                 public GameFeeds,
                 public GameArt {
public:
    static GameData& instance();  // created on first use from the stored document
    static void Reset();          // forgotten; the next use builds a fresh one

    // The server's enciphered document replaces the one in memory. `done` always runs, inside the call; a
    // document that cannot be read is logged and the old one stays. Nothing of it is written to disk.
    void updateGameData(const std::string& encipheredText, const std::function<void()>& done = {});
    void useDocument(Json document);  // the same for a plain document: tests and tools

private:
    GameData() = default;
    void init();
    void loadStoredDocument();
    void replaceDocument(Json document);
    void startWithDocument();
    void scheduleFeedRefreshes();
};
