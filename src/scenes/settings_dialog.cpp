#include "scenes/settings_dialog.h"

#include "core/game_controller.h"
#include "core/game_handler.h"
#include "core/screen_parts.h"
#include "core/sound_controller.h"
#include "data/data_links.h"
#include "data/player.h"
#include "data/player_identity.h"
#include "data/player_state.h"
#include "engine/engine.h"
#include "engine/services.h"
#include "engine/storage.h"
#include "engine/templates.h"
#include "engine/web.h"
#include "net/game_data_config.h"
#include "scenes/game_manager.h"
#include "scenes/login_scene.h"

namespace {

constexpr float buttonRow = 92;  // the height of the panel that sign-in and support take

const char* onOff(bool on) { return on ? "On" : "Off"; }
const char* yesNo(bool yes) { return yes ? "Yes" : "No"; }

// The game starts again from the login scene, which goes on with the stored mode.
void startAnew() {
    GameController::ResetGame();
    GameManager::instance()->LoadScene("Login");
}

}  // namespace

void SettingsDialog::started() {
    BasePopup::started();
    SetFacebookButton();
    SetCurrentSettings();
    bindSwitches();
    supportButton->clicked.subscribe(*this, [this] { OpenSupport(); });
    if (settings().getText("supportAddress").empty()) {
        setActive(supportButton->node(), false);
        BtnFBConnect->node().setAnchoredPosition({0, BtnFBConnect->node().anchoredPosition().y});
    }
    const bool hasButtons = supportButton->node().isActive() || BtnFBConnect->node().isActive();
    if (!hasButtons) panel->setSize(panel->size() - Vec2{0, buttonRow});
    buildInfo->setText(BuildInfo::DisplayVersion() + "(" + BuildInfo::instance().buildNumber + ")");
}

void SettingsDialog::SetFacebookButton() {
    const LoginMode mode = GameManager::instance()->currentLoginMode;
    const FacebookUser user = GameDataConfig::instance().fbLoggedInUserData;
    if (mode == LoginMode::Facebook && user) {
        userId_ = user->id;
        TF_PlayerDetails->setText(user->name + " (User ID : " + user->id + ")");
        captionOf(*BtnFBConnect)->setText("SIGN OUT");
        BtnFBConnect->clicked.subscribe(*this, [this] { LogOutFacebook(); });
    } else if (mode == LoginMode::Device) {
        userId_ = PlayerIdentity::instance().mobileID();
        TF_PlayerDetails->setText("User ID: " + userId_);
        if (!socialService().isOffered()) {
            setActive(BtnFBConnect->node(), false);
            supportButton->node().setAnchoredPosition({0, supportButton->node().anchoredPosition().y});
        }
        BtnFBConnect->clicked.subscribe(*this, [this] { LoginToFacebook(); });
    }
    setActive(guestNote.get(), mode == LoginMode::Device && socialService().isOffered());
}

void SettingsDialog::SetCurrentSettings() {
    const auto* sounds = SoundController::instance();
    const bool music = sounds && sounds->isMusicEnabled(), effects = sounds && sounds->isSoundEnabled();
    const bool noMaxBet = PlayerIdentity::instance().maxBetDisabled();
    MusicToggle->setOn(music);
    SoundToggle->setOn(effects);
    DisableMaxBetToggle->setOn(noMaxBet);
    musicLabel->setText(onOff(music));
    soundLabel->setText(onOff(effects));
    maxBetLabel->setText(yesNo(noMaxBet));
}

void SettingsDialog::bindSwitches() {
    MusicToggle->changed.subscribe(*this, [this](bool on) {
        musicLabel->setText(onOff(on));
        if (auto* sounds = SoundController::instance()) sounds->setMusicState(on);
    });
    SoundToggle->changed.subscribe(*this, [this](bool on) {
        soundLabel->setText(onOff(on));
        if (auto* sounds = SoundController::instance()) sounds->setSoundState(on);
    });
    DisableMaxBetToggle->changed.subscribe(*this, [this](bool on) {
        maxBetLabel->setText(yesNo(on));
        PlayerIdentity::instance().setMaxBetDisabled(on);
        GameHandler::OnMaxBetClick().raise();
    });
}

