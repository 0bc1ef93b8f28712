#pragma once
// Private to the engine: all nodes and components that live, and the hooks that are called on them. The frame
// loop owns one World. Whatever a hook does to the tree is fine at any moment: lists are copied before hooks
// run, and memory goes only in `bury`.
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "engine/component.h"

namespace engine {

class World {
public:
    World() = default;
    World(const World&) = delete;
    World& operator=(const World&) = delete;
    static World& current();

    const std::vector<std::unique_ptr<Node>>& topNodes() const { return tops_; }
    Node& create(std::string name, Node* parent, const Place& place);
    void move(Node& node, Node* parent);
    void reorder(Node& node, int index);
    static void keep(Node& node) { node.keptAcrossScenes_ = true; }
    void setActive(Node& node, bool on);
    void setEnabled(Component& component, bool on);
    void attach(Node& node, std::unique_ptr<Component> component);
    void destroy(Node& node);
    void remove(Component& component);
    void destroyScene();  // all that is not kept
    void destroyAll();
    void abandonAll();  // as after a kill: no hooks

    // Runs the builder on the node. The hooks of what it made wait until it has returned.
    void build(Node& node, const std::function<void()>& builder);

    void runStarts();  // step 2
    void runUpdates(double seconds);
    void runLateUpdates(double seconds);
    void bury();  // step 8: `destroyed` hooks, then memory
    void tellPaused();
    void tellResumed();
    void tellQuitting();
    bool visitActive(const std::function<bool(Component&)>& visit) const;
    int nodeCount() const;
    int componentCount() const { return static_cast<int>(all_.size()); }

    static bool mayHaveCanvas(const Node& node) { return (node.roles_ & Component::canvasRole) != 0; }
    static std::uint32_t timesHidden(const Component& component) { return component.timesHidden_; }

private:
    using Components = std::vector<Component*>;

    struct Building {  // one running template builder
        Components made;
    };
    std::unique_ptr<Node> release(Node& node);
    void begin(Component& component);
    void refresh(Component& component);
    void refreshBelow(Node& node);
    void setWasActive(Component& component, bool on);
    void awaitStart(Component& component);
    void start(Component& component);
    void markGone(Node& node);
    void markGone(Component& component);
    void callDestroyed(Component& component);
    void freeMemory();
    template <class Hook>
    void eachRunning(const char* name, Hook hook);
    static void collect(const Node& node, Components& into);       // children first
    static void collectShown(const Node& node, Components& into);  // only below active nodes
    static void collectStarts(const Node& node, std::uint64_t round, Components& into);
    static void collectKept(const Node& node, std::vector<Node*>& into);
    static int count(const std::vector<std::unique_ptr<Node>>& nodes);
    static void countHidden(const Components& components);

    std::vector<std::unique_ptr<Node>> tops_, doomed_;
    Components all_;      // in order of creation
    Components removed_;  // still on their nodes
    std::vector<Weak<Component>> awaitingStart_;
    Building* building_ = nullptr;
    std::uint64_t startRound_ = 0;
};

}  // namespace engine
