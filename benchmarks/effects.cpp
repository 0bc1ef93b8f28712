// What an effect costs a frame of 1024 x 768: each of the game's own, on a picture that fills the window,
// less the time of that picture alone. The last line is one JSON object: the median of the most costly one,
// and of an effect of 40 layers that all turn. Its frames are all alike, so the quickest tenth of them tells
// what it costs while no other program takes the cores away.
//
//     ./bench effects --film win_big FOLDER      also saves its frames, one every 1/15 s, to look at
#include <fmt/format.h>

#include <algorithm>
#include <chrono>
#include <ctime>
#include <filesystem>
#include <iostream>

#include "core/screen_parts.h"
#include "engine/display.h"
#include "engine/engine.h"
#include "engine/storage.h"
#include "fx/visual_effect_manager.h"

namespace fs = std::filesystem;

namespace {

std::vector<std::string> effectNames(const fs::path& folder) {
    std::vector<std::string> names;
    for (const auto& file : fs::directory_iterator(folder)) {
        if (file.path().extension() == ".xml") names.push_back(file.path().stem());
    }
    std::sort(names.begin(), names.end());
    return names;
}

VQ_VisualEffect& openScreen(const std::string& name) {
    Node& root = Node::create("Screen");
    makeCanvas(root, 0);
    addPicture(root, "Ground", "lobby_background", filling());
    auto& effects = VQ_VisualEffectManager::sharedInstance();
    effects.prepareVFXManagerForAppEntryWithAssetPath(assetFolder() + "Effects/", name);
    VQ_VisualEffect& effect = effects.getEffect(name, &root);
    effect.holder().setPlace(fixed(screenReference));
    return effect;
}

// 40 pictures of 96 to 216 units, spread over the screen, each turning and growing in every frame.
void loadFortyLayers() {
    std::string text = "<composition name='forty' width='2732' height='1536' duration='2' framerate='60'>";
    for (int layer = 0; layer < 40; ++layer) {
        text += fmt::format(
            "<layer type='Footage' index='{0}' name='{0}' enabled='true'><source path='star.png' width='192' "
            "height='192'/><group name='Transform'><property type='Position'><frame index='0' "
            "value='{1},{2}'/>"
            "</property><property type='Rotation'>",
            layer + 1, 200 + layer % 8 * 330, 200 + layer / 8 * 280);
        for (int frame = 0; frame < 120; ++frame)
            text += fmt::format("<frame index='{}' value='{}'/>", frame, frame * 3 + layer);
        text += "</property><property type='Scale'>";
        for (int frame = 0; frame < 120; ++frame)
            text +=
                fmt::format("<frame index='{0}' value='{1},{1}'/>", frame, 100 + (frame + layer * 3) % 120);
        text += "</property></group></layer>";
    }
    VQ_VisualEffectManager::sharedInstance().loadXMLEffectFromData(text + "</composition>");
}

struct Cost {
    double frame = 0, undisturbed = 0;  // milliseconds: the median, and of the quickest tenth
    double processor = 0;               // of all cores together
    Cost operator-(const Cost& o) const {
        return {frame - o.frame, undisturbed - o.undisturbed, processor - o.processor};
    }
};

Cost costOf(Engine& engine, int frames) {
    std::vector<double> times;
    const std::clock_t before = std::clock();
    for (int i = 0; i < frames; ++i) {
        const auto start = std::chrono::steady_clock::now();
        engine.step(1. / 60);
        const std::chrono::duration<double, std::milli> took = std::chrono::steady_clock::now() - start;
        times.push_back(took.count());
    }
    const double processor = 1e3 * double(std::clock() - before) / CLOCKS_PER_SEC;
    std::sort(times.begin(), times.end());
    return {times[std::size_t(frames) / 2], times[std::size_t(frames) / 10], processor / frames};
}

Cost measure(Engine& engine, const std::string& name) {
    VQ_VisualEffect& effect = openScreen(name);
    engine.step(1. / 60);
    const Cost alone = costOf(engine, 60);
    effect.loops = true;
    effect.startAnimating();
    const Cost cost = costOf(engine, 400) - alone;
    std::cout << fmt::format("{}: {} layers, {:.2f} ms, {:.2f} ms of processor time\n", name,
                             effect.visualEffectNodeData->layers.size(), cost.frame, cost.processor);
    destroy(effect.node().root());
    engine.step(1. / 60);
    return cost;
}

void film(Engine& engine, const std::string& name, const fs::path& folder) {
    fs::create_directories(folder);
    VQ_VisualEffect& effect = openScreen(name);
    effect.startAnimating();
    const int pictures = int(effect.visualEffectNodeData->duration * 15) + 1;
    for (int i = 0; i < pictures; ++i) {
        for (int frame = 0; frame < 4; ++frame) engine.step(1. / 60);
        takeScreenshot().savePng(folder / fmt::format("{}-{:03}.png", name, i));
    }
}

}  // namespace

int main(int count, char** words) {
    const fs::path assets = fs::absolute(words[0]).parent_path() / "content/packaged/";
    Setup setup;
    setup.dataFolder = fs::temp_directory_path() / "bench-effects/";
    setup.assetFolder = assets;
    setup.window = {1024, 768};
    setup.headless = setup.virtualClock = true;
    Engine engine(std::move(setup));
    if (count == 4 && std::string(words[1]) == "--film") return film(engine, words[2], words[3]), 0;
    double worst = 0;
    for (const std::string& name : effectNames(assets / "Effects"))
        worst = std::max(worst, measure(engine, name).frame);
    loadFortyLayers();
    const Cost forty = measure(engine, "forty");
    std::cout << fmt::format(
        "{{\"effectMilliseconds\":{:.2f},\"fortyLayersMilliseconds\":{:.2f},"
        "\"fortyLayersUndisturbedMilliseconds\":{:.2f}}}\n",
        worst, forty.frame, forty.undisturbed);
}