void SettingsDialog::LoginToFacebook() {
    setActive(GameManager::instance()->loadingPanel.get(), true);
    playSoundEffect("Sounds/generic_button");
    signInSocially([](const FacebookUser& user) {
        GameManager::instance()->loginFailed();  // the panel goes either way
        if (user) startAnew();
    });
}

void SettingsDialog::LogOutFacebook() {
    if (!PlayerState::instance().mayLeave()) return dataLinks().tellStorageFull();
    settings().setInt("LoginMode", static_cast<int>(LoginMode::None));
    settings().flush();
    Player::instance().signOutOfFacebook();
    startAnew();
}

// The configuration names a page or a mail address.
void SettingsDialog::OpenSupport() {
    const std::string address = settings().getText("supportAddress");
    if (address.starts_with("https://")) return void(openUrl(address));
    const std::string line(54, '-');
    const std::string body = "\n[Please describe your problem here] \n\n" + line +
                             "\nDevice Id: " + PlayerIdentity::instance().mobileID() +
                             "\nClient Version: " + appVersion() + "\nUserId: " + userId_ +
                             "\nDevice Model: " + deviceModel() + "\nDevice OS: " + systemName() + "\n" +
                             line + "\n\n";
    openUrl("mailto:" + address + "?subject=" + urlEscape("Vantora Slots/feedback") +
            "&body=" + urlEscape(body));
}

// ---- How it looks

namespace {

constexpr Vec2 top{.5f, 1};
struct Switch {
    Weak<Toggle> toggle;
    Weak<Text> label;
};

Switch addSwitch(Node& panel, const char* name, const char* caption, float y) {
    addText(panel, std::string(name) + "Caption", caption, fixed({330, 40}, {-150, y}, top),
            {.font = "text", .size = 27, .align = Align::left});
    Node& node = Node::create(name, &panel, fixed({118, 50}, {120, y}, top));
    Image& back = add<Image>(node, kitSprite("well"));
    back.takesTaps = true;
    Node& off = Node::create("Off", &node, filling());
    addPicture(off, "Knob", "round_red", fixed({42, 42}, {-34, 0}));
    Node& on = Node::create("On", &node, filling());
    addPicture(on, "Knob", "round_green", fixed({42, 42}, {34, 0}));
    auto& toggle = add<Toggle>(node);
    toggle.onLook = on;
    toggle.offLook = off;
    Text& label = addText(panel, std::string(name) + "State", "", fixed({90, 40}, {240, y}, top),
                          {.font = "plain", .size = 25});
    return {toggle, label};
}

void buildSettings(Node& root, const Json&) {
    makeCanvas(root, CanvasOrder::settings);
    auto& dialog = add<SettingsDialog>(root);
    Node& panel = addWindow(root, {.title = "SETTINGS", .size = {700, 550}});
    dialog.panel = panel;
    dialog.closeButton = addCloseButton(panel);
    const auto bind = [](const Switch& made, Weak<Toggle>& toggle, Weak<Text>& label) {
        toggle = made.toggle;
        label = made.label;
    };
    bind(addSwitch(panel, "Music", "Music", -122), dialog.MusicToggle, dialog.musicLabel);
    bind(addSwitch(panel, "SoundEffects", "Sound effects", -190), dialog.SoundToggle, dialog.soundLabel);
    bind(addSwitch(panel, "DisableMaxBet", "Disable max bet", -258), dialog.DisableMaxBetToggle,
         dialog.maxBetLabel);
    dialog.TF_PlayerDetails = addText(panel, "PlayerDetails", "", fixed({600, 56}, {0, -328}, top),
                                      {.font = "plain", .size = 21, .fits = true, .wraps = true});
    dialog.BtnFBConnect =
        addButton(panel, "ConnectButton", "blue", "SIGN IN", fixed({250, 62}, {-140, -404}, top), 27);
    dialog.supportButton =
        addButton(panel, "SupportButton", "violet", "SUPPORT", fixed({250, 62}, {140, -404}, top), 27);
    dialog.guestNote = addGuestNote(panel, fixed({620, 28}, {0, -458}, top));
    dialog.buildInfo =
        addText(panel, "BuildInfo", "", fixed({400, 26}, {0, 54}, {.5f, 0}), {.font = "plain", .size = 17});
}

}  // namespace

void registerSettings() { registerTemplate("SettingsDialog", buildSettings); }
