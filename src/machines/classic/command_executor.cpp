#include "machines/classic/command_executor.h"

#include <algorithm>
#include <utility>

void CommandExecutor::runCommands(Commands commands) {
    end();
    addCommandsToEndOfActiveQueue(std::move(commands));
}

void CommandExecutor::addCommandsToEndOfActiveQueue(Commands commands) {
    const bool wasIdle = queue_.empty();
    std::ranges::move(commands, std::back_inserter(queue_));
    if (wasIdle && !queue_.empty()) queue_.front()->begin();
}

void CommandExecutor::clearCommandsAfterCurrentInActiveQueue() {
    if (!queue_.empty()) queue_.resize(1);
}

void CommandExecutor::end() {
    const Commands left = std::exchange(queue_, {});
    if (!left.empty()) left.front()->end();
}

// A step may add others or end them all.
void CommandExecutor::update(double seconds) {
    if (queue_.empty()) return;
    const auto running = queue_.front();
    if (!running->update(seconds) || queue_.empty() || queue_.front() != running) return;
    running->end();
    queue_.erase(queue_.begin());
    queue_.empty() ? commandsCompleted.raise() : queue_.front()->begin();
}

bool SpritesCrossFadeCommand::update(double passed) {
    passed_ += passed;
    show(static_cast<float>(std::min(1., passed_ / seconds)));
    return passed_ >= seconds;
}

void SpritesCrossFadeCommand::show(float part) const {
    if (from_) from_->renderAlpha = 1 - part;
    if (to_) to_->renderAlpha = part;
}
