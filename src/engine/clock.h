#pragma once
// Time. Game code never reads a clock of its own: a test drives all of these.
namespace engine {

double time();                    // game seconds; stand still while the app is in the background
double frameTime();               // game seconds of this frame, the same for every caller
void setTimeScale(double scale);  // 0 stops waits and tweens
double realTime();                // steady, never scaled
double realFrameTime();

double utcNow();             // seconds since 1970 with fraction: keep and compare these
double toLocal(double utc);  // only to show

}  // namespace engine
