#pragma once
// From the first frame of "Initializer" to the lobby: seven steps, each the answer of the one before, told to
// the loading bar. A step that fails offers "Retry"; closing that dialog quits.
#include <functional>
#include <string>

#include "core/common.h"
#include "core/remote_config.h"
#include "engine/component.h"
#include "engine/graphics.h"
#include "engine/names.h"
#include "engine/templates.h"
#include "net/remote_content_loader.h"

class LoadingScene : public Component {
public:
    Template LobbyScene;
    static constexpr std::size_t remoteCatalogIndex = 0;  // of the configuration's catalogues, this device's
    Weak<RemoteContentLoader> remoteloader;

    void init();
    // What the start will need of the content host comes while the first screen is read. It also says where
    // the terms are. What fails here is asked for again in its step.
    static void fetchAhead();

private:
    static constexpr int totalSteps = 7;
    void showStep(int step);
    void offerRetry(std::function<void()> again, const ErrorDialog& dialog = {});
    void offerContentRetry(const ErrorDialog& dialog = {});
    void checkInternet();
    void initStart();
    void playOffline();
    void postClientVersionCheck();
    void progressiveJackpotDataUpdated();
    void InitGameRemoteConfig();
    void onRemoteConfigDownload(const std::string& text);
    void useConfig(const RemoteConfig& config);
    void InitializeContentSystem();
    void updateCatalogues();
    void storeVersionAndGoOn();
    void goToLoadMachineIconsStep();
    void gotoMainScene();

    std::optional<RemoteConfig> rconfig_;
    Weak<Node> canvas_, trouble_;
    Scope replies_;  // the events that the first steps wait for
};

// The loading bar; it follows the progress messages for as long as it lives.
class LoadingUIComponent : public Component {
public:
    Weak<Text> size;
    Weak<Image> progressBar, fillImage;
    void loadBar(float fill, const std::string& bytes);

protected:
    void created() override;

private:
    float last_ = 0, start_ = 0, shown_ = 0;
};

void registerLoadingScene();
