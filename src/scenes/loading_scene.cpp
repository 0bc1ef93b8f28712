#include "scenes/loading_scene.h"

#include "core/content_cache.h"
#include "core/game_controller.h"
#include "core/screen_parts.h"
#include "data/game_feeds.h"
#include "data/player.h"
#include "data/player_data.h"
#include "engine/content.h"
#include "engine/engine.h"
#include "engine/errors.h"
#include "engine/storage.h"
#include "engine/tween.h"
#include "engine/web.h"
#include "net/remote_content_downloader.h"
#include "net/reporting.h"
#include "net/sprite_downloader.h"
#include "scenes/backdrop.h"
#include "scenes/game_manager.h"

namespace {

const AssetCatalogInfo& catalogueIn(const RemoteConfig& config) {
    constexpr std::size_t index = LoadingScene::remoteCatalogIndex;
    if (index < config.assetCatalogInfo.size()) return config.assetCatalogInfo[index];
    throw DocumentError("the remote configuration has no catalogue for this device");
}

void useAddresses(const RemoteConfig& config) {
    config.storeAddresses();
    const URLInfo& place = catalogueIn(config).URLInfo_Prod;
    content().setCatalogue(place.URL, place.catalogName);
}

}  // namespace

void LoadingScene::fetchAhead() {
    GameManager& manager = *GameManager::instance();
    getUrl(manager.remoteConfigURL).then(manager, [&manager](const WebReply& reply) {
        if (!reply.ok) return;
        guarded("remote configuration", [&] {
            const auto config = RemoteConfig::parse(reply.body);
            if (!config) return;
            useAddresses(*config);
            content().initialise().then(manager, [](bool ready) {
                if (ready) content().download(RemoteContentLoader::requiredLabels());
            });
        });
    });
}

void LoadingScene::init() {
    canvas_ = instantiate("Prefabs/UI/pfLoadingUICanvas");
    showStep(0);
    checkInternet();
}

void LoadingScene::showStep(int step) {
    publish(RemoteContentUpdateProgress{static_cast<float>(step) / totalSteps,
                                        std::to_string(step) + "/" + std::to_string(totalSteps)});
}

void LoadingScene::offerRetry(std::function<void()> again, const ErrorDialog& dialog) {
    if (trouble_) return;  // the feeds are refreshed by themselves, and may fail again meanwhile
    trouble_ = Common::ShowErrorDialog(
        [self = Weak(*this), again = std::move(again)] {
            if (self) again();
        },
        [] { quit(); }, dialog);
}

void LoadingScene::checkInternet() {
    Common::CheckInternetConnection([self = Weak(*this)](bool online) {
        if (!self) return;
        if (online) return self->initStart();
        self->offerRetry([self] { self->checkInternet(); });
    });
}

void LoadingScene::initStart() {
    PlayerData::gameDataDownloadCompleted.subscribe(replies_, [this] { showStep(1); });
    PlayerData::signedInToFacebookWithFBConnectBonusChipsAward.subscribe(
        replies_, [this](double) { postClientVersionCheck(); });
    PlayerData::didNotSignInToFacebook.subscribe(replies_, [this] { postClientVersionCheck(); });
    GameFeeds::liveOpsDataUpdated.subscribe(replies_, [this] {
        showStep(2);
        // Not before: the answer to a bet of who played last may come at any time, and brings jackpots, too.
        GameFeeds::progressiveJackpotDataUpdated.subscribe(replies_,
                                                           [this] { progressiveJackpotDataUpdated(); });
        GameFeeds::instance().updateProgressiveJackpotData();
    });
    GameFeeds::progressiveJackpotDataFailed.subscribe(
        replies_, [this] { offerRetry([] { GameFeeds::instance().updateProgressiveJackpotData(); }); });

    const FacebookUser user = GameController::instance()->fbUserData;
    if (!user) return playOffline();
    CrashReportingController::SetUserId(user->id);
    Player::instance().onFacebookSignedInWithIdent(user->extID, user->first_name, user->last_name,
                                                   user->email, user->accessToken, user->expirationDate,
                                                   user->token_for_business);
}

void LoadingScene::playOffline() {
    CrashReportingController::Log("playOffline");
    Player::instance().signOutOfFacebook();
    Player::instance().playOffline();
}

void LoadingScene::postClientVersionCheck() {
    CrashReportingController::Log("Login postClientVersionCheck");
    GameFeeds::instance().updateLiveOpsData();
    GameFeeds::instance().updateGen2SlotMachinesData();  // nobody waits for its reply
}

void LoadingScene::progressiveJackpotDataUpdated() {
    replies_.close();
    closeWindow(trouble_);  // they may have come without a tap on "Retry"
    showStep(3);
    showStep(4);
    CrashReportingController::Init([self = Weak(*this)] {
        if (self) self->InitGameRemoteConfig();
    });
}

