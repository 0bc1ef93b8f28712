#include "scenes/login_scene.h"

#include <stdexcept>
#include <utility>

#include "core/common.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "data/data_links.h"
#include "data/player_data.h"
#include "engine/clock.h"
#include "engine/engine.h"
#include "engine/errors.h"
#include "engine/services.h"
#include "engine/storage.h"
#include "engine/tween.h"
#include "net/game_data_config.h"
#include "scenes/backdrop.h"
#include "scenes/loading_scene.h"

namespace {

constexpr const char* tokenSecret = "socialAccessToken";
constexpr const char* modeKey = "LoginMode";

void storeMode(LoginMode mode) {
    settings().setInt(modeKey, static_cast<int>(mode));
    settings().flush();
}

// An error on a full disk leaves all as it was.
void keepUser(const FacebookUser& user) {
    if (PlayerState::exists() && !PlayerState::instance().mayLeave())
        throw std::runtime_error("who played so far cannot be stored");
    setSecret(tokenSecret, user->accessToken);
    GameDataConfig::instance().fbLoggedInUserData = user;
    settings().setText(LoginScript::userFBDataKey, compactJson(user->toJson()));
    storeMode(LoginMode::Facebook);
}

void useToken(const FacebookUserData& user) {
    auto& social = socialService();
    if (!social.token() || social.token()->text != user.accessToken) {
        social.setToken(SocialToken{user.accessToken, user.id, utcNow() + 86400});
    }
}

// The record of the last sign-in; none when it cannot be read. An old record may hold its token: it moves to
// the secret store.
FacebookUser storedUser() {
    FacebookUser user;
    guarded("stored sign-in", [&user] {
        const Json record = parseObject(settings().getText(LoginScript::userFBDataKey));
        auto read = std::make_shared<FacebookUserData>(FacebookUserData::fromJson(record));
        if (read->id.empty()) return;
        read->accessToken = readText(record, "accessToken", "");
        if (read->accessToken.empty()) {
            read->accessToken = secret(tokenSecret);
        } else {
            keepUser(read);
        }
        user = std::move(read);
    });
    return user;
}

void fillFromQuery(FacebookUserData& user, const Json* result) {
    if (!result) return;
    user.name = readText(*result, "name", "");
    user.first_name = readText(*result, "first_name", "");
    user.last_name = readText(*result, "last_name", "");
    user.email = readText(*result, "email", "");
}

void enterGame(LoginMode mode) {
    auto& manager = *GameManager::instance();
    manager.currentLoginMode = mode;
    manager.LoadScene("Initializer");
}

}  // namespace

void signInSocially(std::function<void(FacebookUser)> done) {
    socialService().logIn({"public_profile", "email"}, [done = std::move(done)](bool, const std::string&) {
        const auto token = socialService().token();
        if (!socialService().isLoggedIn() || !token) return done(nullptr);
        auto user = std::make_shared<FacebookUserData>();
        user->accessToken = token->text;
        user->expirationDate = std::to_string(static_cast<std::int64_t>(token->expiresUtc));
        user->id = token->userId;
        user->extID = "fb:" + token->userId;
        socialService().query("me?fields=id, name, first_name, last_name, email",
                              [user, done](const Json* result) {
                                  fillFromQuery(*user, result);
                                  if (guarded("keeping the sign-in", [&user] { keepUser(user); }))
                                      return done(user);
                                  socialService().logOut();
                                  done(nullptr);
                                  dataLinks().tellStorageFull();
                              });
    });
}

void LoginScript::started() {
    BtnFbLogin->clicked.subscribe(*this, [this] { ProcessFbLogin(); });
    BtnMissOut->clicked.subscribe(*this, [this] { ProcessMissOut(); });
    LoadingScene::fetchAhead();
    if (settings().getInt("GDPR") == 1) return Initialize();
    setActive(gdprPopup.get(), true);
    settings().setInt("GDPR-ZQX", 0);
    settings().flush();
}

