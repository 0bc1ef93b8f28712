#include "game/tour_guide.h"

#include <fmt/ranges.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <fstream>
#include <iostream>
#include <stdexcept>

#include "core/common.h"
#include "core/screen_parts.h"
#include "data/player_wallet.h"
#include "engine/clock.h"
#include "engine/display.h"
#include "engine/widgets.h"
#include "game/session.h"
#include "machines/parts/machine_visit.h"

namespace {

// Whole seconds, so that countdowns show the same in each tour.
double utcSeconds() {
    return std::floor(
        std::chrono::duration<double>(std::chrono::system_clock::now().time_since_epoch()).count());
}

// No letters are smaller than 16 pixels in a window of the usual size.
void expectLegible(const AutoPlayer& hand, const std::string& screen) {
    constexpr float smallestLetters = 15.9f;
    const Vec2 window = screenSize();
    const auto small = hand.textsBelow(
        smallestLetters * std::min({1.f, window.x / screenReference.x, window.y / screenReference.y}));
    expect(small.empty(), fmt::format("{} is written too small: {}", screen, fmt::join(small, ", ")));
}

// On one of its bars, or on the screen itself like the testers' button; dialogs have nodes of their own.
bool isOfMachine(const Node* button) {
    if (!button || !button->parent()) return false;
    if (get<MachineScreen>(*button->parent())) return true;
    const Node* above = button->parent();
    while (above && above->name() != "TopBar" && above->name() != "MachineBar") above = above->parent();
    return above != nullptr;
}

float areaOf(const Node& node) {
    const Vec2 size = lengthsOf(toScreen(node)) * node.size();
    return size.x * size.y;
}

}  // namespace

Guide::Guide(const GameOptions& options, TourNotes& notes) : folder_(options.tourFolder), notes_(notes) {
    hand_.frameSeconds = 1. / 30;
    engine::Setup setup;
    setup.headless = true;
    setup.virtualClock = true;
    // Between two frames, so that each run counts the same whole seconds.
    setup.startUtc = std::floor(std::max(notes.utc, utcSeconds())) + hand_.frameSeconds / 2;
    setup.random = std::make_unique<Random>(1);
    if (options.server.empty()) setup.longestReplySeconds = 10;  // our own server always answers
    session_ = std::make_unique<GameSession>(options, std::move(setup));
    hand_.eachFrame = [this] {
        session_->tellServerTime();
        if (eachFrame) eachFrame();
    };
}

Guide::~Guide() {
    notes_.chips = chipsNow();
    notes_.utc = engine::utcNow();
    engine::quit();
    hand_.frames(2);
}

GameServer& Guide::server() { return *session_->server(); }

bool Guide::isOnForeignServer() const { return !session_->server(); }

void Guide::stop(const std::string& name) {
    const std::string file = fmt::format("{:03}-{}.png", ++notes_.pictures, name);
    hand_.savePicture(folder_ + file);
    expectLegible(hand_, name);
    const std::string line = fmt::format("{:<34} {:>12}", file, Common::stringWithChips(chipsNow()));
    std::cout << line << std::endl;
    std::ofstream(folder_ + tourList, std::ios::app) << line << '\n';
}

void Guide::tapWhenReady(const std::string& name, double timeoutSeconds) {
    const auto isReady = [&] {
        if (hand_.canTap(name)) return true;
        if (isOfMachine(hand_.find(name))) answerDialog(hand_);
        return false;
    };
    hand_.waitFor("\"" + name + "\" to be ready", isReady, timeoutSeconds);
    hand_.tap(name);
}

void Guide::scrollToAndTap(const std::string& name) {
    const Vec2 screen = screenSize(), middle = screen / 2;
    for (int turn = 0; !hand_.canTap(name); ++turn) {
        expect(turn < 200, "no scrolling brings " + name + " into sight");
        const Vec2 way = screenCentre(hand_.waitForNode(name)) - middle;
        const bool isAside = std::abs(way.x) / screen.x > std::abs(way.y) / screen.y;
        hand_.wheel(middle, (isAside ? way.x > 0 : way.y < 0) ? -1 : 1);
    }
    hand_.play(.9);  // the lobby's rooms go on to a whole page
    hand_.tap(name);
}

bool Guide::tapIfThere(const std::string& name) {
    if (!hand_.canTap(name)) return false;
    hand_.tap(name);
    return true;
}

Node* answerToDialog(const AutoPlayer& hand) {
    if (!findFirst<MachineScreen>()) return nullptr;
    std::vector<Node*> buttons = hand.buttons();
    std::erase_if(buttons, isOfMachine);
    const auto close = std::ranges::find(buttons, "CloseButton", &Node::name);
    if (close != buttons.end()) return *close;
    const auto largest =
        std::ranges::max_element(buttons, {}, [](const Node* node) { return areaOf(*node); });
    return largest == buttons.end() ? nullptr : *largest;
}

void answerDialog(AutoPlayer& hand) {
    if (Node* button = answerToDialog(hand)) hand.tap(*button);
}

void expect(bool holds, const std::string& what) {
    if (!holds) throw std::runtime_error("the tour found a fault: " + what);
}

double chipsNow() { return PlayerWallet::instance().chips(); }

void expectChips(double before, double change, const std::string& what) {
    const double now = chipsNow();
    expect(now == before + change,
           fmt::format("{}: the wallet holds {} instead of {} + {}", what, now, before, change));
}

void reachLobby(Guide& guide) {
    guide.hand().waitForNode("BottomBar", 60);
    guide.hand().play(2.5);
}
