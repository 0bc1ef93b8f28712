#include "engine/templates.h"

#include <map>
#include <stdexcept>

#include "engine/errors.h"
#include "engine/parts.h"

namespace engine {

namespace {

constexpr double waitingProgress = 0.9;

std::map<std::string, TemplateBuilder>& builders() {
    static std::map<std::string, TemplateBuilder> it;
    return it;
}
std::map<std::string, std::function<void()>>& sceneBuilders() {
    static std::map<std::string, std::function<void()>> it;
    return it;
}

// "Prefabs/UI/PfUIError" makes a node "PfUIError".
std::string lastPart(const std::string& name) { return name.substr(name.rfind('/') + 1); }

}  // namespace

Template readTemplate(const std::string& text) {
    const Json document = parseObject(text);
    return {readText(document, "builder"), readObject(document, "parameters", Json::object())};
}

void registerTemplate(const std::string& name, TemplateBuilder builder) {
    builders()[name] = std::move(builder);
}
bool isTemplate(const std::string& name) { return builders().count(name) > 0; }

Node& instantiate(const Template& what, Node* parent) {
    const auto found = builders().find(what.builder);
    if (found == builders().end())
        throw std::runtime_error("template \"" + what.builder + "\" is not registered");
    Node& node = Node::create(lastPart(what.builder), parent);
    World::current().build(node, [&] { found->second(node, what.parameters); });
    return node;
}

Node& instantiate(const std::string& name, Node* parent) { return instantiate(Template{name}, parent); }

// ---- Scenes

void registerScene(const std::string& name, std::function<void()> builder) {
    sceneBuilders()[name] = std::move(builder);
}

SceneLoad loadScene(const std::string& name, bool activateAtOnce) {
    return Engine::current().parts().scenes.load(name, activateAtOnce);
}
const std::string& currentScene() { return Engine::current().parts().scenes.current(); }

double SceneLoad::progress() const { return Engine::current().parts().scenes.progress(id_); }
void SceneLoad::allowActivation() const { Engine::current().parts().scenes.allow(id_); }

SceneLoad Scenes::load(const std::string& name, bool activateAtOnce) {
    if (!sceneBuilders().count(name)) throw std::runtime_error("scene \"" + name + "\" is not registered");
    next_ = name;
    waits_ = true;
    allowed_ = activateAtOnce;
    askedInFrame_ = Engine::current().parts().frame;
    SceneLoad load;
    load.id_ = ++lastId_;
    return load;
}

// One that was replaced, and the one that is there, read as done.
double Scenes::progress(int id) const {
    if (id != lastId_ || !waits_) return 1;
    return Engine::current().parts().frame > askedInFrame_ ? waitingProgress : 0;
}

void Scenes::allow(int id) {
    if (id == lastId_) allowed_ = true;
}

void Scenes::change() {
    Engine::Parts& parts = Engine::current().parts();
    if (!waits_ || !allowed_ || parts.frame <= askedInFrame_) return;
    waits_ = false;
    parts.world.destroyScene();
    parts.world.bury();
    current_ = next_;
    runHandler("scene", [&] { sceneBuilders().at(current_)(); });
}

}  // namespace engine
