#pragma once
// A game without screens: an engine on a folder of its own, a small configuration, and a peer in the server's
// place that answers when and what the test says.
#include <gtest/gtest.h>

#include <filesystem>
#include <map>

#include "data/data_links.h"
#include "data/game_data.h"
#include "data/periodic_bonus.h"
#include "data/player.h"
#include "data/player_data.h"
#include "data/player_files.h"
#include "engine/clock.h"
#include "engine/component.h"
#include "engine/engine.h"
#include "engine/names.h"
#include "engine/storage.h"

Json smallDocument();
std::string enciphered(const Json& document);

struct Asked {
    std::string what;  // name of the endpoint
    std::string ident;
    Json playerData, playerDeltas;
    bool firstSync = false, wantsBonus = false;
    ServerReply reply;
};

class DataTest : public ::testing::Test {
protected:
    DataTest();
    ~DataTest() override;

    // Starts and ends of a session, without the screens that belong to them.
    void startAsGuest();
    void startAs(const std::string& ident);
    void resetGame();
    void restart();  // as after a kill: what was not saved is gone
    // The same, exactly: the next run finds these files and no others.
    using Files = std::map<std::string, std::string>;
    Files storedFiles() const;
    void restartWith(const Files& files);

    // The oldest request of that name. It must be there.
    Asked take(const std::string& what);
    int waiting(const std::string& what) const;
    // A signed-in session whose synced record is the given one.
    void signIn(const Json& record, const std::string& ident = "fb:1");
    static Json recordWith(std::initializer_list<std::pair<const char*, Json>> values = {});
    static std::string loadReply(const Json& record, double award = 0);
    static std::string syncReply(const Json& record) { return compactJson({{"player_data", record}}); }

    void openEngine(std::unique_ptr<Random> random = std::make_unique<Random>(7));
    void dropGame();

    std::string folder;
    std::unique_ptr<Engine> platform;
    Weak<Component> host;  // of the routines, as the application controller is
    std::shared_ptr<bool> isAlive;
    std::vector<Asked> asked;
    FacebookUser user;
    int returnsToLogin = 0, storageWarnings = 0;
    Event<> purchaseNotification;
};
