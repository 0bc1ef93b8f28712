#pragma once
// Loads scenes behind a loading panel, closes one popup for each press of the back key, opens the chip store,
// and asks whether the device is online. Lives for the whole process.
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "core/common.h"
#include "engine/component.h"
#include "engine/names.h"
#include "engine/routine.h"
#include "engine/templates.h"

// How the player plays; stored under "LoginMode".
enum class LoginMode { Facebook, Device, None };

class GameManager : public Single<GameManager> {
public:
    bool isIAPInitialized = false;
    LoginMode currentLoginMode = LoginMode::Facebook;
    std::optional<ErrorDialog> startFailure;  // the login scene tells the player, once
    Weak<Node> loadingPanel;
    Template buyChipsPopup;
    std::string remoteConfigURL;
    bool isHighrollerLobby = true;

    void LoadScene(const std::string& sceneName);
    void loginFailed() { setActive(loadingPanel.get(), false); }
    // The back key closes these, the newest first.
    void AddObjectOnBackbuttonList(Node& object) { objects_.push_back(object); }
    bool RemoveTopObjectOnBackButtonPress();
    void LoadIAP();  // hands the products to the store, once a run
    void Reset() { isIAPInitialized = false; }
    void ShowBuyChipsPopup();
    // Offline: `failed`, then the dialog with "Retry"; never two of them.
    void checkInternet(const std::function<void()>& succeeded, const std::function<void()>& failed = {});

protected:
    void created() override;

private:
    Routine load(std::string sceneName);
    std::vector<Weak<Node>> objects_;
    Weak<Node> chipStore_, noConnection_;
};
