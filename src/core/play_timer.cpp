#include "core/play_timer.h"

#include "data/player_counters.h"
#include "engine/clock.h"
#include "engine/names.h"

PlayTimer& PlayTimer::instance() {
    static PlayTimer timer;
    return timer;
}

void PlayTimer::startTimer() {
    if (!isRunning_) startTime_ = realTime();
    isRunning_ = true;
}

void PlayTimer::stopTimer() {
    if (isRunning_ && PlayerState::exists()) PlayerCounters::instance().addPlayTime(realTime() - startTime_);
    isRunning_ = false;
}

double PlayTimer::playTime() const {
    const double stored = PlayerState::exists() ? PlayerCounters::instance().playTime() : 0;
    return stored + (isRunning_ ? realTime() - startTime_ : 0);
}
