#pragma once
// The lobby's scenes and panels in a headless window. The test answers the requests; what it does not name
// fails.
#include <gtest/gtest.h>

#include <map>
#include <memory>
#include <string>

#include "base/json.h"
#include "core/facebook_user_data.h"
#include "data/player_wallet.h"
#include "engine/names.h"
#include "engine/stage.h"
#include "engine/templates.h"
#include "engine/web.h"

class LobbyTest : public testing::Test {
protected:
    LobbyTest();
    ~LobbyTest() override;

    void useDocument();  // after a change of `document`
    void signIn(const std::string& name);
    // The server's one live event from now on. It has begun and does not end, unless `more` says so.
    void beginEvent(const char* name, const Json& more = Json::object());
    void beginSale(const std::vector<int>& machines, Json more = Json::object());  // any purchase opens them
    // The lobby itself, with its tiles; most panels need none.
    void openLobby();
    template <class T>
    T& open(const std::string& panel) {
        return *getBelow<T>(instantiate(panel));
    }
    std::string textOf(const std::string& name);  // of the node called so, or below it
    bool isShown(const std::string& name) { return stage.player.find(name) != nullptr; }
    void play(double seconds) { stage.player.play(seconds); }
    PlayerWallet& wallet() { return PlayerWallet::instance(); }
    int requests(const std::string& path) const;  // so often asked for

    std::map<std::string, std::string> replies;  // end of a path -> body, or "(no reply)"
    WebRequest unanswered;                       // the last that got none
    std::vector<std::string> asked;
    Json document;
    Stage stage;
};
