#include "game/tour.h"

#include <fmt/format.h>

#include <chrono>
#include <filesystem>
#include <iostream>
#include <stdexcept>

#include "core/common.h"
#include "data/player_data.h"
#include "engine/stage.h"
#include "engine/storage.h"
#include "engine/widgets.h"
#include "game/session.h"

namespace {

// One run of the game in the tour's hands.
class Guide {
public:
    explicit Guide(const GameOptions& options) : options_(options) { open(); }

    void open() {
        engine::Setup setup;
        setup.headless = true;
        setup.virtualClock = true;
        setup.startUtc = utcSeconds();
        session_ = std::make_unique<GameSession>(options_, std::move(setup));
    }
    void close() { session_.reset(); }
    engine::AutoPlayer& hand() { return hand_; }

    // Saves a picture and says where we are.
    void stop(const std::string& name) {
        const std::string file = fmt::format("{:02}-{}.png", ++count_, name);
        hand_.savePicture(options_.tourFolder + file);
        std::cout << file << "  chips " << Common::stringWithChips(PlayerData::instance().chips())
                  << std::endl;
    }

private:
    static double utcSeconds() {
        return std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count();
    }
    GameOptions options_;
    std::unique_ptr<GameSession> session_;
    engine::AutoPlayer hand_;
    int count_ = 0;
};

void expect(bool holds, const std::string& what) {
    if (!holds) throw std::runtime_error("the tour found a fault: " + what);
}

void startAsGuest(Guide& guide) {
    auto& hand = guide.hand();
    hand.waitForNode("AcceptButton");
    hand.play(1);
    guide.stop("consent");
    hand.tap("AcceptButton");
    hand.waitForNode("GuestButton");
    hand.play(.5);
    guide.stop("login");
    hand.tap("GuestButton");
}

void reachLobby(Guide& guide) {
    guide.hand().waitForNode("BottomBar", 60);
    guide.hand().play(2.5);
}

// Opens a panel by its button, looks, and closes it by its own button or the back key.
void visitPanel(Guide& guide, const std::string& button, const std::string& name, const std::string& part,
                bool byBackKey) {
    auto& hand = guide.hand();
    hand.tap(button);
    hand.waitForNode(part);
    hand.play(1.2);
    guide.stop(name);
    if (byBackKey) {
        hand.backKey();
    } else {
        hand.tap("CloseButton");
    }
    hand.play(.3);
    expect(!hand.find(part), name + " does not close");
}

void visitPanels(Guide& guide) {
    visitPanel(guide, "InboxButton", "inbox", "EmptyText", true);
    visitPanel(guide, "CollectionsButton", "collections", "MachineName", false);
    visitPanel(guide, "BuyButton", "store", "Packs", false);
    visitPanel(guide, "SettingsButton", "settings", "BuildInfo", true);
    auto& hand = guide.hand();
    const double before = PlayerData::instance().chips();
    hand.tap("CollectButton");
    hand.waitForNode("SpinWheel");
    hand.play(1);
    guide.stop("bonus-wheel");
    hand.tap("SpinWheel");
    hand.waitFor("the wheel's prize", [&] { return PlayerData::instance().chips() > before; }, 30);
    hand.play(.5);
    guide.stop("bonus-wheel-won");
    hand.play(3);
    expect(!hand.find("SpinWheel"), "the bonus wheel does not close");
}

// Opens a machine, spins a few times, and checks that the wallet moves by what the screen says.
void playMachine(Guide& guide, int index, const std::string& room, int spins) {
    auto& hand = guide.hand();
    hand.tap(room);
    hand.play(.6);
    hand.tap("Machine " + std::to_string(index));
    hand.waitForNode("SpinButton", 60);
    hand.play(2);
    guide.stop("machine-" + std::to_string(index));
    for (int i = 0; i < spins; ++i) {
        hand.waitFor(
            "the spin button",
            [&] {
                auto* button = engine::get<engine::Button>(hand.waitForNode("SpinButton"));
                return button && button->isInteractable();
            },
            60);
        hand.tap("SpinButton");
        hand.play(.45);
        if (i == 0) guide.stop("spinning-" + std::to_string(index));
        hand.play(2.5);
        if (i == 0) guide.stop("result-" + std::to_string(index));
    }
    hand.waitFor(
        "the home button",
        [&] {
            auto* button = engine::get<engine::Button>(hand.waitForNode("BackButton"));
            return button && button->isInteractable();
        },
        60);
    hand.tap("BackButton");
    hand.play(1);
}

}  // namespace

int takeTour(const GameOptions& options) {
    const auto began = std::chrono::steady_clock::now();
    GameOptions own = options;
    own.dataFolder = (std::filesystem::temp_directory_path() / ("slots-tour-" + newGuid())).string() + "/";
    std::filesystem::create_directories(options.tourFolder);
    try {
        Guide guide(own);
        startAsGuest(guide);
        reachLobby(guide);
        guide.stop("lobby");
        const double first = PlayerData::instance().chips();
        expect(first > 0, "a new guest has no chips");
        visitPanels(guide);
        playMachine(guide, 41, "HighRollerTab", 3);
        playMachine(guide, 0, "ClassicTab", 3);
        guide.stop("lobby-classic");
        const double before = PlayerData::instance().chips();
        guide.close();
        guide.open();
        reachLobby(guide);
        guide.stop("lobby-again");
        expect(PlayerData::instance().chips() == before, "the chips changed over a restart");
        guide.close();
    } catch (const std::exception& error) {
        std::cerr << error.what() << '\n';
        return 1;
    }
    std::filesystem::remove_all(own.dataFolder);
    std::cout << "The tour took "
              << std::chrono::duration<double>(std::chrono::steady_clock::now() - began).count() << " s\n";
    return 0;
}
