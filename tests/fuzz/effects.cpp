// Effects of the content host: compositions with their particles, and motion files. Whatever they say, what
// can be read plays to its end and goes.
#include <cstdlib>

#include "engine/errors.h"
#include "engine/stage.h"
#include "engine/storage.h"
#include "fx/animation_loader.h"
#include "fx/visual_effect_manager.h"

namespace {

void play(Stage& stage, VQ_VisualEffect& effect) {
    effect.startAnimating();
    for (const float progress : {.3f, .8f, .5f}) {
        effect.setNormalizedProgress(progress);
        stage.player.frames(1);
    }
    bool hasEnded = false;
    effect.completionBlock = [&](VQ_VisualEffect&) { hasEnded = true; };
    effect.jumpToEndOfAnimation();
    if (!hasEnded) std::abort();
}

void playComposition(Stage& stage, std::string_view text, Node& root) {
    auto& manager = VQ_VisualEffectManager::sharedInstance();
    manager.unloadAllEffects();
    try {
        manager.loadXMLEffectFromData(text, stage.folder());
    } catch (const DocumentError&) {
        return;
    }
    play(stage, manager.getEffect("a", &root));
}

void playMotion(Stage& stage, std::string_view text, Node& root) {
    const std::string path = stage.folder() + "motion.xml";
    writeFile(path, text);
    add<Image>(root);
    TweenAnimationLoader::runAnimationOnNode(root, path, {.loop = true});
    AnimationLoader::runAnimationOnNode(Node::create("Other", &root), path, {1, 1}, 30);
    stage.player.frames(3);
}

void playParticles(Stage& stage, std::string_view text, Node& root) {
    try {
        const auto style = std::make_shared<const ParticleStyle>(ParticleStyle::parse(text));
        const std::vector<std::uint32_t> pixels(16, ~0u);
        add<CCParticleSystem>(root, style, Sprite::fromPixels(4, 4, pixels, {})).burst();
    } catch (const DocumentError&) {
        return;
    }
    stage.player.frames(3);
}

constexpr void (*players[])(Stage&, std::string_view, Node&) = {playComposition, playMotion, playParticles};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* data, std::size_t size) {
    static auto* stage = new Stage({.window = {64, 48}});
    if (size == 0) return 0;
    Node& root = Node::create("Root");
    players[data[0] % std::size(players)](*stage, {reinterpret_cast<const char*>(data) + 1, size - 1}, root);
    destroy(root);
    stage->player.frames(1);
    stage->takeLog();
    return 0;
}