// From the configuration on: it may have named a wrong address.
void LoadingScene::offerContentRetry(const ErrorDialog& dialog) {
    offerRetry([this] { InitGameRemoteConfig(); }, dialog);
}

void LoadingScene::InitGameRemoteConfig() {
    getUrl(GameManager::instance()->remoteConfigURL).then(*this, [this](const WebReply& reply) {
        if (!reply.ok)
            log(LogLevel::error, "The remote configuration could not be downloaded: " + reply.error);
        onRemoteConfigDownload(reply.ok ? reply.body : "");
    });
}

void LoadingScene::onRemoteConfigDownload(const std::string& text) {
    const bool usable = guarded("remote configuration", [&] {
        std::optional<RemoteConfig> config = RemoteConfig::parse(text);
        if (config) catalogueIn(*config);  // without one it is of no use
        rconfig_ = std::move(config);
    });
    if (!usable) return offerContentRetry();
    if (rconfig_) useConfig(*rconfig_);
    showStep(5);
    InitializeContentSystem();
}

void LoadingScene::useConfig(const RemoteConfig& config) {
    const AssetCatalogInfo& entry = catalogueIn(config);
    GameController::instance()->SetMachinesToLock(config.machinesToLock);
    useAddresses(config);
    Common::SetMaxSlotMachinesCount(entry.maxSlotMachines);
    Common::SetMaxClassicSlotMachinesCount(entry.maxClassicMachines);
}

void LoadingScene::InitializeContentSystem() {
    content().initialise().then(*this, [this](bool ready) {
        if (ready) return updateCatalogues();
        log(LogLevel::error, "The content system could not be started");
        offerContentRetry();
    });
}

void LoadingScene::updateCatalogues() {
    content().checkUpdates().then(*this, [this](const std::vector<std::string>& names) {
        if (names.empty()) return storeVersionAndGoOn();
        content().update(names).then(*this, [this](bool) { storeVersionAndGoOn(); });
    });
}

void LoadingScene::storeVersionAndGoOn() {
    if (rconfig_) Common::SetCatalogVersion(catalogueIn(*rconfig_).catalogVersion);
    goToLoadMachineIconsStep();
}

void LoadingScene::goToLoadMachineIconsStep() {
    showStep(6);
    CrashReportingController::Log("Downloading Machine Icons");
    remoteloader->Initalize(
        [this] {
            showStep(7);
            gotoMainScene();
        },
        [this] { offerContentRetry(isDiskFull() ? ErrorDialog::deviceIsFull() : ErrorDialog()); });
}

void LoadingScene::gotoMainScene() {
    instantiate(LobbyScene);
    destroy(canvas_);
    destroy(node());
}

void LoadingUIComponent::created() {
    onMessage<RemoteContentUpdateProgress>(
        *this, [this](const RemoteContentUpdateProgress& now) { loadBar(now.Progress, now.Bytes); });
}

// It never runs backwards: what begins to count anew, as a download does, fills the rest.
void LoadingUIComponent::loadBar(float fill, const std::string& bytes) {
    if (fill < last_) start_ = shown_;
    last_ = fill;
    shown_ = std::max(shown_, start_ + (1 - start_) * fill);
    stopTweens(fillImage->node());
    tweenFill(*fillImage, shown_, {.seconds = .3});
    size->setText(bytes);
}

// ---- How it looks

namespace {

void buildLoadingCanvas(Node& root, const Json&) {
    makeCanvas(root, CanvasOrder::startUp);
    addBackdrop(root);
    addTitlePicture(root);
    auto& bar = add<LoadingUIComponent>(root);
    Image& back = addPicture(root, "Bar", "bar_back", fixed({700, 44}, {0, -200}));
    bar.progressBar = back;
    Image& fill = addPicture(back.node(), "Fill", "bar_fill_gold", filling(5, 5, 5, 5));
    fill.fill = 0;
    bar.fillImage = fill;
    bar.size = addText(root, "Progress", "", fixed({400, 36}, {0, -246}), {.font = "plain", .size = 22});
}

void buildInitializer() {
    Node& loading = Node::create("LoadingScene");
    auto& scene = add<LoadingScene>(loading);
    scene.LobbyScene = Template{"LobbyScene"};
    scene.remoteloader = add<RemoteContentLoader>(loading);
    add<AddressibleAssetInitializer>(Node::create("ContentCache"));
    add<SpriteDownloader>(Node::create("SpriteDownloader"));
    add<RemoteContentDownloader>(Node::create("ContentDownloader"));
    auto& controller = add<GameController>(Node::create("GameController"));
    controller.startLoading = [start = Weak(scene)] {
        if (start) start->init();
    };
}

}  // namespace

void registerLoadingScene() {
    registerTemplate("Prefabs/UI/pfLoadingUICanvas", buildLoadingCanvas);
    registerScene("Initializer", buildInitializer);
}
