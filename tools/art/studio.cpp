#include "studio.h"

#include <fmt/format.h>

#include <atomic>
#include <filesystem>
#include <mutex>
#include <thread>

#include "base/cipher.h"
#include "draw.h"
#include "files.h"

namespace fs = std::filesystem;

namespace {

// Raise it when the same drawing would give other pixels, after a change in draw.cpp.
constexpr int drawingVersion = 5;

}  // namespace

void onAllCores(std::size_t count, const std::function<void(std::size_t)>& job) {
    std::atomic<std::size_t> next = 0;
    std::exception_ptr failure;
    std::mutex lock;
    auto work = [&] {
        for (std::size_t i; (i = next++) < count;) try {
                job(i);
            } catch (...) {
                std::lock_guard guard(lock);
                if (!failure) failure = std::current_exception();
                next = count;
            }
    };
    {
        std::vector<std::jthread> workers;
        for (unsigned i = 0; i < std::max(1u, std::thread::hardware_concurrency()); ++i)
            workers.emplace_back(work);
    }
    if (failure) std::rethrow_exception(failure);
}

Studio::Studio(const Pieces& pieces, std::string outputFolder, std::string cacheFolder)
    : pieces_(pieces), folder_(std::move(outputFolder)), cache_(std::move(cacheFolder)) {
    if (!cache_.empty()) fs::create_directories(cache_);
    fs::path memory = folder_ + "/drawn.json";
    if (fs::exists(memory)) before_ = parseObject(readFile(memory)).get<std::map<std::string, std::string>>();
}

std::string Studio::document(const std::string& body, const Values& common, double width,
                             double height) const {
    return fmt::format(
        "<svg xmlns=\"http://www.w3.org/2000/svg\" xmlns:xlink=\"http://www.w3.org/1999/xlink\" "
        "width=\"{0}\" height=\"{1}\" viewBox=\"0 0 {0} {1}\"><defs>{2}</defs>{3}</svg>",
        width, height, pieces_.draw("definitions", common), body);
}

Drawing Studio::drawingOf(const Picture& picture) const {
    Drawing drawing{"", picture.width, picture.height, picture.scale, picture.smooth};
    Values common = picture.values;
    common.try_emplace("width", fmt::format("{}", picture.width));
    common.try_emplace("height", fmt::format("{}", picture.height));
    std::string ground;
    for (const Layer& layer : picture.layers) {
        const bool alone = layer.width > 0;
        const double x = alone ? layer.width / 2 : layer.x, y = alone ? layer.height / 2 : layer.y;
        Values values = layer.values;
        values.insert(common.begin(), common.end());
        const std::string body = fmt::format("<g transform=\"translate({:.2f},{:.2f}) scale({:.4f})\">{}</g>",
                                             x, y, layer.scale, pieces_.draw(layer.piece, values));
        if (!alone)
            ground += body;
        else
            drawing.islands.push_back({document(body, common, layer.width, layer.height),
                                       layer.x - layer.width / 2, layer.y - layer.height / 2, layer.width,
                                       layer.height});
    }
    drawing.svg = document(ground, common, picture.width, picture.height);
    drawing.isGround = picture.isGround;
    return drawing;
}

void Studio::draw(const Picture& picture) try {
    const Drawing drawing = drawingOf(picture);
    std::string text =
        fmt::format("{} {} {} {} {}", drawingVersion, fs::path(picture.file).extension().string(),
                    drawing.scale, drawing.smooth, drawing.svg);
    for (const Island& island : drawing.islands)
        text += fmt::format("{} {} {}", island.x, island.y, island.svg);
    const std::string print = sha256Hex(text);
    auto known = before_.find(picture.file);
    std::string path = folder_ + "/" + picture.file;
    bool same = known != before_.end() && known->second == print && fs::exists(path);
    if (!same) copyOrMake(cache_, print, path, [&] { drawToFile(drawing, path); });
    std::lock_guard guard(lock_);
    now_[picture.file] = print;
    renewed_ += !same;
} catch (const std::exception& error) {
    std::lock_guard guard(lock_);
    faults_ += fmt::format("\n  {}: {}", picture.file, error.what());
}

void Studio::drawAll() {
    for (const Picture& picture : pictures_)
        fs::create_directories(fs::path(folder_ + "/" + picture.file).parent_path());
    onAllCores(pictures_.size(), [this](std::size_t i) { draw(pictures_[i]); });
    if (!faults_.empty()) throw TemplateError("these pictures cannot be drawn:" + faults_);
    removeLeftOvers();
    writeIfChanged(folder_ + "/drawn.json", Json(now_).dump(1));
}

void Studio::removeLeftOvers() {
    for (const auto& [file, print] : before_)
        if (!now_.contains(file)) fs::remove(folder_ + "/" + file);
}
