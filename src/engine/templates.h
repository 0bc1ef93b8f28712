#pragma once
// Templates and scenes. A template is a C++ function that fills a node, adds components, sets their fields
// and binds taps. Downloaded content can name a registered one and give it parameters; it can never bring
// code.
#include <functional>
#include <string>

#include "base/json.h"
#include "engine/node.h"

namespace engine {

struct Template {
    std::string builder;
    Json parameters = Json::object();
    explicit operator bool() const { return !builder.empty(); }
};
Template readTemplate(const std::string& text);  // as content brings it; no builder or no object: error
using TemplateBuilder = std::function<void(Node& root, const Json& parameters)>;

void registerTemplate(const std::string& name, TemplateBuilder builder);
bool isTemplate(const std::string& name);
// Fresh data each time. On return all fields are set and `created` has run, `started` has not; the node is
// not drawn until it has. Unknown name: error. Without a parent: a new top layer.
Node& instantiate(const Template& what, Node* parent = nullptr);
Node& instantiate(const std::string& name, Node* parent = nullptr);
// The node and what is below it as it looks now: no game components, routines or handlers.
Node& copyLook(const Node& node, Node* parent);

void registerScene(const std::string& name, std::function<void()> builder);

// Never inside the call: in step 8 of the next frame every node not kept is destroyed, then the scene is
// built. A second load replaces one that still waits.
class SceneLoad {
public:
    double progress() const;  // rises to 0.9 and stays there until the activation is allowed
    void allowActivation() const;

private:
    friend class Scenes;
    int id_ = 0;
};
SceneLoad loadScene(const std::string& name, bool activateAtOnce = true);
const std::string& currentScene();

}  // namespace engine
