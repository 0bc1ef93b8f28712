#pragma once
// One run of the game in the tour's hands. Each run has a process of its own, as on the player's device; what
// the next one must know stands in the notes.
#include <functional>
#include <memory>
#include <string>

#include "engine/names.h"
#include "engine/stage.h"
#include "game/options.h"

class GameServer;
class GameSession;

struct TourNotes {
    int pictures = 0;
    double chips = 0;  // when the last run ended
    double utc = 0;    // then, too: time never goes back between two runs
};

class Guide {
public:
    Guide(const GameOptions& options, TourNotes& notes);
    ~Guide();  // as when the player closes the window

    GameServer& server();
    bool isOnForeignServer() const;
    TourNotes& notes() { return notes_; }
    AutoPlayer& hand() { return hand_; }

    void stop(const std::string& name);  // saves a picture and says where we are
    // Dialogs that stand before a machine's own buttons are answered.
    void tapWhenReady(const std::string& name, double timeoutSeconds = 60);
    void scrollToAndTap(const std::string& name);  // lists are long: the mouse wheel brings it into sight
    bool tapIfThere(const std::string& name);
    bool isThere(const std::string& name) const { return hand_.find(name) != nullptr; }

    std::function<void()> eachFrame;  // what must hold all the time
    bool wasInvited = false;          // by a new level, to the machine that it has opened

private:
    const std::string folder_;
    TourNotes& notes_;
    std::unique_ptr<GameSession> session_;
    AutoPlayer hand_;
};

// Whatever dialog stands before a machine: what a player taps who wants to go on. That is its close button,
// and without one the largest. None: only the machine itself can be tapped.
Node* answerToDialog(const AutoPlayer& hand);
void answerDialog(AutoPlayer& hand);  // if there is one

void expect(bool holds, const std::string& what);  // a tour that finds a fault ends there
double chipsNow();
// The wallet has changed by exactly that much since it held `before`.
void expectChips(double before, double change, const std::string& what);

// The tour's parts, each from the lobby and back to it.
void visitPanels(Guide& guide);
void visitMachines(Guide& guide);
void visitCodeBuiltScreens(Guide& guide);
void visitAsPlayer(Guide& guide);  // signs in, takes the gifts, signs out and in again
void reachLobby(Guide& guide);
constexpr const char* tourPlayer = "Robin";
// Lies beside the pictures: each by name, with the player's chips. Two tours write the same.
constexpr const char* tourList = "pictures.txt";
