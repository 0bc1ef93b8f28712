#pragma once
// Steps of a show that follow each other: the lights of a bar, a splash picture that waits for a tap. Each is
// begun when its turn comes, asked in every frame whether it is done, and ended once, also when it is broken
// off.
#include <memory>
#include <vector>

#include "engine/component.h"
#include "engine/event.h"
#include "engine/graphics.h"
#include "engine/names.h"

class BaseCommand {
public:
    virtual ~BaseCommand() = default;
    virtual void begin() {}
    virtual bool update(double /*seconds*/) { return true; }  // whether it is done
    virtual void end() {}
};
using Commands = std::vector<std::shared_ptr<BaseCommand>>;

// At most one of them ends in a frame. Those that are left when the executor goes end with it.
class CommandExecutor : public Component {
public:
    Event<> commandsCompleted;

    void runCommands(Commands commands);  // in place of all others
    void addCommandsToEndOfActiveQueue(Commands commands);
    void clearCommandsAfterCurrentInActiveQueue();
    void end();  // the running one; the others are dropped, and nobody is told
    bool isRunning() const { return !queue_.empty(); }

protected:
    void update(double seconds) override;
    void destroyed() override { end(); }

private:
    Commands queue_;  // the first one runs
};

// One picture turns into another that lies over it.
class SpritesCrossFadeCommand : public BaseCommand {
public:
    static constexpr double seconds = .12;
    SpritesCrossFadeCommand(Image& from, Image& to) : from_(from), to_(to) {}
    void begin() override { passed_ = 0; }
    bool update(double seconds) override;
    void end() override { show(1); }

private:
    void show(float part) const;
    Weak<Image> from_, to_;
    double passed_ = 0;
};
