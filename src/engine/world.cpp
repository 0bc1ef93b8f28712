/*
 * Keeps the tree of nodes and calls the components' hooks as it changes. A new component goes
 * through begin and then refresh, which compares its present activity with what it was last told.
 * Until it has started, becoming active also queues it for runStarts; after that the frame hooks
 * reach it through all_. Destroying only marks things gone and parks them in doomed_ or removed_;
 * bury later runs the destroyed hooks and frees the memory, so lists being walked keep valid
 * pointers meanwhile.
 */
#include "engine/world.h"

#include <algorithm>

#include "engine/clock.h"
#include "engine/display.h"
#include "engine/errors.h"
#include "engine/parts.h"

namespace engine {

World& World::current() { return Engine::current().parts().world; }

// ---- The tree

Node& World::create(std::string name, Node* parent, const Place& place) {
    std::unique_ptr<Node> owned(new Node(std::move(name)));
    Node& node = *owned;
    node.place_ = place;
    node.parent_ = parent;
    (parent ? parent->children_ : tops_).push_back(std::move(owned));
    // Nothing hangs on the new node yet, so marking it alone is enough. It is freed along with its
    // parent.
    if (parent && parent->isGone()) node.markGone();
    placesChanged();
    return node;
}

// Takes the node out of its siblings but leaves parent_ as it was; the caller sets it if needed.
// The search result is used unchecked, so the node must still be in that list. Callers turn away
// gone nodes first, as those may already lie in doomed_.
std::unique_ptr<Node> World::release(Node& node) {
    auto& siblings = node.parent_ ? node.parent_->children_ : tops_;
    const auto found = std::find_if(siblings.begin(), siblings.end(),
                                    [&](const auto& candidate) { return candidate.get() == &node; });
    std::unique_ptr<Node> owned = std::move(*found);
    siblings.erase(found);
    return owned;
}

void World::move(Node& node, Node* parent) {
    if (node.isGone()) return;
    // Starts at the new parent itself, so making a node its own parent throws too. It has to come
    // before release: a throw after that would free the node.
    for (Node* above = parent; above; above = above->parent_) {
        if (above == &node) throw std::logic_error(node.name_ + ": cannot move below itself");
    }
    // Must be read before the parent changes. A move between two active parents leaves it equal,
    // and no hook runs.
    const bool wasShown = node.isActiveInTree();
    auto owned = release(node);
    node.parent_ = parent;
    (parent ? parent->children_ : tops_).push_back(std::move(owned));
    placesChanged();
    if (parent && parent->isGone()) return markGone(node);
    if (wasShown != node.isActiveInTree()) refreshBelow(node);
}

void World::reorder(Node& node, int index) {
    if (node.isGone()) return;
    auto owned = release(node);
    auto& siblings = node.parent_ ? node.parent_->children_ : tops_;
    // The node is already out, so the index counts the others only. With three siblings, index 9
    // is clamped to 2, which is the last place again.
    const auto at = std::clamp<std::ptrdiff_t>(index, 0, static_cast<std::ptrdiff_t>(siblings.size()));
    siblings.insert(siblings.begin() + at, std::move(owned));
    placesChanged();
}

void World::setActive(Node& node, bool on) {
    if (node.active_ == on) return;
    const bool wasShown = node.isActiveInTree();
    node.active_ = on;
    if (node.isGone()) return;
    placesChanged();
    if (wasShown != node.isActiveInTree()) refreshBelow(node);
}

void World::collect(const Node& node, Components& into) {
    for (const auto& child : node.children_) collect(*child, into);
    for (const auto& component : node.components_) into.push_back(component.get());
}

// Doesn't ask whether the starting node itself is active: refreshBelow also comes here for a node
// that was just switched off, and its components have to hear of it.
void World::collectShown(const Node& node, Components& into) {
    for (const auto& component : node.components_) into.push_back(component.get());
    for (const auto& child : node.children_) {
        if (child->active_) collectShown(*child, into);
    }
}

void World::countHidden(const Components& components) {
    for (Component* component : components) ++component->timesHidden_;
}

// Shown or hidden just now: the components at and below the node hear of it.
void World::refreshBelow(Node& node) {
    Components affected;
    collectShown(node, affected);
    // All counters go up before the first hook runs, so each hook finds them complete.
    if (!node.isActiveInTree()) countHidden(affected);
    for (Component* component : affected) refresh(*component);
}

// ---- Components

void World::attach(Node& node, std::unique_ptr<Component> owned) {
    Component& component = *owned;
    component.node_ = &node;
    // Neither remove nor freeMemory clears these bits, so a set bit only says that the node may
    // have such a component.
    node.roles_ |= component.role_;
    node.components_.push_back(std::move(owned));
    all_.push_back(&component);
    if (component.role_) placesChanged();
    if (building_) {
        // While a builder runs, the component only waits in its list; build calls begin for it
        // afterwards.
        building_->made.push_back(&component);
    } else {
        begin(component);
    }
}

// `created`, then `enabled`. What is added to a destroyed node goes with it.
void World::begin(Component& component) {
    // build may pass the same component twice, once from the tree and once from its list; the
    // second call ends here.
    if (component.created_) return;
    component.created_ = true;
    runHandler("created", [&] { component.created(); });
    if (component.node_->isGone()) markGone(component);
    refresh(component);
}

void World::refresh(Component& component) {
    const bool on = component.created_ && component.isActive();
    if (on == component.wasActive_) return;
    // Recorded before the hook runs. If enabled switches its own component off, the nested refresh
    // sees a difference and calls disabled right away.
    setWasActive(component, on);
    runHandler(on ? "enabled" : "disabled", [&] { on ? component.enabled() : component.disabled(); });
}

void World::setWasActive(Component& component, bool on) {
    component.wasActive_ = on;
    if (on) component.shownAt_ = realTime();
    if (component.started_) return;
    // The node counts the components that are active but not started and hold its drawing back.
    // Each +1 is taken back exactly once: here when hidden before the start, in start, or in
    // markGone.
    if (component.holdsDrawing_) component.node_->startsAwaited_ += on ? 1 : -1;
    // Switching off and on before the start queues it twice. That does no harm, as runStarts
    // collects from the tree and not from this list.
    if (on) awaitingStart_.emplace_back(component);
}

void World::setEnabled(Component& component, bool on) {
    if (component.enabled_ == on) return;
    component.enabled_ = on;
    if (component.role_) placesChanged();
    if (!component.isGone()) refresh(component);
}

void World::build(Node& node, const std::function<void()>& builder) {
    Building building;
    // Builders can nest: the outer one is put back at the end, also after an exception.
    Building* const outer = std::exchange(building_, &building);
    try {
        builder();
    } catch (...) {
        building_ = outer;
        // None of the waiting components has had its created hook, so callDestroyed will skip
        // them.
        destroy(node);
        throw;
    }
    building_ = nullptr;  // what the hooks add begins at once
    // Has to be set before begin, which may count the component in startsAwaited_. Set later,
    // start would take off one that was never added.
    for (Component* component : building.made) component->holdsDrawing_ = true;
    Components order;
    collect(node, order);
    // The tree gives children before parents. The list is added for components the builder
    // attached outside this node; those found in both are begun once.
    order.insert(order.end(), building.made.begin(), building.made.end());
    for (Component* component : order) {
        if (!component->isGone()) begin(*component);
    }
    building_ = outer;
}

// ---- Frame hooks

// Children before parents, in tree order, until nothing that became active is left.
void World::runStarts() {
    while (!awaitingStart_.empty()) {
        ++startRound_;
        // The queue is emptied first, so whatever the hooks below make active lands in a new queue
        // and gets a round of its own.
        for (const auto& waiting : std::exchange(awaitingStart_, {})) {
            if (waiting) awaitStart(*waiting);
        }
        Components due;
        for (const auto& top : tops_) {
            // Only trees marked in this round are walked, so the cost follows what is waiting and
            // not the size of the whole tree.
            if (top->startsIn_ == startRound_) collectStarts(*top, startRound_, due);
        }
        for (Component* component : due) {
            // Asked again, since an earlier started hook in this round may have hidden or
            // destroyed this component.
            if (component->wasActive_ && !component->started_) start(*component);
        }
    }
}

void World::awaitStart(Component& component) {
    // Marks the way up to the top node. It can stop at a node already marked in this round,
    // because everything above that one is marked too.
    for (Node* node = component.node_; node && node->startsIn_ != startRound_; node = node->parent_) {
        node->startsIn_ = startRound_;
    }
}

void World::collectStarts(const Node& node, std::uint64_t round, Components& into) {
    for (const auto& child : node.children_) {
        if (child->startsIn_ == round) collectStarts(*child, round, into);
    }
    for (const auto& component : node.components_) {
        if (component->wasActive_ && !component->started_) into.push_back(component.get());
    }
}

void World::start(Component& component) {
    if (component.holdsDrawing_) --component.node_->startsAwaited_;
    component.started_ = true;
    component.shownAt_ = realTime();  // making the screen may have taken long
    runHandler("started", [&] { component.started(); });
    // The started hook may have switched the component off, so its state is read again.
    if (component.wasActive_) runHandler("resumed", [&] { component.resumed(); });
}

// Those that a hook adds wait for the next round.
template <class Hook>
void World::eachRunning(const char* name, Hook hook) {
    // Goes by index, since a hook may attach components and make all_ move in memory. The count is
    // taken once, so newcomers stay beyond the end.
    for (std::size_t i = 0, count = all_.size(); i < count; ++i) {
        Component& component = *all_[i];
        if (component.wasActive_ && component.started_) runHandler(name, [&] { hook(component); });
    }
}
void World::runUpdates(double seconds) {
    eachRunning("update", [seconds](Component& component) { component.update(seconds); });
}
void World::runLateUpdates(double seconds) {
    eachRunning("lateUpdate", [seconds](Component& component) { component.lateUpdate(seconds); });
}
void World::tellPaused() {
    eachRunning("paused", [](Component& component) { component.paused(); });
}
void World::tellResumed() {
    eachRunning("resumed", [](Component& component) { component.resumed(); });
}
void World::tellQuitting() {
    eachRunning("quitting", [](Component& component) { component.quitting(); });
}

// Also those of a template that is being built: they are there, though none of their hooks has run.
bool World::visitActive(const std::function<bool(Component&)>& visit) const {
    // Stops at the first visit that answers true and returns true then. The visit must not attach
    // components: all_ is walked with iterators here, which growth would invalidate.
    return std::any_of(all_.begin(), all_.end(), [&](Component* component) {
        const bool isActive = component->created_ ? component->wasActive_ : component->isActive();
        return isActive && visit(*component);
    });
}

int World::count(const std::vector<std::unique_ptr<Node>>& nodes) {
    int sum = static_cast<int>(nodes.size());
    for (const auto& node : nodes) sum += count(node->children_);
    return sum;
}
int World::nodeCount() const { return count(tops_); }

// ---- The end

void World::markGone(Component& component) {
    if (component.isGone()) return;
    // No disabled hook runs for a destroyed component. Clearing wasActive_ also keeps the start
    // and frame loops from calling it.
    if (component.wasActive_) {
        if (component.holdsDrawing_ && !component.started_) --component.node_->startsAwaited_;
        component.wasActive_ = false;
    }
    component.scope_.close();
    component.markGone();
}

void World::markGone(Node& node) {
    node.markGone();
    for (const auto& component : node.components_) markGone(*component);
    for (const auto& child : node.children_) markGone(*child);
}

void World::destroy(Node& node) {
    if (node.isGone()) return;
    // Only the root moves to doomed_; everything below stays attached to it and is marked gone by
    // markGone.
    doomed_.push_back(release(node));
    markGone(node);
    placesChanged();
}

void World::remove(Component& component) {
    if (component.isGone()) return;
    markGone(component);
    removed_.push_back(&component);
    placesChanged();
}

void World::collectKept(const Node& node, std::vector<Node*>& into) {
    for (const auto& child : node.children_) {
        // The search stops at a kept node, as all below it moves along with it.
        if (child->keptAcrossScenes_) {
            into.push_back(child.get());
        } else {
            collectKept(*child, into);
        }
    }
}

void World::destroyScene() {
    // Both lists are filled before anything changes, since move and destroy alter tops_. Kept
    // nodes go to the top first; otherwise they would be destroyed with their parents.
    std::vector<Node*> leaving, kept;
    for (const auto& top : tops_) {
        if (top->keptAcrossScenes_) continue;
        leaving.push_back(top.get());
        collectKept(*top, kept);
    }
    for (Node* node : kept) move(*node, nullptr);
    for (Node* node : leaving) destroy(*node);
}

void World::destroyAll() {
    do {
        while (!tops_.empty()) destroy(*tops_.back());
        // The destroyed hooks may create new top nodes, hence another pass until none is left.
        bury();
    } while (!tops_.empty());
}

void World::abandonAll() {
    for (const auto& top : tops_) markGone(*top);
    Engine::current().parts().routines.dropEnded();
    all_.clear();
    awaitingStart_.clear();
    removed_.clear();
    // Moved into locals, so destructors that run at the end of the function find the world's own
    // lists already empty.
    const auto nodes = std::exchange(tops_, {}), doomed = std::exchange(doomed_, {});
}

void World::callDestroyed(Component& component) {
    // Runs the hook at most once, even for a component that was removed and whose node was then
    // destroyed as well, and not at all if created never ran.
    if (!std::exchange(component.created_, false)) return;
    runHandler("destroyed", [&] { component.destroyed(); });
}

// Hooks may destroy more, and so may the destructors of game objects and of routines: on until nothing is
// left.
void World::bury() {
    while (!doomed_.empty() || !removed_.empty()) {
        std::size_t components = 0, nodes = 0;
        // Indices instead of iterators, because hooks may append to both lists. Dropping routines
        // can append too, so both are compared again before any memory goes.
        while (components < removed_.size() || nodes < doomed_.size()) {
            for (; components < removed_.size(); ++components) callDestroyed(*removed_[components]);
            for (; nodes < doomed_.size(); ++nodes) {
                Components below;
                collect(*doomed_[nodes], below);
                for (Component* component : below) callDestroyed(*component);
            }
            Engine::current().parts().routines.dropEnded();  // they may hold references to what goes now
        }
        freeMemory();
    }
}

void World::freeMemory() {
    // Must come first: isGone reads the component, which has to be in memory still.
    std::erase_if(all_, [](Component* component) { return component->isGone(); });
    std::vector<std::unique_ptr<Component>> components;
    for (Component* component : std::exchange(removed_, {})) {
        // Removed components are taken off their nodes before doomed nodes are freed, since a
        // component may sit on one of those and node_ would then dangle.
        auto& onNode = component->node_->components_;
        const auto found = std::find_if(onNode.begin(), onNode.end(),
                                        [&](const auto& owned) { return owned.get() == component; });
        components.push_back(std::move(*found));
        onNode.erase(found);
    }
    // Both locals are freed on return, when removed_ and doomed_ are empty again. What the
    // destructors destroy collects there for the next pass of bury.
    const auto nodes = std::exchange(doomed_, {});
}

}  // namespace engine
