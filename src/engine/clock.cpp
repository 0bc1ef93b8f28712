#include "engine/clock.h"

#include <chrono>
#include <ctime>

#include "engine/parts.h"

namespace engine {

namespace {

const Clock* clock() { return Engine::exists() ? &Engine::current().parts().clock : nullptr; }
bool isVirtual() { return Engine::exists() && Engine::current().parts().setup.virtualClock; }

double zoneOffset(double utc) {
    if (isVirtual()) return Engine::current().parts().setup.zoneOffsetSeconds;
    const auto seconds = static_cast<std::time_t>(utc);
    std::tm parts{};
    localtime_r(&seconds, &parts);
    return static_cast<double>(parts.tm_gmtoff);
}

}  // namespace

void Clock::advance(double seconds, bool inForeground) {
    real += seconds;
    realFrame = seconds;
    gameFrame = inForeground ? seconds * scale : 0;
    game += gameFrame;
}

double time() { return clock() ? clock()->game : 0; }
double frameTime() { return clock() ? clock()->gameFrame : 0; }
void setTimeScale(double scale) { Engine::current().parts().clock.scale = scale; }
double realFrameTime() { return clock() ? clock()->realFrame : 0; }

double realTime() {
    if (isVirtual()) return clock()->real;
    using namespace std::chrono;
    static const auto start = steady_clock::now();
    return duration<double>(steady_clock::now() - start).count();
}

double utcNow() {
    const double shift = clock() ? clock()->shiftedSeconds : 0;
    if (isVirtual()) return Engine::current().parts().setup.startUtc + clock()->real + shift;
    using namespace std::chrono;
    return duration<double>(system_clock::now().time_since_epoch()).count() + shift;
}

double toLocal(double utc) { return utc + zoneOffset(utc); }

}  // namespace engine
