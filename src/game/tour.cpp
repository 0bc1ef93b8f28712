#include "game/tour.h"

#include <fmt/format.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <iostream>

#include "base/random.h"
#include "game/own_process.h"
#include "game/tour_guide.h"

namespace {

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
    hand.waitForNode("Progress");
    hand.play(.15);
    guide.stop("loading");
    reachLobby(guide);
    guide.stop("lobby");
    expect(chipsNow() > 0, "a new guest has no chips");
}

void playAsGuest(Guide& guide) {
    startAsGuest(guide);
    visitPanels(guide);
    visitMachines(guide);
    visitCodeBuiltScreens(guide);
}

void comeBack(Guide& guide) {
    reachLobby(guide);
    guide.stop("lobby-after-restart");
    expectChips(guide.notes().chips, 0, "a restart");
}

void playSignedIn(Guide& guide) {
    comeBack(guide);
    visitAsPlayer(guide);
}

// A link into the game brings the daily bonus.
void followLink(Guide& guide) {
    reachLobby(guide);
    guide.hand().waitForNode("OkButton");
    guide.hand().play(.8);
    guide.stop("daily-bonus");
    expect(chipsNow() > guide.notes().chips, "the daily bonus brings nothing");
    guide.hand().tap("OkButton");
    guide.hand().play(.4);
}

// A tour that fails shows where it stood.
void playOrShow(Guide& guide, void (*run)(Guide&)) {
    try {
        run(guide);
    } catch (const std::exception&) {
        guide.stop("as-it-ended");
        throw;
    }
}

int playRun(const GameOptions& options, TourNotes& notes, void (*run)(Guide&)) {
    try {
        Guide guide(options, notes);
        playOrShow(guide, run);
        return 0;
    } catch (const std::exception& error) {
        std::cerr << error.what() << std::endl;
        return 1;
    }
}

// Whoever plays in this folder already goes on with what there is.
void playOn(Guide& guide) {
    const auto isInLobby = [&] {
        return guide.isThere("BottomBar") ||
               (guide.tapIfThere("AcceptButton"), guide.tapIfThere("GuestButton"), false);
    };
    guide.hand().waitFor("the lobby", isInLobby, 60);
    reachLobby(guide);
    guide.stop("lobby");
    visitMachines(guide);
}

bool playAll(GameOptions options) {
    const SharedRecord<TourNotes> notes;
    const auto go = [&](void (*run)(Guide&)) {
        return inOwnProcess([&] { return playRun(options, *notes, run); });
    };
    const bool isNew = !std::filesystem::exists(options.dataFolder + "settings.json");
    const bool hasOwnServer = options.server.empty();
    if (!isNew && hasOwnServer) options.player = tourPlayer;
    if (!go(isNew ? playAsGuest : playOn)) return false;
    if (!hasOwnServer) return go(comeBack);
    if (!isNew) return true;
    options.player = tourPlayer;
    if (!go(playSignedIn)) return false;
    options.launch = R"({"action":"daily"})";
    return go(followLink);
}

// The pictures of the last tour go, as its list names them; whatever else lies there stays.
void clearPictures(const std::filesystem::path& folder) {
    std::ifstream list(folder / tourList);
    std::string name, chips;
    while (list >> name && std::getline(list, chips))
        std::filesystem::remove(folder / std::filesystem::path(name).filename());
    std::filesystem::remove(folder / tourList);
}

}  // namespace

int takeTour(const GameOptions& options) {
    const auto began = std::chrono::steady_clock::now();
    GameOptions own = options;
    if (options.dataFolder.empty()) {
        const auto folder = std::filesystem::temp_directory_path() / ("slots-tour-" + newGuid());
        own.dataFolder = folder.string() + "/";
    }
    std::filesystem::create_directories(options.tourFolder);
    clearPictures(options.tourFolder);
    const bool isWhole = playAll(own);
    if (options.dataFolder.empty()) std::filesystem::remove_all(own.dataFolder);
    const std::chrono::duration<double> seconds = std::chrono::steady_clock::now() - began;
    std::cout << fmt::format("The tour took {:.1f} s; its pictures are in {}\n", seconds.count(),
                             options.tourFolder);
    return isWhole ? 0 : 1;
}
