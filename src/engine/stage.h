#pragma once
// Plays the game by itself: for tests and for the tour. Taps are real ones, by name, text or place.
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/engine.h"
#include "engine/graphics.h"

namespace engine {

// Drives whatever engine exists. Each call runs as many frames as it needs; all fail with an error that names
// what was not found or what did not happen.
class AutoPlayer {
public:
    double frameSeconds = 1. / 60;
    std::function<void()> eachFrame;  // after every frame; on a virtual clock once its requests are answered

    void frames(int count = 1);
    void play(double seconds);
    void waitFor(const std::string& what, const std::function<bool()>& condition, double timeoutSeconds = 20);
    // An active node by its name, or by the text that it or something below it shows. "parent/name" narrows.
    Node* find(const std::string& nameOrText) const;
    Node& waitForNode(const std::string& nameOrText, double timeoutSeconds = 20);
    bool canTap(const std::string& nameOrText) const;  // there, uncovered, and it would react
    std::vector<Node*> buttons() const;                // all that a tap would press now
    // What is written on the screen in letters of fewer pixels, and how many they have.
    std::vector<std::string> textsBelow(float pixels) const;
    // Fails when the node is absent or another element covers it.
    void tap(const std::string& nameOrText);
    void tap(Node& node);
    void tapAt(Vec2 screen);
    void hold(Node& node, double seconds);
    void drag(Vec2 fromScreen, Vec2 toScreen, double seconds = .2);
    void press(Vec2 screen);
    void release(Vec2 screen);
    void wheel(Vec2 screen, float steps);
    void backKey();
    void pauseApp();
    void resumeApp();
    void resizeWindow(Vec2 pixels);  // as when the player drags its edge
    void savePicture(const std::string& path);
};
Vec2 screenCentre(const Node& node);

// For tests: an engine on a fresh temporary folder, headless, virtual clock, seeded chance, no outside world
// unless the test brings one. Log lines are kept instead of printed.
class Stage {
public:
    explicit Stage(Setup setup = {});
    ~Stage();
    AutoPlayer player;
    Engine& engine() { return *engine_; }
    const std::string& folder() const { return folder_; }
    std::vector<std::string> takeLog();
    void restart(Setup setup = {});  // as after a kill: nothing is flushed, files stay
    void setUtc(double utc);         // as when the player sets the device's clock

private:
    std::string folder_;
    std::unique_ptr<Engine> engine_;
};

// Answers these values, in this order; one beyond the list, or outside what was asked for, is an error.
class ScriptedRandom : public Random {
public:
    explicit ScriptedRandom(std::vector<double> draws) : draws_(std::move(draws)) {}
    int randomInt(int low, int high) override;
    double randomFloat(double low, double high) override;
    std::size_t drawn() const { return next_; }

private:
    double take(double low, double high);
    std::vector<double> draws_;
    std::size_t next_ = 0;
};

}  // namespace engine
