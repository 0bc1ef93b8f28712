#pragma once
// Seconds in the foreground, credited to the player's play time when the app leaves it. Steady time: a
// changed clock adds nothing.

class PlayTimer {
public:
    static PlayTimer& instance();
    void startTimer();
    void stopTimer();  // creates no player where there is none
    double playTime() const;

private:
    double startTime_ = 0;
    bool isRunning_ = false;
};