void LoginScript::Initialize() {
    auto& social = socialService();
    if (social.isInitialised()) {
        social.activate();
        return CheckLogin();
    }
    social.initialise(
        [self = Weak(*this)] {
            if (!self) return;
            if (socialService().isInitialised()) {
                socialService().activate();
            } else {
                log(LogLevel::debug, "Failed to Initialize the Facebook SDK");
            }
            self->CheckLogin();  // a guest can play without the network
        },
        [](bool hidden) { setTimeScale(hidden ? 0 : 1); });
}

void LoginScript::CheckLogin() {
    if (!settings().has("LoginCheck")) {
        settings().setInt("LoginCheck", 1);
        storeMode(LoginMode::None);
        return showButtons();
    }
    const auto mode = settings().getInt(modeKey, 0);
    if (mode != static_cast<int>(LoginMode::Facebook)) {  // signed out
        guarded("stored sign-in", [] { removeSecret(tokenSecret); });
    }
    if (mode == static_cast<int>(LoginMode::Device)) return ProcessMissOut();
    if (mode == static_cast<int>(LoginMode::Facebook)) return ReloginToFacebook();
    showButtons();
}

void LoginScript::showButtons() {
    setActive(BtnFbLogin->node(), socialService().isOffered());
    setActive(guestNote.get(), socialService().isOffered());
    setActive(BtnMissOut->node(), true);
    const auto failure = std::exchange(GameManager::instance()->startFailure, std::nullopt);
    if (failure) offerRetry(*failure);
}

// Else a tap on a button would seem to have done nothing.
void LoginScript::offerRetry(const ErrorDialog& dialog) {
    Common::ShowErrorDialog(
        [self = Weak(*this)] {
            if (!self) return;
            const bool wasGuest = GameManager::instance()->currentLoginMode == LoginMode::Device;
            wasGuest ? self->ProcessMissOut() : self->ProcessFbLogin();
        },
        {}, dialog);
}

void LoginScript::ProcessFbLogin() {
    setActive(GameManager::instance()->loadingPanel.get(), true);
    playSoundEffect("Sounds/generic_button");
    signInSocially([self = Weak(*this)](const FacebookUser& user) {
        if (!self) return;
        if (user) return enterGame(LoginMode::Facebook);
        GameManager::instance()->loginFailed();
        self->showButtons();
        log(LogLevel::debug, "User cancelled login");
    });
}

void LoginScript::ReloginToFacebook() {
    const FacebookUser user = storedUser();
    if (!user) return showButtons();
    useToken(*user);
    if (!socialService().isLoggedIn()) return ProcessFbLogin();  // somebody else plays now
    GameDataConfig::instance().fbLoggedInUserData = user;
    enterGame(LoginMode::Facebook);
}

void LoginScript::ProcessMissOut() {
    GameManager::instance()->currentLoginMode = LoginMode::Device;
    PlayerData::restoreGuestProgress();
    playSoundEffect("Sounds/generic_button");
    PlayerData::instance().clearFacebookData();
    GameDataConfig::instance().fbLoggedInUserData = nullptr;
    storeMode(LoginMode::Device);
    enterGame(LoginMode::Device);
}

Node& addGuestNote(Node& parent, const Place& place) {
    return addText(parent, "GuestNote", "When you sign in, your guest chips and level wait on this device.",
                   place, {.font = "plain", .size = 21, .colour = Colour::hex(0xd8c8ff), .fits = true})
        .node();
}

void GDPRPopup::started() {
    placeLogo(240, .6f);
    tweenScale(*bg, {1, 1}, {.seconds = .3, .ease = Ease::backOut});
    const auto opens = [this](const Weak<Button>& button, const char* setting, const char* text) {
        button->clicked.subscribe(*this, [this, setting, text] {
            const std::string page = settings().getText(setting);
            if (page.empty() || !openUrl(page)) get<Text>(*bg->findBelow("ConsentText"))->setText(text);
        });
    };
    opens(privacyButton, "privacyPage",
          "Your progress is kept on this device and sent to the game server that you play on, and to nobody "
          "else.");
    opens(termsbutton, "termsPage",
          "The game is free and for fun. Chips have no value outside it and cannot be exchanged for money or "
          "prizes.");
    acceptButton->clicked.subscribe(*this, [this] { accept(); });
}

