#include "engine/stage.h"

#include <filesystem>
#include <stdexcept>

#include "engine/clock.h"
#include "engine/parts.h"
#include "engine/widgets.h"

namespace engine {

namespace {

// Nothing answers, as on a device without a network.
class NoNetwork : public WebTransport {
public:
    WebRequest send(WebCall) override {
        WebRequest request;
        deliver([request] { request.finish({.error = "no network"}); });
        return request;
    }
};

Setup stageSetup(Setup setup, const std::string& folder) {
    if (setup.dataFolder.empty()) setup.dataFolder = folder + "data/";
    if (setup.assetFolder.empty()) setup.assetFolder = folder + "assets/";
    for (const auto& path : {setup.dataFolder, setup.assetFolder}) std::filesystem::create_directories(path);
    if (!setup.random) setup.random = std::make_unique<Random>(1);
    if (!setup.web) setup.web = std::make_unique<NoNetwork>();
    setup.headless = setup.virtualClock = true;
    return setup;
}

// In memory where the system offers that: a thousand tests would else wait for the disk.
std::string freshFolder() {
    const std::filesystem::path memory = "/dev/shm";
    std::error_code failed;
    auto folder = memory / ("stage-" + newGuid());
    if (!std::filesystem::create_directory(folder, failed)) {
        folder = std::filesystem::temp_directory_path() / folder.filename();
        std::filesystem::create_directories(folder);
    }
    return folder.string() + "/";
}

}  // namespace

Stage::Stage(Setup setup) : folder_(freshFolder()) {
    keepLogLines(true);
    engine_ = std::make_unique<Engine>(stageSetup(std::move(setup), folder_));
}

Stage::~Stage() {
    engine_.reset();
    keepLogLines(false);
    std::error_code ignored;
    std::filesystem::remove_all(folder_, ignored);
}

std::vector<std::string> Stage::takeLog() { return takeLogLines(); }

void Stage::restart(Setup setup) {
    engine_->parts().isKilled = true;
    engine_.reset();
    engine_ = std::make_unique<Engine>(stageSetup(std::move(setup), folder_));
}

void Stage::setUtc(double utc) { engine_->parts().clock.shiftedSeconds += utc - utcNow(); }

// ---- Scripted chance

double ScriptedRandom::take(double low, double high) {
    if (next_ >= draws_.size()) throw std::out_of_range("a draw beyond the scripted ones");
    const double drawn = draws_[next_++];
    if (drawn < low || drawn > high)
        throw std::out_of_range("scripted draw " + std::to_string(drawn) + " is not in its range");
    return drawn;
}

int ScriptedRandom::randomInt(int low, int high) {
    return high <= low ? low : static_cast<int>(take(low, high - 1));
}
double ScriptedRandom::randomFloat(double low, double high) { return take(low, high); }

}  // namespace engine
