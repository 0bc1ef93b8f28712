#pragma once
// Loads scenes behind a loading panel, opens the chip store, and asks whether the device is online. Lives for
// the whole process.
#include <functional>
#include <optional>
#include <string>

#include "core/common.h"
#include "engine/component.h"
#include "engine/names.h"
#include "engine/routine.h"
#include "engine/templates.h"
#include "engine/widgets.h"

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
    static void AddObjectOnBackbuttonList(Node& object) { closeOnBackKey(object); }
    void LoadIAP();  // hands the products to the store, once a run
    void Reset() { isIAPInitialized = false; }
    void ShowBuyChipsPopup();
    // Offline: `failed`, then the dialog with "Retry"; never two of them.
    void checkInternet(const std::function<void()>& succeeded, const std::function<void()>& failed = {});

protected:
    void created() override;

private:
    Routine load(std::string sceneName);
    Weak<Node> chipStore_, noConnection_;
};