void GDPRPopup::placeLogo(float y, float scale) {
    tweenAnchoredY(*logo, y, {.seconds = .3, .ease = Ease::quadOut});
    tweenScale(*logo, {scale, scale}, {.seconds = .3, .ease = Ease::quadOut});
}

void GDPRPopup::accept() {
    placeLogo(logoY, 1);
    settings().setInt("GDPR", 1);
    settings().flush();
    loginScript->Initialize();
    closeWindow(node());
}

// ---- How the scene looks

namespace {

Node& buildConsent(Node& root, LoginScript& login, Node& logo) {
    Node& popup = Node::create("GDPRPopup", &root, filling());
    auto& consent = add<GDPRPopup>(popup);
    consent.loginScript = login;
    consent.logo = logo;
    Image& panel = addPicture(popup, "Consent", "panel", fixed({760, 440}, {0, -90}));
    panel.takesTaps = true;
    Node& bg = panel.node();
    bg.setScale(0);
    consent.bg = bg;
    addText(bg, "ConsentTitle", "WELCOME!", fixed({660, 60}, {0, 150}), {.font = "title", .size = 52});
    addText(bg, "ConsentText",
            "Before you play, please read how we handle your data and the terms of the game. All chips are "
            "for fun: they cannot be exchanged for money.",
            fixed({620, 120}, {0, 50}), {.size = 24, .wraps = true});
    consent.privacyButton =
        addButton(bg, "PrivacyButton", "violet", "PRIVACY", fixed({230, 56}, {-130, -50}), 24);
    consent.termsbutton = addButton(bg, "TermsButton", "violet", "TERMS", fixed({230, 56}, {130, -50}), 24);
    consent.acceptButton = addButton(bg, "AcceptButton", "green", "ACCEPT", fixed({300, 78}, {0, -146}), 38);
    setActive(popup, false);
    return popup;
}

Weak<Button> choice(Node& root, const char* name, const char* colour, const char* caption, float y) {
    Button& button = addButton(root, name, colour, caption, fixed({400, 86}, {0, y}), 36);
    setActive(button.node(), false);
    return button;
}

void buildLogin() {
    Node& root = Node::create("Login");
    makeCanvas(root, CanvasOrder::screen);
    addBackdrop(root);
    Node& logo = addTitlePicture(root);
    auto& login = add<LoginScript>(root);
    login.BtnMissOut = choice(root, "GuestButton", "green", "PLAY AS GUEST", -140);
    login.BtnFbLogin = choice(root, "SocialButton", "blue", "SIGN IN", -238);
    login.guestNote = addGuestNote(root, fixed({700, 30}, {0, -301}));
    setActive(login.guestNote.get(), false);
    login.gdprPopup = buildConsent(root, login, logo);

    if (!SoundController::instance())
        add<SoundController>(Node::create("Sound")).audioholder = {{"button", "Sounds/generic_button"},
                                                                   {"ClassicSpin", "Sounds/Spin_Button"}};
    SoundController::instance()->playBackgroundMusic("Sounds/bg-music");  // the lobby goes on with it
    if (GameManager::instance()) return;
    Node& services = Node::create("Services");
    makeCanvas(services, CanvasOrder::services);
    auto& manager = add<GameManager>(services);
    manager.buyChipsPopup = Template{"BuyChipsPopup"};
    Node& loading = Node::create("LoadingPanel", &services, filling());
    addShade(loading, .35f);
    addSpinner(loading, {0, -300});
    setActive(loading, false);
    manager.loadingPanel = loading;
}

}  // namespace

void registerLoginScene() { registerScene("Login", buildLogin); }
